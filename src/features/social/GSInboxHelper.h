#pragma once

#include <functional>
#include <string_view>

#include "runtime/core/Value.h"

namespace match {

// Sends mail to other players, and writes down in the log which gifts were sent and taken.
struct GSInboxHelper {
  // `recipients` is an id of the friends' network or a list of them.
  static void send(const rt::Value& recipients, std::string_view type, std::string_view subject,
                   const rt::Value& data, std::function<void(bool)> callback = {});
  // What the player had of it before, and has now.
  static void claimGift(std::string_view type, std::string_view sender, int balanceBefore, int balanceAfter);
};

}  // namespace match
