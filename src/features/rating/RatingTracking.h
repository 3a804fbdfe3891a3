#pragma once

#include <string>
#include <string_view>

#include "features/tracking/TrackingManager.h"

namespace match {

class User;

// What analysts hear of the question how the player likes the game.
class RatingTracking {
 public:
  RatingTracking(TrackingManager& tracking, const rt::Clock& clock, User& user)
      : _tracking(tracking), _clock(clock), _user(user) {}

  void appPopupClicked(std::string_view popupCD, std::string_view clickCD) const;
  void taskStart() const;
  // `startTime` in milliseconds since 1970.
  void taskUpdate(double startTime, std::string_view subEventID, std::string_view taskID = {}) const;

 private:
  void send(TrackingManager::Name event, rt::Value data) const;

  TrackingManager& _tracking;
  const rt::Clock& _clock;
  User& _user;
};

}  // namespace match
