#include "app/DispatcherUtil.h"

namespace match {

void DispatcherUtil::dispatchOnceWithin(rt::EventDispatcher& dispatcher, rt::Event& event, int milliseconds) {
  const int32_t now = _clock.milliseconds();
  const auto last = _sent.find(event.type());
  if (last != _sent.end() && last->second + milliseconds > now) return;
  dispatcher.dispatchEvent(event);
  // Noted only now: a listener may send the same name once more.
  _sent[std::string(event.type())] = now;
}

}  // namespace match
