/*
 * Shows in passing which costume has helped and what it gave. onCreated builds the layout with the
 * costume pictures, and updateCount, which needs that done, picks one of them, sets text and
 * picture and lets the badge appear. Once it has gone, a message on the bus says so.
 */
#include "features/costumes/PerkBadge.h"

#include "app/NotificationType.h"
#include "app/display/DisplayUtils.h"
#include "features/costumes/Costume.h"
#include "features/costumes/Perk.h"
#include "features/costumes/popups/CostumePicture.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

constexpr double ITEM_SIZE = 64;

}  // namespace

const rt::Class& PerkBadge::type() {
  static const rt::Class& type = rt::Class::define<PerkBadge>("match.PerkBadge", BaseUiElement::type())
                                     .fields<&PerkBadge::_countText, &PerkBadge::_item>();
  return type;
}
RT_CLASS(PerkBadge)
USES_LAYOUT(PerkBadge, "PerkBadgeLayout", "placeholder")

void PerkBadge::onCreated() {
  EdgeBadge::onCreated();
  setTouchable(false);
  buildLayout("PerkBadgeLayout");
  _costumes = &CostumePicture::costumesOf(*CostumePicture::put(*_layoutSprite->find("placeholder"), ""));
}

void PerkBadge::updateCount(const Perk& perk) {
  _countText->setText(perk.count());
  DisplayUtils::showOnly(*_costumes, perk.costume().id);
  // The same badge can be filled again, so the picture from before has to go first. If there is no
  // texture for the icon, this place stays empty and the count is still shown.
  _item->removeChildren(0, -1, true);
  if (const rt::Ref<rt::Texture> texture = _assetManager.getTexture(perk.icon())) {
    const auto image = rt::make<rt::Image>(texture);
    DisplayUtils::movePivotToCenter(*image);
    DisplayUtils::resizeToFitBox(ITEM_SIZE, *image);
    image->setPosition(0, 0);
    _item->addChild(image);
  }
  showBadge();
}

void PerkBadge::onHidden() {
  UiKit::instance().bus.dispatchEventWith(NotificationType::PERK_BADGE_HIDDEN);
}

}  // namespace match
