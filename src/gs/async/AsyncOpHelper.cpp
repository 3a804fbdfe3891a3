/*
 * Wraps one server operation so that exactly one of two callbacks hears of its first outcome. An
 * answer is checked for errors, then for a refusal, and may pass through a handler before it is
 * delivered on a later turn.
 */
#include "gs/async/AsyncOpHelper.h"

#include "runtime/core/Numbers.h"

namespace gs {
namespace {

// By a number or by a word; what lies below 0 is no reason.
bool isRefusal(const rt::Value& result) {
  const rt::Value& reason = result["error"];
  // "-1" is no refusal, "7" is one, and the negated test lets NaN count as one as well.
  if (reason.isText()) return !reason.text().empty() && !(rt::toNumber(reason) < 0);
  return reason.isNumber() && reason.number() >= 0;
}

}  // namespace

AsyncOpError::AsyncOpError(const rt::Value& record)
    : msg(record["message"].text()), cls(record["cls"].text()) {
  const double number = rt::toNumber(record["error"]);
  // A negative number or NaN leaves code at -1, while codeString still keeps the server's own
  // word.
  if (number >= 0) code = rt::toInt(number);
  codeString = record["error"].isText() ? record["error"].text() : std::to_string(code);
}

AsyncOpHelper::AsyncOpHelper(rt::Ref<AsyncOpManager> manager, Success success, Failure failure,
                             rt::Ref<SystemServices> system)
    : _manager(std::move(manager)),
      _success(std::move(success)),
      _failure(std::move(failure)),
      _system(std::move(system)) {
  if (!_success) throw APIError("Missing success callback");
  if (!_failure) throw APIError("Missing failure callback");
}

// It stays until it has been answered.
void AsyncOpHelper::asyncOp(std::string_view op, const rt::Value& params, Handler handler) {
  if (_hasCalled) return;
  _manager->asyncOp(op, params,
                    [self = rt::Ref<AsyncOpHelper>(this), op = std::string(op), handler = std::move(handler)](
                        const rt::Value& answer) { self->onAnswer(op, answer, handler); });
}

void AsyncOpHelper::onAnswer(const std::string& op, const rt::Value& answer, const Handler& handler) {
  const rt::Value result = answer["r"];
  // An error may sit on the answer itself or inside its "r"; both are looked at before the result
  // is used.
  for (const rt::Value& each : {answer, result})
    if (each["_error"]) return callFailure(std::make_shared<APIError>("%s", each["_error"]["message"]));
  if (result.isNone()) return callSuccess(rt::Value::object());
  if (isRefusal(result)) return callFailure(mapErrorCode(AsyncOpError(result)));
  if (!handler) return callSuccess(result);
  try {
    // A handler that throws turns into a failure. The caller's success callback runs later,
    // outside this try, so its exceptions aren't taken for parsing errors.
    const rt::Value data = handler(result);
    callSuccess(data.isNone() ? rt::Value::object() : data);
  } catch (const std::exception& error) {
    _logger.error("Error during response parsing on %s", op, error);
    callFailure(std::make_shared<APIError>("Error during response parsing on %s", op));
  }
}

AsyncOpHelper::Error AsyncOpHelper::mapErrorCode(const AsyncOpError& error) const {
  // NumberedOpHelper comes back to this for codes that its errorOf doesn't know.
  return std::make_shared<APIError>("Unexpected Error #%s - %s - %s", error.codeString, error.cls, error.msg);
}

void AsyncOpHelper::callSuccess(const rt::Value& data) {
  // The flag is set before the timer, so a second outcome in the same turn is already ignored.
  if (std::exchange(_hasCalled, true)) return;
  _system->setTimeout(*_system, 0, [self = rt::Ref<AsyncOpHelper>(this), data] { self->_success(data); });
}

void AsyncOpHelper::callFailure(Error error) {
  if (std::exchange(_hasCalled, true)) return;
  _system->setTimeout(*_system, 0, [self = rt::Ref<AsyncOpHelper>(this), error] { self->_failure(*error); });
}

}  // namespace gs
