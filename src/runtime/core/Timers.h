#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "runtime/core/Clock.h"
#include "runtime/core/Object.h"

namespace rt {

class Timers;

// A timer that can be started, stopped and started again, like a metronome: it fires first after a full
// period, at most once a frame, and makes no missed beats up. A period of 0 fires in every frame.
class Timer : public Object {
 public:
  using Call = std::function<void()>;

  // `count` 0 goes on for ever.
  Timer(Timers& timers, double seconds, int count, Call call);
  ~Timer() override;

  void start();
  void stop();
  // Stops and forgets how often it has fired.
  void reset();
  bool isRunning() const { return _running; }
  int fired() const { return _fired; }
  void setPeriod(double seconds) { _period = seconds; }

 protected:
  void onDispose() override;

 private:
  friend class Timers;
  Timers& _timers;
  double _period;
  int _count;
  Call _call;
  double _due = 0;
  int _fired = 0;
  bool _running = false;
};

// Calls that come later, in real time: a pause of the game doesn't hold them. Each ends with its owner.
class Timers {
 public:
  using Call = std::function<void()>;
  using Id = uint64_t;

  explicit Timers(Clock& clock);
  ~Timers();

  // Once, on a later turn, never inside this call, even for 0 seconds.
  Id after(double seconds, Object& owner, Call call);
  // Again and again; see Timer.
  Id every(double seconds, Object& owner, Call call);
  void cancel(Id id);

  // Runs what is due, once a frame, in order of time and then of creation.
  void update();
  Clock& clock() const { return _clock; }

 private:
  friend class Timer;
  struct Entry;

  Id add(double seconds, bool repeats, Object& owner, Call call);

  Clock& _clock;
  std::vector<std::shared_ptr<Entry>> _entries;
  std::vector<Timer*> _timers;
  Id _last = 0;
};

}  // namespace rt
