/*
 * Answers from a record instead of a network, and hands each answer to its callback through a
 * timer rather than within the call.
 */
#include "app/device/ScriptedWebClient.h"

#include "app/device/NativeExtension.h"

namespace match {

void ScriptedWebClient::answer(Answer callback, const rt::Value& value) {
  // Without timers the callback is dropped and never called.
  if (!NativePlatform::current.timers) return;
  NativePlatform::current.timers->after(0, *this,
                                        [callback = std::move(callback), value] { callback(value); });
}

void ScriptedWebClient::api(std::string_view path, const rt::Value&, std::string_view, Answer callback) {
  const rt::Value& known = _script["answers"][path];
  answer(std::move(callback), known.isAbsent() ? rt::Value::object({{"error", "Unknown path"}}) : known);
}

}  // namespace match
