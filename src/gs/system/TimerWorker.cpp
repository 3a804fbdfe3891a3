#include "gs/system/TimerWorker.h"

#include "gs/core/APIError.h"
#include "gs/di/Service.h"

namespace gs {

const rt::Class& TimerWorker::type() {
  static const rt::Class& type = service<TimerWorker, SystemServices>("com.orvo.gs.worker.TimerWorker");
  return type;
}
RT_CLASS(TimerWorker)

void TimerWorker::notify() {
  if (idle() && _delegate && _delegate->hasWork(*this)) schedule(0);
}

void TimerWorker::resume(double delayMs) {
  if (!waiting()) throw APIError("resume(): s=%s !waiting", static_cast<int>(_state));
  if (_delegate && _delegate->hasWork(*this)) {
    schedule(delayMs);
  } else {
    rest();
  }
}

void TimerWorker::restart() {
  if (waiting()) {
    resume();
  } else {
    notify();
  }
}

void TimerWorker::stop() {
  _system->clearTimeout(std::exchange(_timer, 0));
  _state = State::stopped;
}

void TimerWorker::schedule(double delayMs) {
  _state = State::running;
  _timer = _system->setTimeout(*this, delayMs, [this] { pump(); });
}

void TimerWorker::pump() {
  _timer = 0;
  if (_delegate && _delegate->hasWork(*this)) {
    _state = State::waiting;
    _delegate->doWork(*this);
  } else {
    rest();
  }
}

void TimerWorker::rest() {
  _state = State::idle;
  if (_delegate) _delegate->idle(*this);
}

}  // namespace gs
