#pragma once

#include <string_view>

#include "runtime/core/EventDispatcher.h"

namespace match {

// A step of the start-up, or of a later reload. It tells its end by "complete", inside `execute` or later,
// and is run once.
class ICommand : public rt::EventDispatcher {
 public:
  static constexpr std::string_view COMPLETE = "complete";
  virtual void execute() = 0;

 protected:
  void complete() { dispatchEventWith(COMPLETE); }
};

}  // namespace match
