/*
 * Builds a record from the season and the current user and sends it under the event name that
 * belongs to the operation.
 */
#include "features/season/SeasonPassTracking.h"

#include "features/profile/User.h"
#include "features/tracking/TrackingManager.h"

namespace match {
namespace {

using Track = TrackingManager;

// In the order of the operations.
constexpr struct {
  std::string_view event;
  // Where the player has clicked.
  std::string_view item;
} ROWS[] = {{Track::TASK_START, ""},
            {Track::TASK_UPDATE, ""},
            {Track::TASK_END, ""},
            {Track::APP_ITEM_CLICKED, "activate_popup"},
            {Track::APP_ITEM_CLICKED, "store"},
            {Track::APP_ITEM_CLICKED, "main_screen"},
            {Track::APP_ITEM_CLICKED, "stacked_rewards_popup"}};

}  // namespace

void SeasonPassTracking::track(const SeasonPassManager& season, Operation operation) {
  // The operation's value is the index, so a new one in the enum needs its row at the same place
  // in ROWS.
  const auto& row = ROWS[operation];
  User& user = *User::current();
  rt::Value record =
      rt::Value::object({{"Event_id", season.trackingID()}, {"level_cd", user.unlockedLevelId()}});
  if (!row.item.empty()) record.set("item_id", row.item);
  // A season that has just started is sent with its id and the player's level alone.
  if (operation != NEW_SEASON_STARTED) {
    // The level reached at the end goes under a key of its own, so it stays apart from those sent
    // on the way.
    record.set(operation == SEASON_END ? "glaze_level_final" : "glaze_level", season.currentLevel());
    record.set("glaze_stars_level", season.addedStars());
    record.set("glaze_stars_total", season.state().amountStars);
    record.set("pass", season.hasBoughtSeasonPass() ? 1 : 0);
  }
  user.services().questions.trackEvent(row.event, record);
}

}  // namespace match
