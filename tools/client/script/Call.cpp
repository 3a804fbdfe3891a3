/*
 * Reads a line's arguments as text and settles its outcome once, so that a late or second answer
 * changes nothing.
 */
#include "client/script/Call.h"

#include "runtime/core/Numbers.h"

namespace client {

std::string Call::text(size_t index) const {
  return _arguments[index].isNone() ? "" : rt::toText(_arguments[index]);
}

std::vector<std::string> Call::texts(size_t index) const {
  std::vector<std::string> all;
  for (const rt::Value& each : list(index).items()) all.push_back(rt::toText(each));
  return all;
}

void Call::done(const rt::Value& result) {
  if (std::exchange(_isAnswered, true)) return;
  _result = result;
}

void Call::fail(const std::string& reason) {
  if (std::exchange(_isAnswered, true)) return;
  // The reason is kept where a result would be, so hasFailed() must be asked to tell them apart.
  _result = reason;
  _hasFailed = true;
}

}  // namespace client
