#pragma once

#include <optional>

#include "gs/server/contests/Contest.h"

namespace gs::server {

// Who is measured with whom: players, and the rivals who keep them company. What the rivals have follows from
// the group's seed and the time alone. Each group is one record, "groups/ID.json"; a board is one large
// group.
class Group {
 public:
  struct Member {
    // The player's record; none for rivals.
    rt::Value player;
    // As the games know them.
    std::string id;
    // {"n", "i", "d"}
    rt::Value display;
    double score = 0;
  };

  // The one that the player is in; else, when they are to `join`, one of their band with a free place.
  static std::optional<Group> of(const Call& call, const Contest& contest, bool join);

  int band() const { return _record["band"].integer(); }
  // In an order of their own that stays.
  std::vector<Member> members() const;
  // How many have more.
  int placeOf(const rt::Value& player) const;
  // How many have what it takes to be ranked.
  int ranked() const;

  // What is kept of a player here, to be changed in place: "score" and what their place has brought. `keep`
  // it then. All devices of one person share the first one's.
  rt::Value entryOf(const rt::Value& player) const;
  // Counts never go down, however late a report comes.
  void report(const rt::Value& player, const rt::Value& score);
  void keep() const;

 private:
  Group(GameServer& server, const Contest& contest, rt::Value record)
      : _server(server), _contest(contest), _record(std::move(record)) {}

  static rt::Value find(GameServer& server, const std::string& id);
  static rt::Value open(const Call& call, const Contest& contest);
  std::vector<Member> rivals() const;

  GameServer& _server;
  Contest _contest;
  rt::Value _record;
};

// The id under which the games know a player: that of their network, once they are connected to it.
std::string knownId(const rt::Value& player);

// The same for all devices that are logged in to one account; "" for rivals. Anybody may be known by any id.
std::string personOf(const rt::Value& player);

// From 1 to 10, each player's own: one for competitions, one for the boss.
int rankOf(const rt::Value& player, const Contest& contest);
void setRank(rt::Value player, const Contest& contest, int rank);

}  // namespace gs::server
