#include "features/social/SocialManager.h"

#include "app/NotificationType.h"
#include "assets/AssetManager.h"
#include "config/GameConfig.h"
#include "features/Singleton.h"
#include "features/profile/User.h"
#include "features/social/FBLoginChoicesPopup.h"
#include "features/social/FriendsFile.h"
#include "features/social/MockSocialLibrary.h"
#include "features/social/SocialDataManager.h"
#include "features/tracking/TrackingManager.h"
#include "features/tutorial/TutorialManager.h"
#include "gs/GS.h"
#include "runtime/core/Failure.h"

namespace match {
namespace {

using Type = NotificationType;

// In seconds: after the player's return, and from one look at the account to the next.
constexpr double CHECK = 2.5;
constexpr int64_t UPDATE_INTERVAL = 30;

constexpr SocialEventType::Name EVENTS[] = {SocialEventType::LOGIN, SocialEventType::LOGIN_FAILED,
                                            SocialEventType::LOGIN_CANCELED, SocialEventType::LOGIN_LOST};

void run(const SocialManager::Callback& callback, const rt::Value& value) {
  if (callback) rt::Failure::guard("what follows a login", [&] { callback(value); });
}

bool mayAsk() {
  return !GameConfig::DISABLE_PERMISSION_PROMPT;
}

// The network gives a list, or an object with numbers for keys.
bool hasFriendsPermission(const rt::Value& permissions) {
  const auto isGranted = [](const rt::Value& each) {
    return each["permission"] == "user_friends" && each["status"] == "granted";
  };
  if (permissions.isList()) return std::ranges::any_of(permissions.items(), isGranted);
  for (const auto& [key, each] : permissions.members())
    if (isGranted(each)) return true;
  return false;
}

}  // namespace

SocialManager::SocialManager(Singleton& game, SocialDataManager& data, const MakeLibrary& makeLibrary)
    : _game(game), _data(data), _library(makeLibrary(*this)), _bonus(rt::make<ConnectBonus>(game)) {}

void SocialManager::onCreated() {
  EventDispatcher::onCreated();
  if (gs::GS::isInitialized()) _bonus->keepIn(gs::GS::api().persistence());
  answerQuestions();
  rt::EventDispatcher& bus = _game.bus();
  bus.on<&SocialManager::onActivate>(Type::APP_BACKGROUND_STATUS, *this);
  bus.on<&SocialManager::onNetwork>(Type::NETWORK_STATUS_CHANGED, *this);
  bus.on<&SocialManager::onMap>(Type::MAP_READY, *this);
  _data.on<&SocialManager::onRefreshed>(SocialDataManager::REFRESHED, *this);
  bus.on(Type::GS_STATE_CHANGED, *this, [this](rt::Event&) { _bonus->pay(); });
  _game.assets().on<&SocialManager::flushQueuedEvents>(AssetManager::TEXTURES_RESTORED, *this);
}

bool SocialManager::connected() const {
  return GameConfig::ENABLE_GS && _game.build().FACEBOOK_ENABLE && gs::GS::isInitialized() &&
         gs::GS::api().isSocialConnected();
}

// ---- The session, from start to start

void SocialManager::init() {
  if (_isStarted || !_game.networkAvailable() || !_game.build().FACEBOOK_ENABLE) return;
  _isStarted = true;
  _library->init([this](bool backFromBackground) { onReady(backFromBackground); });
}

void SocialManager::onReady(bool backFromBackground) {
  _isReady = true;
  if (!connected()) return;
  if (!isSessionValid()) {
    _accessTokenExpired = true;
    _bonus->onExpired();
    return endSession(false, {});
  }
  if (!_isLogging && !_permissionsChecked && !_login) {
    _login = RunningLogin{.isSilent = true};
    onLogin();
  } else if (!backFromBackground) {
    refresh();
  }
}

// Whom the network has forgotten is asked on the map, not in the middle of a level.
void SocialManager::refresh() {
  if (!_isReady || !connected()) return;
  if (isSessionValid()) return _data.refresh();
  endSession(false, [this](const rt::Value& event) { _returnsOnMap = bool(event); });
}

void SocialManager::refreshSession() {
  endSession(false, [this](const rt::Value& event) {
    if (event && mayLogin()) login({});
  });
}

// What has waited for the player's return, and then whether everything is still as it was.
void SocialManager::onActivate() {
  for (const auto& call : std::exchange(_waiting, {})) rt::Failure::guard("what has waited", call);
  if (!_game.assets().isRestorePending()) flushQueuedEvents();
  rt::Timers& timers = _game.engine().timers;
  timers.cancel(_check);
  _check = timers.after(CHECK, *this, [this] { keepUp(); });
}

void SocialManager::keepUp() {
  const int64_t now = _game.engine().clock.epochMilliseconds() / 1000;
  const bool isDue = _lastUpdateTimestamp != 0 && _lastUpdateTimestamp < now - UPDATE_INTERVAL;
  if (!_isReady || !connected()) return;
  if (!isSessionValid() && !_isLogging) return refreshSession();
  if (isDue) refresh();
}

void SocialManager::onNetwork(rt::Event& event) {
  if (!event.data()) return;
  _isStarted ? refresh() : init();
}

void SocialManager::onMap() {
  init();
  if (std::exchange(_isFailureUntold, false)) defaultLoginCallbackFail();
  if (!_game.build().MOBILE_BUILD)
    updatePermissionLock(_game.user()->user_game_data.tutorial_level_completed > 1);
  if (std::exchange(_returnsOnMap, false) && mayLogin() && !connected()) return login({});
  if (_isReady && connected() && !_isLogging && !isSessionValid()) refreshSession();
}

void SocialManager::whenInForeground(std::function<void()> call) {
  _game.appInBackground() ? _waiting.push_back(std::move(call)) : call();
}

void SocialManager::queueDispatchEvent(SocialEventType::Name event) {
  if (_game.appInBackground() || _game.assets().isRestorePending()) return _queuedEvents.push_back(event);
  dispatchEventWith(event);
}

void SocialManager::flushQueuedEvents() {
  for (const SocialEventType::Name event : std::exchange(_queuedEvents, {})) dispatchEventWith(event);
}

// ---- Logging in

bool SocialManager::mayLogin() const {
  return _game.user()->isAdult() && _game.networkAvailable() && _game.build().FACEBOOK_ENABLE;
}

void SocialManager::login(Login login) {
  const Callback refused = std::exchange(_cantLoginCallback, {});
  if (!_game.user()->isAdult()) return facebookNotEnabledPopup(refused);
  if (!_game.networkAvailable()) return networkNotAvailablePopup(refused);
  if (!_game.build().FACEBOOK_ENABLE) return facebookNotEnabledPopup(refused);
  if (!connected()) return begin(login);
  if (!_accessTokenExpired && !_game.questions().isTutorialRunning()) alreadyConnectPopup();
}

void SocialManager::begin(Login& login) {
  // The game may have started offline.
  init();
  RunningLogin running;
  if (!login.source.empty()) {
    _socialConnectTrackingRequired = true;
    running.isConfirmed = !_accessTokenExpired;
    _game.questions().trackEvent(TrackingManager::SOCIAL_CONNECT_START,
                                 rt::Value::object({{"social_ref", login.source}}));
    _loggingSource = login.source;
    // The map offers coins for it. They come wherever the player connects then.
    const User& user = *_game.user();
    if (!user.hasFacebookConnected() || user.hasReconnectReward()) _bonus->promise();
  }
  const auto failure = [this](const rt::Value& event) { defaultLoginCallbackFail(event); };
  const Callback fail = login.useDefaultFail ? failure : login.fail;
  running.callbacks[int(End::SUCCESS)] = login.success;
  running.callbacks[int(End::FAILED)] = fail;
  running.callbacks[int(End::CANCELED)] = login.useSameFail ? fail : login.cancel;
  running.callbacks[int(End::LOST)] = login.useSameFail ? fail : login.lost;
  _login = std::move(running);
  if (TutorialManager* tutorial = _game.tutorialManager(); tutorial && tutorial->active()) {
    tutorial->stopTutorial();
    _isTutorialHeld = true;
  }
  _permissionResult = false;
  // A page has a window of its own for it.
  if (!_game.build().MOBILE_BUILD) return _library->login();
  if (const FriendsFile* friends = FriendsFile::current(); friends && friends->loginOutcome.empty())
    return rt::make<FBLoginChoicesPopup>(*this)->displayPopUp();
  connectingPopup();
  _library->login();
}

void SocialManager::mockLogin(std::string_view outcome) {
  auto* library = dynamic_cast<MockSocialLibrary*>(_library.get());
  if (!library) return;
  library->setLoginPath(outcome);
  library->login();
}

void SocialManager::onLogin() {
  if (!_login) return;
  _isLogging = false;
  if (std::exchange(_permissionsChecked, true)) return endLogin(End::SUCCESS);
  checkPermissions([this] {
    // It may have taken so long that the login has been given up.
    if (!_permissionsChecked) return;
    _data.refresh();
    endLogin(End::SUCCESS);
  });
}

void SocialManager::checkPermissions(std::function<void()> done) {
  const auto answer = [this, done = std::move(done)](const rt::Value& permissions) {
    _friendPermissions = hasFriendsPermission(permissions);
    done();
  };
  _library->getPermissions(answer, answer);
}

void SocialManager::publishPermissionsCheck(std::function<void()> done) {
  _permissionsChecked = true;
  checkPermissions(std::move(done));
}

void SocialManager::updatePermissionLock(bool unlock) {
  if (!unlock || !std::exchange(_preventAsking, false)) return;
  publishPermissionsCheck([this] { _data.refresh(); });
}

// Only a page says so, and the player is logged in to it.
void SocialManager::onInitSuccess() {
  _isReady = true;
  dispatchEventWith(SocialEventType::INIT_SUCCESS);
}

void SocialManager::onPermFailed() {
  if (!_login) return;
  _isLogging = false;
  _permissionsChecked = _permissionResult = _permissionSuccess = true;
  whenInForeground([this] { endLogin(End::SUCCESS); });
  _data.refresh();
}

void SocialManager::endLogin(End end) {
  if (!_login) return;
  const RunningLogin login = *std::exchange(_login, std::nullopt);
  _isLogging = false;
  if (const auto popup = std::exchange(_connectingPopup, nullptr)) popup->closePopUp([] {});
  end == End::SUCCESS ? succeed(login) : fail(login, end);
}

void SocialManager::releaseTutorial() {
  if (std::exchange(_isTutorialHeld, false)) _game.tutorialManager()->resumeTutorial();
}

void SocialManager::succeed(const RunningLogin& login) {
  releaseTutorial();
  if (_game.questions().isTutorialRunning()) _game.bus().dispatchEventWith(Type::FB_CONNECT_POPUP_CLOSE);
  if (login.isConfirmed) setFacebookRewardState(CONFIRM);
  run(login.callbacks[int(End::SUCCESS)], SocialEventType::LOGIN);
  dispatchEventWith(SocialEventType::LOGIN);
  if (login.isSilent) return setFacebookRewardState(NONE);
  // Without it nobody's friends are seen. In a browser the page asks.
  if (_game.build().MOBILE_BUILD && !_friendPermissions) requestFriendsPermission([] {}, [] {});
}

void SocialManager::fail(const RunningLogin& login, End end) {
  _permissionsChecked = _permissionSuccess = false;
  _permissionResult = true;
  releaseTutorial();
  // Before anybody hears of it: they may log in again at once.
  _library->removeEventListeners();
  whenInForeground([this, callback = login.callbacks[int(end)], event = EVENTS[int(end)]] {
    run(callback, event);
    queueDispatchEvent(event);
  });
}

// ---- Logging out

void SocialManager::logout(Callback success, Callback fail) {
  if (!_game.networkAvailable()) return networkNotAvailablePopup(std::move(fail));
  if (!connected()) return alreadyDisconnectPopup(std::move(fail));
  endSession(!_accessTokenExpired, [this, success, fail](const rt::Value& event) {
    event ? run(success, event) : networkNotAvailablePopup(fail);
  });
}

// `done` hears nothing when the server hasn't let go of the account: the player stays connected.
void SocialManager::endSession(bool isTold, Callback done) {
  _leavers.push_back(std::move(done));
  _isLogoutTold |= isTold;
  if (std::exchange(_isLeaving, true)) return;
  const auto leave = [this] {
    _isLeaving = false;
    _library->logout();
  };
  // The page that the game is in belongs to the account.
  if (!_game.build().MOBILE_BUILD) return leave();
  socialDisconnect([this, leave](const rt::Value&) {
    if (!connected() || !_game.networkAvailable()) return leave();
    _isLeaving = _isLogoutTold = false;
    tellLeavers({});
  });
}

void SocialManager::tellLeavers(const rt::Value& event) {
  for (const Callback& each : std::exchange(_leavers, {})) run(each, event);
}

void SocialManager::onLogout() {
  _permissionsChecked = _friendPermissions = false;
  _data.forget();
  setFacebookRewardState(NONE);
  // Whoever has something to show themselves needs no message on top of it.
  const VSPopUpManager& popups = *UiKit::instance().popups;
  const rt::DisplayObject* top = popups.top();
  tellLeavers(SocialEventType::LOGOUT);
  if (std::exchange(_isLogoutTold, false) && popups.top() == top) defaultLogoutSuccessPopup();
  queueDispatchEvent(SocialEventType::LOGOUT);
}

// ---- What the network asks the player

SocialManager::Callback SocialManager::withDialog(Callback callback) {
  _isLogging = true;
  return [this, callback = std::move(callback)](const rt::Value& answer) {
    _isLogging = false;
    if (callback) callback(answer);
  };
}

void SocialManager::publishFeed(rt::Value parameters, Callback success, Callback failure) {
  _library->publishFeed(std::move(parameters), withDialog(std::move(success)),
                        withDialog(std::move(failure)));
}

void SocialManager::shareAction(std::string_view action, rt::Value parameters, Callback success,
                                Callback failure) {
  _library->shareAction(action, std::move(parameters), withDialog(std::move(success)),
                        withDialog(std::move(failure)));
}

void SocialManager::requestNewReadPermissions(const Texts& permissions, Callback success, Callback failure) {
  if (!mayAsk()) return;
  _socialConnectTrackingRequired = true;
  _library->requestNewReadPermissions(permissions, withDialog(std::move(success)),
                                      withDialog(std::move(failure)));
}

void SocialManager::requestNewPublishPermissions(const Texts& permissions, Callback success,
                                                 Callback failure) {
  if (!mayAsk()) return;
  _socialConnectTrackingRequired = true;
  _library->requestNewPublishPermissions(permissions, withDialog(std::move(success)),
                                         withDialog(std::move(failure)));
}

void SocialManager::requestFriendsPermission(std::function<void()> success, std::function<void()> failure) {
  const auto refused = [failure](const rt::Value&) { failure(); };
  const auto granted = [this, success, failure](const rt::Value&) {
    checkPermissions([this, success, failure] {
      if (!_friendPermissions) return failure();
      _data.once(SocialDataManager::REFRESHED, *this, [success](rt::Event&) { success(); });
      _data.refresh();
    });
  };
  requestNewReadPermissions({"user_friends"}, granted, refused);
}

}  // namespace match
