#pragma once

#include "runtime/controls/LayoutGroup.h"
#include "runtime/controls/TextButton.h"
#include "runtime/controls/TextInput.h"

namespace match {

class MysteryTowerManager;

// For developers: sends the next snake, or the climb to another floor.
class MysteryTowerDevHUD final : public rt::LayoutGroup {
 public:
  explicit MysteryTowerDevHUD(MysteryTowerManager& tower);

 private:
  void showMenu();

  // Whoever has opened the menu finds it open in the next climb.
  static inline bool MENU_ON = false;

  MysteryTowerManager& _tower;
  const rt::Ref<rt::TextButton> _menuButton, _forceSnake;
  const rt::Ref<rt::TextInput> _floor;
};

}  // namespace match
