/*
 * Offers four buttons that each end a pretended login in a different way: the popup closes first,
 * then the SocialManager is told the outcome.
 */
#include "features/social/FBLoginChoicesPopup.h"

#include "features/social/SocialManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

// The button's name in the layout, and the outcome handed to mockLogin.
constexpr std::pair<const char*, const char*> CHOICES[] = {{"button_success", "Success"},
                                                           {"button_fail", "Fail"},
                                                           {"button_cancel", "Cancel"},
                                                           {"button_lost", "Lost"}};

}  // namespace

const rt::Class& FBLoginChoicesPopup::type() {
  static const rt::Class& type =
      rt::Class::define<FBLoginChoicesPopup>("match.FBLoginChoicesPopup", BaseGamePopup::type());
  return type;
}
RT_CLASS(FBLoginChoicesPopup)
USES_LAYOUT(FBLoginChoicesPopup, "FBLoginChoicesLayout")

void FBLoginChoicesPopup::init(bool refresh) {
  buildLayout("FBLoginChoicesLayout");
  for (const auto& [name, outcome] : CHOICES) {
    // Captures the manager's address and not the popup, which is closing when this runs; the
    // manager must outlive it.
    const auto choose = [social = &_social, outcome] {
      social->connectingPopup(false);
      social->mockLogin(outcome);
    };
    find(name)->on("triggered", *this, [this, choose](rt::Event&) { closePopUp(choose); });
  }
  BaseGamePopup::init(refresh);
}

void FBLoginChoicesPopup::onExitCallback() {
  _social.onLoginCanceled();
}

}  // namespace match
