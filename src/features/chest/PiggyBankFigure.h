#pragma once

#include <string>

#include "animation/DragonBoneObject.h"

namespace match {

// The companion and its chest. It sounds as it moves, and other effects fall silent for it.
class PiggyBankFigure final : public DragonBoneObject {
 public:
  static constexpr std::string_view PURCHASE = "PomoPurchase";
  // Coins for so many stars fall into the chest.
  static std::string filling(int stars, bool isFull);

  PiggyBankFigure();

 protected:
  void onCreated() override;

 private:
  bool _isHeard = false;
};

}  // namespace match
