#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "runtime/core/EventDispatcher.h"

namespace gs {

// The player's state on the device, kept in step with the server. It sends "gsStateChange",
// "gsStateSynced-internal", "gsStateRecovered" (each a GSStateEvent), "gsSocialConnect" and
// "gsSocialDisconnect".
//
// There are two ways to change the state. Under the first, named operations change it; under the second, the
// game changes it in place and calls `update`. What a manager's own way lacks raises a general error,
// "Unsupported API: " and the member's name.
class StateManager : public rt::EventDispatcher {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.state.StateManager";
  // The managers of either way, where both run side by side.
  static constexpr std::string_view KEY_V1 = "com.orvo.gs.stateV1.StateManagerV1";
  static constexpr std::string_view KEY_V2 = "com.orvo.gs.stateV2.StateManagerV2";
  using Text = std::optional<std::string>;
  using Done = std::function<void(bool success)>;

  // To be read only.
  virtual const rt::Value& userState() const = 0;
  virtual bool isSocialConnected() const = 0;

  // The first way.
  virtual const rt::Value& state() const = 0;
  virtual Text socialNetwork() const = 0;
  virtual Text socialNetworkId() const = 0;
  // Raises the operation's error.
  virtual void syncOp(std::string_view name, const rt::Value& params = nullptr) = 0;
  virtual void asyncOp(std::string_view name, const rt::Value& params = nullptr, Done callback = {}) = 0;

  // The second way.
  virtual void update() = 0;
  virtual Text socialId() const = 0;
  virtual void setSocialId(const Text& socialId) = 0;
};

}  // namespace gs
