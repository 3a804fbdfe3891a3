/*
 * Sends gift operations through the AsyncOpManager and turns the answers into callbacks. All four
 * methods pass the answer through resultOf, which reduces a refusal to null, and work out ok from
 * what is left; nothing is kept between calls. Callbacks are moved into the lambda for the answer,
 * so they outlive the call that brought them.
 */
#include "gs/gifting/Gifting.h"

#include "gs/core/APIError.h"
#include "gs/core/DataUtils.h"
#include "gs/di/Service.h"

namespace gs {
namespace {

// Null when there is none.
rt::Value resultOf(const rt::Value& answer) {
  const rt::Value& result = answer["r"];
  // A refusal has three forms: an _error beside the result, no result at all, or an error inside
  // it.
  const bool isRefused = answer["_error"] || result.isNone() || result.has("error");
  return isRefused ? rt::Value(nullptr) : result;
}

rt::Value about(std::string_view groupId, std::string_view requestId) {
  return rt::Value::object({{"gid", groupId}, {"rid", requestId}});
}

}  // namespace

const rt::Class& DefaultGifting::type() {
  static const rt::Class& type =
      service<DefaultGifting, AsyncOpManager>("com.orvo.gs.gifting.DefaultGifting");
  return type;
}
RT_CLASS(DefaultGifting)

void DefaultGifting::request(std::string_view groupId, std::string_view type, const rt::Value& params,
                             Brought callback) {
  // The operation gets an object for p even when the caller gives no params.
  const rt::Value details = params.isNone() ? rt::Value::object() : params;
  _asyncOpManager->asyncOp("gift.request",
                           rt::Value::object({{"gid", groupId}, {"type", type}, {"p", details}}),
                           [callback = std::move(callback)](const rt::Value& answer) {
                             // The id is the proof of success: an answer without a rid is a
                             // failure even when nothing in it says so.
                             const rt::Value id = DataUtils::orNull(resultOf(answer)["rid"]);
                             if (callback) callback(!id.isNone(), id);
                           });
}

void DefaultGifting::fulfill(std::string_view groupId, std::string_view requestId, Done callback) {
  _asyncOpManager->asyncOp("gift.fulfill", about(groupId, requestId),
                           [callback = std::move(callback)](const rt::Value& answer) {
                             if (callback) callback(static_cast<bool>(resultOf(answer)["s"]));
                           });
}

void DefaultGifting::accept(std::string_view groupId, std::string_view requestId, Brought callback) {
  _asyncOpManager->asyncOp("gift.accept", about(groupId, requestId),
                           [callback = std::move(callback)](const rt::Value& answer) {
                             const rt::Value result = resultOf(answer);
                             if (callback)
                               callback(static_cast<bool>(result["s"]), DataUtils::orNull(result["a"]));
                           });
}

void DefaultGifting::getItems(std::string_view groupId, Brought callback) {
  // Thrown before anything is sent, so the lambda below can call without the test that the other
  // methods make.
  if (!callback) throw APIError("Callback function for gift.list must not be null");
  _asyncOpManager->asyncOp("gift.list", rt::Value::object({{"gid", groupId}}),
                           [callback = std::move(callback)](const rt::Value& answer) {
                             const rt::Value result = resultOf(answer);
                             // Here ok tells that the answer was no refusal, whether or not it
                             // holds an i.
                             callback(!result.isNone(), DataUtils::orNull(result["i"]));
                           });
}

}  // namespace gs
