#pragma once

#include <string>
#include <string_view>

#include "runtime/core/EventDispatcher.h"

namespace match {

class Friends;
class InvitableFriends;
class Me;

// What the network says of the player and their friends, filled anew by `refresh`.
class SocialDataManager : public rt::EventDispatcher {
 public:
  // The answers are there, whatever they were; "connected" in its data.
  static constexpr std::string_view REFRESHED = "socialDataRefreshed";

  // None without a game.
  static SocialDataManager* current();

  virtual void refresh() = 0;
  // Nothing of what the network said stays after a logout.
  virtual void forget() = 0;
  virtual Me& me() const = 0;
  virtual Friends& friends() const = 0;
  virtual InvitableFriends& invitableFriends() const = 0;
};

}  // namespace match
