#include "app/Logging.h"
#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "config/LocalizationUtil.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/profile/User.h"
#include "features/social/ConnectingPopup.h"
#include "features/social/FacebookNotEnabledPopup.h"
#include "features/social/SaveProgressPopup.h"
#include "features/social/SocialManager.h"
#include "ui/popup/NetworkUnavailablePopup.h"

// What the SocialManager asks and tells the player.

namespace match {
namespace {

constexpr const char *SORRY = "dynamic_title_uhoh", *DONE = "dynamic_title_success";
constexpr std::string_view SHOWN = "ConnectToFacebookShown";
// The level at which those without moves may connect for some.
constexpr int OFFER_LEVEL = 24;

// Whoever waits for the player to have read it goes on, however it closes.
template <class Popup>
class Message final : public Popup {
 public:
  template <class... Arguments>
  explicit Message(SocialManager::Callback closed, Arguments&&... arguments)
      : Popup(std::forward<Arguments>(arguments)...), _closed(std::move(closed)) {}

 protected:
  void onExitCallback() override {
    if (const auto closed = std::exchange(_closed, {})) closed({});
  }

 private:
  SocialManager::Callback _closed;
};

void say(const char* title, const char* body, SocialManager::Callback closed = {}) {
  const TextManager texts;
  rt::make<Message<DynamicPopUp>>(
      std::move(closed), DynamicPopUp::Message{.title = texts.getText(title), .body = texts.getText(body)})
      ->displayPopUp();
}

void ask(std::string_view type, bool maySaveProgress) {
  if (maySaveProgress && SaveProgressPopup::isWanted())
    rt::make<SaveProgressPopup>()->displayPopUp();
  else
    rt::make<ConnectToFacebookPopup>(std::string(type))->displayPopUp();
}

}  // namespace

SocialManager::Callback SocialManager::afterwards(Callback closed) const {
  return [bus = &_game.bus(), closed = std::move(closed)](const rt::Value&) {
    bus->dispatchEventWith(NotificationType::FB_CONNECT_POPUP_CLOSE);
    if (closed) closed({});
  };
}

void SocialManager::networkNotAvailablePopup(Callback closed) {
  rt::make<Message<NetworkUnavailablePopup>>(afterwards(std::move(closed)))->displayPopUp();
}

void SocialManager::facebookNotEnabledPopup(Callback closed) {
  rt::make<FacebookNotEnabledPopup>([then = afterwards(std::move(closed))] { then({}); })->displayPopUp();
}

void SocialManager::alreadyConnectPopup(Callback closed) {
  say(SORRY, "already_connected_body", afterwards(std::move(closed)));
}

void SocialManager::alreadyDisconnectPopup(Callback closed) {
  say(SORRY, "already_disconnected_body", std::move(closed));
}

void SocialManager::defaultLoginCallbackSuccess(const rt::Value&, Callback closed) {
  say(DONE, "connect_fb_success_body", std::move(closed));
}

void SocialManager::defaultLoginCallbackFail(const rt::Value&, Callback closed) {
  say(SORRY, "facebook_connect_failure", std::move(closed));
}

void SocialManager::defaultLoginCallbackCancel(const rt::Value&, Callback closed) {
  say(SORRY, "facebook_connect_failure", std::move(closed));
}

void SocialManager::defaultLoginCallbackLost(const rt::Value&, Callback closed) {
  say(SORRY, "network_unavailable_body", std::move(closed));
}

void SocialManager::defaultLogoutSuccessPopup() {
  say(DONE, "disconnect_fb_success_body");
}

void SocialManager::connectingPopup(bool selfCheck) {
  if (const auto old = std::exchange(_connectingPopup, nullptr)) old->closePopUp([] {});
  _connectingPopup = rt::make<ConnectingPopup>(selfCheck);
  _connectingPopup->displayPopUp();
}

// ---- Who is asked to connect

bool SocialManager::canLoginRewardsByOom() const {
  User& user = *_game.user();
  return GameConfig::FB_CONNECT_OOM_REWARDS_ENABLED && _game.networkAvailable() &&
         !user.hasFacebookConnected() && !connected() && user.currentLevelId() == OFFER_LEVEL &&
         user.unlockedLevelId() <= OFFER_LEVEL;
}

bool SocialManager::fbConnectPopup(bool maySaveProgress) {
  const User& user = *_game.user();
  PopupFlowManagerV2* flow = _game.popupFlowManager();
  if (!_game.networkAvailable() || (LocalizationUtil::isEULocale() && !user.seenPrivacyPolicy()))
    return false;
  if (connected() || !_game.build().FACEBOOK_ENABLE || !flow || flow->getFlag(SHOWN)) return false;
  flow->setFlag(SHOWN, true);
  if (user.isChild()) return false;
  const bool isRewarded = GameConfig::CONNECT_FACEBOOK_REWARD_ENABLED;
  if (isRewarded && !user.hasFacebookConnected())
    ask(ConnectToFacebookPopup::CONNECT_REWARD, maySaveProgress);
  else
    ask(isRewarded && user.hasReconnectReward() ? ConnectToFacebookPopup::RECONNECT_REWARD
                                                : ConnectToFacebookPopup::CONNECT,
        false);
  return true;
}

void SocialManager::invite() {
  if (!connected() && _game.build().FACEBOOK_ENABLE) ask(ConnectToFacebookPopup::CONNECT, true);
}

}  // namespace match
