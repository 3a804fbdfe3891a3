#pragma once

#include "runtime/text/TextField.h"
#include "ui/BaseUiElement.h"

namespace match {

// The coins in the chest, which the last win has made more. It counts them one by one.
class PiggyBankStarsCoinCounter final : public BaseUiElement {
 public:
  PiggyBankStarsCoinCounter(int coinsPrev, int nextCoins);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override;

 private:
  void countUp();

  int _shown;
  const int _nextCoins;
  rt::Ref<rt::TextField> _text;
};

}  // namespace match
