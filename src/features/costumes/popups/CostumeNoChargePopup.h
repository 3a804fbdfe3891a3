#pragma once

#include "ui/popup/BaseGamePopup.h"

namespace match {

class Costume;

// The costume can't help any more, and what the player can do about it.
class CostumeNoChargePopup : public BaseGamePopup {
 public:
  explicit CostumeNoChargePopup(Costume& costume) : _costume(costume) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;
  void onExit() override;

 private:
  void onBuy();

  Costume& _costume;
  rt::Ref<rt::DisplayObject> _placeHolder;
  rt::Ref<rt::Button> _buyBtn;
};

}  // namespace match
