#pragma once

#include <string_view>

#include "runtime/core/Object.h"
#include "runtime/core/Value.h"

namespace gs {

// Tells the server who this is: app, device, language, and what the game adds by name.
class ClientInformation : public rt::Object {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.services.ClientInformation";
  static constexpr std::string_view PUSH_NOTIFICATION_DEVICE_IDENTIFIER = "deviceToken";

  virtual void setIdentifier(std::string_view name, const rt::Value& value) = 0;
  virtual const rt::Value& getIdentifier(std::string_view name) const = 0;
  // All of it in one flat object.
  virtual rt::Value getMap() const = 0;
};

// What the server knows of this client.
class ServerInformation : public rt::Object {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.services.ServerInformation";

  // Null while nothing is known.
  virtual const rt::Value& cohort() const = 0;
  // "clientId", "publicId", by which other players know this one, "installTs" and the members of the cohort.
  virtual rt::Value getMap() const = 0;
};

}  // namespace gs
