#pragma once

#include <functional>

#include "runtime/controls/Button.h"
#include "ui/BaseUiElement.h"

namespace match {

// One page with everything that the interface is made of, in the player's language: buttons in all their
// states, lettering, tiles, meters. The small buttons below open each message and banner, and play each
// motion. For our eyes, and for the driver's: `velloran --kit`. It needs the scenes "common", "popup" and
// "particle".
class KitGallery : public rt::Container {
 public:
  static const std::vector<std::string> SCENES;
  // One more small button, for what lies above.
  void addOpener(const std::string& name, const std::function<void()>& open);

 protected:
  void onCreated() override;

 private:
  void addStates();
  void addColours();
  void addLettering();
  void addRewards();
  void addOpeners();
  void put(rt::Ref<rt::DisplayObject> object, double x, double y);

  int _openers = 0;
};

}  // namespace match
