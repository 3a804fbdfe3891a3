#pragma once

#include "ui/BaseUiElement.h"

namespace match {

// The fiesta's levels in a row, as popups show them: those that were won, the one where it went wrong, and
// those that still lie ahead.
class EpicFiestaProgress final : public BaseUiElement {
 public:
  // Levels count from 1 on. `isWon` when nothing went wrong.
  EpicFiestaProgress(int levelCount, int currentLevel, bool isWon);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 private:
  void addCentred(const rt::Ref<rt::Container>& part, double x);
};

}  // namespace match
