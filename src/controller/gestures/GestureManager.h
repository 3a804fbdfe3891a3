#pragma once

#include <vector>

#include "controller/gestures/GestureRecognizer.h"
#include "runtime/stage/Container.h"

namespace match {

// Listens to the touches of one container and asks its recognizers in order what they mean. The first one
// that knows has the rest of the touch. Sends "swipe" and "tap", see GestureEvent.
class GestureManager : public rt::EventDispatcher {
 public:
  explicit GestureManager(rt::Container& container);

  void addGestureRecognizer(rt::Ref<GestureRecognizer> recognizer);
  void removeGestureRecognizers() { _recognizers.clear(); }

 private:
  void onTouch(rt::Event& event);

  rt::Container& _container;
  std::vector<rt::Ref<GestureRecognizer>> _recognizers;
  bool _isRecognized = false;
};

}  // namespace match
