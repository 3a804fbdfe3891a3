#pragma once

#include <functional>
#include <memory>
#include <string>

#include "gs/core/APIError.h"
#include "gs/core/Logger.h"
#include "gs/services/AsyncOpManager.h"
#include "gs/system/SystemServices.h"

namespace gs {

// A reason that the server gave. Some are numbers, some are words.
struct AsyncOpError {
  explicit AsyncOpError(const rt::Value& record);
  int code = -1;
  std::string codeString, msg, cls;
};

// One operation with one outcome: success with what the server has brought, or failure with an error.
class AsyncOpHelper : public rt::Object {
 public:
  using Success = std::function<void(const rt::Value& data)>;
  // Of the class that stands for the reason.
  using Failure = std::function<void(const APIError& error)>;
  using Error = std::shared_ptr<const APIError>;
  // Makes of what has come what the caller hears.
  using Handler = std::function<rt::Value(const rt::Value& result)>;

  // An APIError without both.
  AsyncOpHelper(rt::Ref<AsyncOpManager> manager, Success success, Failure failure,
                rt::Ref<SystemServices> system);

  void asyncOp(std::string_view op, const rt::Value& params = nullptr, Handler handler = {});
  // On the next turn; only the first of them counts.
  void callSuccess(const rt::Value& data);
  void callFailure(Error error);

 protected:
  // Which error stands for the server's reason.
  virtual Error mapErrorCode(const AsyncOpError& error) const;

 private:
  void onAnswer(const std::string& op, const rt::Value& answer, const Handler& handler);

  rt::Ref<AsyncOpManager> _manager;
  Success _success;
  Failure _failure;
  rt::Ref<SystemServices> _system;
  bool _hasCalled = false;
  Logger _logger{"com.orvo.gs.async.AsyncOpHelper"};
};

// For a service whose reasons are numbers with errors of their own; `errorOf` has none for others.
template <AsyncOpHelper::Error (*errorOf)(int code)>
class NumberedOpHelper final : public AsyncOpHelper {
 public:
  using AsyncOpHelper::AsyncOpHelper;

 protected:
  Error mapErrorCode(const AsyncOpError& error) const override {
    const Error known = errorOf(error.code);
    return known ? known : AsyncOpHelper::mapErrorCode(error);
  }
};

}  // namespace gs
