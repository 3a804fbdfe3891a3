/*
 * Holds callbacks in order of their due time and releases the earliest once it is marked as seen.
 */
#include "model/RuleEndings.h"

#include <algorithm>

namespace match {

int RuleEndings::add(const GameObject& piece, double seconds, Call done) {
  // At time 2, an offset of -0.5 counts as 0, so one second gives 3.
  _endings.push_back({++_count, _time + std::max(piece.animationOffset, 0.0) + seconds, std::move(done)});
  return _count;
}

void RuleEndings::markSeen(int number) {
  for (Ending& ending : _endings) ending.isSeen |= ending.number == number;
}

void RuleEndings::markAllSeen() {
  for (Ending& ending : _endings) ending.isSeen = true;
}

std::optional<RuleEndings::Call> RuleEndings::takeNext() {
  const auto next = std::min_element(_endings.begin(), _endings.end(), [](const Ending& a, const Ending& b) {
    return a.time != b.time ? a.time < b.time : a.number < b.number;
  });
  // An unseen earliest ending holds back later ones, even those already seen.
  if (next == _endings.end() || !next->isSeen) return std::nullopt;
  _time = std::max(_time, next->time);
  Call done = std::move(next->done);
  _endings.erase(next);
  return done;
}

void RuleEndings::clear() {
  // The numbering runs on, so an old number can't mark a new ending.
  _endings.clear();
  restart();
}

}  // namespace match
