/*
 * Asks for agreement to the privacy policy and records it. popupFlowShow decides whether to ask
 * and tells its caller whether a popup was shown. init connects the three links and drops their
 * block if there is nothing to link to. onAccept stores and tracks the answer, closes the popup
 * and announces it.
 */
#include "features/consent/PrivacyPolicyPopUp.h"

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "features/Singleton.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/profile/User.h"
#include "features/tracking/TrackingManager.h"
#include "ui/buttons/PageLink.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& PrivacyPolicyPopUp::type() {
  using Me = PrivacyPolicyPopUp;
  // FLOW_SHOW is registered with the class, so the popup flow can reach popupFlowShow without
  // having an instance.
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.PrivacyPolicyPopUp", BaseGamePopup::type())
          .fields<&Me::_acceptBtn, &Me::_privacyLink, &Me::_termsOfServiceLink, &Me::_summaryLink>()
          .operation(PopupFlowManagerV2::FLOW_SHOW, [](const rt::Value::List&) { return popupFlowShow(); });
  return type;
}
RT_CLASS(PrivacyPolicyPopUp)
USES_LAYOUT(PrivacyPolicyPopUp, "PrivacyPolicyLayout", "pages", "address")

bool PrivacyPolicyPopUp::popupFlowShow() {
  const Singleton& singleton = Singleton::instance();
  // False means that nothing was shown, be it that this build doesn't ask or that the player has
  // already agreed.
  if (!singleton.build().CONSENT_ENABLED || singleton.user()->seenPrivacyPolicy()) return false;
  // The title or the map may have asked, and a level that waits asks again.
  if (dynamic_cast<PrivacyPolicyPopUp*>(VSPopUpManager::getCurrentPopUp())) return false;
  rt::make<PrivacyPolicyPopUp>()->withPriority().displayPopUp();
  return true;
}

void PrivacyPolicyPopUp::init(bool refresh) {
  buildLayout("PrivacyPolicyLayout");
  _acceptBtn->on<&PrivacyPolicyPopUp::onAccept>("triggered", *this);
  const struct {
    rt::Button& button;
    const std::string& address;
  } links[] = {{*_privacyLink, GameConfig::PRIVACY_URL},
               {*_termsOfServiceLink, GameConfig::TERMS_URL},
               {*_summaryLink, GameConfig::POLICY_SUMMARY_URL}};
  bool hasPages = false;
  for (const auto& [button, address] : links) {
    PageLink::join(button, address);
    auto& text = dynamic_cast<rt::TextField&>(*button.find("address"));
    text.setText(address);
    text.setUnderlined(true);
    hasPages |= !address.empty();
  }
  // A single address of the three keeps the whole block; it goes only when all are empty.
  if (!hasPages) _layoutSprite->find("pages")->removeFromParent(true);
  BaseGamePopup::init(refresh);
}

void PrivacyPolicyPopUp::onAccept() {
  Singleton& singleton = Singleton::instance();
  // Stored before the popup closes and anybody is told, so that a new call of popupFlowShow
  // doesn't ask again.
  singleton.user()->setSeenPrivacyPolicy(true);
  singleton.tracking().privacyAccept();
  // Runs on closing and uses the singleton alone, not the popup. Players connected to Apple aren't
  // asked to connect to Facebook.
  closePopUp([&singleton] {
    if (!singleton.user()->isConnectedToApple())
      singleton.bus().dispatchEventWith(NotificationType::CONNECT_TO_FACEBOOK);
  });
  // Sent through the popup's own dispatcher, while the request to connect goes over the common
  // bus.
  _notificationDispatcher.dispatchEventWith(NotificationType::POLICY_ACCEPTED);
}

}  // namespace match
