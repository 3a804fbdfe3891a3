#include "features/harness/IntegrationTestManager.h"

#include <algorithm>
#include <cstdio>

#include "app/NotificationType.h"
#include "app/StringUtil.h"
#include "config/DevelopersBuild.h"
#include "config/GameConfig.h"
#include "features/Singleton.h"
#include "features/harness/GoogleDocumentUtil.h"
#include "features/level/popups/PlayLevelPopup.h"
#include "features/profile/User.h"
#include "features/start/DeviceVitalsManager.h"
#include "model/level/LevelDictionary.h"
#include "model/level/LevelLoader.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/system/Launch.h"
#include "ui/popup/VSPopUpManager.h"

namespace match {
namespace {

constexpr std::string_view FIRST_LEVEL = "1_1", NO_LEVEL = "nonExist";
// Begins the line of each level, for whoever reads the log by machine.
constexpr std::string_view LOAD_ALL_LEVEL_TEST_PARSE_PREFIX = "##";
constexpr int KNOWS_ALL_TUTORIALS = 10000;
// The map may be built anew while a level begins.
constexpr int MOST_TRIES = 3;

std::string withTwoDecimals(double number) {
  char text[32];
  std::snprintf(text, sizeof text, "%.2f", number);
  return text;
}

}  // namespace

IntegrationTestManager& IntegrationTestManager::instance() {
  static const rt::Ref<IntegrationTestManager> manager = rt::make<IntegrationTestManager>();
  return *manager;
}

// ---- What is asked for

void IntegrationTestManager::parseParameters(const std::vector<std::string>& params) {
  std::string told;
  int position = 0;
  for (const std::string& param : params) {
    const size_t equals = param.find('=');
    // Links open the game too, and settings have a config's name before them.
    const bool isOther = param.find_first_of(":./") < equals;
    if (param.starts_with('-') || equals == std::string::npos || isOther) continue;
    if (!DevelopersBuild::IS_ONE) {
      if (!std::exchange(_isTold, true)) rt::logWarning("this build has no tests in it: ", param);
      return;
    }
    const std::string value = param.substr(equals + 1, param.find('=', equals + 1) - equals - 1);
    if (!read(param.substr(0, equals), value)) return;
    told += rt::join("Parameter ", position++, ": ", param, '\n');
  }
  if (!told.empty() && !_isContinued) log(told);
}

// False when the rest isn't to be read.
bool IntegrationTestManager::read(const std::string& name, const std::string& value) {
  const bool isOn = value == "true";
  if (name == "enabled") {
    INTEGRATION_TEST_ENABLED |= isOn;
    return isOn;
  }
  if (name == LOAD_ALL_LEVEL_TEST || name == IDLE_FRAME_RATE_TEST) {
    if (isOn) _testType = name;
  } else if (name == "startLevel") {
    _startLevel = value;
  } else if (name == "testLevelCount") {
    _levelsPerLaunch = rt::toInt(rt::toNumber(value));
  } else if (name == "idleSecond") {
    _idleSecond = rt::toInt(rt::toNumber(value));
  } else if (name == "graphicSetting") {
    _graphicSetting = rt::toInt(rt::toNumber(value));
  } else if (name == "continueTest") {
    _isContinued = true;
  } else if (name != "levels" && name != "seeds") {
    logWarning(rt::join("Unsupported param type '", name, "'!"));
  }
  return true;
}

void IntegrationTestManager::parseDebugParameters() {
  parseParameters({"enabled=true", "idleFrameRateTest=true", "startLevel=2150", "testLevelCount=3",
                   "idleSecond=15", "graphicSetting=3"});
}

void IntegrationTestManager::parseDefinedParameters() {
  _isDefined = true;
  parseParameters({"enabled=true", "loadAllLevelTest=true", "startLevel=1", "testLevelCount=500",
                   "idleSecond=10", "graphicSetting=0"});
}

void IntegrationTestManager::preSetup() {
  PASS_AGE_GATE = BLOCK_POPUP_FLOW_MANAGER = INTEGRATION_TEST_ENABLED && !_testType.empty();
  _levelsDone = _tries = 0;
}

void IntegrationTestManager::end() {
  release();
  if (_testType == IDLE_FRAME_RATE_TEST) DeviceVitalsManager::DISABLE_CHANGE = false;
  INTEGRATION_TEST_ENABLED = false;
  _game = nullptr;
  _testType = _startLevel = _log = {};
  _level = FIRST_LEVEL;
  _levelsPerLaunch = _graphicSetting = 0;
  _idleSecond = 0;
  _isContinued = _isDefined = false;
  preSetup();
}

// ---- The way from level to level

void IntegrationTestManager::addListeners(Singleton& game) {
  _game = &game;
  game.bus().once(NotificationType::APP_INIT_PLAY, *this, [this](rt::Event&) { init(); });
}

void IntegrationTestManager::init() {
  setup();
  if (!_isContinued) log("Init finished!");
}

void IntegrationTestManager::setup() {
  std::string told = rt::join("Do ", _testType, ".\n");
  if (!_testType.empty()) {
    User& user = *_game->user();
    told += rt::join("Levels per launch: ", _levelsPerLaunch, '\n');
    if (_testType == IDLE_FRAME_RATE_TEST) told += rt::join("Idle second: ", _idleSecond, '\n');
    GameConfig::MAX_EPISODES = std::max(GameConfig::MAX_EPISODES, GameConfig::MAX_EPISODES_PACKAGED);
    user.unlockAllLevels();
    user.user_game_data.tutorial_level_completed = KNOWS_ALL_TUTORIALS;
    user.syncUser();
    _level = _startLevel.empty() ? std::string(FIRST_LEVEL)
                                 : user.getLevelId(rt::toInt(rt::toNumber(_startLevel)));
    if (_level == NO_LEVEL) logWarning(rt::join("Level ", _startLevel, " non exist."));
    told += rt::join("Will start on: ", _level, '\n');
    listen();
  }
  if (!_isContinued) log(told + "Setup finished!");
}

// Every popup on the way is closed as a player closes it. Nobody bets, or touches anything.
void IntegrationTestManager::listen() {
  using Type = NotificationType;
  rt::EventDispatcher& bus = _game->bus();
  _game->engine().stage->setTouchable(false);
  bus.on<&IntegrationTestManager::onMapReady>(Type::MAP_READY_TWO, *this);
  bus.on<&IntegrationTestManager::onLevelStarted>(Type::START_GAME_SLIDER_END, *this);
  bus.on<&IntegrationTestManager::onLevelCompleted>(Type::COMPLETE_GAME, *this);
  bus.on(Type::PLAY_LEVEL_POPUP_DISPLAY_COMPLETE, *this, [this](rt::Event&) {
    _game->engine().timers.after(0, *this, [] {
      if (auto* popup = dynamic_cast<PlayLevelPopup*>(VSPopUpManager::getCurrentPopUp())) popup->onBtnClick();
    });
  });
  bus.on(Type::COMPLETE_GAME_POPUP_SHOW, *this, [this](rt::Event&) {
    _game->engine().timers.after(0, *this, [] {
      if (BaseGamePopup* popup = VSPopUpManager::getCurrentPopUp()) popup->closePopUp();
    });
  });
}

// The configs may have come anew since the last level.
void IntegrationTestManager::lockGraphicSetting() const {
  if (_testType != IDLE_FRAME_RATE_TEST) return;
  GameConfig::initForKey(_graphicSetting);
  GameConfig::initGraphicSettingForMap(_graphicSetting);
  DeviceVitalsManager::DISABLE_CHANGE = true;
}

void IntegrationTestManager::onMapReady() {
  if (++_tries > MOST_TRIES) {
    logError(rt::join("Level ", _level, " can't be played."));
    return exit(RETURN_CODE_ERROR);
  }
  lockGraphicSetting();
  GameConfig::HARD_WAGER_ENABLED = false;
  User& user = *_game->user();
  user.setCurrentLevelPure(getCurrentLevel());
  LevelLoader::removeEpisode(user.currentEpisode());
  LevelLoader::loadEpisode(user.currentEpisode(), [this, &user] {
    log(rt::join(LOAD_ALL_LEVEL_TEST_PARSE_PREFIX, "Test ", user.currentLevel(), ":", user.currentLevelId()));
    _game->engine().timers.after(
        0, *this, [this] { _game->bus().dispatchEventWith(NotificationType::REQUEST_START_GAME); });
  });
}

void IntegrationTestManager::onLevelStarted() {
  const double wait = _testType == IDLE_FRAME_RATE_TEST ? _idleSecond : 0;
  _game->engine().timers.after(wait, *this,
                               [this] { _game->bus().dispatchEventWith(NotificationType::COMPLETE_GAME); });
}

void IntegrationTestManager::onLevelCompleted() {
  if (_testType == IDLE_FRAME_RATE_TEST) trackFrameRate();
  addLevelCount();
}

void IntegrationTestManager::trackFrameRate() {
  const std::string rate = withTwoDecimals(_game->deviceVitalsManager().fps());
  log("FPS: " + rate);
  GoogleDocumentUtil::uploadDataThroughGoogleForm(
      _game->engine().system.http, GoogleDocumentUtil::LEVEL_IDLE_FRAME_RATE,
      rt::Value::object({{"device", _game->gsDescriptor()["deviceModel"]},
                         {"os", _game->engine().system.device.system()},
                         {"levelNumericId", std::to_string(_game->user()->currentLevelId())},
                         {"idleFrameRate", rate}}));
}

std::string IntegrationTestManager::getCurrentLevel() {
  if (!_testType.empty()) return _level;
  log("Use default level.");
  return std::string(FIRST_LEVEL);
}

void IntegrationTestManager::addLevelCount() {
  if (_testType.empty()) return logWarning("Not define addLevelCount!");
  _tries = 0;
  if (++_levelsDone == _levelsPerLaunch) return exit(RETURN_CODE_COUNT_LIMIT);
  User& user = *_game->user();
  const int episode = user.currentEpisode(), game = user.currentGame();
  if (game < user.getEpisodeLevelCount(episode, false)) {
    _level = LevelDef::id(episode, game + 1);
  } else if (episode >= user.unlockedEpisode()) {
    endCurrentTest();
  } else {
    _level = LevelDef::id(episode + 1, 1);
  }
}

void IntegrationTestManager::endCurrentTest(int returnCode) {
  log(_testType == LOAD_ALL_LEVEL_TEST ? "Load all level test finished." : "Idle frame rate test finished.");
  exit(returnCode);
}

void IntegrationTestManager::exit(int code) {
  release();
  rt::Launch& launch = _game->engine().system.launch;
  // An error in this very frame has ended it already.
  if (!launch.isEnding()) launch.exit(_isDefined ? 0 : code);
}

void IntegrationTestManager::log(const std::string& text) {
  _log += text + '\n';
  rt::logInfo("[IntegrationTestManager] ", text);
}

}  // namespace match
