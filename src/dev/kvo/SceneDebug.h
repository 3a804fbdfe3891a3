#pragma once

#include "dev/kvo/ShortcutPanel.h"
#include "dev/kvo/UncaughtErrorOverlay.h"
#include "runtime/engine/Engine.h"

namespace match::kvo {

// What developers lay over a running game: errors that nobody had expected on the screen, and shortcuts.
//
//   ctrl d      everything on the stage into the log
//   ctrl p      the same for whatever lies under the next touch
//   ctrl space  the panel of those that have a label
class SceneDebug : public rt::Container {
 public:
  explicit SceneDebug(rt::Engine& engine);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // Once for each run of the game; it stays until its end.
  static void install();

 private:
  void pinpoint(rt::Event& event);

  rt::Stage& _stage;
  rt::Ref<Shortcuts> _shortcuts;
  rt::Ref<ShortcutPanel> _panel;
};

}  // namespace match::kvo
