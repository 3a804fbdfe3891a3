#pragma once

#include <cmath>
#include <functional>
#include <stdexcept>
#include <string>
#include <string_view>

#include "runtime/core/Object.h"
#include "runtime/core/Value.h"

namespace gs {

struct HttpResponse {
  // 200 or 201: all others are errors.
  int code = 0;
  std::string body;
  // Names in lower case.
  rt::Value headers = {};
};

// Why there is no answer; `code` is the status, if one has come.
struct HttpError : std::runtime_error {
  explicit HttpError(const std::string& message, double code = NAN)
      : std::runtime_error(message), code(code) {}
  double code;
};
// It hasn't come in time.
struct TimeoutHttpError : HttpError {
  using HttpError::HttpError;
};
// The way there was broken.
struct IOHttpError : HttpError {
  using HttpError::HttpError;
  std::string eventText = "Unknown IOError";
  int errorId = -1;
};
// It isn't allowed to go there.
struct SecurityHttpError : HttpError {
  using HttpError::HttpError;
  std::string eventText = "Unknown SecurityError";
  int errorId = -1;
};

// A request with its one outcome.
class HttpRequest : public rt::Object {
 public:
  std::string url, method = "GET", contentType = "application/json";
  // Name and value.
  rt::Value headers;
  // An object travels as a form, all else as text.
  rt::Value body;
  // In milliseconds; 0 is the manager's own.
  double timeout = 0;

  virtual void onSuccess(const HttpResponse& response) = 0;
  virtual void onError(const HttpError& error) = 0;
  virtual void onHttpStatus(int /*status*/) {}
};

// One that tells whoever made it. With a body it's a POST.
class SimpleHttpRequest : public HttpRequest {
 public:
  explicit SimpleHttpRequest(std::string_view address, rt::Value content = nullptr) {
    url = address;
    body = std::move(content);
    if (body) method = "POST";
  }

  std::function<void(const HttpResponse&)> successCallback;
  std::function<void(const HttpError&)> errorCallback;
  std::function<void(int)> httpStatusCallback;

  void onSuccess(const HttpResponse& response) override {
    if (successCallback) successCallback(response);
  }
  void onError(const HttpError& error) override {
    if (errorCallback) errorCallback(error);
  }
  void onHttpStatus(int status) override {
    if (httpStatusCallback) httpStatusCallback(status);
  }
};

// Plain requests to other services than the game's server: one answer each, and no queue.
class HttpManager : public rt::Object {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.http.HttpManager";
  // An APIError for a method that nobody knows; all else reaches the request, on a later turn.
  virtual void load(rt::Ref<HttpRequest> request) = 0;
};

}  // namespace gs
