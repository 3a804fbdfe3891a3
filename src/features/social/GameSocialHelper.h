#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Value.h"

namespace match {

// Requests, gifts and news to friends.
class GameSocialHelper : public rt::Object {
 public:
  using Callback = std::function<void(const rt::Value&)>;
  using Texts = std::vector<std::string>;

  // None without a game.
  static GameSocialHelper* current();

  virtual void sendGameRequest(std::string_view type, const Texts& users, const rt::Value& additionalParams,
                               Callback success, Callback fail) = 0;
  virtual void shareAction(std::string_view type, rt::Value parameters, bool isExplicit = false,
                           Callback success = {}, Callback fail = {}) = 0;
};

}  // namespace match
