#include "runtime/core/Parallel.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <exception>
#include <memory>
#include <mutex>
#include <system_error>
#include <thread>
#include <vector>

#ifdef __linux__
#include <sys/resource.h>
#endif

namespace rt {
namespace {

class Work {
 public:
  Work(size_t count, const std::function<void(size_t)>& each) : _count(count), _each(each) {}

  // Does pieces until none is left. Whoever comes late finds none, and doesn't touch what has gone by then.
  void share() {
    std::unique_lock lock(_gate);
    while (_begun < _count) {
      const size_t index = _begun++;
      lock.unlock();
      std::exception_ptr failure;
      try {
        _each(index);
      } catch (...) {
        failure = std::current_exception();
      }
      lock.lock();
      if (!_first) _first = failure;
      if (++_done == _count) _ended.notify_all();
    }
  }

  void finish() {
    share();
    std::unique_lock lock(_gate);
    _ended.wait(lock, [this] { return _done == _count; });
    if (_first) std::rethrow_exception(_first);
  }

 private:
  const size_t _count;
  const std::function<void(size_t)>& _each;
  std::mutex _gate;
  std::condition_variable _ended;
  size_t _begun = 0, _done = 0;
  std::exception_ptr _first;
};

// They come when they are first needed, one less than there are cores: whoever has work does it too. They
// stay, since starting a thread can take longer than its share.
class Helpers {
 public:
  ~Helpers() {
    {
      std::lock_guard lock(_gate);
      _end = true;
    }
    _wake.notify_all();
    for (std::thread& thread : _threads) thread.join();
  }

  void call(const std::shared_ptr<Work>& work, size_t wanted) {
    std::lock_guard lock(_gate);
    try {
      while (_threads.size() < wanted && _threads.size() + 1 < std::thread::hardware_concurrency())
        _threads.emplace_back([this] { help(); });
    } catch (const std::system_error&) {
      // The machine has no more to give.
    }
    _calls.insert(_calls.end(), std::min(wanted, _threads.size()), work);
    _wake.notify_all();
  }

 private:
  void help() {
    stepBack();
    std::unique_lock lock(_gate);
    while (true) {
      _wake.wait(lock, [this] { return _end || !_calls.empty(); });
      if (_end) return;
      const std::shared_ptr<Work> work = std::move(_calls.front());
      _calls.pop_front();
      lock.unlock();
      work->share();
      lock.lock();
    }
  }

  std::mutex _gate;
  std::condition_variable _wake;
  std::deque<std::shared_ptr<Work>> _calls;
  bool _end = false;
  std::vector<std::thread> _threads;
};

}  // namespace

void parallel(size_t count, const std::function<void(size_t)>& each, size_t mostThreads) {
  if (count == 0) return;
  const auto work = std::make_shared<Work>(count, each);
  if (const size_t threads = std::min(count, mostThreads); threads > 1) {
    static Helpers helpers;
    helpers.call(work, threads - 1);
  }
  work->finish();
}

void stepBack() {
#ifdef __linux__
  // To the system, 0 is the thread that asks.
  setpriority(PRIO_PROCESS, 0, 10);
#endif
}

}  // namespace rt
