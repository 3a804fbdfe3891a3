#include "app/NotificationType.h"
#include "features/Singleton.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/phone/PhoneServices.h"
#include "features/profile/GSAsyncQueue.h"
#include "features/profile/GSUser.h"
#include "features/profile/User.h"
#include "features/screens/UIManager.h"
#include "features/social/SocialDataManager.h"
#include "features/social/SocialManager.h"
#include "features/start/DeviceVitalsManager.h"
#include "features/tracking/TrackingManager.h"
#include "gs/GS.h"
#include "runtime/core/Json.h"

// How the SocialManager keeps the player's state and their account together, and what the rest of the game
// hears of it.

namespace match {
namespace {

rt::Value userOf(const Me& me) {
  return rt::Value::object({{"id", me.fbUid},
                            {"firstName", me.firstName},
                            {"lastName", me.lastName},
                            {"email", me.email},
                            {"gender", me.gender},
                            {"ageRange", me.ageRange},
                            {"photoUrl", me.photoUrl}});
}

}  // namespace

void SocialManager::answerQuestions() {
  GameQuestions& questions = _game.questions();
  questions.isSocialConnected.answer(*this, [this] { return connected(); });
  questions.isSocialLoginRunning.answer(*this, [this] { return _isLogging; });
  questions.syncSocialSession.answer(*this, [this] { socialSync(); });
  questions.showSocialConnect.answer(*this, [this] { return fbConnectPopup(); });
  questions.socialUser.answer(*this, [this] { return userOf(_data.me()); });
  questions.socialId.answer(
      *this, [this] { return connected() ? gs::GS::api().socialNetworkId().value_or("") : ""; });
  questions.socialLogout.answer(*this, [this](const std::function<void(bool)>& done) {
    logout([done](const rt::Value&) { done(true); }, [done](const rt::Value&) { done(false); });
  });
  if (!_game.build().FACEBOOK_ENABLE) return;
  questions.socialLogin.answer(*this, [this](std::string_view source, const std::function<void(bool)>& done) {
    const auto refused = [done](const rt::Value&) { done(false); };
    setCantLoginCallback(refused);
    login({.source = std::string(source),
           .success = [done](const rt::Value&) { done(true); },
           .useDefaultFail = false,
           .fail = [this, refused](const rt::Value& event) { defaultLoginCallbackCancel(event, refused); }});
  });
}

// Nobody is connected without having logged in, or as somebody who was here before.
void SocialManager::onRefreshed() {
  if (connected() || _permissionsChecked) linkUp();
}

// Before the server brings both together it has to know how far the player is here.
void SocialManager::linkUp() {
  const bool isNew = !connected();
  if (_socialConnectTrackingRequired) {
    _game.deviceVitalsManager().beginFPSTracking();
    _game.deviceVitalsManager().beginMemoryTracking();
  }
  _library->getRequests([this](const rt::Value& requests) { trackConnect(true, requests); },
                        [this](const rt::Value&) { trackConnect(false, {}); });
  _game.gsUser()->socialConnect();
  _game.user()->syncUser();
  _game.bus().dispatchEventWith(NotificationType::SYNC_JUMP);
  const rt::Value account =
      rt::Value::object({{"social_ref", ""}, {"network", "facebook"}, {"networkId", _data.me().fbUid}});
  _game.asyncQueue()->add(isNew ? GSAsyncCommand::SOCIAL_CONNECT : GSAsyncCommand::SOCIAL_SYNC, account,
                          [self = rt::Weak<SocialManager>(this), isNew](const rt::Value&) {
                            if (self) self->onLinked(isNew);
                          });
}

// The game has taken over what the server has changed. Nobody is told that it has worked when it hasn't.
void SocialManager::onLinked(bool isNew) {
  if (!connected()) {
    _library->logout();
    if (!isNew) return;
    return whenInForeground([this] {
      tellOfFailure();
      queueDispatchEvent(SocialEventType::LOGIN_FAILED);
    });
  }
  _game.user()->endOfContentNextLevel();
  whenInForeground([this] {
    _lastUpdateTimestamp = _game.engine().clock.epochMilliseconds() / 1000;
    onUpdated();
    // What the login has brought can be told from now on.
    PopupFlowManagerV2* flow = _game.popupFlowManager();
    if (flow && facebookRewardState() != NONE) flow->popupFlow();
  });
}

// The server may have taken so long that a level is being played.
void SocialManager::tellOfFailure() {
  const UIManager* screens = _game.uiManager();
  _isFailureUntold = screens && screens->activeScreenID() == ScreenID::GAME_MAIN_SCREEN;
  if (!_isFailureUntold) defaultLoginCallbackFail();
}

void SocialManager::onUpdated() {
  dispatchEventWith(SocialEventType::READY);
  // Another login may be under way.
  if (!_login) _permissionResult = _permissionSuccess = true;
}

void SocialManager::socialSync(Callback callback) {
  if (!connected()) return;
  _game.user()->syncUser();
  _game.asyncQueue()->add(
      GSAsyncCommand::SOCIAL_SYNC, nullptr,
      [self = rt::Weak<SocialManager>(this), callback = std::move(callback)](const rt::Value& answer) {
        if (!self) return;
        // The player has logged out before, and the answer was lost.
        if (!self->connected()) return self->_library->logout();
        self->onUpdated();
        if (callback) callback(answer);
      });
}

// Whoever is offline doesn't wait for the server, which hears of it later.
void SocialManager::socialDisconnect(Callback callback) {
  if (!callback) callback = [](const rt::Value&) {};
  if (!connected()) return callback({});
  const bool isOffline = !_game.networkAvailable();
  _game.asyncQueue()->add(
      GSAsyncCommand::SOCIAL_DISCONNECT, nullptr,
      [self = rt::Weak<SocialManager>(this), isOffline, callback](const rt::Value& answer) {
        if (self && !isOffline) callback(answer);
      });
  if (isOffline) callback({});
}

void SocialManager::trackConnect(bool isAnswered, const rt::Value& requests) {
  if (!std::exchange(_socialConnectTrackingRequired, false)) return;
  DeviceVitalsManager& vitals = _game.deviceVitalsManager();
  const DeviceVitalsManager::Frames frames = vitals.endFPSTracking();
  const DeviceVitalsManager::Memory memory = vitals.endMemoryTracking();
  rt::Value payload = rt::Value::object({{"social_ref", _loggingSource},
                                         {"fps", frames.average},
                                         {"minfps", frames.minimum},
                                         {"mem", memory.average},
                                         {"maxMem", memory.maximum},
                                         {"disk", vitals.getDiskSpace()}});
  if (requests.size() > 0) {
    const rt::Value first = requests.items().front(), &from = first["from"];
    payload.set("last_invite_request_id",
                rt::join(rt::toText(first["id"]), ',', rt::toText(from["id"]), ',', from["name"].text()));
  }
  _game.questions().trackEvent(TrackingManager::SOCIAL_CONNECT, payload);
  if (!isAnswered || !_game.phoneServices()) return;
  _game.phoneServices()->crashes().crashlytics_setCustomKey("fbId", _data.me().fbUid);
  _game.phoneServices()->installs().onSocial();
}

}  // namespace match
