#pragma once

#include "ui/popup/BaseGamePopup.h"
#include "ui/widgets/Slider.h"

namespace match {

class Costume;

// Sells charges for one costume: the player chooses how many. Who lacks the coins is led to the store and has
// the charges as soon as the coins are there.
class CostumeChargePopup : public BaseGamePopup {
 public:
  explicit CostumeChargePopup(Costume& costume) : _costume(costume) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;
  void onExit() override;

 private:
  int price() const;
  void choose(int amount);
  void show();
  void onBuy();
  void onBought(rt::Event& event);

  Costume& _costume;
  int _chargeAmount = 0;
  double _maxBarScaleValue = 1;
  rt::Ref<Slider> _chooser;

  rt::Ref<rt::DisplayObject> _placeHolder, _defaultBar, _bar;
  rt::Ref<rt::TextField> _chargeText, _chargesAmount;
  rt::Ref<rt::Button> _buyBtn, _plusCharge, _minusCharge;
  rt::Ref<rt::Container> _slider;
};

}  // namespace match
