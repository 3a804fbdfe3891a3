// Which levels exist, which are open to the player, and which one is chosen.

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "features/profile/User.h"
#include "gs/GS.h"
#include "model/level/LevelDictionary.h"
#include "model/level/UserUtil.h"

namespace match {
namespace {

struct Place {
  int episode;
  int game;
};

Place placeOf(std::string_view level) {
  const size_t line = std::min(level.find('_'), level.size());
  auto number = [](std::string_view text) { return rt::toInt(rt::leadingNumber(text).value_or(0)); };
  return {number(level.substr(0, line)), number(level.substr(std::min(line + 1, level.size())))};
}

constexpr ModelManager::Name FIESTA = ModelManager::EVENT_DICTIONARY,
                             GRULOK = ModelManager::GRULOK_LEVEL_DICTIONARY;
constexpr size_t MOST_HELPERS = 3;
// Anybody may be this one.
constexpr std::string_view ADMIN = "admin";

// The numeric id of an event's level, or `otherwise`.
int idIn(ModelManager::Name dictionary, std::string_view level, int otherwise) {
  const rt::Ref<LevelDef> found = LevelDictionary::find(level, dictionary);
  return found ? found->numericId : otherwise;
}

}  // namespace

User::Map User::map() const {
  if (_services.questions.inEpicFiestaMap()) return Map::FIESTA;
  return LevelDef::inGrulok() ? Map::GRULOK : Map::MAIN;
}

// ---- The chosen level

int User::currentEpisode() const {
  return map() == Map::FIESTA ? _services.questions.epicFiestaEvent() : _currentEpisode;
}

int User::currentGame() const {
  return map() == Map::FIESTA ? _services.questions.epicFiestaLevel() : _currentGame;
}

void User::setCurrentEpisode(int episode) {
  if (map() == Map::FIESTA) return;
  _currentEpisode = episode;
  store();
}

void User::setCurrentGame(int game) {
  if (map() != Map::FIESTA) setCurrentGamePure(game);
}

void User::setCurrentGamePure(int game) {
  _currentGame = game;
  store();
}

int User::currentLevelIndex() const {
  const GameQuestions& questions = _services.questions;
  const int event = map() == Map::GRULOK ? questions.grulokEvent() : questions.epicFiestaMapEvent();
  return UserUtil::indexFromEpisodeGame(currentEpisode(), currentGame(), event);
}

std::string User::currentLevel() {
  return map() == Map::MAIN ? currentLevelPure() : LevelDef::id(currentEpisode(), currentGame());
}

std::string User::currentLevelPure() {
  if (!isLevelUnlocked(_currentEpisode, currentGame())) {
    _currentEpisode = unlockedEpisodePure();
    _currentGame = unlockedGamePure();
  }
  if (!hasLevel(_currentEpisode, _currentGame)) {
    _currentEpisode = GameConfig::MAX_EPISODES;
    _currentGame = UserUtil::getMaxLevelForEpisode(_currentEpisode);
  }
  return LevelDef::id(_currentEpisode ? _currentEpisode : unlockedEpisodePure(), _currentGame);
}

void User::setCurrentLevel(std::string_view level) {
  const auto [episode, game] = placeOf(level);
  switch (map()) {
    case Map::FIESTA:
      if (LevelDictionary::find(level, FIESTA))
        setCurrentLevelId(idIn(FIESTA, currentLevel(), currentLevelId()));
      return;
    case Map::GRULOK:
      if (!LevelDictionary::find(level, GRULOK)) return;
      setCurrentEpisode(episode);
      setCurrentGame(game);
      setCurrentLevelId(idIn(GRULOK, currentLevel(), currentLevelId()));
      return;
    case Map::MAIN:
      if (!hasLevel(episode, game) || !isLevelUnlocked(episode, game)) return;
      setCurrentEpisode(episode);
      setCurrentGame(game);
      setCurrentLevelId(UserUtil::indexFromEpisodeGame(episode, game) + 1);
  }
}

void User::setCurrentLevelPure(std::string_view level) {
  const auto [episode, game] = placeOf(level);
  const bool inFiesta = map() == Map::FIESTA;
  if (!inFiesta && !isLevelUnlocked(episode, game)) return;
  if (!hasLevel(episode, game, inFiesta) && !hasLevel(episode, game, _services.questions.grulokEvent() != 0))
    return;
  setCurrentEpisode(episode);
  setCurrentGame(game);
  setCurrentLevelId(UserUtil::getCalculatedNumericId(episode, game));
}

void User::selectUnlocked() {
  _currentEpisode = unlockedEpisode();
  setCurrentGame(unlockedGame());
}

bool User::nextLevel() {
  const Map where = map();
  const bool inFiesta = where == Map::FIESTA;
  const GameQuestions& questions = _services.questions;
  if (hasLevel(_currentEpisode, currentGame() + 1, inFiesta)) {
    setCurrentGame(currentGame() + 1);
    setCurrentLevelId(currentLevelIndex() + 1);
    return true;
  }
  const int boss = questions.grulokEvent();
  if (where == Map::GRULOK && hasLevel(_currentEpisode, questions.grulokLevel(), boss != 0)) {
    setCurrentGame(currentGame() + 1);
    setCurrentLevelId(UserUtil::indexFromEpisodeGame(currentEpisode(), currentGame(), boss) + 1);
    return true;
  }
  if (!hasLevel(_currentEpisode + 1, 1, inFiesta)) return false;
  if (inFiesta) return true;
  ++_currentEpisode;
  setCurrentGame(1);
  setCurrentLevelId(currentLevelIndex() + 1);
  return true;
}

// ---- The furthest open level

int User::unlockedEpisodePure() const {
  return UserUtil::levelIDtoEp(user_game_data.unlocked_level_id);
}

int User::unlockedGamePure() const {
  return UserUtil::levelIDtoGame(user_game_data.unlocked_level_id);
}

int User::unlockedEpisode() {
  if (map() != Map::FIESTA) return unlockedEpisodePure();
  const int event = _services.questions.epicFiestaMapEvent();
  initEventObj(event);
  return event;
}

int User::unlockedGame() {
  switch (map()) {
    case Map::FIESTA:
      initEventObj(_services.questions.epicFiestaMapEvent());
      return _services.questions.epicFiestaLevel();
    case Map::GRULOK:
      initEventObj(_services.questions.grulokEvent());
      return _services.questions.grulokLevel();
    case Map::MAIN:
      break;
  }
  return unlockedGamePure();
}

void User::setUnlockedEpisodePure(int episode) {
  user_game_data.unlocked_level_id = UserUtil::indexFromEpisodeGame(episode, unlockedGamePure()) + 1;
}

void User::setUnlockedGamePure(int game) {
  user_game_data.unlocked_level_id = UserUtil::indexFromEpisodeGame(unlockedEpisodePure(), game) + 1;
}

void User::setUnlockedEpisode(int episode) {
  if (map() != Map::FIESTA) return setUnlockedEpisodePure(episode);
  eventProgress(_services.questions.epicFiestaMapEvent()).set("unlocked_episode", episode);
}

void User::setUnlockedGame(int game) {
  const Map where = map();
  if (where == Map::MAIN) return setUnlockedGamePure(game);
  const GameQuestions& questions = _services.questions;
  eventProgress(where == Map::FIESTA ? questions.epicFiestaMapEvent() : questions.grulokEvent())
      .set("unlocked_game", game);
}

std::string User::unlockedLevel() {
  return LevelDef::id(unlockedEpisode(), unlockedGame());
}

std::string User::unlockedLevelPure() const {
  const int episode = unlockedEpisodePure(), game = unlockedGamePure();
  if (hasLevel(episode, game, map() == Map::FIESTA)) return LevelDef::id(episode, game);
  return LevelDef::id(GameConfig::MAX_EPISODES, UserUtil::getMaxLevelForEpisode(GameConfig::MAX_EPISODES));
}

void User::setUnlockedLevel(std::string_view level) {
  const auto [episode, game] = placeOf(level);
  const bool inFiesta = map() == Map::FIESTA;
  if (!hasLevel(episode, game, inFiesta)) return;
  if (inFiesta) {
    setUnlockedEpisode(episode);
    setUnlockedGame(game);
  } else {
    user_game_data.unlocked_level_id = UserUtil::indexFromEpisodeGame(episode, game) + 1;
  }
  _services.bus.dispatchEventWith(NotificationType::UNLOCK_LEVEL);
}

int User::unlockedLevelId() {
  return map() == Map::FIESTA ? idIn(FIESTA, unlockedLevel(), 1) : user_game_data.unlocked_level_id;
}

int User::unlockedLevelIdPure() const {
  return UserUtil::indexFromEpisodeGame(unlockedEpisodePure(), unlockedGamePure()) + 1;
}

// ---- Which levels there are

bool User::hasLevel(int episode, int level, bool event) const {
  const GameQuestions& questions = _services.questions;
  if (event) {
    switch (map()) {
      case Map::FIESTA:
        return bool(LevelDictionary::find(LevelDef::id(questions.epicFiestaEvent(), level), FIESTA));
      case Map::GRULOK:
        return bool(LevelDictionary::find(LevelDef::id(questions.grulokEvent(), level), GRULOK));
      case Map::MAIN:
        return false;
    }
  }
  const bool isOpen = episode <= GameConfig::MAX_EPISODES ||
                      (GameConfig::CHEAT_MODE && episode <= GameConfig::MAX_EPISODES_PACKAGED);
  if (isOpen && level <= UserUtil::getMaxLevelForEpisode(episode)) return true;
  return bool(LevelDictionary::find(LevelDef::id(episode, level)));
}

bool User::isLevelUnlocked(int episode, int game) const {
  const int unlocked = unlockedEpisodePure();
  return _allLevelUnlocked || episode < unlocked || (episode == unlocked && game <= unlockedGamePure());
}

int User::getEpisodeLevelCount(int episode, bool event) const {
  int count = 0;
  while (hasLevel(episode, count + 1, event)) ++count;
  return count;
}

bool User::isCurrentLevelLastLevel() const {
  return map() == Map::MAIN && _currentEpisode + 1 > GameConfig::MAX_EPISODES &&
         !hasLevel(_currentEpisode, currentGame() + 1);
}

bool User::hasWonLastLevel() const {
  return unlockedEpisodePure() > GameConfig::MAX_EPISODES;
}

bool User::isPlayerAtEOC() const {
  return _currentEpisode == GameConfig::MAX_EPISODES && !hasLevel(_currentEpisode, currentGame() + 1);
}

int User::getNumericIdFrom(int episode, int game) const {
  const bool isThere = hasLevel(episode, game) && LevelDictionary::find(LevelDef::id(episode, game));
  return isThere ? UserUtil::indexFromEpisodeGame(episode, game) + 1 : -1;
}

std::string User::getLevelId(int numericId) const {
  if (numericId <= 0) return {};
  const bool inFiesta = map() == Map::FIESTA;
  int rest = numericId;
  for (int episode = 1; episode <= GameConfig::MAX_EPISODES; ++episode) {
    const int count = getEpisodeLevelCount(episode, inFiesta);
    if (rest <= count) return LevelDef::id(episode, rest);
    rest -= count;
  }
  return "nonExist";
}

void User::countTotalLevel() {
  _totalLevelCount = 0;
  for (int episode = 1; episode <= GameConfig::MAX_EPISODES; ++episode)
    _totalLevelCount += getEpisodeLevelCount(episode, map() == Map::FIESTA);
}

// New episodes may open while the game runs.
int User::totalLevelCount() {
  if (_totalLevelCount == 0 || map() == Map::MAIN) countTotalLevel();
  return _totalLevelCount;
}

rt::Ref<EpisodeDef> User::getEpisodeDef(int episode) const {
  const int wanted = map() == Map::FIESTA ? -1 : episode;
  const rt::Value& episodes = ModelManager::instance().data(ModelManager::EPISODE_DICTIONARY);
  auto found = [&](const rt::Value& value) {
    EpisodeDef* def = value.instance<EpisodeDef>();
    return def && def->id == wanted ? def : nullptr;
  };
  for (const rt::Value& each : episodes.items()) {
    if (EpisodeDef* def = found(each)) return def;
  }
  for (const auto& [id, each] : episodes.members()) {
    if (EpisodeDef* def = found(each)) return def;
  }
  return nullptr;
}

rt::Value User::getGoal(int levelId) const {
  const ModelManager::Name dictionary = map() == Map::GRULOK ? GRULOK : ModelManager::LEVEL_DICTIONARY;
  for (const auto& [id, value] : ModelManager::instance().data(dictionary).members()) {
    const LevelDef* level = value.instance<LevelDef>();
    if (level && level->numericId == levelId) return level->goals;
  }
  return rt::Value::list();
}

bool User::isHardLevel(int levelId) const {
  const rt::Value& levels = ModelManager::instance().data(ModelManager::LEVEL_DICTIONARY);
  return std::any_of(levels.members().begin(), levels.members().end(), [&](const rt::Value::Member& member) {
    const LevelDef* level = member.second.instance<LevelDef>();
    return level && level->numericId == levelId && level->hard();
  });
}

// ---- Going on after a win

bool User::unlockNextLevel() {
  const Map where = map();
  const GameQuestions& questions = _services.questions;
  // A side map's furthest level is the one in play.
  if (where == Map::MAIN && (_currentEpisode != unlockedEpisode() || currentGame() != unlockedGame())) {
    levelUpLevel.clear();
    return false;
  }
  if (!openNext()) return false;
  if (where == Map::MAIN) {
    levelUpLevel = unlockedLevel();
  } else if (where == Map::FIESTA) {
    // After the last one there is nowhere to go.
    levelUpLevel = questions.isEpicFiestaRunning()
                       ? LevelDef::id(questions.epicFiestaMapEvent(), questions.epicFiestaLevel())
                       : "";
  } else if (questions.grulokLevel() == questions.grulokLevelCount()) {
    levelUpLevel = LevelDef::id(questions.grulokEvent(), questions.grulokLevel());
  }
  user_game_data.last_unlocked_level_timestamp = TimeFormat::timestamp(_services.clock);
  return true;
}

void User::goOnAfterWin() {
  nextLevel();
  if (map() == Map::MAIN && !isLevelUnlocked(currentEpisode(), currentGame()))
    setCurrentLevel(unlockedLevel());
}

// False when there is nothing that could be opened.
bool User::openNext() {
  const Map where = map();
  const GameQuestions& questions = _services.questions;
  rt::EventDispatcher& bus = _services.bus;
  if (hasLevel(unlockedEpisode(), unlockedGame() + 1, where != Map::MAIN)) {
    setUnlockedGame(unlockedGame() + 1);
    if (where == Map::FIESTA) questions.addEpicFiestaLevel();
    if (where == Map::GRULOK) questions.addGrulokLevel();
    bus.dispatchEventWith(NotificationType::UNLOCK_LEVEL);
    return true;
  }
  if (where == Map::FIESTA) {
    if (questions.epicFiestaLevel() <= questions.epicFiestaLevelCount()) questions.addEpicFiestaLevel();
    return true;
  }
  if (where == Map::GRULOK) {
    if (questions.grulokLevel() > questions.grulokLevelCount()) return true;
    questions.addGrulokLevel();
    levelUpLevel = LevelDef::id(questions.grulokEvent(), questions.grulokLevel());
    return true;
  }
  if (hasLevel(unlockedEpisode() + 1, 1)) {
    setUnlockedEpisode(unlockedEpisode() + 1);
    setUnlockedGame(1);
    bus.dispatchEventWith(NotificationType::EPISODE_UNLOCKED);
  } else if (isCurrentLevelLastLevel()) {
    // Everything is won: the first level of an episode that doesn't exist yet.
    setUnlockedGame(unlockedGame() + 1);
  } else {
    return false;
  }
  bus.dispatchEventWith(NotificationType::UNLOCK_LEVEL);
  return true;
}

void User::reportUnlock() {
  GSUser::syncOp("UnlockLevelOp",
                 rt::Value::object({{"level", unlockedLevel()},
                                    {"timestamp", user_game_data.last_unlocked_level_timestamp},
                                    {"episodeLock", _episodeLock}}));
  GSUser::setIdentifier("unlockedLevelId", std::to_string(unlockedLevelId()));
}

void User::unlockAfterWin() {
  if (!unlockNextLevel()) return;
  reportUnlock();
  _services.bus.dispatchEventWith(NotificationType::USER_LEVEL_UP, false, unlockedLevelId());
  _services.questions.trackEvent("LEVEL_UP", {});
}

void User::endOfContentNextLevel() {
  const int episode = unlockedEpisode(), game = unlockedGame();
  if (episode >= GameConfig::MAX_EPISODES) return;
  if (getLevelScore(episode, game, _services.questions.epicFiestaMapEvent()) == 0) return;
  openUnseen();
}

void User::openUnseen() {
  selectUnlocked();
  if (!unlockNextLevel()) return;
  selectUnlocked();
  levelUpLevel.clear();
  reportUnlock();
}

void User::setOpenWin(rt::Value win) {
  _openWin = std::move(win);
  store();
}

void User::restoreLevelSet() {
  _services.questions.leaveGrulokMap();
  _currentEpisode = unlockedEpisodePure();
  setCurrentGamePure(unlockedGamePure());
  setCurrentLevelId(unlockedLevelIdPure());
}

void User::unlockAllLevels() {
  _allLevelUnlocked = true;
  user_game_data.unlocked_level_id = UserUtil::getEpisodeInfo(GameConfig::MAX_EPISODES).maxLevelNumericId;
}

int User::unlockTestEpisodes(int episodes) {
  if (episodes == -1) {
    for (const auto& [id, value] : ModelManager::instance().data(ModelManager::LEVEL_DICTIONARY).members()) {
      if (const LevelDef* level = value.instance<LevelDef>()) episodes = std::max(episodes, level->episode);
    }
  }
  GameConfig::MAX_EPISODES = std::max(GameConfig::MAX_EPISODES, episodes);
  unlockAllLevels();
  return GameConfig::MAX_EPISODES;
}

int User::getLevelScore(int episode, int game, int event) const {
  return _services.record.getScoreForLevel(UserUtil::indexFromEpisodeGame(episode, game, event), event, game);
}

int User::getLevelStars(int episode, int game, int event) const {
  return _services.record.getStarsForLevel(UserUtil::indexFromEpisodeGame(episode, game, event), event, game);
}

int User::getLevelFails(int episode, int game, int event) const {
  return _services.record.getLossesForLevel(UserUtil::indexFromEpisodeGame(episode, game, event), event,
                                            game);
}

// ---- The lock of the next episode, and events

void User::addUnlockEpisodeHelper(const rt::Value& message) {
  const rt::Value& helper = message["fromId"];
  if (!_episodeLock || _episodeLockHelpers.size() >= MOST_HELPERS) return;
  if (!message["data"] || rt::toNumber(message["data"]["episode"]) != unlockedEpisode()) return;
  for (const rt::Value& each : _episodeLockHelpers.items()) {
    if (each["userId"] == helper && helper.text() != ADMIN) return;
  }
  _episodeLockHelpers.push(rt::Value::object({{"userId", helper}}));
  syncUser();
  _services.bus.dispatchEventWith(NotificationType::EPISODE_LOCK_HELPERS_CHANGE);
}

// Shared: what is set in it is set in the profile.
rt::Value User::eventProgress(int event) {
  const std::string key = std::to_string(event);
  if (!user_game_data.event_progress[key]) {
    user_game_data.event_progress.set(
        key,
        rt::Value::object({{"stats", rt::Value::list()}, {"claimed_reward", 0}, {"unlocked_level_id", 1}}));
  }
  return user_game_data.event_progress[key];
}

void User::clearEventObj() {
  user_game_data.event_progress.set(std::to_string(_services.questions.epicFiestaEvent()), nullptr);
}

}  // namespace match
