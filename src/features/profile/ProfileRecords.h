#pragma once

#include <span>
#include <string>
#include <string_view>

#include "app/Record.h"

namespace match {

// What the profile shares with the server, topic by topic. The fields' names are the keys on the wire, and
// competitions name some of them by path. Times are whole seconds since 1970.

// Totals and flags of the account; the latter are 0 or 1 there.
struct UserStatsVO {
  static std::span<const Field<UserStatsVO>> fields();

  double install_timestamp = 0;
  int hasFacebookAccountConnected = 0;
  int hasAppleAccountConnected = 0;
  int hasFacebookLiked = 0;
  int hasFacebookDismissed = 0;
  int hasClaimedComeBackRewards = 0;
  int starAmount = 0;  // of all levels
  bool scoreRemovalFTUESeen = false;
  rt::Value counter_level_played = rt::Value::object();
  rt::Value counter_level_failed = rt::Value::object();
  rt::Value notifs_volume = rt::Value::object();  // how often each notification was shown
  rt::Value popups_shown = rt::Value::object();   // and when each popup
  rt::Value costume_data = rt::Value::object();
  rt::Value eventsLeaderBoards = rt::Value::list();
};

// How far the player has come on the map, and the pace of ads.
struct UserGameDataVO {
  static std::span<const Field<UserGameDataVO>> fields();

  // Older games told the progress by these two.
  int unlocked_episode = 1;
  int unlocked_game = 1;
  // The chosen level; it stays on the device.
  int current_level_id = 1;
  // The furthest open level of the map: the player's progress.
  int unlocked_level_id = 1;
  double last_unlocked_level_timestamp = 0;
  int tutorial_level_completed = 0;
  bool ftue_completed = false;
  // Ads shown in this hour and this day, and when each ends.
  int interstitialVideosHourWatched = 0;
  double interstitialVideosHourWatchedTime = 0;
  int interstitialVideosDaysWatched = 0;
  double interstitialVideosDayWatchedTime = 0;
  double interstitialCooldown = 0;  // none before
  // Since the last one.
  int interstitialIntervalWins = 0;
  int interstitialIntervalLoses = 0;
  // By event: how far the player is on its map.
  rt::Value event_progress = rt::Value::object();
  // By kind of request and friend.
  rt::Value last_social_channel_timestamp = rt::Value::object();
  rt::Value boosters = rt::Value::object();
  rt::Value pregame_boosters = rt::Value::object();
  rt::Value webTransition = rt::Value::object();

  void markSocialChannelTimestamp(std::string_view type, const rt::Value& friends, double timestamp);
};

// Competitions against other players.
struct UserPVPVO {
  static std::span<const Field<UserPVPVO>> fields();

  int race_lvl_start = 0;
  std::string race_event_id;
  double lastEventEndTime = 0;
  rt::Value pvp_events_rank = rt::Value::list();  // the last is today's
  rt::Value collection_pieces = rt::Value::object();
  rt::Value race_levels_won = rt::Value::object();
};

// The bandit boss's events.
struct UserCollaborativeVO {
  static std::span<const Field<UserCollaborativeVO>> fields();

  rt::Value grulokRank = rt::Value::list();
  rt::Value grulok_stars = rt::Value::object();
  rt::Value grulok_events_ranked = rt::Value::list();
};

// Which of a player's first steps have been reported.
struct UserTrackingVO {
  static std::span<const Field<UserTrackingVO>> fields();

  bool entrance = false;
  bool tutorial_complete = false;
  bool signup = false;
  bool signup_1 = false;
  bool signup_2 = false;
  bool social = false;
  int sale_count = 0;
  int sale_value = 0;
};

// A message of the inbox that only this device knows.
struct UserMessageVO {
  static std::span<const Field<UserMessageVO>> fields();
  // Without details that say nothing.
  rt::Value toJSONObject() const;

  std::string id;
  std::string sender;
  std::string type;
  std::string giftId;
  std::string giftType;
  std::string body;
  rt::Value data = nullptr;
};

}  // namespace match
