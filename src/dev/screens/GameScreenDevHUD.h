#pragma once

#include <map>

#include "model/Board.h"
#include "runtime/controls/Label.h"
#include "runtime/controls/LayoutGroup.h"
#include "runtime/controls/TextButton.h"

namespace match {

// A menu over a level, for developers and testers: it ends the level as they want it, and shows what tuning
// has made of it.
class GameScreenDevHUD : public rt::LayoutGroup {
 public:
  // Unfolded, as the last one was left.
  static inline bool MENU_ON = false;

  GameScreenDevHUD();
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 private:
  // Of the level alone, for whoever goes through an episode.
  void takeScreenShot();
  void toggleMenu();
  void expand();
  void collapse();
  void showPID();
  void showDTS();
  void addColours(rt::Container& panel);
  void onPIDControllerChange(rt::Event& event);

  Board& _board;
  rt::Ref<rt::TextButton> _menuButton;
  rt::Ref<rt::LayoutGroup> _menu;
  std::vector<rt::Ref<rt::TextButton>> _buttons;
  rt::Ref<rt::LayoutGroup> _pidPanel, _dtsReadout;
  // The weights on the panel, by row and colour.
  std::map<std::string, rt::Weak<rt::Label>> _weights;
};

}  // namespace match
