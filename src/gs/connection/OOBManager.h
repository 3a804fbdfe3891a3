#pragma once

#include <string_view>

#include "gs/di/Injector.h"
#include "runtime/core/Object.h"
#include "runtime/core/Value.h"

namespace gs {

// A service whose small messages ride on every request to the server and back on its answer.
class OOBSource : public PriorityService {
 public:
  // Absent or null for nothing to say.
  virtual rt::Value oobBuildRequest() = 0;
  // Comes only when the server has something to say to this source.
  virtual void oobProcessResponse(const rt::Value& answer) = 0;
  // The request that carried this record got no answer from the server.
  virtual void oobRequestFailed(const rt::Value& /*sent*/) {}
};

// Gathers what the sources have to say into a request, and hands out the answer's parts.
class OOBManager : public rt::Object {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.oob.OOBManager";

  // `registerSource` and `unregister` raise an APIError for a key that is taken or unknown.
  virtual void registerSource(std::string_view key, OOBSource& source) = 0;
  virtual void unregister(std::string_view key) = 0;
  virtual void processRequest(rt::Value& request) = 0;
  virtual void processResponse(const rt::Value& response) = 0;
  // A request came back without an answer, or not at all.
  virtual void processFailure(const rt::Value& request) = 0;
};

}  // namespace gs
