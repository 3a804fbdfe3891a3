#include "features/promotions/WaterfallCustomerRelationshipEvent.h"

namespace match::promotions {

void WaterfallCustomerRelationshipEvent::onCreated() {
  for (const rt::Ref<Promotion>& each : _promotions) {
    each->seeWhenShown();
    if (!each->popup->hasDisplayObject()) continue;
    each->popup->once(PopupEvent::BUTTON_CLICK, *each, [promotion = each.get()](rt::Event& event) {
      promotion->clicked(event.data()["id"].text());
    });
  }
}

bool WaterfallCustomerRelationshipEvent::hasNext() {
  _current = nullptr;
  if (_promotions.empty()) return false;
  _current = _promotions.front();
  _promotions.pop_front();
  return true;
}

}  // namespace match::promotions
