#pragma once

#include <string_view>

#include "runtime/core/EventDispatcher.h"

namespace match {

// What happens to the player's session on the network of their friends. A login that has failed says why in
// the response's "error".
class SessionEvent : public rt::Event {
 public:
  static constexpr std::string_view LOGIN = "LOGIN", LOGIN_EXTENDED = "LOGIN_EXTENDED",
                                    LOGIN_CANCELED = "LOGIN_CANCELED", LOGIN_FAILED = "LOGIN_FAILED",
                                    LOGIN_LOST = "LOGIN_LOST", LOGOUT = "LOGOUT";

  explicit SessionEvent(std::string_view type, rt::Value response = {})
      : Event(type, false, std::move(response)) {}
  const rt::Value& response() const { return data(); }
};

}  // namespace match
