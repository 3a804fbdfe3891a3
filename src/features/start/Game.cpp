#include "features/start/Game.h"

#include "app/NotificationType.h"
#include "app/device/PlatformUtil.h"
#include "config/ExperimentManager.h"
#include "config/GameConfig.h"
#include "config/LocalizationUtil.h"
#include "features/Singleton.h"
#include "features/harness/IntegrationTestManager.h"
#include "features/phone/PhoneServices.h"
#include "features/profile/User.h"
#include "features/screens/UIManager.h"
#include "features/start/DeviceVitalsManager.h"
#include "features/start/LoadingFlowManager.h"
#include "features/tracking/TrackingManager.h"
#include "gs/GS.h"
#include "gs/core/GSEvent.h"
#include "model/level/LevelLoader.h"

namespace match {
namespace {

using Track = TrackingManager;

// Stay for the whole run. Those that the game doesn't have are no harm.
const std::vector<std::string> PERMANENT_SCENES = {"popup",       "particle",     "common",  "game",
                                                   "game_banner", "title_screen", "costumes"};
constexpr std::string_view SEASON_SCENE = "title_season";
// In seconds.
constexpr double SESSION_PAUSE = 5;

// The way through loading, as the analysts count it.
enum Step {
  SINGLETON_SETUP = 1,
  FIRST_QUARTER = 2,
  LOADING_COMPLETE = 5,
  PLAY_CLICK = 6,
  SCREEN_COMPLETE = 7
};

bool isSeason() {
  using C = GameConfig;
  return C::HALLOWEEN_MODE || C::WINTER_MODE || C::VALENTINE_MODE || C::CINCODEMAYO_MODE || C::NEWYEAR_MODE ||
         C::STPATRICK_MODE || C::FALL_MODE || C::THANKSGIVING_MODE || C::EASTER_MODE || C::SUMMER_MODE ||
         C::MYSTERY_MODE;
}

}  // namespace

Game::Game(Singleton& singleton, std::string level) : _singleton(singleton), _level(std::move(level)) {
  setName("game");
}

void Game::start() {
  TrackingManager& tracking = _singleton.tracking();
  tracking.init();
  tracking.startSession();
  DeviceVitalsManager& vitals = _singleton.deviceVitalsManager();
  tracking.trackEvent(Track::APP_INIT_START,
                      rt::Value::object({{Track::AVAILABLE_SPACE, vitals.getDiskSpace()}}));
  // Their config was read before anybody could be told of the trials that ship.
  ExperimentManager::instance().report();
  vitals.beginFPSTracking();
  vitals.beginMemoryTracking();
  loadScenes();
  if (_singleton.gsInited()) return onServicesStarted();
  _singleton.bus().once(NotificationType::GS_INITED, *this, [this](rt::Event&) { onServicesStarted(); });
}

void Game::onServicesStarted() {
  _gsInitComplete = true;
  _singleton.engine().stage->on<&Game::onEnterFrame>("enterFrame", *this);
  _singleton.tracking().trackEvent(Track::APP_INIT_END);
  trackStep(SINGLETON_SETUP);
  for (const int step : std::exchange(_earlySteps, {})) trackStep(step);
  _singleton.tracking().initListeners();
  showTitle();
  if (gs::GS::isInitialized() && !_configApplied)
    gs::GS::api().on<&Game::runStartup>(gs::GSEvent::CONFIG_CHANGE, *this);
  // The pictures may have been quicker.
  if (_loadingAssetsComplete) runStartup();
}

// Who knows the game is led past the title, once they have told their age. A developer always is.
void Game::showTitle() {
  const bool knowsGame = _singleton.loadingFlowManager()->maxMenuCapReached();
  // Nor does a link wait that wants something.
  const bool isCalled = _singleton.phoneServices()->links().hasDeepLinkingEffect();
  const bool hasPlayer = !IntegrationTestManager::PASS_AGE_GATE;
  User& user = *_singleton.user();
  if (!hasPlayer && !user.hasEnteredAge()) user.setUserAge(IntegrationTestManager::DEFAULT_AGE);
  const bool waits =
      hasPlayer && _level.empty() && ((!knowsGame && !isCalled) || LoadingGameScreen::hasToAskAge());
  _loadingScreen = rt::make<LoadingGameScreen>(waits, true);
  _loadingScreen->on<&Game::onPlay>("complete", *this);
  _singleton.engine().stage->addChild(_loadingScreen);
}

void Game::loadScenes() {
  FolderAssetLoader& loader = _singleton.assetLoader();
  loader.on<&Game::onProgress>(FolderAssetLoader::ON_PROGRESS, *this);
  loader.enqueuePermanentScenes(PERMANENT_SCENES);
  if (isSeason()) loader.enqueuePermanentScenes({std::string(SEASON_SCENE)});
  loader.loadScenes(*this, [this] { onScenesLoaded(); });
}

void Game::onProgress(rt::Event& event) {
  const double done = event.data().number();
  if (_milestone < 3 && done * 4 >= _milestone + 1) trackStep(FIRST_QUARTER + _milestone++);
  if (_loadingScreen) _loadingScreen->updateProgress(done);
}

void Game::onScenesLoaded() {
  _singleton.assetLoader().off<&Game::onProgress>(FolderAssetLoader::ON_PROGRESS, *this);
  _loadingAssetsComplete = true;
  trackStep(LOADING_COMPLETE);
  if (_gsInitComplete) runStartup();
}

// Whatever comes first, the server's configs or the last picture.
void Game::runStartup() {
  if (!std::exchange(_configApplied, true)) {
    if (gs::GS::isInitialized()) gs::GS::api().off<&Game::runStartup>(gs::GSEvent::CONFIG_CHANGE, *this);
    _startupManager = rt::make<StartupManager>(_singleton);
    _startupManager->on<&Game::onStartupComplete>(StartupManager::COMPLETE, *this);
    _startupManager->start();
  }
  testGate();
}

void Game::onStartupComplete() {
  _startupManagerComplete = true;
  LocalizationUtil::loadLocals();
  // Its last step may have waited for something.
  testGate();
}

void Game::testGate() {
  if (!startupComplete() || std::exchange(_isOpen, true)) return;
  _singleton.phoneServices()->askForConsent([self = rt::Weak<Game>(this)] {
    if (self) self->openTitle();
  });
}

void Game::openTitle() {
  const rt::Ref<LoadingGameScreen> title = _loadingScreen;
  title->completeLoad();
  LevelLoader::loadDefault(false);
  // It may go on at once.
  title->postLoadActions();
  trackStep(SCREEN_COMPLETE);
}

void Game::onPlay() {
  if (std::exchange(_inited, true)) return;
  trackStep(PLAY_CLICK);
  auto screens = rt::make<rt::Container>();
  addChild(screens);
  _singleton.init(*screens);
  if (!_level.empty()) chooseLevel();
  if (IntegrationTestManager::INTEGRATION_TEST_ENABLED)
    IntegrationTestManager::instance().addListeners(_singleton);
  _singleton.bus().dispatchEventWith(NotificationType::APP_INIT_PLAY);
  if (gs::GS::isInitialized()) {
    trackSession();
    OrvoMobile::addEventListener<&Game::onConnectivity>(OrvoMobile::CONNECTIVITY_CHANGED, *this);
  }
  PlatformUtil::updateAreaInsets();
  _postStartupManager = rt::make<PostStartupManager>(_singleton);
  _postStartupManager->start();
  // A developer is led past the map.
  if (!_level.empty()) _singleton.bus().dispatchEventWith(NotificationType::START_GAME);
  // Only now, so that there is a picture at any time.
  std::exchange(_loadingScreen, nullptr)->removeFromParent(true);
}

// A developer hasn't always won his way there.
void Game::chooseLevel() {
  User& user = *_singleton.user();
  user.setCurrentLevel(_level);
  if (user.currentLevel() == _level) return;
  user.setUnlockedLevel(_level);
  user.setCurrentLevel(_level);
}

void Game::onEnterFrame(rt::Event& event) {
  _elapsedTime += event.data().number();
  if (_elapsedTime < 1) return;
  // What lies above a second is dropped, and nothing is made up after a pause.
  _elapsedTime = 0;
  if (_singleton.engine().stage->isActive())
    _singleton.bus().dispatchEventWith(NotificationType::SECOND_PASSED);
}

void Game::trackSession() {
  const rt::Value phone = OrvoMobile::deviceInfo();
  _singleton.tracking().trackEvent(
      Track::SESSION_DATA, rt::Value::object({{Track::BACKEND_ID, gs::GS::api().clientId().value_or("")},
                                              {Track::TOKEN_ID, phone["deviceToken"].text()},
                                              {"ziru", phone["ziru"].text()}}));
}

// One that comes and goes isn't told each time.
void Game::onConnectivity() {
  trackSession();
  OrvoMobile::removeEventListener<&Game::onConnectivity>(OrvoMobile::CONNECTIVITY_CHANGED, *this);
  _singleton.engine().timers.after(SESSION_PAUSE, *this, [this] {
    OrvoMobile::addEventListener<&Game::onConnectivity>(OrvoMobile::CONNECTIVITY_CHANGED, *this);
  });
}

// In their order: pictures may be quicker than the services, but a funnel begins with those.
void Game::trackStep(int step) {
  if (!_gsInitComplete) return _earlySteps.push_back(step);
  _singleton.tracking().trackEvent(Track::GAME_TUTORIALSTEP, rt::Value::object({{Track::STEP_NUM, step}}));
}

}  // namespace match
