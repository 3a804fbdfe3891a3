/*
 * Builds the settings popup piece by piece from a layout and leaves out what the build, the
 * player's age or the configuration gives no reason to show. The pieces are placed in init, with
 * the reminder switch and the friends button each in a step of its own. After that the tick and
 * the button's label follow notifications, social events and the answers to questions, not the
 * taps themselves. A tap on the friends button sets _clicked, which blocks further taps until
 * updateFBButton clears it and redraws the label and the player's id.
 */
#include "features/settings/SettingsPopUp.h"

#include "app/NotificationType.h"
#include "app/NotificationsManager.h"
#include "assets/Fonts.h"
#include "config/GameConfig.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/profile/GSUser.h"
#include "features/profile/User.h"
#include "features/reminders/LocalNotificationsManager.h"
#include "features/social/ConnectPlace.h"
#include "features/social/SocialManager.h"
#include "gs/GS.h"
#include "runtime/stage/Image.h"
#include "ui/buttons/PageLink.h"
#include "ui/buttons/VSScaleButton.h"
#include "ui/layout/LayoutUse.h"
#include "ui/popup/TitleRibbon.h"

namespace match {
namespace {

constexpr std::string_view FONT = Fonts::Caption_Size46_Color84253F;
constexpr uint32_t LINK_COLOR = 0x0000FF;
constexpr std::string_view LAYOUT = "SettingsPopUpLayout", FRIENDS_BUTTON = "ButtonFBSettingsLayout";

// On the web players come from where their friends are.
bool canConnect() {
  return Singleton::instance().build().MOBILE_BUILD && ConnectPlace::isThere();
}

}  // namespace

const rt::Class& SettingsPopUp::type() {
  // The two fields are filled when the friends button is created from its own layout with this
  // popup as owner. Until placeConnect has done that they are unset.
  static const rt::Class& type =
      rt::Class::define<SettingsPopUp>("com.vessoria.match.ui.popup.SettingsPopUp", BaseGamePopup::type())
          .fields<&SettingsPopUp::_connectButton, &SettingsPopUp::_FBButtonText>()
          .handler<&SettingsPopUp::onRed>("onRed")
          .handler<&SettingsPopUp::onCheckToggle>("onCheckToggle");
  return type;
}
RT_CLASS(SettingsPopUp)
USES_LAYOUT(SettingsPopUp, LAYOUT, "generic_popup_bg_small", "generic_panel_highscore", "generic_box_white",
            "vantor_legal", "privacy", "titleribbon_instance", "generic_exit", "settings_red",
            "settings_red_half", "generic_box_white_dark", "generic_check_green",
            "settings_notification_text", "levelstartslider_shelf", "version_number", "client_id",
            "facebook_id", "FB_Button")
USES_LAYOUT(SettingsPopUp, FRIENDS_BUTTON)

void SettingsPopUp::init(bool refresh) {
  const TextManager texts;
  useLayout(LAYOUT);
  place({"generic_popup_bg_small", "generic_box_white", "generic_exit", "levelstartslider_shelf"});
  place("generic_panel_highscore", rt::make<rt::Image>(_assetManager.getTexture("mainimagerect_settings")));
  const rt::Ref<VSTextField> legal = placeText("vantor_legal", texts.getText("vantor_legal"), FONT, 28);
  placePrivacy();
  // Alone, it lies in the middle of its paper.
  const rt::DisplayObject* paper = child("generic_box_white");
  // The text moves by the distance between the two centres. With the paper's centre at 400, the
  // text's centre at 340 and its y at 320, it ends at y 380.
  if (paper && GameConfig::PRIVACY_URL.empty())
    legal->setY(legal->y() + paper->bounds().centre().y - legal->bounds().centre().y);
  place("titleribbon_instance", rt::make<TitleRibbon>(texts.getText("settings_title")));
  // Friends have a button beside it.
  const std::string_view support = canConnect() ? "settings_red_half" : "settings_red";
  if (Singleton::instance().questions().requestSupport.isAnswered())
    place<VSScaleButton>(support, {texts.getText("settings_red"), std::string(LabelButton::RED)});
  placeSwitch();
  placeText("version_number", "v " + GameConfig::VERSION, FONT, 24);
  // The server gives it to the player.
  const std::string id = GameConfig::ENABLE_GS ? GSUser::clientId() : "NO GS";
  // While the id is empty the line is left out, so that no bare "ID: " is shown.
  if (!id.empty()) placeText("client_id", "ID: " + id, FONT, 24);
  placeConnect();
  BaseGamePopup::init(refresh);
}

// Children are sent nothing.
void SettingsPopUp::placeSwitch() {
  const Singleton& singleton = Singleton::instance();
  if (!singleton.user()->isAdult() || !singleton.build().MOBILE_BUILD) return;
  place({"generic_box_white_dark", "generic_check_green"});
  placeText("settings_notification_text", TextManager().getText("settings_notification_text"), FONT, 30);
  // The tick takes no touches, so it can't catch a tap meant for the box under it.
  child("generic_check_green")->setTouchable(false);
  // onCheckToggle doesn't redraw the tick. This subscription does, so the tick also follows a
  // change made elsewhere.
  NotificationsManager::instance().on<&SettingsPopUp::showTick>(NotificationType::NOTIFICATIONS_CHANGED,
                                                                *this);
  showTick();
}

void SettingsPopUp::showTick() {
  if (rt::DisplayObject* tick = child("generic_check_green"))
    tick->setVisible(!Singleton::instance().localNotificationsManager()->disabled());
}

void SettingsPopUp::onCheckToggle() {
  Singleton::instance().localNotificationsManager()->disabledToggle();
}

// There is no page before somebody publishes the game.
void SettingsPopUp::placePrivacy() {
  if (GameConfig::PRIVACY_URL.empty()) return;
  const rt::Ref<VSTextField> link = placeText("privacy", GameConfig::PRIVACY_URL, FONT, 28);
  link->setColor(LINK_COLOR);
  link->setUnderlined(true);
  link->setTouchable(true);
  // A text has no "triggered" like a button, so the link listens to touches, and onPrivacy picks
  // out the taps.
  link->on<&SettingsPopUp::onPrivacy>("touch", *this);
}

void SettingsPopUp::onPrivacy(rt::Event& event) {
  if (rt::Touch::tapped(event)) PageLink::open(GameConfig::PRIVACY_URL);
}

void SettingsPopUp::onRed() {
  // The callback captures nothing of the popup, so it doesn't matter to it whether the popup still
  // exists when it runs.
  closePopUp([] { Singleton::instance().questions().requestSupport(); });
}

// ---- Friends

void SettingsPopUp::placeConnect() {
  SocialManager* friends = SocialManager::current();
  if (!friends || !ConnectPlace::isThere()) return;
  // Without a login of its own, such a build shows just the id: no button and no listeners.
  if (!canConnect()) return showSocialId();
  const SubObject& spot = entry("FB_Button");
  const rt::Ref<rt::Container> button = UiKit::instance().create(FRIENDS_BUTTON, this);
  // The button is scaled to the width of its spot: a spot 300 wide and a button 400 wide give
  // 0.75. create must come first, since it fills _connectButton.
  button->setScale(spot.width / _connectButton->width());
  // The spot's x and y are fractions of the layout and mark its centre, so half its size is taken
  // off. At x 0.5 of a layout 800 wide, a spot 300 wide starts at 250.
  button->setPosition(spot.x * _layout->width - spot.width / 2, spot.y * _layout->height - spot.height / 2);
  addChild(button);
  _connectButton->on<&SettingsPopUp::onFacebook>("triggered", *this);
  for (const SocialEventType::Name change : {SocialEventType::READY, SocialEventType::LOGOUT})
    friends->on<&SettingsPopUp::updateFBButton>(change, *this);
  // A failed or cancelled login closes the popup, while the two events above redraw the button.
  for (const SocialEventType::Name end : {SocialEventType::LOGIN_FAILED, SocialEventType::LOGIN_CANCELED})
    friends->on<&SettingsPopUp::onLoginFailed>(end, *this);
  updateFBButton();
}

void SettingsPopUp::updateFBButton() {
  _clicked = false;
  // The manager isn't tested for null here or in showSocialId, which relies on placeConnect having
  // found one before either is reached.
  const bool isConnected = SocialManager::current()->connected();
  _FBButtonText->setText(
      TextManager().getText(isConnected ? "settings_facebook_disconnect" : "connectFB_button_blue"));
  showSocialId();
}

void SettingsPopUp::showSocialId() {
  // placeText adds a new label, so the old one must go first or they would pile up. After a logout
  // it goes and none follows.
  if (rt::DisplayObject* old = child("facebook_id")) old->removeFromParent(true);
  if (SocialManager::current()->connected())
    placeText("facebook_id", "FB: " + gs::GS::api().socialNetworkId().value_or(""), FONT, 24);
}

void SettingsPopUp::onFacebook() {
  if (std::exchange(_clicked, true)) return;
  // The answer may come after the popup was closed or destroyed, hence the weak reference and the
  // test of isOpen. Its bool is ignored, since updateFBButton reads the connection anew.
  const auto done = [popup = rt::Weak<SettingsPopUp>(this)](bool) {
    if (popup && popup->isOpen()) popup->updateFBButton();
  };
  if (Singleton::instance().questions().isSocialConnected())
    return Singleton::instance().questions().socialLogout(done);
  Singleton::instance().questions().socialLogin(LAYOUT, done);
}

}  // namespace match
