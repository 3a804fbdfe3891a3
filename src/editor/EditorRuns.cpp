/*
 * Starts levels from the editor, with the session's flags saying whether the computer plays and
 * how it goes on. Each run replaces the flags through command(), sets EditorStatus::testing and
 * ends in start(), which makes the level the user's current one and sends the request. Flags and
 * testing are set before that request, so that whoever handles it finds them ready. The
 * constructor registers the answers that tell of a test and lead back from it.
 */
#include "editor/EditorRuns.h"

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "controller/ai/GameAIController.h"
#include "editor/EditorStatus.h"
#include "features/Singleton.h"
#include "features/profile/User.h"

namespace match {
namespace {

constexpr double QUICK = 100, WALKING = 10;

// What the game does by itself from now on; the rest of the session stays.
void command(Singleton& singleton, SessionFlagsVO next) {
  SessionFlagsVO& flags = singleton.sessionFlags();
  // Three fields are carried over before next replaces the flags; whatever else a caller doesn't
  // name goes back to its default.
  next.tutorialCompleted = flags.tutorialCompleted;
  next.currentFileName = flags.currentFileName;
  next.aiLevel = flags.aiLevel;
  flags = next;
}

}  // namespace

EditorRuns::EditorRuns(Singleton& singleton) : _singleton(singleton) {
  singleton.questions().isLevelTest.answer(singleton, [] { return EditorStatus::testing; });
  // The editor's screen has gone by the time that this is asked.
  singleton.questions().leaveLevelTest.answer(singleton, [&singleton] {
    // This holds the singleton and not the EditorRuns, so it doesn't need that object alive.
    // Without a test or the TabScreen class it changes nothing.
    const rt::Class* tabs = rt::Class::find("TabScreen");
    if (!EditorStatus::testing || !tabs) return false;
    command(singleton, {});
    tabs->run("open", {"mapEditorScreen"});
    return true;
  });
}

void EditorRuns::start(const LevelDef& level, double speed) {
  User& user = *_singleton.user();
  // A speed of 0, the default, leaves CORE_SPEED as it was.
  if (speed > 0) GameConfig::CORE_SPEED = speed;
  user.unlockTestEpisodes(level.episode);
  user.setCurrentEpisode(level.episode);
  user.setCurrentGame(level.game);
  user.setCurrentLevel(level.id());
  _singleton.bus().dispatchEventWith(NotificationType::REQUEST_START_GAME);
}

void EditorRuns::test(const LevelDef& level) {
  command(_singleton, {});
  EditorStatus::testing = true;
  start(level);
}

void EditorRuns::playOnce(const LevelDef& level) {
  command(_singleton, {.aiMode = true});
  EditorStatus::testing = true;
  start(level, QUICK);
}

void EditorRuns::playMany(const LevelDef& level, int times, double speed) {
  command(_singleton, {.aiMode = true, .aiScoreCheckingMode = true, .aiScoreCheckingTimes = times});
  EditorStatus::testing = true;
  start(level, speed);
}

void EditorRuns::soak(const LevelDef& level) {
  GameAIController::startSoak(_singleton.engine().clock,
                              [&engine = _singleton.engine()] { return engine.system.device.memoryUsed(); });
  _singleton.user()->unlockTestEpisodes();
  command(_singleton, {.aiMode = true,
                       .aiBonusMode = true,
                       .loadingAllLevels = true,
                       .playingAllLevels = true,
                       .soakingAllLevels = true});
  // While this is false, leaveLevelTest answers false and doesn't open the editor's screen.
  EditorStatus::testing = false;
  start(level);
}

void EditorRuns::photograph(const LevelDef& first) {
  _singleton.user()->unlockTestEpisodes();
  command(_singleton, {.aiMode = true, .screenshottingAllLevels = true});
  EditorStatus::testing = true;
  start(first);
}

void EditorRuns::goThrough(const LevelDef& first, bool shows, bool plays) {
  _singleton.user()->unlockTestEpisodes();
  command(_singleton, {.aiMode = true,
                       .aiManyMode = !plays,
                       .loadingAllLevels = true,
                       .showingAllLevels = shows,
                       .playingAllLevels = plays});
  EditorStatus::testing = true;
  // Showing or playing sets the speed to 10; with neither, start() gets 0 and leaves it alone.
  start(first, shows || plays ? WALKING : 0);
}

}  // namespace match
