#pragma once

#include "features/costumes/popups/CostumeWinPopUp.h"

namespace match {

// A part that the player has already, and the charges that its costume gets for it.
class CostumeRepeatPartPopUp final : public CostumeWinPopUp {
 public:
  explicit CostumeRepeatPartPopUp(rt::Value data) : CostumeWinPopUp(std::move(data)) { _seconds = 6; }
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;

 private:
  rt::Ref<rt::TextField> _chargeAmount;
};

}  // namespace match
