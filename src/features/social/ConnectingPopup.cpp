/*
 * Covers the wait for a login with a message that has no buttons. When it checks for itself, a
 * timer asks the SocialManager once a second for a result, until there is one or the time is up.
 * Either way finish() stops the timer, closes the popup and then reports success or failure to the
 * SocialManager.
 */
#include "features/social/ConnectingPopup.h"

#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/social/SocialManager.h"
#include "features/tracking/TrackingManager.h"
#include "runtime/stage/Image.h"

namespace match {

const rt::Class& ConnectingPopup::type() {
  static const rt::Class& type =
      rt::Class::define<ConnectingPopup>("com.vessoria.match.ui.popup.ConnectingPopup", DynamicPopUp::type())
          .constructor<bool>();
  return type;
}
RT_CLASS(ConnectingPopup)

ConnectingPopup::ConnectingPopup(bool selfCheck)
    : DynamicPopUp({.title = TextManager().getText("connectFB_feedback_title"),
                    .body = TextManager().getText("connectFB_feedback_connecting_body"),
                    .hideButtons = true}),
      _selfCheck(selfCheck) {
  // With the buttons hidden as well, the player has no way to dismiss the message.
  _androidBackButtonEnabled = false;
}

void ConnectingPopup::onCreated() {
  DynamicPopUp::onCreated();
  if (_selfCheck) _timer = UiKit::instance().engine.timers.every(1, *this, [this] { check(); });
}

void ConnectingPopup::init(bool refresh) {
  DynamicPopUp::init(refresh);
  disableResizeListener();
  // Something moves where other messages have their buttons.
  const SubObject& place = entry("dynamic_button_group_instance");
  const auto sign = rt::make<rt::Image>(_assetManager.getTexture("friends_icon"));
  // The pivot in the middle makes the sign swell from its centre as it swings between 1.3 and 1.6.
  sign->setPivot(sign->width() / 2, sign->height() / 2);
  sign->setPosition(place.width / 2.0, place.height / 2.0);
  sign->setScale(1.3);
  dynamic_cast<rt::Container&>(*child(place.name)).addChild(sign);
  UiKit::tweens().tween(*sign, 0.6).to("scale", 1.6).ease(rt::Ease::sineInOut).repeat(-1).yoyo();
}

void ConnectingPopup::onLeave() {
  UiKit::instance().engine.timers.cancel(_timer);
  DynamicPopUp::onLeave();
}

void ConnectingPopup::check() {
  SocialManager* social = SocialManager::current();
  // Looked at before the time is counted, so a result that arrives at the last tick still wins.
  if (social && social->permissionResult()) return finish(social->permissionSuccess());
  // With TIME_OUT at 120, the 121st check without a result gives up.
  if (++_ticks <= TIME_OUT) return;
  Singleton::instance().questions().trackEvent(TrackingManager::APP_ERROR,
                                               rt::Value::object({{"error_cd", "fb_connection_timeout"}}));
  if (social) social->removeFBListeners();
  finish(false);
}

void ConnectingPopup::finish(bool isLoggedIn) {
  // Stopped before closing starts, so that another tick can't finish a second time.
  UiKit::instance().engine.timers.cancel(_timer);
  closePopUp([isLoggedIn] {
    SocialManager* social = SocialManager::current();
    if (!social) return;
    if (isLoggedIn)
      social->onLogin();
    else
      social->onLoginFailed();
  });
}

}  // namespace match
