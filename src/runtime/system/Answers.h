#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <utility>

#include "runtime/core/Object.h"

namespace rt {

// Callers on the game's thread that wait for an answer from another one. Each is answered once at most, on
// the game's thread and never inside the call that asked, and not at all once it was cancelled or its owner
// has gone. An `Answer` holds plain bytes only: objects and values are counted for one thread.
template <class Answer>
class Answers {
 public:
  using Id = uint64_t;
  using Call = std::function<void(Answer&)>;

  // `ended` hears of a caller that went before its answer came.
  explicit Answers(std::function<void(Id)> ended = {}) : _ended(std::move(ended)) {}

  Id expect(Object& owner, Call call) {
    Id id = ++_last;
    if (!call || owner.isDisposed()) return id;
    auto caller = std::make_unique<Caller>(*this, id, std::move(call));
    caller->tieTo(owner);
    _callers.emplace(id, std::move(caller));
    return id;
  }
  bool cancel(Id id) { return _callers.erase(id) > 0; }

  // From any thread.
  void post(Id id, Answer answer) {
    std::lock_guard lock(_gate);
    _ready.emplace_back(id, std::move(answer));
  }

  // Hands out what has come. When a caller throws, the rest waits for the next time.
  void deliver() {
    size_t count;
    {
      std::lock_guard lock(_gate);
      count = _ready.size();
    }
    for (; count > 0; --count) {
      std::unique_lock lock(_gate);
      auto [id, answer] = std::move(_ready.front());
      _ready.pop_front();
      lock.unlock();
      auto found = _callers.find(id);
      if (found == _callers.end()) continue;
      std::unique_ptr<Caller> caller = std::move(found->second);
      _callers.erase(found);
      Ref<Object> keep(caller->owner());
      caller->untie();
      caller->call(answer);
    }
  }

 private:
  struct Caller : Tie {
    Caller(Answers& answers, Id id, Call call) : answers(answers), id(id), call(std::move(call)) {}
    void ownerEnded() override {
      Answers& all = answers;
      Id gone = id;
      all._callers.erase(gone);
      if (all._ended) all._ended(gone);
    }
    Answers& answers;
    Id id;
    Call call;
  };

  std::function<void(Id)> _ended;
  std::map<Id, std::unique_ptr<Caller>> _callers;
  Id _last = 0;
  std::mutex _gate;
  std::deque<std::pair<Id, Answer>> _ready;
};

}  // namespace rt
