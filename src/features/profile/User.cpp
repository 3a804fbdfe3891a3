// How the profile is kept and brought back.

#include "features/profile/User.h"

#include "app/SimpleRequirement.h"
#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "model/level/UserUtil.h"

namespace match {
namespace {

// Begins with a fresh record, so nothing of a former one survives. A field that `fillRecord`
// leaves alone keeps its initial value, such as 1 for `unlocked_level_id`.
template <class Record>
Record recordOf(const rt::Value& data) {
  Record record;
  fillRecord(record, data);
  return record;
}

// Anything but an object, such as null or a list, becomes an empty object, so that the members
// filled from it can be relied on to hold one.
rt::Value objectOf(const rt::Value& data) {
  return data.isObject() ? data : rt::Value::object();
}

}  // namespace

// The newest user becomes the current one. The reference is weak and doesn't keep the user alive,
// which is why those who ask for it check for null.
User::User(const Services& services) : _services(services) {
  _current = this;
}

// What conditions in configs may ask of the player.
void User::onCreated() {
  using Answer = rt::Value (*)(User & user);
  // The lambdas capture nothing, so they convert to plain function pointers and the table can be
  // constexpr.
  static constexpr std::pair<std::string_view, Answer> answers[] = {
      {"current_level", [](User& user) { return rt::Value(user.currentLevelId()); }},
      {"current_game", [](User& user) { return rt::Value(user.currentGame()); }},
      {"current_episode", [](User& user) { return rt::Value(user.currentEpisode()); }},
      {"unlocked_level", [](User& user) { return rt::Value(user._services.record.currentLevel()); }},
      {"unlocked_game", [](User& user) { return rt::Value(user.unlockedGame()); }},
      {"unlocked_episode", [](User& user) { return rt::Value(user.unlockedEpisode()); }},
      {"play_days", [](User& user) { return rt::Value(user._services.questions.playDays()); }},
      {"play_sessions", [](User& user) { return rt::Value(user._services.questions.playSessions()); }},
      {"start_time", [](User& user) { return rt::Value(TimeFormat::timestamp(user._services.clock)); }}};
  for (const auto& [type, answer] : answers) {
    // What is registered here doesn't hold on to this user: it looks up the current one each time
    // a condition asks, and answers with an empty value if there is none.
    RequirementChecker::answer(type, [answer = answer] {
      User* user = current();
      return user ? answer(*user) : rt::Value();
    });
  }
}

std::span<const Field<User>> User::fields() {
  // The strings are the keys in the stored entry. Changing one, even the odd
  // "_leaderboardsTutorials", would make `recover` find nothing under it and leave the member at
  // its default.
  static constexpr Field<User> all[] = {field<&User::_currentEpisode>("current_episode"),
                                        field<&User::_currentGame>("current_game"),
                                        field<&User::_lollipops>("lollipops"),
                                        field<&User::_userAge>("user_age"),
                                        field<&User::_currentStreak>("current_streak"),
                                        field<&User::_epicFiestaTutorials>("epicFiestaTutorials"),
                                        field<&User::_leaderboardsTutorials>("_leaderboardsTutorials"),
                                        field<&User::_hardLevelsPlayed>("hardLevelsPlayed"),
                                        field<&User::_ccpaAccepted>("ccpaAccepted"),
                                        field<&User::lastBuild>("last_build"),
                                        field<&User::buildsAsUnderage>("builds_underage"),
                                        field<&User::firstBuild>("first_build"),
                                        field<&User::buildsPlayed>("builds_played"),
                                        field<&User::_hasFacebookConnected>("hasFacebookConnected"),
                                        field<&User::_hasFacebookLiked>("hasFacebookLiked"),
                                        field<&User::_hasFacebookDismissed>("hasFacebookDismissed"),
                                        field<&User::_hasClaimedComeBackRewards>("hasClaimedComeBackRewards"),
                                        field<&User::_hasReconnectReward>("hasReconnectReward"),
                                        field<&User::sanitizedAmazonPurchases>("sanitizedAmazonPurchases"),
                                        field<&User::_seenStorableBoosters>("seenStorableBoosters"),
                                        field<&User::user_leaderboards>("user_leaderboards"),
                                        field<&User::_seenPrivacyPolicy>("seenPrivacyPolicy2025"),
                                        field<&User::_openWin>("open_win")};
  return all;
}

rt::Value User::persist(std::string_view /*key*/) {
  // Adds to the plain fields what has no row in the table. Of `user_game_data` only the event
  // progress and the furthest open level go along, which lets the device be ahead of the state at
  // the next start.
  rt::Value blob = recordObject(*this);
  blob.set("user_game_data_event_progress", user_game_data.event_progress);
  blob.set("unlocked_level_id", user_game_data.unlocked_level_id);
  rt::Value messages = rt::Value::object();
  for (const auto& [id, message] : _user_messages) messages.set(id, message.toJSONObject());
  blob.set("user_messages", messages);
  return blob;
}

void User::recover(std::string_view /*key*/, uint32_t /*storedVersion*/, const rt::Value& blob) {
  // Remembered before the fields are filled, so that the coins are announced at the end only if
  // they really changed.
  const int coins = _lollipops;
  for (const Field<User>& field : fields()) {
    const rt::Value& value = blob[field.name];
    // An age or a row of 0 says nothing.
    const bool isSilent = !value && (field.name == "user_age" || field.name == "current_streak");
    // A missing value leaves the member as it is. So does a stored 0 for the age or the streak: a
    // user who already has the age 20 keeps it. For other fields a 0 or false is taken over.
    if (!value.isNone() && !isSilent) field.set(*this, value);
  }
  if (const rt::Value& progress = blob["user_game_data_event_progress"]; progress.isObject())
    user_game_data.event_progress = progress;
  if (const rt::Value& id = blob["unlocked_level_id"]; !id.isNone())
    user_game_data.unlocked_level_id = fieldValue<int>(id);
  // Unlike the fields, messages are replaced as a whole: one that the entry lacks is gone
  // afterwards, and an entry without messages empties the map.
  _user_messages.clear();
  for (const auto& [id, message] : blob["user_messages"].members())
    _user_messages[id] = recordOf<UserMessageVO>(message);
  if (_lollipops != coins) announceCoins();
}

// The clone cuts the tie to the live profile. Without it, scores, leaderboards and helpers would
// be shared with whoever gets the result, and changes there would show up here.
rt::Value User::toJSONObject() const {
  return rt::Value::object({{"episodeLock", _episodeLock},
                            {"episodeLockHelpers", _episodeLockHelpers},
                            {"user_game_data", recordObject(user_game_data)},
                            {"user_stats", recordObject(user_stats)},
                            {"user_game_scores", user_game_scores},
                            {"tracking", recordObject(tracking)},
                            {"user_pvp", recordObject(user_pvp)},
                            {"user_leaderboards", user_leaderboards},
                            {"user_collaborative", recordObject(user_collaborative)}})
      .clone();
}

rt::Value User::syncedForm() const {
  rt::Value form = toJSONObject();
  // Refers to the object inside `form`, so the removal takes effect there. The profile itself
  // keeps its chosen level, since `form` is a clone.
  rt::Value progress = form["user_game_data"];
  progress.remove("current_level_id");
  return form;
}

void User::fromJSONObject(const rt::Value& data) {
  // Copied first, so that the lists and objects kept below aren't shared with the caller's data.
  const rt::Value copy = data.clone();
  _episodeLock = bool(copy["episodeLock"]);
  _episodeLockHelpers = copy["episodeLockHelpers"].isList() ? copy["episodeLockHelpers"] : rt::Value::list();
  // Must be asked before the records are replaced: the line below overwrites the chosen level's
  // id, which the synced form doesn't carry, and the open levels along with it.
  const std::string chosen = currentLevel();
  user_game_data = recordOf<UserGameDataVO>(copy["user_game_data"]);
  // Older games told the progress by episode and game.
  user_game_data.unlocked_level_id = std::max(
      user_game_data.unlocked_level_id,
      UserUtil::indexFromEpisodeGame(user_game_data.unlocked_episode, user_game_data.unlocked_game) + 1);
  user_stats = recordOf<UserStatsVO>(copy["user_stats"]);
  tracking = recordOf<UserTrackingVO>(copy["tracking"]);
  user_pvp = recordOf<UserPVPVO>(copy["user_pvp"]);
  user_collaborative = recordOf<UserCollaborativeVO>(copy["user_collaborative"]);
  user_game_scores = objectOf(copy["user_game_scores"]);
  user_leaderboards = objectOf(copy["user_leaderboards"]);
  // The new progress may fall short of the old one. The level chosen before is kept only if it is
  // still open; otherwise the furthest open one is chosen.
  setCurrentLevel(isLevelUnlocked(_currentEpisode, currentGame()) ? chosen : unlockedLevel());
  // Or else the next start would take up what this has replaced.
  store();
}

void User::fromJSONObjectAtStart(const rt::Value& data) {
  // Taken before the call below replaces it. If the device is at 57 and the state at 55, 57 is put
  // back and sent on, so both agree again. If the state is at 60, or level with the device, its
  // value stands and nothing is sent.
  const int kept = user_game_data.unlocked_level_id;
  fromJSONObject(data);
  if (kept <= user_game_data.unlocked_level_id) return;
  user_game_data.unlocked_level_id = kept;
  syncUser();
}

void User::init() {
  // Only a negative number means that the first coins were never granted. A player who has spent
  // everything has 0 and gets none.
  if (_lollipops < 0) grantFirstCoins("first_launch", true);
  _currentStreak = std::max(_currentStreak, 0);
  selectUnlocked();
  checkOldPurchases();
  endOfContentNextLevel();
}

// Sends the stats alone, which spares building the whole profile when only counters or flags have
// changed.
void User::syncStats() const {
  GSUser::syncOp("SyncStatsOp", rt::Value::object({{"user_stats", recordObject(user_stats)}}));
}

// Sends the synced form, so the chosen level stays on this device.
void User::syncUser() const {
  GSUser::syncOp("SyncUserOp", rt::Value::object({{"user", syncedForm()}}));
}

bool User::showDevTool() const {
  // Read from the game's config at each call and not remembered, so it follows the config that is
  // loaded at the time.
  return bool(ModelManager::instance().data(ModelManager::GAME_CONFIG)["devTool"]);
}

}  // namespace match
