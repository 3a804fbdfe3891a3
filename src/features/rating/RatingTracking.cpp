/*
 * Turns what happens around the rating question into tracking events. The three public methods put
 * together their own fields and pass them to send, which adds the event id they share.
 */
#include "features/rating/RatingTracking.h"

#include "features/profile/User.h"

namespace match {

using Track = TrackingManager;

void RatingTracking::send(Track::Name event, rt::Value data) const {
  data.set("event_id", "rating");
  _tracking.trackEvent(event, data);
}

void RatingTracking::appPopupClicked(std::string_view popupCD, std::string_view clickCD) const {
  send(Track::APP_POPUP_CLICKED, rt::Value::object({{"popup_cd", popupCD}, {"click_cd", clickCD}}));
}

void RatingTracking::taskStart() const {
  send(Track::TASK_START, rt::Value::object({{"level_cd", _user.unlockedLevelId()}}));
}

void RatingTracking::taskUpdate(double startTime, std::string_view subEventID,
                                std::string_view taskID) const {
  // Both times are in milliseconds, the result is sent in seconds: 12500 passed become 12.5.
  const double passed = static_cast<double>(_clock.epochMilliseconds()) - startTime;
  rt::Value data = rt::Value::object(
      {{"sub_event_id", subEventID}, {"tot_time", passed / 1000}, {"level_cd", _user.unlockedLevelId()}});
  // Without a task id the field is left out, not sent empty.
  if (!taskID.empty()) data.set("task_id", taskID);
  send(Track::TASK_UPDATE, data);
}

}  // namespace match
