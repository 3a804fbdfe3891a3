// The operations that bring the profile into the player's state, whole each time, and the check of a saved
// state.

#include "features/profile/Operation.h"
#include "features/profile/User.h"

namespace match {
namespace {

constexpr size_t MOST_LEVELS = 5000;

void syncUser(const StateChange& change) {
  if (const User* user = User::current()) change.state.set("user", user->syncedForm());
}

void tutorialLevelCompleted(const StateChange& change) {
  User* user = User::current();
  const int level = change.parameters["level"].integer();
  if (!user || level <= user->user_game_data.tutorial_level_completed) return;
  user->user_game_data.tutorial_level_completed = level;
  syncUser(change);
}

void socialChannelTimestamp(const StateChange& change) {
  const rt::Value& parameters = change.parameters;
  if (User* user = User::current()) {
    user->user_game_data.markSocialChannelTimestamp(parameters["type"].text(), parameters["users"],
                                                    parameters["timestamp"].number());
  }
  syncUser(change);
}

// A list that has run wild would slow down every later save.
void checkSave(const StateChange& change) {
  for (const auto& [name, value] : change.state["gsUser"].members()) {
    rt::Value list = value;
    while (list.isList() && list.size() > MOST_LEVELS) list.removeAt(list.size() - 1);
  }
}

// A new installation finds what the server has kept of this player. The answer may come when the first level
// is already in play, so the one who has come further holds.
void recoverState(const StateChange& change) {
  const rt::Value& kept = change.parameters["state"];
  const rt::Value fresh = change.state["gsUser"];
  if (fresh["levels"].size() >= kept["gsUser"]["levels"].size()) return;
  for (const auto& [name, value] : kept.members()) change.state.set(name, value);
  rt::Value record = change.state["gsUser"];
  for (const auto& [name, value] : fresh.members()) {
    if (record[name].isNone()) record.set(name, value);
  }
}

// The same change under the names of those who ask for it.
void syncStats(const StateChange& change) {
  syncUser(change);
}
void unlockLevel(const StateChange& change) {
  syncUser(change);
}
void unlockNextEpisode(const StateChange& change) {
  syncUser(change);
}

[[maybe_unused]] const bool ARE_PROFILE_OPS_KNOWN[] = {
    Operation<checkSave>::known("com.vessoria.match.gs.syncop.CheckSaveOp"),
    Operation<recoverState>::known("com.vessoria.match.gs.syncop.RecoverStateOp"),
    Operation<syncUser>::known("com.vessoria.match.gs.syncop.SyncUserOp"),
    Operation<syncStats>::known("com.vessoria.match.gs.syncop.SyncStatsOp"),
    Operation<unlockLevel>::known("com.vessoria.match.gs.syncop.UnlockLevelOp"),
    Operation<unlockNextEpisode>::known("com.vessoria.match.gs.syncop.UnlockNextEpisodeOp"),
    Operation<tutorialLevelCompleted>::known("com.vessoria.match.gs.syncop.TutorialLevelCompletedOp"),
    Operation<socialChannelTimestamp>::known("com.vessoria.match.gs.syncop.SocialChannelTimestampOp")};

}  // namespace
}  // namespace match
