#include "features/social/SaveProgressPopup.h"

#include "app/device/PlatformUtil.h"
#include "config/GameConfig.h"
#include "features/Singleton.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/social/SocialManager.h"
#include "features/tracking/TrackingManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& SaveProgressPopup::type() {
  static const rt::Class& type =
      rt::Class::define<SaveProgressPopup>("com.vessoria.match.ui.popup.SaveProgressPopup",
                                           ConnectToFacebookPopup::type())
          .constructor<bool>()
          .fields<&SaveProgressPopup::_connectToAppleButton>()
          .operation(PopupFlowManagerV2::FLOW_SHOW, [](const rt::Value::List& arguments) {
            return !arguments.empty() && popupFlowShow(arguments[0]);
          });
  return type;
}
RT_CLASS(SaveProgressPopup)
USES_LAYOUT(SaveProgressPopup, "SaveProgressLayout")

SaveProgressPopup::SaveProgressPopup(bool showLevelPopup)
    : ConnectToFacebookPopup(std::string(CONNECT_REWARD), showLevelPopup, "SaveProgressLayout") {}

bool SaveProgressPopup::isWanted() {
  return GameConfig::SIWA_ENABLED && PlatformUtil::isiOS();
}

bool SaveProgressPopup::popupFlowShow(const rt::Value& popupData) {
  SocialManager* social = SocialManager::current();
  return popupData["params"]["type"].text() == "connect" && social && social->fbConnectPopup(false);
}

void SaveProgressPopup::init(bool refresh) {
  ConnectToFacebookPopup::init(refresh);
  _connectToAppleButton->on<&SaveProgressPopup::onAppleLogin>("triggered", *this);
}

// The phone doesn't tell the game yet who the player is there.
void SaveProgressPopup::onAppleLogin() {
  Singleton::instance().questions().trackEvent(TrackingManager::SOCIAL_CLICK,
                                               rt::Value::object({{"social_ref", layoutName()}}));
  trackClick("Connect Siwa");
  closePopUp([] {});
}

}  // namespace match
