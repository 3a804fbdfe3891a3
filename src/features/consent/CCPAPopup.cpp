/*
 * Lets the player switch the use of their data on or off. The switch works on the popup's own copy
 * of the choice, and confirming hands that copy to the controller, which stores it. A further
 * button opens the privacy page, or a notice when there is no network.
 */
#include "features/consent/CCPAPopup.h"

#include "assets/Layouts.h"
#include "config/GameConfig.h"
#include "features/Singleton.h"
#include "runtime/system/Links.h"
#include "ui/layout/LayoutUse.h"
#include "ui/popup/NetworkUnavailablePopup.h"

namespace match {
namespace {

// Where the page speaks of this.
constexpr std::string_view SECTION = "#subSection011";

}  // namespace

const rt::Class& CCPAPopup::type() {
  using Me = CCPAPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.CCPAPopup", BaseGamePopup::type())
          .fields<&Me::_toggleButton, &Me::_confirmButton, &Me::_closeButton, &Me::_privacyButton,
                  &Me::_toggleOn, &Me::_toggleOff>();
  return type;
}
RT_CLASS(CCPAPopup)
USES_LAYOUT(CCPAPopup, Layouts::CCPA_POPUP)

CCPAPopup::CCPAPopup()
    : _controller(*Singleton::instance().user(), Singleton::instance().questions()),
      _isSelling(_controller.IsSellingData()) {}

void CCPAPopup::init(bool refresh) {
  buildLayout(Layouts::CCPA_POPUP);
  // The switch starts from IsSellingData, so it is off for whoever isn't an adult, whatever was
  // stored; confirming it untouched then stores off.
  showChoice();
  _toggleButton->on<&CCPAPopup::onToggle>("triggered", *this);
  _confirmButton->on<&CCPAPopup::onConfirm>("triggered", *this);
  // Leaves the copy behind, since only onConfirm calls SaveChanges.
  _closeButton->on<&CCPAPopup::onExit>("triggered", *this);
  _privacyButton->on<&CCPAPopup::onPrivacy>("triggered", *this);
  // Without an address the button would have no page to open.
  _privacyButton->setVisible(!GameConfig::PRIVACY_URL.empty());
  BaseGamePopup::init(refresh);
}

void CCPAPopup::showChoice() {
  _toggleOn->setVisible(_isSelling);
  _toggleOff->setVisible(!_isSelling);
}

void CCPAPopup::onToggle() {
  _isSelling = !_isSelling;
  showChoice();
}

void CCPAPopup::onConfirm() {
  _controller.SaveChanges(_isSelling);
  closePopUp();
}

void CCPAPopup::onPrivacy() {
  if (!Singleton::instance().networkAvailable()) {
    rt::make<NetworkUnavailablePopup>()->displayPopUp();
    return;
  }
  // SECTION is a fragment put at the end, so the address must not bring one of its own.
  UiKit::instance().engine.system.links.open(rt::join(GameConfig::PRIVACY_URL, SECTION));
}

}  // namespace match
