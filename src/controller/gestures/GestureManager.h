#pragma once

#include <vector>

#include "controller/gestures/GestureRecognizer.h"
#include "runtime/stage/Container.h"

namespace match {

// Listens to the touches of one container and asks its recognizers in order what they mean. The first one
// that knows has the rest of the touch.
class GestureManager : public rt::EventDispatcher {
 public:
  explicit GestureManager(rt::Container& container);
};

}  // namespace match
