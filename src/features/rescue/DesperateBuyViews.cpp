// What players see of the rescue bundle, in a level and on the map.

#include "app/NotificationType.h"
#include "assets/Layouts.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "features/Singleton.h"
#include "features/events/views/EventBadge.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/rescue/DesperateBuyManager.h"
#include "features/rescue/DesperateBuyPopup.h"
#include "features/store/StoreManager.h"
#include "ui/layout/LayoutUse.h"
#include "ui/widgets/Countdown.h"

namespace match {
namespace {

class DesperateBuyBadgeButton final : public EventBadge {
 public:
  DesperateBuyBadgeButton() : EventBadge(BadgeLayoutGroup::DESPERATE_BUY_BADGE) {}
  static const rt::Class& type() {
    static const rt::Class& type =
        rt::Class::define<DesperateBuyBadgeButton>("match.DesperateBuyBadgeButton", EventBadge::type())
            .fields<&DesperateBuyBadgeButton::_timerTxt>();
    return type;
  }
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override {
    EventBadge::onCreated();
    buildLayout(Layouts::DESPERATE_BUY_BADGE_LAYOUT);
    Countdown::show(
        *_timerTxt, [] { return DesperateBuyManager::current()->getTimeLeft(); },
        [this] {
          DesperateBuyManager::current()->resetOffer();
          askToBeRemoved();
        });
  }
  rt::Ref<BaseGamePopup> makePopup() override {
    DesperateBuyManager& offer = *DesperateBuyManager::current();
    return offer.showOfferOnMap() ? rt::make<DesperateBuyPopup>(nullptr, nullptr) : nullptr;
  }

 private:
  rt::Ref<rt::TextField> _timerTxt;
};
RT_CLASS(DesperateBuyBadgeButton)
USES_LAYOUT(DesperateBuyBadgeButton, "DesperateBuyBadgeLayout")

}  // namespace

rt::Ref<AbstractStoreObject> DesperateBuyManager::pack() const {
  const StoreManager* store = Singleton::instance().storeManager();
  const rt::Value& config = ModelManager::instance().data(ModelManager::DESPERATE_BUY_CONFIG);
  const StoreManager::Item pack =
      store ? store->getStoreObjectByTypeSku(StoreManager::BUNDLE, config["sku"].text()) : nullptr;
  if (!pack) return nullptr;
  // What stands in both lists is for before a level.
  rt::Value boosters = pack->data["boosters"];
  for (const auto& [id, amount] : pack->data["pregame_boosters"].members()) boosters.remove(id);
  pack->settles = SOLD;
  return pack;
}

void DesperateBuyManager::addBadge(BadgeLayoutGroup& column) {
  if (GameConfig::DESPERATE_BUY_ENABLED && showOfferOnMap())
    column.addBadge(rt::make<DesperateBuyBadgeButton>(), BadgeLayoutGroup::DESPERATE_BUY_BADGE);
}

// The level is lost then, whatever the player does; it only waits.
bool DesperateBuyManager::offerInLevel(bool isRecorded, std::function<void()> next) {
  if (!isDueInLevel(isRecorded)) return false;
  _endTime = now() + _duration;
  _offerShown = true;
  store();
  _next = next;
  rt::make<DesperateBuyPopup>(std::move(next), [this] { endLevelAfterPurchase(); })->displayPopUp();
  return true;
}

// When the player has heard how the payment has ended: each message opens before the one before it says that
// it has closed.
void DesperateBuyManager::endLevelAfterPurchase() {
  _services.bus.once(NotificationType::CURRENCY_PURCHASE_COMPLETED, *this, [this](rt::Event&) {
    _services.bus.on<&DesperateBuyManager::onMessageClosed>(NotificationType::CLOSE_POPUP, *this);
  });
}

void DesperateBuyManager::onMessageClosed() {
  if (!UiKit::instance().popups->isEmpty()) return;
  _services.bus.off<&DesperateBuyManager::onMessageClosed>(NotificationType::CLOSE_POPUP, *this);
  if (const auto next = std::exchange(_next, {})) next();
}

}  // namespace match
