#pragma once

#include "ui/popup/DynamicPopUp.h"

namespace match {

// The back key, where there is nothing left to go back to: does the player want to leave the app?
class ConfirmQuitGamePopUp : public DynamicPopUp {
 public:
  ConfirmQuitGamePopUp();
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
};

}  // namespace match
