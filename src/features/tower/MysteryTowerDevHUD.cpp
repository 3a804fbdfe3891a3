/*
 * Stacks three developer controls for the tower: a button that folds the others away, one that
 * asks for a snake, and a field for the floor. The last two act through the tower's cheat methods.
 */
#include "features/tower/MysteryTowerDevHUD.h"

#include <cstdlib>

#include "features/tower/MysteryTowerManager.h"

namespace match {

MysteryTowerDevHUD::MysteryTowerDevHUD(MysteryTowerManager& tower)
    : rt::LayoutGroup(rt::make<rt::VerticalLayout>()),
      _tower(tower),
      _menuButton(rt::make<rt::TextButton>()),
      _forceSnake(rt::make<rt::TextButton>("forceSnake")),
      _floor(rt::make<rt::TextInput>(std::to_string(tower.currentFloor()))) {
  _menuButton->setName("towerTools");
  _forceSnake->setName("forceSnake");
  _floor->setName("towerFloor");
  _floor->setWidth(130);
  for (const auto& control : {rt::Ref<rt::DisplayObject>(_menuButton),
                              rt::Ref<rt::DisplayObject>(_forceSnake), rt::Ref<rt::DisplayObject>(_floor)})
    addChild(control);
  // Gives the still unnamed button its label and fits the others to MENU_ON before the first tap.
  showMenu();
  _menuButton->on("triggered", *this, [this](rt::Event&) {
    MENU_ON = !MENU_ON;
    showMenu();
  });
  _forceSnake->on("triggered", *this, [this](rt::Event&) { _tower.cheatSnake(); });
  // Leaving the field passes its number on, edited or not; text that doesn't begin with a number
  // counts as 0.
  _floor->on("focusOut", *this, [this](rt::Event&) { _tower.cheatFloor(std::atoi(_floor->text().c_str())); });
}

void MysteryTowerDevHUD::showMenu() {
  _menuButton->setText(MENU_ON ? "Menu -" : "Menu +");
  _forceSnake->setVisible(MENU_ON);
  _floor->setVisible(MENU_ON);
}

}  // namespace match
