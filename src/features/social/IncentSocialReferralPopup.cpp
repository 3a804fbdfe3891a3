#include "features/social/IncentSocialReferralPopup.h"

#include "app/display/DisplayUtils.h"
#include "features/social/IncentSocialReferralManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

constexpr double ICON_SIZE = 92;

// "1H30M"
std::string hoursAndMinutes(int minutes) {
  std::string text;
  if (minutes >= 60) text = std::to_string(minutes / 60) + 'H';
  if (minutes % 60 > 0) text += std::to_string(minutes % 60) + 'M';
  return text;
}

}  // namespace

const rt::Class& IncentSocialReferralPopup::type() {
  using Me = IncentSocialReferralPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.IncentSocialReferralPopup", BaseGamePopup::type())
          .fields<&Me::_rewardIcon, &Me::_rewardAmount, &Me::_inviteButton>();
  return type;
}
RT_CLASS(IncentSocialReferralPopup)
USES_LAYOUT(IncentSocialReferralPopup, "IncentSocialReferralPopupLayout")

void IncentSocialReferralPopup::init(bool refresh) {
  buildLayout("IncentSocialReferralPopupLayout");
  if (_customData) {
    const std::string& picture = _customData["rewardTextureName"].text();
    const int amount = _customData["rewardAmount"].integer();
    DisplayUtils::showInBox(ICON_SIZE, *_rewardIcon, UiKit::instance().assets.getTexture(picture));
    _rewardAmount->setText(amount == 0                            ? ""
                           : picture == "generic_heart_unlimited" ? hoursAndMinutes(amount)
                                                                  : std::to_string(amount));
  }
  _inviteButton->on<&IncentSocialReferralPopup::onInvite>("triggered", *this);
  BaseGamePopup::init(refresh);
}

void IncentSocialReferralPopup::onInvite() {
  if (IncentSocialReferralManager* referral = IncentSocialReferralManager::current())
    referral->requestInviteFriends([self = rt::Weak<IncentSocialReferralPopup>(this)] {
      if (self) self->closePopUp();
    });
}

}  // namespace match
