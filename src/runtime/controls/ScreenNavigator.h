#pragma once

#include <functional>
#include <map>
#include <string>

#include "runtime/controls/Control.h"

namespace rt {

// Shows one screen at a time, as large as itself. Each showing makes a new screen, and the one before is
// disposed first, so that never two of them exist; a screen may ask for the next one in its own handler.
// Sends "transitionComplete" when another screen stands.
class ScreenNavigator : public Control {
 public:
  using Factory = std::function<Ref<Control>()>;

  static const Class& type();
  const Class& classInfo() const override { return type(); }

  void addScreen(const std::string& id, Factory factory) { _factories[id] = std::move(factory); }
  // Nothing happens when that screen is shown already. Throws a std::invalid_argument when there is none of
  // that id.
  void showScreen(const std::string& id);
  void clearScreen();

  // Empty while there is none.
  const std::string& activeScreenID() const { return _id; }
  Control* activeScreen() const { return _screen.get(); }

 protected:
  void onValidate() override;
  bool isSolid() const override { return false; }

 private:
  void onStageResized() { invalidate("size"); }

  std::map<std::string, Factory> _factories;
  std::string _id;
  Ref<Control> _screen;
  uint32_t _turn = 0;
};

}  // namespace rt
