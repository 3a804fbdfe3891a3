// The badge that asks players to invite their friends, and who brings it to the map.

#include "features/Singleton.h"
#include "features/events/LiveFeatures.h"
#include "features/events/views/EventBadge.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/social/IncentSocialReferralManager.h"
#include "features/social/IncentSocialReferralPopup.h"
#include "features/social/SocialServices.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

class IncentSocialReferralBadge final : public EventBadge {
 public:
  IncentSocialReferralBadge() : EventBadge(BadgeLayoutGroup::INCENT_SOCIAL_REFERRAL_BADGE) {}
  static const rt::Class& type() {
    static const rt::Class& type =
        rt::Class::define<IncentSocialReferralBadge>("match.IncentSocialReferralBadge", EventBadge::type());
    return type;
  }
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override {
    EventBadge::onCreated();
    buildLayout("IncentSocialReferralBadgeLayout");
  }
  rt::Ref<BaseGamePopup> makePopup() override {
    const IncentSocialReferralManager* referral = IncentSocialReferralManager::current();
    if (!referral || !referral->rewardable()) return nullptr;
    return rt::make<IncentSocialReferralPopup>(IncentSocialReferralManager::shownReward());
  }
};
RT_CLASS(IncentSocialReferralBadge)
USES_LAYOUT(IncentSocialReferralBadge, "IncentSocialReferralBadgeLayout")

}  // namespace

// Without a map there is nobody to see it, nor are its pictures there.
void IncentSocialReferralManager::showBadge(bool earlyLogin) const {
  if (_column && canShowBadge(earlyLogin))
    _column->addBadge(rt::make<IncentSocialReferralBadge>(), BadgeLayoutGroup::INCENT_SOCIAL_REFERRAL_BADGE);
}

void IncentSocialReferralManager::removeBadge() const {
  EventBadge::remove(BadgeLayoutGroup::INCENT_SOCIAL_REFERRAL_BADGE);
}

void IncentSocialReferralManager::addBadge(BadgeLayoutGroup& column) {
  _column = &column;
  showBadge();
}

namespace live {

void referral(Singleton& game) {
  SocialServices* social = game.socialServices();
  if (social && social->referral()) game.features().list(*social->referral());
}

}  // namespace live

}  // namespace match
