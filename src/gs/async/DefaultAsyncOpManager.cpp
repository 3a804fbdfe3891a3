/*
 * Runs named operations and gives each answer to a callback, from this device, from the cache or
 * from the server. asyncOp copies the question and derives a key from it, then tries a local run
 * if debugging asks for that, then the filter, and then send, which looks in the cache before it
 * posts. Cached and fresh outcomes meet in answer, where answerOf unpacks them and fills the
 * cache. Local runs and refusals bypass that path and never touch the cache.
 */
#include "gs/async/DefaultAsyncOpManager.h"

#include <algorithm>

#include "gs/core/DataUtils.h"
#include "gs/di/Service.h"
#include "gs/ops/AsyncOp.h"
#include "runtime/core/Json.h"
#include "runtime/system/Compression.h"

namespace gs {
namespace {

// An operation on its way to the server.
class DefaultAsyncOpHandler : public AsyncOpHandler {
 public:
  DefaultAsyncOpHandler(rt::Ref<Connection> connection, uint32_t id)
      : _connection(std::move(connection)), _id(id) {}
  void cancel() override { _connection->cancel(_id); }

 private:
  rt::Ref<Connection> _connection;
  uint32_t _id;
};

// One that this device answers itself.
class LocalAsyncOpHandler : public AsyncOpHandler {
 public:
  LocalAsyncOpHandler(rt::Ref<SystemServices> system, SystemServices::TimerId timer)
      : _system(std::move(system)), _timer(timer) {}
  void cancel() override { _system->clearTimeout(_timer); }

 private:
  rt::Ref<SystemServices> _system;
  SystemServices::TimerId _timer;
};

// Its answer comes, whatever one does.
class NullAsyncOpHandler : public AsyncOpHandler {
 public:
  void cancel() override {}
};

// The same for objects whose keys were set in another order.
rt::Value sorted(const rt::Value& value) {
  // Lists keep their order and only the items are sorted within, so [1,2] and [2,1] remain
  // different questions, while {"b":1,"a":2} and {"a":2,"b":1} become the same.
  if (value.isList()) {
    rt::Value list = rt::Value::list();
    for (const rt::Value& item : value.items()) list.push(sorted(item));
    return list;
  }
  if (!value.isObject()) return value;
  std::map<std::string, rt::Value> members(value.members().begin(), value.members().end());
  rt::Value object = rt::Value::object();
  for (const auto& [name, member] : members) object.set(name, sorted(member));
  return object;
}

rt::Value errorAnswer(const rt::Value& outcome, std::string_view message) {
  // Works on a clone, so the error mark doesn't end up in the outcome that was passed in.
  rt::Value answer = outcome.isObject() ? outcome.clone() : rt::Value::object();
  answer.set("_error",
             rt::Value::object({{"message", message.empty() ? "Unspecified error message" : message}}));
  return answer;
}

}  // namespace

const rt::Class& DefaultAsyncOpManager::type() {
  // The types after the class stand in the order of the constructor's parameters.
  static const rt::Class& type =
      service<DefaultAsyncOpManager, Environment, Debug, Connection, SystemServices, Configuration>(
          "com.orvo.gs.async.DefaultAsyncOpManager");
  return type;
}
RT_CLASS(DefaultAsyncOpManager)

DefaultAsyncOpManager::DefaultAsyncOpManager(rt::Ref<Environment> environment, rt::Ref<Debug> debug,
                                             rt::Ref<Connection> connection, rt::Ref<SystemServices> system,
                                             rt::Ref<Configuration> configuration)
    : _debug(std::move(debug)),
      _connection(std::move(connection)),
      _system(std::move(system)),
      _opFactory(ClassFactory::of<AsyncOp>("asyncOp", environment, false)) {
  if (!environment->startupInfo()["gameId"]) throw APIError("Missing gameId in API descriptor");
  _filter = rt::make<AsyncOpAntiDDoS>(_system, std::move(configuration));
}

rt::Ref<AsyncOpHandler> DefaultAsyncOpManager::asyncOp(std::string_view name, const rt::Value& params,
                                                       Callback callback) {
  // The params are cloned because the operation may run or be sent after the caller has gone on to
  // change its own object.
  Operation operation{std::string(name), params.isNone() ? rt::Value::object() : DataUtils::cloneData(params),
                      std::move(callback)};
  operation.spec = _opFactory.specFor(name);
  operation.key = rt::md5(operation.name + rt::writeJson(sorted(operation.params)));
  // Comes before the filter, so local runs aren't counted as traffic.
  if (_debug->getDebug(DebugFlags::LOCAL_ASYNC_OPS) && _opFactory.canInstantiate(name))
    return later([this, operation] { runHere(operation); }, true);
  // Comes before the cache is looked at, so questions that the cache could answer count towards
  // the limit too.
  if (_filter->shouldFilterAsyncOp(name)) {
    return later(
        [operation] {
          if (operation.callback) operation.callback(errorAnswer({}, DDOS_FILTERED));
        },
        false);
  }
  return send(operation);
}

rt::Ref<AsyncOpHandler> DefaultAsyncOpManager::later(std::function<void()> call, bool canBeCancelled) {
  // Even an answer that is known at once waits for a timer, so the callback doesn't run inside
  // asyncOp, before the caller has its handler.
  const SystemServices::TimerId timer = _system->setTimeout(*this, 0, std::move(call));
  if (canBeCancelled) return rt::make<LocalAsyncOpHandler>(_system, timer);
  return rt::make<NullAsyncOpHandler>();
}

// Whoever waits goes on, whatever became of it.
void DefaultAsyncOpManager::runHere(const Operation& operation) {
  rt::Value answer;
  try {
    // What execute returns goes to the callback as it is, without the unpacking that answerOf does
    // for the server's outcomes.
    answer = _opFactory.instantiate<AsyncOp>(operation.name)->execute(operation.params);
  } catch (const std::exception& error) {
    _logger.error("Executing asyncOp %s", operation.name, error);
    answer = errorAnswer({}, error.what());
  }
  if (operation.callback) operation.callback(answer);
}

rt::Ref<AsyncOpHandler> DefaultAsyncOpManager::send(const Operation& operation) {
  _logger.debug("asyncOp: sending o=%s", operation.name);
  // The outcome is captured and not the pointer, since another answer may erase the entry before
  // the timer fires.
  if (const Cached* fresh = cached(operation.key, operation.spec["maxAge"].number()))
    return later([this, operation, outcome = fresh->outcome] { answer(operation, outcome, true); }, false);
  const uint32_t id = _connection->post(
      "aOp", rt::Value::object({{"n", operation.name}, {"p", operation.params}}),
      [self = rt::Weak<DefaultAsyncOpManager>(this), operation](const rt::Value& outcome) {
        if (self) self->answer(operation, outcome, false);
      },
      operation.spec["timeout"].integer());
  return rt::make<DefaultAsyncOpHandler>(_connection, id);
}

void DefaultAsyncOpManager::answer(const Operation& operation, const rt::Value& outcome, bool isCached) {
  _logger.debug("asyncOp: response o=%s cached=%s", operation.name, isCached);
  const rt::Value answer = answerOf(operation, outcome, isCached);
  // An entry goes only when it is past both limits: with maxAge 10 and maxStale 60 it stays for 60
  // seconds, no longer fresh after 10 but still of use on a timeout. The callback comes last, so a
  // new question asked from within it finds the cache in order.
  std::erase_if(_cache, [this](const auto& entry) {
    const Cached& cached = entry.second;
    return age(cached) > cached.age && age(cached) > cached.stale;
  });
  if (operation.callback) operation.callback(answer);
}

rt::Value DefaultAsyncOpManager::answerOf(const Operation& operation, const rt::Value& outcome,
                                          bool isCached) {
  const rt::Value& spec = operation.spec;
  if (outcome["success"]) {
    const rt::Value& body = outcome["params"];
    // "success" says that the exchange worked, "s" that the operation did. An operation that
    // failed isn't cached.
    if (!body["s"]) return errorAnswer(outcome, body["m"].text());
    const double age = spec["maxAge"].number(), stale = spec["maxStale"].number();
    // An outcome from the cache isn't stored again; that would renew its time and keep it fresh
    // for as long as someone asks.
    if (!isCached && (age > 0 || stale > 0))
      _cache[operation.key] = {_system->runtimeInMilliseconds(), age, stale, outcome};
    // The next one gets it as it came.
    return body["r"].clone();
  }
  // Only a timeout may fall back on an old answer; other failures are reported even if one is
  // there.
  if (!outcome["timeout"]) return errorAnswer(outcome, outcome["error"].text());
  const Cached* stale = cached(operation.key, spec["maxStale"].number());
  return stale ? stale->outcome["params"]["r"].clone() : errorAnswer(outcome, "Timeout");
}

double DefaultAsyncOpManager::age(const Cached& cached) const {
  // The clock counts milliseconds, the limits seconds: 2500 ms make an age of 2.5.
  return (_system->runtimeInMilliseconds() - cached.time) / 1000;
}

const DefaultAsyncOpManager::Cached* DefaultAsyncOpManager::cached(const std::string& key,
                                                                   double most) const {
  const auto found = _cache.find(key);
  // Strictly below, so a limit of 0 finds nothing, not even an entry stored this very moment. The
  // pointer holds only until the entry is erased.
  return found != _cache.end() && age(found->second) < most ? &found->second : nullptr;
}

}  // namespace gs
