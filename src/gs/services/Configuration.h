#pragma once

#include <string_view>

#include "runtime/core/EventDispatcher.h"

namespace gs {

// The settings that the server has for the game, at first those that ship with it. "change" tells that `data`
// has changed.
class Configuration : public rt::EventDispatcher {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.configuration.Configuration";
  static constexpr std::string_view CHANGE = "change";

  virtual const rt::Value& data() const = 0;
  // A list of texts.
  virtual const rt::Value& labels() const = 0;
  // A developer's changes, laid over the server's settings.
  virtual const rt::Value& overlay() const = 0;
  virtual void setOverlay(const rt::Value& overlay) = 0;
};

}  // namespace gs
