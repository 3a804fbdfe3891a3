#include "features/promotions/SaleElement.h"

#include "assets/Layouts.h"
#include "features/promotions/CRMManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& SaleElement::type() {
  static const rt::Class& type = rt::Class::define<SaleElement>("match.SaleElement", EventBadge::type())
                                     .fields<&SaleElement::_timerText>();
  return type;
}
RT_CLASS(SaleElement)
USES_LAYOUT(SaleElement, "SaleBadgeLayout")

void SaleElement::onCreated() {
  EventBadge::onCreated();
  setName("saleElement_instance_character");
  buildLayout(Layouts::SALE_BADGE_LAYOUT);
  if (const CRMManager* offers = CRMManager::current()) countDown(*_timerText, offers->saleCountdown());
}

void SaleElement::onTrigger() {
  if (CRMManager* offers = CRMManager::current()) offers->onSaleClick();
}

}  // namespace match
