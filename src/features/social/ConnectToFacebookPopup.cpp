/*
 * Shows one popup in several guises: an invitation to log in to Facebook, or a confirmation named
 * after the SocialManager's reward state. The popup flow enters through popupFlowShow, which
 * leaves an invitation to the SocialManager and builds a confirmation itself. init then picks
 * texts and picture by type and adds the reward from the config. The button closes a confirmation,
 * but after an invitation it closes the popup first and then starts the login.
 * FB_CONNECT_POPUP_CLOSE goes out on exit or when there is no SocialManager to log in with, and is
 * also handed to the SocialManager as the callback for a login that fails.
 */
#include "features/social/ConnectToFacebookPopup.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "app/StringUtil.h"
#include "app/device/PlatformUtil.h"
#include "app/display/DisplayUtils.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/profile/User.h"
#include "features/reminders/PushNoteOptinFlowManager.h"
#include "features/screens/UIManager.h"
#include "features/social/SocialManager.h"
#include "features/tracking/TrackingManager.h"
#include "gs/system/PlatformUtils.h"
#include "model/types/BoosterType.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

using ConnectPopup = ConnectToFacebookPopup;

// A row joins a popup type to its picture and text keys. The pictures lack their "mainimagerect_"
// prefix, which pictureOf adds.
const struct Look {
  std::string_view type, picture, title, body;
} LOOKS[] = {
    {ConnectPopup::CONNECT, "connectFB", "connectFB_title", "connectFB_body"},
    {ConnectPopup::CONNECT_REWARD, "connectFBcoins", "connectFB_reward_title", "connectFB_reward_body_2"},
    {ConnectPopup::RECONNECT_REWARD, "connectFBreconnect", "incent_social_referral_badge_text",
     "connectFB_reward_body_2"},
    {SocialManager::CONFIRM, "connectFB", "dynamic_title_success", "connect_fb_success_body"},
    {SocialManager::CONFIRM_REWARD, "connectFBcoins_success", "dynamic_title_success",
     "connectFB_confirm_reward"},
    {SocialManager::CONFIRM_CLAIMED, "connectFB", "dynamic_title_success", "connectFB_already_ claimed"},
    {SocialManager::CONFIRM_RECONNECT_REWARD, "connectFBreconnect", "dynamic_title_success",
     "connectFB_already_ claimed"}};

// A type without a row gets the first one, so the plain invitation has to stay at the top of
// LOOKS.
const Look& lookOf(std::string_view type) {
  const auto* found =
      std::find_if(std::begin(LOOKS), std::end(LOOKS), [&](const Look& look) { return look.type == type; });
  return found == std::end(LOOKS) ? LOOKS[0] : *found;
}

// Some pictures have another for the plainer way of asking.
rt::Ref<rt::Texture> pictureOf(std::string_view name) {
  const AssetManager& assets = UiKit::instance().assets;
  const std::string picture = rt::join("mainimagerect_", name);
  // With the flag set, "connectFB" is first tried as "mainimagerect_connectFB_new". If that gives
  // no texture, the name without the suffix is used.
  const rt::Ref<rt::Texture> plain =
      GameConfig::SIMPLE_INCENTIVIZED_FACEBOOK ? assets.getTexture(picture + "_new") : nullptr;
  return plain ? plain : assets.getTexture(picture);
}

// Takes the first entry of a list in the bonus config; any further entries are ignored here.
const rt::Value& firstOf(const char* list) {
  return ModelManager::instance().data(ModelManager::FACEBOOK_CONNECT_BONUS_CONFIG)[list][0];
}

// The unused parameter with its default lets this serve both as a plain call and as a callback
// that is given an event.
void tellClosed(const rt::Value& = {}) {
  UiKit::instance().bus.dispatchEventWith(NotificationType::FB_CONNECT_POPUP_CLOSE);
}

void loginFailCallback(const rt::Value& event) {
  // The login ends long after it was started, so the manager is looked up again instead of being
  // kept from login().
  if (SocialManager* social = SocialManager::current()) social->defaultLoginCallbackFail(event, tellClosed);
}

// A free function with its own copy of `source`, because it runs once the popup is closing and
// must not depend on it.
void login(const std::string& source) {
  SocialManager* social = SocialManager::current();
  if (!social) return tellClosed();
  // Set before login() is called, so that it is in place if the login can't even begin.
  social->setCantLoginCallback(tellClosed);
  // The default failure handling is switched off because loginFailCallback calls it itself, with
  // tellClosed added.
  social->login({.source = source,
                 .success =
                     [](const rt::Value& event) {
                       if (SocialManager* current = SocialManager::current())
                         current->loginWithRewardCallback(event);
                     },
                 .useDefaultFail = false,
                 .fail = loginFailCallback});
}

}  // namespace

const rt::Class& ConnectPopup::type() {
  static const rt::Class& type =
      rt::Class::define<ConnectPopup>("com.vessoria.match.ui.popup.ConnectToFacebookPopup",
                                      BaseGamePopup::type())
          .constructor<std::string, bool>()
          .fields<&ConnectPopup::_fbImage, &ConnectPopup::_itemImage, &ConnectPopup::_itemDesc,
                  &ConnectPopup::_title, &ConnectPopup::_connectFB_body, &ConnectPopup::_connectFB_warning,
                  &ConnectPopup::_connectFB_reward, &ConnectPopup::_connectButton,
                  &ConnectPopup::_connectButtonText, &ConnectPopup::_okButtonText,
                  &ConnectPopup::_facebook_badge>()
          .operation(PopupFlowManagerV2::FLOW_SHOW, [](const rt::Value::List& arguments) {
            // Called without arguments, the operation answers false, as it does when no popup was
            // shown.
            return !arguments.empty() && popupFlowShow(arguments[0]);
          });
  return type;
}
RT_CLASS(ConnectToFacebookPopup)
USES_LAYOUT(ConnectToFacebookPopup, "ConnectToFacebookLayout")

ConnectPopup::ConnectToFacebookPopup(std::string type, bool showLevelPopup, const char* layout)
    : _type(std::move(type)), _showLevelPopup(showLevelPopup), _ownLayout(layout) {}

// The result tells the flow whether something was shown. "connect" is refused on iOS and without a
// SocialManager, and a type other than these two gives false.
bool ConnectPopup::popupFlowShow(const rt::Value& popupData) {
  const std::string& type = popupData["params"]["type"].text();
  SocialManager* social = SocialManager::current();
  if (type == "connect") return social && !PlatformUtil::isiOS() && social->fbConnectPopup();
  return type == "reward" && confirm();
}

bool ConnectPopup::confirm() {
  SocialManager* social = SocialManager::current();
  // Until the server has answered, nothing is safe.
  if (!social || !social->connected() || social->facebookRewardState() == SocialManager::NONE) return false;
  // Copied before the state is reset below, since the popup needs the old state as its type.
  const std::string state(social->facebookRewardState());
  const bool showLevelPopup = social->showLevelPopupFlag();
  // Both the flag and the state are used up before the popup is shown, so a second call finds NONE
  // and doesn't confirm the same login again.
  social->setShowLevelPopupFlag(false);
  social->setFacebookRewardState(SocialManager::NONE);
  rt::make<ConnectToFacebookPopup>(state, showLevelPopup)->displayPopUp();
  return true;
}

// Works by exclusion: whatever isn't one of the three invitations counts as a confirmation, so a
// new kind of invitation has to be added here too.
bool ConnectPopup::isConfirmation() const {
  return _type != CONNECT && _type != CONNECT_REWARD && _type != RECONNECT_REWARD;
}

void ConnectPopup::init(bool refresh) {
  const TextManager texts;
  const Look& look = lookOf(_type);
  const bool isConfirmation = this->isConfirmation();
  // Comes before the lines below, which use the layout's parts without testing them for null.
  buildLayout(_ownLayout);
  _fbImage->setTexture(pictureOf(look.picture));
  // Stays hidden unless showReconnectReward finds a picture for the gift.
  _itemImage->setVisible(false);
  _title->setText(texts.getText(look.title));
  _connectFB_body->setText(texts.getText(look.body));
  _connectFB_warning->setText(
      texts.getText(isConfirmation ? "connectFB_confirm_progress" : "connectFB_warning_2"));
  _okButtonText->setVisible(isConfirmation);
  _connectButtonText->setVisible(!isConfirmation);
  _facebook_badge->setVisible(!isConfirmation);
  _connectButton->on<&ConnectPopup::onBlue>("triggered", *this);
  if (_type == CONNECT_REWARD) showCoins(firstOf("bonus"));
  // The reconnect bonus is shown both when it is promised and when it has been given; the plain
  // coins are filled in here only for the invitation.
  if (_type == RECONNECT_REWARD || _type == SocialManager::CONFIRM_RECONNECT_REWARD) showReconnectReward();
  const Singleton& game = Singleton::instance();
  if (isConfirmation) game.pushNoteOptinFlowManager()->setConnectedToFacebook(true);
  const RootScreen* root = game.uiManager()->rootScreen();
  // Done on the first build and not on a refresh, which would otherwise take the map back again.
  // Either the root screen or the map may be missing.
  if (IMapScreen* map = root && !refresh ? root->mapScreen() : nullptr) map->goBack();
  BaseGamePopup::init(refresh);
}

void ConnectPopup::showCoins(const rt::Value& reward) {
  _connectFB_reward->setText(
      rt::join(reward["amount"].integer(), " ", TextManager().getText("store_display_name_coins")));
}

// Coins, unlimited lives and boosters are shown differently. Coins replace the main picture and
// reuse showCoins; the others put a small picture and an amount beside it.
void ConnectPopup::showReconnectReward() {
  const TextManager texts;
  const rt::Value& reward = firstOf("reconnectBonus");
  const std::string& gift = reward["type"].text();
  const int amount = reward["amount"].integer();
  if (gift == "coins") {
    _fbImage->setTexture(UiKit::instance().assets.getTexture("mainimagerect_connectFBcoins"));
    return showCoins(reward);
  }
  const bool isLives = gift == "unlimited_lives";
  const rt::Ref<rt::Texture> picture = UiKit::instance().assets.getTexture(
      isLives ? "generic_heart_unlimited" : BoosterType::getStoreItemTextureName(gift));
  // Lives are counted in minutes and shown in hours: 90 becomes 1.5, and dividing by 60.0 keeps
  // the fraction. A booster with amount 3 reads "x3".
  _itemDesc->setText(isLives ? StringUtil::replace(texts.getText("connectFB_hours"), {amount / 60.0})
                             : rt::join("x", amount));
  // A confirmation keeps the body that init took from LOOKS; only the invitation names the gift
  // there.
  if (_type == RECONNECT_REWARD) {
    // "3 × Rainbow"
    const std::string name = isLives ? texts.getText("unlimited_lives")
                                     : rt::join(amount, " ", texts.getText("store_display_name_" + gift));
    _connectFB_body->setText(StringUtil::replace(texts.getText("fb_reconnect_access_token"), {name}));
  }
  // The texts are already set by now, so a gift without a picture is still described in words.
  if (!picture) return;
  DisplayUtils::showInBox(104, *_itemImage, picture);
  _itemImage->setVisible(true);
}

void ConnectPopup::onBlue() {
  if (isConfirmation()) return closePopUp();
  trackClick("connect");
  // layoutName() is read now, while the popup is still whole, and the login waits until it has
  // closed.
  closePopUp([source = layoutName()] { login(source); });
}

void ConnectPopup::onExitCallback() {
  const Singleton& game = Singleton::instance();
  trackClick("no");
  game.tracking().startTimespanTrack(TrackingManager::HITPLAY_GAMESCENE);
  tellClosed();
  // Going on to the next level is for players off mobile whose popup was opened with that flag;
  // for the rest, closing ends here.
  if (!_showLevelPopup || gs::PlatformUtils::isMobile()) return;
  // The flag is set and the user initialised before the request goes out, so whoever answers it
  // finds both done.
  game.popupFlowManager()->setFlag("delayInviteCall", true);
  game.user()->init();
  _notificationDispatcher.dispatchEventWith(NotificationType::REQUEST_START_GAME);
}

}  // namespace match
