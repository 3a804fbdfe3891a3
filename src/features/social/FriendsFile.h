#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Value.h"

namespace match {

// Friends for those who develop the game, from a JSON file: who they are, which of them plays, and how the
// player's logins end. The server reads the same file for how far they have come. A sample lies in
// tools/server/world.
struct FriendsFile {
  struct Friend {
    std::string name() const { return firstName + ' ' + lastName; }

    std::string id, firstName, lastName;
    // An address, or a file of the game's content.
    std::string photoUrl;
    // The furthest one when the player began, "3_7"; friends play on.
    std::string level;
    // By level; "others" is about what they reach elsewhere.
    rt::Value scores;
    // Whether they have the game.
    bool isInstalled = true;
  };

  // Null without such a file: then there is no network of friends.
  static const FriendsFile* current();
  // `me` is an id or a first name, the file's own choice when empty; `login` is a word of `--login`. Throws a
  // std::runtime_error that says what is wrong with them or with the file.
  static void open(const std::string& file, const std::string& me = {}, std::string_view login = "success");
  static void close();

  // The one who plays.
  const Friend& player() const { return *find(me); }
  // Null for somebody else.
  const Friend* find(std::string_view id) const;

  // The player among them.
  std::vector<Friend> friends;
  std::string me;
  // "Success", "Fail", "Cancel" or "Lost"; empty when each login asks.
  std::string loginOutcome;
  // As it was read.
  rt::Value file;
};

}  // namespace match
