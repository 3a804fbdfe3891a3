#include "features/costumes/popups/CostumesPopUp.h"

#include "app/NotificationType.h"
#include "config/TextManager.h"
#include "features/costumes/CostumeManager.h"
#include "features/costumes/popups/CostumePicture.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& CostumesPopUp::type() {
  using Me = CostumesPopUp;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.CostumesPopUp", BaseGamePopup::type())
          .fields<&Me::_eventBody, &Me::_energyIcon, &Me::_greenButton>();
  return type;
}
RT_CLASS(CostumesPopUp)
USES_LAYOUT(CostumesPopUp, "CostumesPopupLayout", "placeholder")

void CostumesPopUp::init(bool refresh) {
  buildLayout("CostumesPopupLayout");
  const CostumeManager* costumes = CostumeManager::current();
  const bool hasEnergy = costumes && costumes->energy().globalEnergyEnabled();
  const bool hasCostumes = costumes && !costumes->getCostumes().empty();
  CostumePicture::put(*_layoutSprite->find("placeholder"),
                      hasCostumes ? costumes->getCostumes().front()->id : "");
  if (hasEnergy) _eventBody->setText(TextManager().getText("costume_intro_popup_description_ge"));
  _energyIcon->setVisible(hasEnergy);
  _greenButton->on("triggered", *this, [this](rt::Event&) { closePopUp(); });
  BaseGamePopup::init(refresh);
}

void CostumesPopUp::onDisplayPopUpTweenComplete(const Callback& actionCallback) {
  BaseGamePopup::onDisplayPopUpTweenComplete(actionCallback);
  CostumeManager* costumes = CostumeManager::current();
  if (_showTutorial && costumes) costumes->startTutorial(CostumeManager::FTUE_COSTUME_TUTORIAL);
}

void CostumesPopUp::onClosed() {
  BaseGamePopup::onClosed();
  if (_showTutorial) _notificationDispatcher.dispatchEventWith(NotificationType::BELISANDE_TUTORIAL_NEXT);
}

}  // namespace match
