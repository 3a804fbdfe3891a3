#pragma once

#include <functional>
#include <string>
#include <vector>

#include "runtime/stage/Container.h"

namespace match {

// A small panel that points at whatever opened it. It goes with a touch elsewhere, when the stage gets
// another size, and with the object that it points at.
class Callout : public rt::Container {
 public:
  // The content keeps its size, and lies below the origin, or above where there is more room.
  static rt::Ref<Callout> show(rt::Ref<rt::DisplayObject> content, rt::DisplayObject& origin);
  // Names to choose from. The callout has gone when the index of the one that was tapped is told.
  static rt::Ref<Callout> pick(const std::vector<std::string>& names, rt::DisplayObject& origin,
                               std::function<void(int index)> picked, int selected = -1);

  void close();

 private:
  template <class T, class... Args>
  friend auto rt::make(Args&&... args);
  Callout(rt::Ref<rt::DisplayObject> content, rt::DisplayObject& origin);
};

}  // namespace match
