#pragma once

#include "dev/kvo/EasterEggTrigger.h"
#include "dev/kvo/Shortcuts.h"

namespace match::kvo {

// Lists the shortcuts that have a label over the whole stage; a tap runs one. It opens with ctrl and space,
// or when a finger rests at the left edge.
class ShortcutPanel : public rt::Object {
 public:
  ShortcutPanel(rt::Stage& stage, rt::Timers& timers);

  bool isOpen() const { return _overlay && _overlay->stage(); }
  void open();
  void close();

 private:
  rt::Stage& _stage;
  rt::Ref<EasterEggTrigger> _trigger;
  rt::Ref<rt::Container> _overlay;
};

}  // namespace match::kvo
