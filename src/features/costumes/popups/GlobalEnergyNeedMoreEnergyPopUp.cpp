#include "features/costumes/popups/GlobalEnergyNeedMoreEnergyPopUp.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "config/TimeFormat.h"
#include "features/Singleton.h"
#include "features/costumes/CostumeManager.h"
#include "features/costumes/popups/CostumePicture.h"
#include "ui/layout/LayoutUse.h"
#include "ui/popup/NetworkUnavailablePopup.h"

namespace match {
namespace {

constexpr std::string_view ENERGY = "global_energy";

}  // namespace

const rt::Class& GlobalEnergyNeedMoreEnergyPopUp::type() {
  using Me = GlobalEnergyNeedMoreEnergyPopUp;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.GlobalEnergyNeedMoreEnergyPopUp",
                            BaseGamePopup::type())
          .fields<&Me::_currentEnergyAmountText, &Me::_plusEnergyAmount, &Me::_amountOfCoinsTextButton,
                  &Me::_remainingTimeToFillEnergyText, &Me::_remainingTimeToFillEnergyBG,
                  &Me::_infiniteEnergyIcon, &Me::_chargeWithCoinsButton, &Me::_storeButton>();
  return type;
}
RT_CLASS(GlobalEnergyNeedMoreEnergyPopUp)
USES_LAYOUT(GlobalEnergyNeedMoreEnergyPopUp, "GlobalEnergyNeedMoreEnergyPopUp", "placeholder")

GlobalEnergyNeedMoreEnergyPopUp::GlobalEnergyNeedMoreEnergyPopUp()
    : _energy(CostumeManager::current()->energy()) {}

void GlobalEnergyNeedMoreEnergyPopUp::init(bool refresh) {
  buildLayout("GlobalEnergyNeedMoreEnergyPopUp");
  // Whoever needs it: the companion in what it wears, or could wear.
  const CostumeManager& costumes = *CostumeManager::current();
  const Costume* worn = costumes.getEquipedCostume();
  if (!worn && !costumes.getCostumes().empty()) worn = costumes.getCostumes().front().get();
  CostumePicture::put(*_layoutSprite->find("placeholder"), worn ? worn->id : "");
  _chargeWithCoinsButton->on<&GlobalEnergyNeedMoreEnergyPopUp::onCharge>("triggered", *this);
  _storeButton->on<&GlobalEnergyNeedMoreEnergyPopUp::onStore>("triggered", *this);
  for (const NotificationType::Name change :
       {NotificationType::SECONDS_CHANGED, NotificationType::ENERGY_CHANGE,
        NotificationType::MAX_ENERGY_REACHED})
    _notificationDispatcher.on<&GlobalEnergyNeedMoreEnergyPopUp::showEnergy>(change, *this);
  showEnergy();
  BaseGamePopup::init(refresh);
}

// Time goes on bringing some. Nobody pays for what has come meanwhile.
void GlobalEnergyNeedMoreEnergyPopUp::showEnergy() {
  if (!isOpen()) return;
  const bool isInfinite = _energy.infiniteEnergy();
  _amount = isInfinite ? 0 : std::max(0, _energy.maxEnergy() - _energy.amountEnergy());
  _plusEnergyAmount->setText(rt::join('+', _amount));
  const int price = _amount ? Singleton::instance().questions().coinPrice(ENERGY, {}, _amount) : 0;
  _amountOfCoinsTextButton->setText(std::to_string(price));
  _chargeWithCoinsButton->setEnabled(_amount > 0);
  const bool hasTime = isInfinite || _energy.amountEnergy() < _energy.maxEnergy();
  _currentEnergyAmountText->setText(isInfinite ? "∞" : std::to_string(_energy.amountEnergy()));
  _infiniteEnergyIcon->setVisible(isInfinite);
  _remainingTimeToFillEnergyBG->setVisible(hasTime);
  _remainingTimeToFillEnergyText->setVisible(hasTime);
  _remainingTimeToFillEnergyText->setText(_energy.timeText());
}

void GlobalEnergyNeedMoreEnergyPopUp::onCharge() {
  if (!Singleton::instance().networkAvailable())
    return closePopUp([] { rt::make<NetworkUnavailablePopup>()->displayPopUp(); });
  _notificationDispatcher.on(NotificationType::PURCHASE_COMPLETE, *this,
                             [this](rt::Event&) { closePopUp(); });
  _notificationDispatcher.dispatchEventWith(NotificationType::PURCHASE_ITEM_CONFIRM, false,
                                            rt::Value::object({{"type", ENERGY}, {"amount", _amount}}));
}

void GlobalEnergyNeedMoreEnergyPopUp::onStore() {
  Singleton::instance().questions().openCoinStore(0);
}

}  // namespace match
