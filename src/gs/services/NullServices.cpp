#include "gs/services/NullServices.h"

#include "gs/di/Service.h"

namespace gs {
namespace {

// Its answer can still be called off.
class TimedAnswer : public AsyncOpHandler {
 public:
  TimedAnswer(rt::Ref<SystemServices> system, SystemServices::TimerId timer)
      : _system(std::move(system)), _timer(timer) {}
  void cancel() override { _system->clearTimeout(_timer); }

 private:
  rt::Ref<SystemServices> _system;
  SystemServices::TimerId _timer;
};

}  // namespace

#define NULL_SERVICE(T, name, ...)                                              \
  const rt::Class& T::type() {                                                  \
    static const rt::Class& type = service<T __VA_OPT__(, ) __VA_ARGS__>(name); \
    return type;                                                                \
  }                                                                             \
  RT_CLASS(T)

NULL_SERVICE(NullMetricsService, "com.orvo.gs.metrics.NullMetricsService")
NULL_SERVICE(NullCCPAService, "com.orvo.gs.ccpa.NullCCPAService")
NULL_SERVICE(NullCustomerRelationshipManager, "com.orvo.gs.crm.NullCustomerRelationshipManager")
NULL_SERVICE(NullAnalytics, "com.orvo.gs.analytics.NullAnalytics")
NULL_SERVICE(NullAsyncOpManager, "com.orvo.gs.async.NullAsyncOpManager", SystemServices)

rt::Ref<AsyncOpHandler> NullAsyncOpManager::asyncOp(std::string_view name, const rt::Value&,
                                                    Callback callback) {
  const SystemServices::TimerId timer =
      _system->setTimeout(*this, 0, [name = std::string(name), callback = std::move(callback)] {
        if (!callback) return;
        const std::string message = "There is no server to ask for " + name;
        callback(rt::Value::object({{"_error", rt::Value::object({{"message", message}})}}));
      });
  return rt::make<TimedAnswer>(_system, timer);
}

}  // namespace gs
