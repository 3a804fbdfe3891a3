#pragma once

#include "runtime/core/EventDispatcher.h"

namespace match {

// Tells everybody that the stage has got another size: "resize" with its `width` and `height`.
class NotificationsManager : public rt::EventDispatcher {
 public:
  static NotificationsManager& instance();
};

}  // namespace match
