#pragma once

#include <map>
#include <string>

#include "gs/connection/OOBManager.h"
#include "gs/core/Logger.h"

namespace gs {

// Requests and answers carry the sources' records under "_", each under its key. A source that fails is
// logged; the others go on.
class SimpleOOBManager : public OOBManager {
 public:
  static constexpr const char* OOB_KEY = "_";
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void registerSource(std::string_view key, OOBSource& source) override;
  void unregister(std::string_view key) override;
  void processRequest(rt::Value& request) override;
  void processResponse(const rt::Value& response) override;
  void processFailure(const rt::Value& request) override;

 private:
  template <class Call>
  void eachOf(const rt::Value& message, const char* operation, const Call& call);

  std::map<std::string, OOBSource*, std::less<>> _sources;
  Logger _logger{"com.orvo.gs.oob.SimpleOOBManager"};
};

}  // namespace gs
