#include "gs/connection/SimpleOOBManager.h"

#include "gs/core/APIError.h"
#include "gs/core/DataUtils.h"
#include "gs/di/Service.h"

namespace gs {

const rt::Class& SimpleOOBManager::type() {
  static const rt::Class& type = service<SimpleOOBManager>("com.orvo.gs.oob.SimpleOOBManager");
  return type;
}
RT_CLASS(SimpleOOBManager)

void SimpleOOBManager::registerSource(std::string_view key, OOBSource& source) {
  if (key.empty()) throw APIError("null key");
  if (!_sources.emplace(key, &source).second) throw APIError("key %s is already registered", key);
}

void SimpleOOBManager::unregister(std::string_view key) {
  if (key.empty()) throw APIError("null key");
  const auto found = _sources.find(key);
  if (found == _sources.end()) throw APIError("key %s is not registered", key);
  _sources.erase(found);
}

void SimpleOOBManager::processRequest(rt::Value& request) {
  if (request.isNone()) throw APIError("null request");
  if (request.has(OOB_KEY)) throw APIError("request already contains OOB key '%s'", OOB_KEY);
  rt::Value records;
  for (const auto& [key, source] : _sources) {
    try {
      const rt::Value record = source->oobBuildRequest();
      if (!record.isNone()) records.set(key, DataUtils::cloneData(record));
    } catch (const std::exception& error) {
      _logger.error("processRequest(): k=%s", key, error);
    }
  }
  request.set(OOB_KEY, records);
}

void SimpleOOBManager::processResponse(const rt::Value& response) {
  if (response.isNone()) throw APIError("null response");
  eachOf(response, "processResponse",
         [](OOBSource& source, const rt::Value& answer) { source.oobProcessResponse(answer); });
}

void SimpleOOBManager::processFailure(const rt::Value& request) {
  eachOf(request, "processFailure",
         [](OOBSource& source, const rt::Value& sent) { source.oobRequestFailed(sent); });
}

template <class Call>
void SimpleOOBManager::eachOf(const rt::Value& message, const char* operation, const Call& call) {
  const rt::Value records = message[OOB_KEY];
  for (const auto& [key, source] : _sources) {
    const rt::Value& record = records[key];
    if (record.isNone()) continue;
    try {
      call(*source, record);
    } catch (const std::exception& error) {
      _logger.error("%s(): k=%s", operation, key, error);
    }
  }
}

}  // namespace gs
