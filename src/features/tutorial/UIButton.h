#pragma once

#include "runtime/core/Value.h"
#include "runtime/stage/Container.h"

namespace match {

// A green button in a tutorial. Steps wait for its "tap" on the game's bus. `text` is the key of its label.
class UIButton : public rt::Container {
 public:
  explicit UIButton(const rt::Value& data);
};

}  // namespace match
