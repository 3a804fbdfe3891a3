/*
 * Runs games played by the computer and reports on them. The controller does the work and calls
 * back: it asks for the player's place through the Road methods, has the screen start each level,
 * and tells when a game is finished. Each finished game either moves the progress on or, after the
 * last one, puts up a result and takes this container away. What is shown and who decides the next
 * step depend on the session's flags, which are shared with the rest of the session and changed
 * here.
 */
#include "features/level/AiRun.h"

#include "app/NotificationType.h"
#include "features/Singleton.h"
#include "features/level/GameMainScreen.h"
#include "features/profile/User.h"
#include "ui/buttons/VSScaleButton.h"
#include "ui/popup/DynamicPopUp.h"

namespace match {
namespace {

constexpr std::string_view FONT = "BM-JUA";

std::string describe(const char* name, const AiResults::Scores& scores) {
  return rt::join(name, ": best ", scores.best, ", worst ", scores.worst, ", average ", scores.average, '\n');
}

}  // namespace

AiRun::AiRun(GameMainScreen& screen, Singleton& singleton)
    : _screen(screen), _singleton(singleton), _flags(singleton.sessionFlags()) {}

// Without a soak the flags stay as they are. With one, the flags that a finished or stopped level
// has cleared are set again.
void AiRun::prepare(SessionFlagsVO& flags) {
  if (!flags.soakingAllLevels) return;
  flags.aiMode = flags.loadingAllLevels = flags.playingAllLevels = flags.aiBonusMode = true;
  flags.aiManyMode = flags.screenshottingAllLevels = false;
}

void AiRun::onCreated() {
  // Made before the early return below, since start, requestLevel and takesOver use the controller
  // even when nothing is shown.
  _controller = rt::make<GameAIController>(_screen.board(), _flags, *this, _singleton.engine().timers);
  _controller->on<&AiRun::onAIFinishedOneGame>(GameAIController::FINISHED_ONE_GAME, *this);
  _controller->on<&GameMainScreen::startLevel>(GameAIController::READY_FOR_LEVEL, _screen);
  if (!_flags.aiManyMode && !_flags.loadingAllLevels) return;

  const double middle = LayoutUtils::stageHeight() / 2;
  _aiTextField = write(middle - 100, 24, _flags.loadingAllLevels ? "Loading Levels" : "AI is playing");
  // Just one of the two is made, the level field or the meter; showProgress tells by the null one
  // which text to write.
  if (_flags.loadingAllLevels) {
    _aiLevelField = write(middle, 20, {});
  } else {
    _aiProgress = rt::make<LoaderMeter>();
    _aiProgress->setPosition((LayoutUtils::stageWidth() - _aiProgress->width()) / 2, middle);
    addChild(_aiProgress);
  }
  const auto stop = rt::make<VSScaleButton>("stop", LabelButton::RED);
  stop->setPivot(stop->width() / 2, stop->height() / 2);
  stop->setPosition(LayoutUtils::stageWidth() / 2, middle + 200);
  stop->on<&GameAIController::cancelAI>("triggered", *_controller);
  addChild(stop);
  // Fills the level field, which was made empty, and sets the meter to its start.
  showProgress();
}

void AiRun::onDispose() {
  _controller->dispose();
  rt::Container::onDispose();
}

rt::Ref<rt::TextField> AiRun::write(double y, double size, const std::string& text) {
  // Three times the font size in height, so 60 for size 20: room for the two lines that
  // showProgress writes.
  const auto field =
      rt::make<rt::TextField>(LayoutUtils::stageWidth(), 3 * size, text, std::string(FONT), size, 0xFFFFFFu);
  field->setY(y);
  addChild(field);
  return field;
}

// ---- The player's place, for the controller

std::string AiRun::currentLevel() const {
  return _singleton.user()->currentLevel();
}

int AiRun::getEpisodeLevelCount() const {
  return _singleton.user()->getEpisodeLevelCount(_singleton.user()->currentEpisode(), false);
}

// Behind the last open level the player is sent back to it.
bool AiRun::nextLevel() {
  const std::string level = currentLevel();
  return _singleton.user()->nextLevel() && currentLevel() != level;
}

// ---- What comes of it

bool AiRun::takesOver(bool isWon) {
  // Comes first because prepare also sets playingAllLevels for a soak, and the branch below would
  // then advance the level and hide the end of the game.
  if (_flags.soakingAllLevels) {
    if (!isWon) GameAIController::incrementSoakLoss();
    return false;
  }
  if (_flags.playingAllLevels) _controller->advanceLevel(isWon);
  if (_flags.playingAllLevels || _flags.aiScoreCheckingMode || _flags.aiManyMode) return true;
  // A single game by the computer ends here: its mode goes off and the player sees the usual end.
  _flags.aiMode = false;
  return false;
}

void AiRun::onAIFinishedOneGame() {
  // With 10 games, an index of 9 still shows progress and 10 ends the run.
  if (_controller->getGameIndex() < _controller->getNumGames()) return showProgress();
  _flags.aiMode = false;
  // The order matters: the results read the won and lost counts that resetNums clears, and the
  // controller, which goes when this container is disposed.
  showResults();
  GameAIController::resetNums();
  removeFromParent(true);
}

void AiRun::showProgress() {
  const int index = _controller->getGameIndex();
  if (_aiProgress) {
    _aiProgress->update(static_cast<double>(index) / _controller->getNumGames());
    _aiTextField->setText(rt::join("AI played ", index, " of ", _controller->getNumGames()));
  }
  if (_aiLevelField) _aiLevelField->setText(rt::join("Level: ", currentLevel(), "\nLevel Count: ", index));
}

void AiRun::showResults() {
  // The flag is cleared as it is read, so a later run doesn't report screenshots again.
  if (std::exchange(_flags.screenshottingAllLevels, false))
    return showMessage("Screenshots", "Screenshots done\nCheck LevelScreens Folder", "Done");
  const AiResults& results = _controller->aiGameResults();
  const int games = static_cast<int>(results.games().size());
  const int won = GameAIController::getAINumWon(), lost = GameAIController::getAINumLost();
  // No single results were kept, but games were counted: 7 won and 3 lost give "won 7 of 10". With
  // no counts either, levels were only loaded.
  if (games == 0 && won + lost > 0) return showMessage(rt::join("won ", won, " of ", won + lost), {}, "done");
  if (games == 0)
    return showMessage(rt::join("loaded ", _controller->getGameIndex(), " levels"), _controller->resultDesc(),
                       "done");
  showMessage(rt::join("won ", results.won(), " of ", games),
              describe("Scores", results.scores()) + describe("Moves left", results.movesLeft()) +
                  describe("Goals left", results.goalsLeft()) + _controller->resultDesc(),
              "done");
}

void AiRun::showMessage(const std::string& title, const std::string& body, const std::string& button) {
  // The button's action holds the bus and not this object, which is removed right after the
  // message is shown.
  rt::make<DynamicPopUp>(
      DynamicPopUp::Message{
          .title = title,
          .body = body,
          .buttons = {{button, LabelButton::GREEN,
                       [&bus = _singleton.bus()] { bus.dispatchEventWith(NotificationType::EXIT_GAME); }}}})
      ->displayPopUp();
}

}  // namespace match
