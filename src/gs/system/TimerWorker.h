#pragma once

#include <string>

#include "gs/system/SystemServices.h"

namespace gs {

class TimerWorker;

// Whose work a worker does.
class WorkerDelegate {
 public:
  virtual ~WorkerDelegate() = default;
  virtual bool hasWork(TimerWorker& worker) = 0;
  // One step; it calls `resume` when it is done.
  virtual void doWork(TimerWorker& worker) = 0;
  virtual void idle(TimerWorker&) {}
};

// Does work in steps, each on a turn of its own. `notify` wakes it; it rests when there is nothing left to
// do. Everybody who asks the container for one gets his own.
class TimerWorker : public rt::Object {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.worker.Worker";
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  explicit TimerWorker(rt::Ref<SystemServices> system) : _system(std::move(system)) {}

  void setDelegate(WorkerDelegate* delegate) { _delegate = delegate; }
  bool idle() const { return _state == State::idle; }
  bool running() const { return _state == State::running || waiting(); }
  // For the delegate to resume it.
  bool waiting() const { return _state == State::waiting; }
  bool stopped() const { return _state == State::stopped; }

  void notify();
  // An APIError unless it waits.
  void resume(double delayMs = 0);
  void restart();
  // For good.
  void stop();

 protected:
  void onDispose() override { stop(); }

 private:
  enum class State { idle, running, waiting, stopped };

  void schedule(double delayMs);
  void pump();
  void rest();

  rt::Ref<SystemServices> _system;
  WorkerDelegate* _delegate = nullptr;
  State _state = State::idle;
  SystemServices::TimerId _timer = 0;
};

}  // namespace gs
