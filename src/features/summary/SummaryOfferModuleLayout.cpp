/*
 * Shows one pack in a store row, with a countdown if it has an end time. The view takes itself off
 * the stage when the time is up or when its own pack is bought, and in the latter case it starts
 * the payment itself.
 */
#include "features/summary/SummaryOfferModuleLayout.h"

#include "app/NotificationType.h"
#include "config/TimeFormat.h"
#include "features/store/popups/StoreRowAlt.h"
#include "features/summary/SummaryManager.h"
#include "ui/layout/LayoutUse.h"
#include "ui/widgets/Countdown.h"

namespace match {

const rt::Class& SummaryOfferModuleLayout::type() {
  using Me = SummaryOfferModuleLayout;
  static const rt::Class& type =
      rt::Class::define<Me>("match.SummaryOfferModuleLayout", BaseUiElement::type())
          .fields<&Me::_storeRow, &Me::_timer, &Me::_timeLeft>();
  return type;
}
RT_CLASS(SummaryOfferModuleLayout)
USES_LAYOUT(SummaryOfferModuleLayout, "SummaryOfferModuleLayout")

void SummaryOfferModuleLayout::onCreated() {
  BaseUiElement::onCreated();
  buildLayout("SummaryOfferModuleLayout");
  _storeRow->addChild(rt::make<StoreRowAlt>(_pack));
  UiKit& kit = UiKit::instance();
  kit.bus.on<&SummaryOfferModuleLayout::onPurchase>(NotificationType::PURCHASE_TRIGGERED, *this);
  _timer->setVisible(_endTime > 0);
  if (_endTime <= 0) return;
  Countdown::show(
      *_timeLeft,
      [&clock = kit.engine.clock, end = _endTime] {
        return end - static_cast<double>(TimeFormat::timestamp(clock));
      },
      [this] { removeFromParent(); });
}

// Other rows may be open above it.
void SummaryOfferModuleLayout::onPurchase(rt::Event& event) {
  // The stage check also makes a second trigger for the same pack harmless once the view has been
  // removed.
  if (event.data().instance<AbstractStoreObject>() != _pack || !stage()) return;
  // Leaving the parent may drop the last reference to this view, yet its members are still needed
  // below.
  const rt::Ref<SummaryOfferModuleLayout> self(this);
  removeFromParent();
  // Counted before the payment is requested, so isFromSummaryOffer already has its answer while
  // the payment runs.
  _summary.countOfferTaken();
  _pack->requestPayment();
}

}  // namespace match
