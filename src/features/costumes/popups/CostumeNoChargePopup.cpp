#include "features/costumes/popups/CostumeNoChargePopup.h"

#include "app/display/DisplayUtils.h"
#include "assets/Layouts.h"
#include "features/costumes/CostumeManager.h"
#include "features/costumes/popups/CostumeChargePopup.h"
#include "features/costumes/popups/GlobalEnergyNeedMoreEnergyPopUp.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

constexpr double GROWTH = 1.3;

// The sad companion in what it wears.
rt::Ref<rt::Container> sadPomo() {
  const rt::Ref<rt::Container> pomo = UiKit::instance().create(Layouts::MAP_POMO);
  for (const char* hidden : {"_eyeGrp", "_pomoMouth", "_pomoSombrero1", "_pomoSombrero2", "_pomoSombrero3",
                             "_pomoGlow", "_pomoSombreroFiesta", "_pomoMustache"})
    pomo->find(hidden)->setVisible(false);
  const Costume* worn = CostumeManager::current()->getEquipedCostume();
  DisplayUtils::showOnly(dynamic_cast<rt::Container&>(*pomo->find("Costumes")),
                         worn ? worn->assetName() : "");
  DisplayUtils::movePivotToCenter(*pomo);
  return pomo;
}

}  // namespace

const rt::Class& CostumeNoChargePopup::type() {
  using Me = CostumeNoChargePopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.CostumeNoChargePopup", BaseGamePopup::type())
          .fields<&Me::_placeHolder, &Me::_buyBtn>();
  return type;
}
RT_CLASS(CostumeNoChargePopup)
USES_LAYOUT(CostumeNoChargePopup, "CostumeNoChargeLayout")

void CostumeNoChargePopup::init(bool refresh) {
  buildLayout("CostumeNoChargeLayout");
  const rt::Ref<rt::Container> pomo = sadPomo();
  pomo->setScale(GROWTH * _placeHolder->height() / pomo->height());
  const rt::Rect room = _placeHolder->bounds();
  pomo->setPosition(room.x + room.width / 2, room.y + room.height / 2);
  _placeHolder->parent()->addChildAt(pomo, _placeHolder->parent()->childIndex(*_placeHolder));
  _placeHolder->removeFromParent(true);
  _buyBtn->on<&CostumeNoChargePopup::onBuy>("triggered", *this);
  BaseGamePopup::init(refresh);
}

void CostumeNoChargePopup::onExit() {
  trackClick("exit");
  closePopUp();
}

void CostumeNoChargePopup::onBuy() {
  trackClick("buy");
  closePopUp([&costume = _costume] {
    if (CostumeManager::current()->energy().globalEnergyEnabled())
      rt::make<GlobalEnergyNeedMoreEnergyPopUp>()->displayPopUp();
    else
      rt::make<CostumeChargePopup>(costume)->displayPopUp();
  });
}

}  // namespace match
