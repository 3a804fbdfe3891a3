#include "features/forgotten/EndOfContentManager.h"

#include <algorithm>

#include "app/MathUtil.h"
#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "features/profile/User.h"
#include "model/level/UserUtil.h"

namespace match {
namespace {

using Type = NotificationType;

const rt::Value& config(std::string_view key) {
  return ModelManager::instance().data(ModelManager::EOC_EVENT_CONFIG)[key];
}

std::string nameOf(size_t stage) {
  return rt::join("stage_", stage);
}

}  // namespace

void EndOfContentManager::onCreated() {
  rt::Object::onCreated();
  _current = this;
  _services.questions.isPlayingEndOfContent.answer(*this, [this] { return userIsPlayingEOC(); });
  _services.bus.on(TUTORIAL_EOC_END, *this, [this](rt::Event&) {
    _services.user.addLeaderboardsTutorial(FTUE_EOC_TUTORIAL);
    _services.user.syncUser();
  });
}

bool EndOfContentManager::userIsPlayingEOC() const {
  return GameConfig::NEW_EOC && _services.user.hasWonLastLevel() && config("levelList").size() > 0 &&
         config("stages").size() > 0 && _boards.isRunning();
}

// ---- Levels

std::string EndOfContentManager::newestLevel(User& user) {
  const std::string forgotten = _current ? _current->getNextLevel() : "";
  const bool isOnMap = !user.services().questions.inEpicFiestaMap() && !LevelDef::inGrulok();
  return isOnMap && !forgotten.empty() ? forgotten : user.unlockedLevel();
}

std::vector<int> EndOfContentManager::order() const {
  std::vector<int> levels;
  for (const rt::Value& level : config("levelList").items()) levels.push_back(level.integer());
  MathUtil::setSeed(_boards.currentEventInstance()->endTime());
  levels = MathUtil::seededShuffle(std::move(levels));
  MathUtil::clearSeed();
  return levels;
}

std::string EndOfContentManager::getNextLevel() const {
  if (!userIsPlayingEOC()) return {};
  const std::vector<int> levels = order();
  return UserUtil::levelNumericToEp(levels[_boards.currentEventInstance()->score() % levels.size()]);
}

bool EndOfContentManager::isForgottenLevel(std::string_view level) const {
  if (level.empty() || _services.questions.inEpicFiestaMap() || LevelDef::inGrulok()) return false;
  return level == _begun || level == _won || level == getNextLevel();
}

void EndOfContentManager::attemptStarts(const LevelDef& level) {
  _begun.clear();
  _won.clear();
  if (level.event == 0 && isForgottenLevel(level.id())) _begun = level.id();
}

void EndOfContentManager::playNextLevel() {
  if (!userIsPlayingEOC()) return;
  _services.user.setCurrentLevel(getNextLevel());
  for (const Type::Name event : {Type::LEVEL_BUTTON_CLICK, Type::REQUEST_START_GAME, Type::DISABLE_BUTTONS})
    _services.bus.dispatchEventWith(event);
}

// Whoever has just won the last level of the map hasn't been here yet.
void EndOfContentManager::levelWon(const LevelDef& level, int, int unlockedBefore) {
  const bool wasHere = UserUtil::levelIDtoEp(unlockedBefore) > GameConfig::MAX_EPISODES;
  if (!wasHere || level.event != 0 || _services.questions.wasInEpicFiesta() || !isForgottenLevel(level.id()))
    return;
  _won = level.id();
  _boards.currentEventInstance()->onCompleteGame();
}

// ---- The land

EndOfContentManager::Stage EndOfContentManager::showStage() {
  EOCLeaderboardInstance& board = *_boards.currentEventInstance();
  const rt::Value& sizes = config("stages");
  const int score = board.score();
  const size_t last = sizes.size() - 1;
  if (score == 0) return {nameOf(0)};
  int first = 0;
  for (size_t i = 0; i < last; ++i) {
    const int next = first + sizes[nameOf(i)].integer();
    if (score < next) {
      const bool isNew = score == first && !board.wasStageShown(nameOf(i));
      if (isNew) board.stageShown(nameOf(i));
      return {nameOf(i), !isNew, isNew};
    }
    first = next;
  }
  return {nameOf(last), true};
}

bool EndOfContentManager::canShowFTUEPopUp() const {
  const auto& seen = _services.user.leaderboardsTutorials();
  return std::find(seen.begin(), seen.end(), FTUE_EOC_TUTORIAL) == seen.end() && userIsPlayingEOC();
}

void EndOfContentManager::showEndOfContentTutorial() {
  _services.bus.dispatchEventWith(Type::TUTORIAL_EVENT, false, FTUE_EOC_TUTORIAL);
}

}  // namespace match
