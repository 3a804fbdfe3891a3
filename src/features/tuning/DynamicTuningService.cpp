#include "features/tuning/DynamicTuningService.h"

#include <algorithm>

#include "app/MathUtil.h"
#include "runtime/core/Json.h"

namespace match {
namespace {

constexpr const char* PROTOCOL = "1.1.13";

bool isPlain(const rt::Value& value) {
  return value.isNumber() || value.isBoolean() || value.isText();
}

// Just what the caller has defaults for, neither more nor less.
bool isAcceptable(const rt::Value& values, const rt::Value& defaults) {
  return values.size() == defaults.size() &&
         std::all_of(values.members().begin(), values.members().end(),
                     [&](const rt::Value::Member& member) { return isPlain(defaults[member.first]); });
}

bool isSuccess(const rt::Value& status) {
  const std::string text = status.isNone() ? std::string() : rt::toText(status);
  return text.starts_with("OK") || text.starts_with("2");
}

}  // namespace

std::string FunctionRequest::createUID() {
  constexpr std::string_view letters = "ABCDEF0123456789";
  std::string id;
  for (const int length : {8, 4, 4, 4, 12}) {
    if (!id.empty()) id += '-';
    for (int i = 0; i < length; ++i) id += letters[static_cast<size_t>(MathUtil::random(false) * 16)];
  }
  return id;
}

DynamicTuningService::DynamicTuningService(rt::Timers& timers, rt::Http& http, const Identity& identity,
                                           const DtsConfig& config)
    : _timers(timers),
      _http(http),
      _config(config),
      _identifiers(rt::Value::object({{"gameId", identity.gameId},
                                      {"deviceId", identity.deviceId},
                                      {"ziru", identity.ziru},
                                      {"dtsVersion", PROTOCOL}})) {}

bool DynamicTuningService::isEnabled() const {
  return _config.dtsEnabled && !_config.dtsDomain.empty() && !_config.dtsPath.empty();
}

bool DynamicTuningService::dtsFunctionIsEnabled(std::string_view functionName) const {
  const std::vector<std::string>& enabled = _config.enabledFunctions;
  return std::find(enabled.begin(), enabled.end(), functionName) != enabled.end();
}

std::string DynamicTuningService::getFunctionNameForTrigger(const std::string& triggerName) const {
  const std::string& function = _config.triggerToFunctionName[triggerName].text();
  return function.empty() ? triggerName : function;
}

FunctionResponse DynamicTuningService::tryGetValueFromResponseCacheFromUUID(const std::string& uuid) const {
  const auto found = _answers.find(uuid);
  return found == _answers.end() ? FunctionResponse() : found->second;
}

void DynamicTuningService::requestFunctionEvaluation(FunctionRequest request) {
  if (request.returnCachedValueForFunctionIfExists && !request.cacheIdentifier.empty()) {
    if (const auto kept = _kept.find(request.functionName + request.cacheIdentifier); kept != _kept.end()) {
      FunctionResponse response = kept->second;
      response.returnMethod = FunctionResponse::CACHE;
      response.RequestUuid = request.uuid;
      response.AnalyticsObject = response.AnalyticsObject.clone();
      response.AnalyticsObject.set("clientTS", _timers.clock().epochMilliseconds());
      response.AnalyticsObject.set("requestUUID", request.uuid);
      response.AnalyticsObject.set("returnMethod", FunctionResponse::CACHE);
      return deliver(request, response);
    }
  }
  if (!isEnabled() || !dtsFunctionIsEnabled(request.functionName))
    return deliver(request, build(request, {}));
  send(request);
}

void DynamicTuningService::send(const FunctionRequest& request) {
  const rt::Value call =
      rt::Value::object({{"name", request.functionName}, {"clientValues", request.clientValues}});
  const rt::Value body = rt::Value::object(
      {{"requests", rt::Value::object({{request.uuid, call}})}, {"identifiers", _identifiers}});
  const std::string& uuid = request.uuid;
  Pending& pending = _pending[uuid] = {request};
  pending.timeout = _timers.after(_config.dtsTimeoutMS / 1000.0, *this, [this, uuid] { answer(uuid, {}); });
  pending.load =
      _http.send({.url = _config.dtsDomain + _config.dtsPath,
                  .method = rt::HttpRequest::Method::post,
                  .headers = {{"Content-Type", "application/json"}},
                  .body = rt::writeJson(body)},
                 *this, [this, uuid](const rt::HttpAnswer& reply) {
                   const bool isWhole = !reply.error && reply.status / 100 == 2;
                   answer(uuid, isWhole ? rt::parseJson(reply.body)["responses"][uuid] : rt::Value());
                 });
}

// The first answer counts. Whatever else may come for that request finds nobody.
void DynamicTuningService::answer(const std::string& uuid, const rt::Value& entry) {
  const auto node = _pending.extract(uuid);
  if (node.empty()) return;
  const Pending& pending = node.mapped();
  _timers.cancel(pending.timeout);
  _http.cancel(pending.load);
  deliver(pending.request, build(pending.request, entry));
}

FunctionResponse DynamicTuningService::build(const FunctionRequest& request, const rt::Value& entry) const {
  const rt::Value& values = entry["returnValueMap"];
  const bool isFromService = isSuccess(entry["status"]) && isAcceptable(values, request.defaultValues);
  FunctionResponse response;
  response.RequestUuid = request.uuid;
  response.returnMethod = isFromService ? FunctionResponse::SERVICE : FunctionResponse::DEFAULT;
  response.returnValue = isFromService ? values : request.defaultValues;
  // What the service has sent is told even when it was refused.
  response.AnalyticsObject = rt::Value::object({{"clientTS", _timers.clock().epochMilliseconds()},
                                                {"requestUUID", request.uuid},
                                                {"returnMethod", response.returnMethod},
                                                {"returnValue", response.returnValue}});
  response.AnalyticsObject.set("serverTS", entry["serverTimeStamp"]);
  constexpr std::pair<const char*, const char*> told[] = {{"functionName", "functionName"},
                                                          {"configName", "configName"},
                                                          {"inputs", "inputValueMap"},
                                                          {"serviceOutputs", "returnValueMap"},
                                                          {"modelVersion", "version"}};
  for (const auto& [name, source] : told)
    response.AnalyticsObject.set(name, entry[source].isAbsent() ? rt::Value("") : entry[source]);
  return response;
}

void DynamicTuningService::deliver(const FunctionRequest& request, const FunctionResponse& response) {
  _answers[request.uuid] = response;
  if (!request.cacheIdentifier.empty()) {
    const std::string key = request.functionName + request.cacheIdentifier;
    if (request.cacheOverride || !_kept.contains(key)) _kept[key] = response;
  }
  if (request.onComplete) request.onComplete(response);
}

}  // namespace match
