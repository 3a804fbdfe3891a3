/*
 * Ties the members of the profile's records to the keys they are stored under, one table for each
 * type, so that a record can be turned into an object without naming its members again. In these
 * tables a key is spelled exactly like its member, but it is a text of its own: renaming a member
 * does not rename the key, and changing the key loses touch with values saved under the old one.
 * Two methods go beyond the tables: one notes times for friends, the other writes a message
 * without empty data.
 */
#include "features/profile/ProfileRecords.h"

namespace match {

std::span<const Field<UserStatsVO>> UserStatsVO::fields() {
  // The span that is returned only points at this array, so the array has to be static: a local
  // one would be gone when the caller reads it. The same holds for the tables below.
  static constexpr Field<UserStatsVO> all[] = {
      field<&UserStatsVO::install_timestamp>("install_timestamp"),
      field<&UserStatsVO::hasFacebookAccountConnected>("hasFacebookAccountConnected"),
      field<&UserStatsVO::hasAppleAccountConnected>("hasAppleAccountConnected"),
      field<&UserStatsVO::hasFacebookLiked>("hasFacebookLiked"),
      field<&UserStatsVO::hasFacebookDismissed>("hasFacebookDismissed"),
      field<&UserStatsVO::hasClaimedComeBackRewards>("hasClaimedComeBackRewards"),
      field<&UserStatsVO::starAmount>("starAmount"),
      field<&UserStatsVO::scoreRemovalFTUESeen>("scoreRemovalFTUESeen"),
      field<&UserStatsVO::counter_level_played>("counter_level_played"),
      field<&UserStatsVO::counter_level_failed>("counter_level_failed"),
      field<&UserStatsVO::notifs_volume>("notifs_volume"),
      field<&UserStatsVO::popups_shown>("popups_shown"),
      field<&UserStatsVO::costume_data>("costume_data"),
      field<&UserStatsVO::eventsLeaderBoards>("eventsLeaderBoards")};
  return all;
}

// Some of these keys are also read as plain text from the synced state: GSUser looks up
// "unlocked_level_id" and "event_progress" under "user_game_data". Changing one here without the
// other would make those reads find nothing and give 0, with no error from the compiler.
std::span<const Field<UserGameDataVO>> UserGameDataVO::fields() {
  static constexpr Field<UserGameDataVO> all[] = {
      field<&UserGameDataVO::unlocked_episode>("unlocked_episode"),
      field<&UserGameDataVO::unlocked_game>("unlocked_game"),
      field<&UserGameDataVO::current_level_id>("current_level_id"),
      field<&UserGameDataVO::unlocked_level_id>("unlocked_level_id"),
      field<&UserGameDataVO::last_unlocked_level_timestamp>("last_unlocked_level_timestamp"),
      field<&UserGameDataVO::tutorial_level_completed>("tutorial_level_completed"),
      field<&UserGameDataVO::ftue_completed>("ftue_completed"),
      field<&UserGameDataVO::interstitialVideosHourWatched>("interstitialVideosHourWatched"),
      field<&UserGameDataVO::interstitialVideosHourWatchedTime>("interstitialVideosHourWatchedTime"),
      field<&UserGameDataVO::interstitialVideosDaysWatched>("interstitialVideosDaysWatched"),
      field<&UserGameDataVO::interstitialVideosDayWatchedTime>("interstitialVideosDayWatchedTime"),
      field<&UserGameDataVO::interstitialCooldown>("interstitialCooldown"),
      field<&UserGameDataVO::interstitialIntervalWins>("interstitialIntervalWins"),
      field<&UserGameDataVO::interstitialIntervalLoses>("interstitialIntervalLoses"),
      field<&UserGameDataVO::event_progress>("event_progress"),
      field<&UserGameDataVO::last_social_channel_timestamp>("last_social_channel_timestamp"),
      field<&UserGameDataVO::boosters>("boosters"),
      field<&UserGameDataVO::pregame_boosters>("pregame_boosters"),
      field<&UserGameDataVO::webTransition>("webTransition")};
  return all;
}

std::span<const Field<UserPVPVO>> UserPVPVO::fields() {
  static constexpr Field<UserPVPVO> all[] = {field<&UserPVPVO::race_lvl_start>("race_lvl_start"),
                                             field<&UserPVPVO::race_event_id>("race_event_id"),
                                             field<&UserPVPVO::lastEventEndTime>("lastEventEndTime"),
                                             field<&UserPVPVO::pvp_events_rank>("pvp_events_rank"),
                                             field<&UserPVPVO::collection_pieces>("collection_pieces"),
                                             field<&UserPVPVO::race_levels_won>("race_levels_won")};
  return all;
}

std::span<const Field<UserCollaborativeVO>> UserCollaborativeVO::fields() {
  static constexpr Field<UserCollaborativeVO> all[] = {
      field<&UserCollaborativeVO::grulokRank>("grulokRank"),
      field<&UserCollaborativeVO::grulok_stars>("grulok_stars"),
      field<&UserCollaborativeVO::grulok_events_ranked>("grulok_events_ranked")};
  return all;
}

std::span<const Field<UserTrackingVO>> UserTrackingVO::fields() {
  static constexpr Field<UserTrackingVO> all[] = {
      field<&UserTrackingVO::entrance>("entrance"),
      field<&UserTrackingVO::tutorial_complete>("tutorial_complete"),
      field<&UserTrackingVO::signup>("signup"),
      field<&UserTrackingVO::signup_1>("signup_1"),
      field<&UserTrackingVO::signup_2>("signup_2"),
      field<&UserTrackingVO::social>("social"),
      field<&UserTrackingVO::sale_count>("sale_count"),
      field<&UserTrackingVO::sale_value>("sale_value")};
  return all;
}

// The key "data" is named again in toJSONObject(), which takes it out when there is nothing in it;
// the two must stay the same.
std::span<const Field<UserMessageVO>> UserMessageVO::fields() {
  static constexpr Field<UserMessageVO> all[] = {field<&UserMessageVO::id>("id"),
                                                 field<&UserMessageVO::sender>("sender"),
                                                 field<&UserMessageVO::type>("type"),
                                                 field<&UserMessageVO::giftId>("giftId"),
                                                 field<&UserMessageVO::giftType>("giftType"),
                                                 field<&UserMessageVO::body>("body"),
                                                 field<&UserMessageVO::data>("data")};
  return all;
}

// Keeps one time per friend within each type. Friends 11 and 12 at 500 give {"11": 500, "12":
// 500}; a later call for 12 at 600 replaces only that entry and leaves 11 as it was. The change is
// made in this record alone, and the operation that calls it copies the user into the state
// afterwards.
void UserGameDataVO::markSocialChannelTimestamp(std::string_view type, const rt::Value& friends,
                                                double timestamp) {
  // Without friends nothing is written, so a type does not get an empty entry.
  if (friends.size() == 0) return;
  rt::Value times = last_social_channel_timestamp[type];
  // The first call for a type finds no object there and starts a new one.
  if (!times.isObject()) times = rt::Value::object();
  // Keys of an object are text, so an id that comes as a number is converted first. A friend
  // listed twice simply gets the same time again.
  for (const rt::Value& each : friends.items()) times.set(rt::toText(each), timestamp);
  // Needed for a type seen for the first time, whose new object is not yet part of the record.
  last_social_channel_timestamp.set(type, times);
}

// Starts from the full object that the table describes and drops "data" when it is absent or an
// object without members; an object with even one member stays. The key is removed from the
// result, while the message itself keeps its field.
rt::Value UserMessageVO::toJSONObject() const {
  rt::Value message = recordObject(*this);
  if (!data || (data.isObject() && data.size() == 0)) message.remove("data");
  return message;
}

}  // namespace match
