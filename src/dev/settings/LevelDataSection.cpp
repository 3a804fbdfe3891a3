/*
 * Moves the player's progress to where a test needs it, and switches a few settings that go with
 * levels. Typed levels pass through getEpisodeGameFormat before the user gets them. A change of
 * the unlocked level is followed by default data for the levels up to it and then by a sync, while
 * the current level is set without either.
 */
#include "app/Logging.h"
#include "app/StringUtil.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "controller/GameController.h"
#include "dev/settings/Sections.h"
#include "features/profile/GSUser.h"
#include "features/profile/User.h"
#include "features/tuning/VLRDynamicTuningServicesAPI.h"
#include "model/level/UserUtil.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

constexpr int ALL_TUTORIALS = 10000;

// "3_12" as it was typed, or the level of that number; "1_1" when there is no such level.
std::string getEpisodeGameFormat(const std::string& text, Singleton& game) {
  const std::vector<std::string_view> parts = StringUtil::split(text, '_');
  const auto part = [&](size_t place) {
    // A part that is absent or no number counts as 0, so "12" has no second part and is taken as a
    // level number below.
    return place < parts.size() ? rt::toInt(rt::leadingNumber(parts[place]).value_or(0)) : 0;
  };
  // "3_12" is kept as typed only if the user has level 12 in episode 3, on the map that is open
  // now.
  if (part(1) != 0 && game.user()->hasLevel(part(0), part(1), game.questions().inEpicFiestaMap()))
    return text;
  // "40" is turned into its episode form. "3_99" without such a level is not a whole number, so it
  // becomes 0 and ends as "1_1", as does "0".
  const int number = rt::toInt(rt::wholeNumber(text).value_or(0));
  return number < 1 ? "1_1" : UserUtil::levelNumericToEp(number);
}

void setUnlockedLevel(Singleton& game, const std::string& level) {
  User& user = *game.user();
  user.setUnlockedLevel(getEpisodeGameFormat(level, game));
  // The id is read back after the change, so the data reaches the new level and not the former
  // one.
  game.gsUser()->createLevelsDefaultData(user.unlockedLevelId());
  user.syncUser();
}

void setTutorials(User& user, int level) {
  user.user_game_data.tutorial_level_completed = level;
  // Only going back to 0 clears these as well; any other level leaves them alone.
  if (level == 0) user.clearEpicFiestaTutorialLevels();
  user.syncUser();
}

void unlockAllLevels(Singleton& game) {
  User& user = *game.user();
  game.gsUser()->ftueComplete();
  // Comes before the default data is made, since the unlocked id read there has to be the new one.
  // The sync stays last to carry all of the changes.
  user.unlockAllLevels();
  user.user_game_data.tutorial_level_completed = ALL_TUTORIALS;
  game.gsUser()->createLevelsDefaultData(user.unlockedLevelId());
  user.syncUser();
}

void raiseMaxEpisodes() {
  int configured = 0;
  // Counts the ids that are whole numbers above 0, so "1", "2" and "x" make 2.
  for (const auto& [id, episode] : ModelManager::instance().data(ModelManager::EPISODE_DICTIONARY).members())
    configured += rt::wholeNumber(id).value_or(0) > 0;
  // One press adds one episode until the count is reached: with a limit of 5 and 7 configured, two
  // presses lead to 7, and a third only logs.
  const bool hasMore = GameConfig::MAX_EPISODES < configured;
  if (hasMore) ++GameConfig::MAX_EPISODES;
  Logging::trace(rt::join(hasMore ? "MAX EPISODES = " : "MAX EPISODES (MAX IN DICTIONARY) = ",
                          GameConfig::MAX_EPISODES));
}

}  // namespace

FieldTable::Rows levelDataRows(Singleton& game) {
  User& user = *game.user();
  VLRDynamicTuningServicesAPI& tuning = *game.dynamicTuningServiceAPI();
  // The label starts with what the configuration in force says, and after a press shows what was
  // asked for. Both lambdas hold copies of this object and rely on sharing its content.
  rt::Value state = rt::Value::object({{"isTuned", tuning.dtsConfig().dtsEnabled}});
  return {
      {TableField::text(
           "Unlocked", [&user] { return user.unlockedLevel(); },
           [&game](const rt::Value& level) { setUnlockedLevel(game, level.text()); }),
       TableField::text(
           "Current", [&user] { return user.currentLevel(); },
           [&game](const rt::Value& level) {
             game.user()->setCurrentLevel(getEpisodeGameFormat(level.text(), game));
           })},
      {TableField::button("Unlock", [&game] { unlockAllLevels(game); }), TableField::note("Tutorial"),
       TableField::button("To 0", [&user] { setTutorials(user, 0); }),
       TableField::button("To 10k", [&user] { setTutorials(user, ALL_TUTORIALS); })},
      {TableField::button("+1 Max Episode", &raiseMaxEpisodes),
       TableField::button([] { return GameConfig::ENABLE_BUTTERFLY ? "BFLY:On" : "BFLY:Off"; },
                          [&game] {
                            GameConfig::ENABLE_BUTTERFLY = !GameConfig::ENABLE_BUTTERFLY;
                            // Follows the flip, so that a refresh finds the new value.
                            game.gameController()->refreshConfig();
                          })},
      // What is chosen here holds from the next start on.
      {TableField::button([state] { return state["isTuned"] ? "DTS: ON" : "DTS: OFF"; },
                          [&tuning, state]() mutable {
                            tuning.setCheatConfigEnable(!tuning.cheatConfigEnable());
                            state.set("isTuned", tuning.cheatConfigEnable());
                          })},
  };
}

}  // namespace match
