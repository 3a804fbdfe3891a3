/*
 * Starts the game in its window and sees it through to its end. The constructor shows a splash,
 * makes the Singleton, connects the listeners and then starts the Game beneath the splash, which
 * leaves shortly after GS is up. From then on the window leads: losing focus silences the sounds
 * and ends the tracked session, and regaining it undoes both. The Back key goes through goBack,
 * which finds the topmost thing that may answer it. Failures from anywhere arrive in onError. The
 * destructor takes things down so that nothing closing can open something new.
 */
#include "features/start/Application.h"

#include <memory>
#include <utility>

#include "app/Logging.h"
#include "app/NotificationType.h"
#include "app/device/NativeLibrary.h"
#include "app/device/PlatformUtil.h"
#include "app/device/Ratings.h"
#include "assets/AssetManager.h"
#include "assets/RestingPictures.h"
#include "assets/Sounds.h"
#include "controller/GameController.h"
#include "features/ads/TestVideoPopUp.h"
#include "features/competitions/PVPDataManager.h"
#include "features/events/LiveFeatures.h"
#include "features/harness/IntegrationTestManager.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/phone/PhoneServices.h"
#include "features/promotions/CRMManager.h"
#include "features/reminders/LocalNotificationsManager.h"
#include "features/screens/UIManager.h"
#include "features/social/ConnectToFacebookPopup.h"
#include "features/title/SplashScreenBackground.h"
#include "features/tracking/CrashUploader.h"
#include "features/tracking/TrackingManager.h"
#include "gs/core/Logger.h"
#include "runtime/core/Json.h"
#include "runtime/system/Launch.h"
#include "ui/popup/VSPopUpManager.h"

namespace match {
namespace {

// In seconds.
constexpr double SPLASH_STAYS = 0.1, SOUND_RETURNS = 0.5, LONGEST_IN_BACKGROUND = 900;
// One name for both ends of a timespan: onDeactivate starts it and onActivate tracks it.
constexpr std::string_view COMING_BACK = TrackingManager::RESUMESESSION_FIRSTSCENE;

void readTests(rt::Event& event) {
  std::vector<std::string> words;
  for (const rt::Value& word : event.data().items()) words.push_back(word.text());
  IntegrationTestManager& tests = IntegrationTestManager::instance();
  tests.parseParameters(words);
  // The debug parameters are for a debug run alone; a full test run goes to preSetup instead.
  if (IntegrationTestManager::INTEGRATION_TEST_DEBUG_ENABLED &&
      !IntegrationTestManager::INTEGRATION_TEST_ENABLED)
    tests.parseDebugParameters();
  if (IntegrationTestManager::INTEGRATION_TEST_ENABLED) tests.preSetup();
}

}  // namespace

Application::Application(rt::Engine& engine, const Options& options) : _engine(engine) {
  // Set before all else, so that failures while the game is being built are heard too. The
  // Singleton doesn't exist at that point, which is why onError checks for it.
  rt::Failure::listener = [this](const rt::Failure& failure) { onError(failure); };
  engine.system.launch.on(rt::Launch::INVOKED, *this, &readTests);
  showSplash();
  _singleton = std::make_unique<Singleton>(engine, options.build);
  _singleton->seed = options.seed;
  // Only possible now, because watching the cover needs the assets of the Singleton.
  keepCover();
  engine.stage->on<&Application::keepCover>("resize", *this);
  OrvoMobile::setDisplayCutoutMode(DisplayCutoutMode(DisplayCutoutMode::SHORT_EDGES));
  OrvoMobile::addEventListener(OrvoMobile::DISPLAY_CUTOUT_CHANGED_EVENT, *this,
                               [](rt::Event&) { PlatformUtil::updateAreaInsets(); });
  listen();
  keepSpeakerOpen();
  _game = rt::make<Game>(*_singleton, options.level);
  // At the bottom of the stage, so the splash stays on top of the game while it starts.
  engine.stage->addChildAt(_game, 0);
  _game->start();
}

Application::~Application() {
  release();
  IntegrationTestManager::instance().end();
  // The listener holds this object, so it has to go before the object does.
  rt::Failure::listener = {};
  _confirmQuitGamePopUp = nullptr;
  // What closes now leads to no other popup or screen.
  if (PopupFlowManagerV2* flow = _singleton->popupFlowManager()) flow->release();
  UiKit::instance().popups->dispose();
  if (UIManager* screens = _singleton->uiManager()) screens->dispose();
  _engine.stage->removeChildren(0, -1, true);
  // The game was made with a reference to the Singleton, so it goes first and the Singleton last.
  _game = nullptr;
  _singleton = nullptr;
}

// There before anything else is read. The title begins with the same picture.
void Application::showSplash() {
  _splash = SplashScreenBackground::create(_engine);
  if (!_splash) return;
  _engine.stage->addChild(_splash);
  // Draws at once, without letting time pass; otherwise the splash would wait until the
  // constructor is through.
  _engine.frame(0);
}

// A window that grows may want another one.
void Application::keepCover() {
  // The former cover is held until the comparison is done. A resize that yields the same texture
  // doesn't watch it a second time.
  const rt::Ref<rt::Texture> last = std::exchange(_cover, SplashScreenBackground::texture(_engine));
  if (_cover && _cover != last)
    SplashScreenBackground::watch(*_cover, _engine, _singleton->assets().restingPictures());
}

void Application::listen() {
  rt::Window& window = *_engine.window;
  window.on<&Application::onActivate>("activate", *this);
  window.on<&Application::onDeactivate>("deactivate", *this);
  window.on<&Application::onExiting>("exiting", *this);
  window.setKeepAwake(true);
  _engine.stage->on<&Application::onKeyDown>("keyDown", *this);
  // They aren't the game's, so they are written down and nothing else.
  NativeLibrary::all().on(ANEUncaughtErrorEvent::UNCAUGHT_ERROR, *this, [](rt::Event& event) {
    const NativeError& error = static_cast<ANEUncaughtErrorEvent&>(event).error;
    Logging::trace(rt::writeJson(error.nativeData), error.getStackTrace());
  });
  // The address of the server is in the GS descriptor, so the network is watched only from here
  // on.
  _singleton->bus().once(NotificationType::GS_INITED, *this, [this](rt::Event&) {
    _engine.timers.after(SPLASH_STAYS, *this, [this] {
      if (_splash) std::exchange(_splash, nullptr)->removeFromParent(true);
    });
    // Our own server says whether we are online; without one there is nobody to ask.
    _network = rt::make<NetStatusMonitor>(_engine.system.network, _engine.timers,
                                          _singleton->gsDescriptor()["http"]["url"].text());
    _network->on(NotificationType::NETWORK_STATUS_CHANGED, *this,
                 [this](rt::Event& event) { _singleton->setNetworkAvailable(event.data().boolean()); });
    _network->start();
  });
}

// Some Android phones stop an app whose speaker opens and closes all the time.
void Application::keepSpeakerOpen() {
  // A clip the game has anyway is looped at volume 0, which keeps the speaker in use without being
  // heard.
  if (!PlatformUtil::isAndroid()) return;
  rt::SoundGroup& group = _engine.sounds->group("silence");
  if (const rt::Ref<rt::SoundClip> clip =
          DynamicEmbeddedAssets(_engine.system.content).sound(Sounds::SOUND_GEM_FALL))
    group.add("silence", clip);
  group.play("silence", {.volume = 0, .loop = true});
}

void Application::setSounds(bool areHeard) {
  for (rt::SoundGroup* group : {&Sounds::musicManager(), &Sounds::soundManager(), &Sounds::voManager()})
    group->setVolume(areHeard ? 1 : 0);
}

void Application::onDeactivate() {
  for (rt::SoundGroup* group : {&Sounds::musicManager(), &Sounds::soundManager(), &Sounds::voManager()})
    group->pauseAll();
  _engine.sounds->pauseUngrouped();
  // Pausing alone wouldn't do: onActivate resumes the sounds at once, and the volume of 0 keeps
  // them unheard for another half second. The volume returns only if the window is still active by
  // then, so a quick switch away stays silent.
  setSounds(false);
  // On Android the window closes after 900 seconds, or 15 minutes, away. Coming back sooner
  // cancels this in onActivate.
  if (PlatformUtil::isAndroid())
    _backgroundExit = _engine.timers.after(LONGEST_IN_BACKGROUND, *this, [this] { _engine.window->close(); });
  TrackingManager& tracking = _singleton->tracking();
  tracking.flush();
  tracking.endSession();
  tracking.startTimespanTrack(COMING_BACK);
  _singleton->setAppInBackground(true);
  if (auto* reminders = _singleton->localNotificationsManager()) reminders->onAppDeactivate();
  Ratings::setActive(false);
}

void Application::onActivate() {
  // The exchange leaves 0 behind, so a timer is cancelled only once. It's 0 as well when none was
  // set, as on other platforms.
  _engine.timers.cancel(std::exchange(_backgroundExit, 0));
  for (rt::SoundGroup* group : {&Sounds::musicManager(), &Sounds::soundManager(), &Sounds::voManager()})
    group->resumeAll();
  _engine.sounds->resumeUngrouped();
  // What a player hears first shouldn't be the end of a sound from long ago.
  _engine.timers.after(SOUND_RETURNS, *this, [this] { setSounds(_engine.window->isActive()); });
  // An activation that follows no deactivation, such as one at the start, begins no further
  // session. The new session is opened before the time away is tracked, so that this falls into
  // it.
  if (_singleton->appInBackground()) {
    TrackingManager& tracking = _singleton->tracking();
    tracking.startSession(true);
    tracking.trackTimespan(COMING_BACK);
  }
  _singleton->setAppInBackground(false);
  if (auto* reminders = _singleton->localNotificationsManager()) reminders->onAppActivate();
  Ratings::setActive(true);
  _singleton->questions().updateInbox();
  // Before the game is inited there are no events to ask for; the rest above is needed regardless.
  if (!_singleton->inited()) return;
  // Rivals went on while nobody looked.
  if (auto* competitions = _singleton->features().find<PVPDataManager>()) competitions->getPVPEvents();
}

void Application::onExiting() {
  if (auto* reminders = _singleton->localNotificationsManager()) reminders->onAppDeactivate();
  _singleton->tracking().flush();
  // In the background it has ended already.
  if (!_singleton->appInBackground()) _singleton->tracking().endSession();
}

void Application::onKeyDown(rt::Event& event) {
  auto* key = dynamic_cast<rt::KeyEvent*>(&event);
  if (!key || key->key() != "Back") return;
  // Keeps the platform from handling Back in its own way, even when goBack then decides to do
  // nothing.
  key->preventDefault();
  goBack();
}

// Closes what is open, or asks whether to leave the level, or on the map whether to leave the game. What
// still moves is seen to its end first.
void Application::goBack() {
  // The order of the checks is the order of what lies on top: a step that applies ends the method,
  // so one press never closes two things.
  if (IntegrationTestManager::INTEGRATION_TEST_DEBUG_ENABLED) return;
  BaseGamePopup* popup = VSPopUpManager::getCurrentPopUp();
  // A running tutorial blocks Back, except on the popup for connecting to Facebook. Without a
  // popup the cast gives null, so the tutorial blocks then too.
  const bool isTaught =
      _singleton->questions().isTutorialRunning() && !dynamic_cast<ConnectToFacebookPopup*>(popup);
  if (!_game->startupComplete() || isTaught) return;
  // Nobody leaves what a video is for. The video has its own way back.
  if (UiKit::instance().isVideoAwaited() && !dynamic_cast<TestVideoPopUp*>(popup)) return;
  // It lies over all else.
  if (CRMManager* offers = CRMManager::current(); offers && offers->hasPopup()) return offers->forceClose();
  if (popup) {
    // A popup that doesn't allow Back still uses up the press, so nothing behind it reacts.
    if (popup->androidBackButtonEnabled()) popup->nativeBackButtonClosePopup();
    return;
  }
  const std::string_view screen = _singleton->uiManager()->activeScreenID();
  if (screen == ScreenID::GAME_MAIN_SCREEN) {
    // While the board is busy the press is dropped, not saved for later.
    if (_singleton->gameController()->board().interactable())
      _singleton->bus().dispatchEventWith(NotificationType::CONFIRM_QUIT);
    return;
  }
  const PopupFlowManagerV2* flow = _singleton->popupFlowManager();
  const RootScreen* root = _singleton->uiManager()->rootScreen();
  IMapScreen* map = root ? root->mapScreen() : nullptr;
  if (!map || !flow || flow->screenState() != PopupFlowManagerV2::MAP) return;
  // The map gets the first chance to go back itself. Only when it has nothing to close, and its
  // own screen is the active one, is the player asked about leaving the game.
  if (map->goBack() || screen != ScreenID::MAP_TEST_SCREEN) return;
  // Made at the first need and used again afterwards, until the destructor lets it go.
  if (!_confirmQuitGamePopUp) _confirmQuitGamePopUp = rt::make<ConfirmQuitGamePopUp>();
  _confirmQuitGamePopUp->displayPopUp();
}

// The log has each of them; the server hears of a fault once.
void Application::onError(const rt::Failure& failure) {
  // In a test run any failure ends the program with the error code, after it has been logged for
  // the test.
  if (IntegrationTestManager::INTEGRATION_TEST_ENABLED) {
    IntegrationTestManager::instance().logError(failure.error ? failure.error->what() : failure.type);
    _engine.system.launch.exit(IntegrationTestManager::RETURN_CODE_ERROR);
  }
  // The phone's crash service is told of each failure, as this comes before the check for repeated
  // ones.
  if (_singleton && _singleton->phoneServices()) _singleton->phoneServices()->crashes().error(failure);
  const std::string message = failure.error ? failure.error->what() : "Thrown object";
  // Type, message and stack together tell faults apart, so the same message from another place
  // counts as a new one.
  const std::string trace = rt::join(failure.type, ": ", message, failure.stack);
  if (_reported.containsError(trace)) return;
  // Noted before the upload, so the same failure arising again on the way isn't sent once more.
  _reported.addError(trace);
  if (_singleton) _singleton->crashUploader().uploadErrorException(trace);
  // Something thrown that is no standard error carries no message, so only its type can be named.
  if (failure.error) {
    gs::getLogger("err.exc").error("Unhandled exception", *failure.error);
  } else {
    gs::getLogger("err.unk").error("Thrown object (" + failure.type + ")");
  }
}

}  // namespace match
