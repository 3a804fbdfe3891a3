#pragma once

#include <algorithm>
#include <string_view>

namespace gs {

// What letters can bring, by their "type". The server lets nothing else through, and games take nothing else.
// A new kind is a word here, a row of THINGS in RewardsManager.cpp and an account of the GrantLedger.
struct MailTypes {
  using Type = std::string_view;
  static constexpr Type LIFE = "life";
  // From player to player.
  static constexpr Type OF_FRIENDS[] = {LIFE, "request_life", "unlock_next_episode",
                                        "help_unlock_next_episode"};
  // Besides these, from those who run the game.
  static constexpr Type OF_ADMINS[] = {"coins",   "booster",           "pregame_booster", "unlimited_lives",
                                       "costume", "unlimited_booster", "sombrero_streak"};

  static bool isOfFriends(Type type) { return std::ranges::count(OF_FRIENDS, type) > 0; }
  static bool isGift(Type type) { return isOfFriends(type) || std::ranges::count(OF_ADMINS, type) > 0; }
};

}  // namespace gs
