#pragma once

#include "runtime/core/Value.h"

namespace match {

// A reminder that the friends' network shows to players of its cloud games.
class LocalNotification {
 public:
  // Ten days.
  static constexpr uint32_t MAX_SECONDS_ALLOWED = 864000;

  // The texts may be absent, which `validate` finds. `timeInterval` is in seconds; the payload is a record.
  LocalNotification(rt::Value title, rt::Value body, rt::Value mediaUri, uint32_t timeInterval,
                    const rt::Value& payload = {});

  // As the network wants it.
  rt::Value obj() const;
  // Its "errors", or an empty record.
  rt::Value validate() const;

  const rt::Value title, body, mediaUri;
  const uint32_t timeInterval;
  // The record as JSON.
  const rt::Value payload;
};

}  // namespace match
