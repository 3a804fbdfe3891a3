#pragma once

#include <span>
#include <string>
#include <vector>

#include "app/Record.h"

namespace match {

// How far the player is in one season, and what they have seen of it.
struct SeasonState {
  int amountStars = 0, currentMilestone = 0, adsWatched = 0;
  bool purchased = false;
  // The pass has come from an earlier season that this one has cut short, or has gone on to a later one.
  bool isHandedOn = false;
  // Whose pass that is. The stars are this device's.
  std::string owner;
  // Rewards, by their places in the config.
  std::vector<int> claimed;
  // What lay in chests, as a picture, by the same places.
  rt::Value chests = rt::Value::object();
  // The last reward of the row was reached.
  bool areFreeRewardsCompleted = false, areLevelBonusCompleted = false;
  // It takes no more stars.
  bool seasonExpired = false;
  // Of the next reminder, in seconds since 1970.
  double scheduleTime = -1;

  bool isIntroAlreadyShown = false, isFromIntro = false;
  // The season's screen, since the last milestone.
  bool alreadyShown = false;
  bool shownActivatePopUpOnTimeLeft = false;
  bool outroShown = false, completedShown = false, failedShown = false;

  static std::span<const Field<SeasonState>> fields();
};

}  // namespace match
