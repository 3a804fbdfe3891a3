#pragma once

#include "ui/popup/BaseGamePopup.h"

namespace match {

class GlobalEnergyManager;

// How much energy there is, when more comes, and all that is missing for coins.
class GlobalEnergyNeedMoreEnergyPopUp : public BaseGamePopup {
 public:
  GlobalEnergyNeedMoreEnergyPopUp();
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;

 private:
  void showEnergy();
  void onCharge();
  void onStore();

  GlobalEnergyManager& _energy;
  int _amount = 0;
  rt::Ref<rt::TextField> _currentEnergyAmountText, _plusEnergyAmount, _amountOfCoinsTextButton,
      _remainingTimeToFillEnergyText;
  rt::Ref<rt::DisplayObject> _remainingTimeToFillEnergyBG, _infiniteEnergyIcon;
  rt::Ref<rt::Button> _chargeWithCoinsButton, _storeButton;
};

}  // namespace match
