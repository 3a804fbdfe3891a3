/*
 * Puts a badge on the map that leads to the store, for phone players with interstitial ads.
 * `noAds` registers a live feature; when its `addBadge` is called with a column, it makes a new
 * button if the conditions hold at that moment. Pressing the button opens the store popup and
 * tracks the click, and a purchase event on the bus asks for the badge to be removed.
 */
#include "app/NotificationType.h"
#include "app/device/PlatformUtil.h"
#include "features/Singleton.h"
#include "features/ads/AdMediationManager.h"
#include "features/events/LiveFeatures.h"
#include "features/events/views/EventBadge.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/profile/User.h"
#include "features/store/popups/BaseStorePopup.h"
#include "features/tracking/TrackingManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

// Tells players who see ads between levels that a purchase ends them. It goes with the first one.
class NoADsButton final : public EventBadge {
 public:
  NoADsButton() : EventBadge(BadgeLayoutGroup::NO_ADS_BADGE) {}
  static const rt::Class& type() {
    static const rt::Class& type = rt::Class::define<NoADsButton>("match.NoADsButton", EventBadge::type());
    return type;
  }
  const rt::Class& classInfo() const override { return type(); }

  void onPressed() override {
    const Singleton& game = Singleton::instance();
    BaseStorePopup::displayStorePopup();
    // Both numbers come from a `currentLevel()`, but of different objects: "level_cd" from
    // `gsUser()` and "room_id" from `user()`. Swapped, they would still compile and mix up the
    // tracking.
    game.tracking().trackEvent(TrackingManager::APP_ITEM_CLICKED,
                               rt::Value::object({{"item_id", "no_ads_badge"},
                                                  {"level_cd", game.gsUser()->currentLevel()},
                                                  {"room_id", game.user()->currentLevel()}}));
  }

 protected:
  void onCreated() override {
    EventBadge::onCreated();
    buildLayout("NoAdsMapBadge");
    UiKit::instance().bus.on(NotificationType::PURCHASE_SUCCESS, *this,
                             [this](rt::Event&) { askToBeRemoved(); });
  }
  // `onPressed` opens the store itself, so there is no popup of its own to make.
  rt::Ref<BaseGamePopup> makePopup() override { return nullptr; }
};
RT_CLASS(NoADsButton)
USES_LAYOUT(NoADsButton, "NoAdsMapBadge")

class NoAds final : public rt::Object, public LiveFeature {
  void addBadge(BadgeLayoutGroup& column) override {
    // The cast gives null for a missing manager as well as for one of another kind, and then no
    // badge is added.
    const auto* ads = dynamic_cast<const AdMediationManager*>(Singleton::instance().adVideoManager());
    if (ads && PlatformUtil::isPhone() && ads->isInterstitialActive())
      column.addBadge(rt::make<NoADsButton>(), BadgeLayoutGroup::NO_ADS_BADGE);
  }
};

}  // namespace

namespace live {

void noAds(Singleton& game) {
  game.features().add(rt::make<NoAds>());
}

}  // namespace live

}  // namespace match
