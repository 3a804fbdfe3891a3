#pragma once

#include "features/events/views/EventBadge.h"
#include "features/map/BadgeLayoutGroup.h"

namespace match {

// The sale's badge on the map, for as long as the sale lasts. A tap leads to it at once, also where badges
// take turns.
class SaleElement final : public EventBadge {
 public:
  SaleElement() : EventBadge(BadgeLayoutGroup::SALE_BADGE) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override;
  void onTrigger() override;
  rt::Ref<BaseGamePopup> makePopup() override { return nullptr; }

 private:
  rt::Ref<rt::TextField> _timerText;
};

}  // namespace match
