#include "features/costumes/CostumeSummaryElement.h"

#include "assets/Sounds.h"
#include "features/costumes/CostumeManager.h"
#include "features/costumes/Perk.h"
#include "features/costumes/popups/CostumePicture.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& CostumeSummaryElement::type() {
  using Me = CostumeSummaryElement;
  static const rt::Class& type =
      rt::Class::define<Me>("match.CostumeSummaryElement", SummaryEventBaseElement::type())
          .fields<&Me::_perk, &Me::_item, &Me::_gift, &Me::_globalEnergyIcon, &Me::_plusEnergyAmount>();
  return type;
}
RT_CLASS(CostumeSummaryElement)
USES_LAYOUT(CostumeSummaryElement, "CostumeSummaryElement", "placeholder")

void CostumeSummaryElement::onCreated() {
  constexpr double ITEM = 72;
  SummaryEventBaseElement::onCreated();
  buildLayout("CostumeSummaryElement");
  const CostumeManager& costumes = *CostumeManager::current();
  const Perk& perk = *costumes.wornPerk();
  CostumePicture::put(*_layoutSprite->find("placeholder"), perk.costume().id);
  CostumePicture::showGift(*_item, perk, ITEM);
  _gift->setText(perk.count());
  _perk->setAlpha(0);
  _globalEnergyIcon->setVisible(costumes.energy().globalEnergyEnabled());
  _plusEnergyAmount->setText(rt::join('-', perk.costume().globalEnergy));
}

void CostumeSummaryElement::animate() {
  constexpr double APPEARS = 4;
  UiKit::tweens().tween(*_perk, APPEARS).to("alpha", 1);
  if (_globalEnergyIcon->isVisible()) Sounds::playSound(Sounds::SOUND_BUTTON_FIZZLE, 0, false);
  CostumeManager* costumes = CostumeManager::current();
  if (Perk* perk = costumes ? costumes->wornPerk() : nullptr) costumes->giftSeen(*perk);
}

}  // namespace match
