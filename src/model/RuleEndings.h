#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "model/GameObject.h"

namespace match {

// Where rules go on once something has been seen. Each has a time of its own, counted from the beginning of
// the board's step or from the ending within which it was asked for; by these times they come, whoever shows
// them.
class RuleEndings {
 public:
  using Call = std::function<void()>;

  // Its number.
  int add(const GameObject& piece, double seconds, Call done);
  void markSeen(int number);
  void markAllSeen();
  // The next one, if it has been seen.
  std::optional<Call> takeNext();
  bool isEmpty() const { return _endings.empty(); }
  // All has been seen: times count from here.
  void restart() { _time = 0; }
  void clear();

 private:
  struct Ending {
    int number;
    double time;
    Call done;
    bool isSeen = false;
  };

  std::vector<Ending> _endings;
  int _count = 0;
  double _time = 0;
};

}  // namespace match
