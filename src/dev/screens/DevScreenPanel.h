#pragma once

#include <functional>

#include "features/screens/BaseUiScreen.h"

namespace match {

// Small buttons for developers on a screen: to their settings, to the editor, and on the map some that move
// it. The screen puts them into its lower left corner.
class DevScreenPanel : public rt::Container {
 public:
  explicit DevScreenPanel(BaseUiScreen* screen);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 private:
  void add(const char* label, const char* name, double& x, double y, std::function<void()> pressed);
  void killSoak();
  void turnWindow() const;

  rt::Weak<BaseUiScreen> _screen;
};

}  // namespace match
