/*
 * Sums up finished games into best, worst and average figures, and into the value that a given
 * share of them reaches. The public methods pick a field of the result and a filter, and two
 * templates walk the stored games with them. Nothing is cached, so games may be added between
 * calls.
 */
#include "controller/ai/AiResults.h"

#include <algorithm>

namespace match {
namespace {

bool isWon(const AiGameResult& game) {
  return game.won;
}

bool isLost(const AiGameResult& game) {
  return !game.won;
}

bool isAny(const AiGameResult&) {
  return true;
}

}  // namespace

template <class Which>
AiResults::Scores AiResults::figures(int AiGameResult::*figure, Which which) const {
  // Both extremes start from the first matching game, not from 0, so worst isn't stuck at 0.
  // Values 3, 8 and 4 give best 8, worst 3, average 5; fractions of the average are dropped.
  Scores scores;
  int count = 0;
  double sum = 0;
  for (const AiGameResult& game : _games) {
    if (!which(game)) continue;
    const int value = game.*figure;
    scores.best = count ? std::max(scores.best, value) : value;
    scores.worst = count ? std::min(scores.worst, value) : value;
    sum += value;
    ++count;
  }
  if (count > 0) scores.average = static_cast<int>(sum / count);
  return scores;
}

int AiResults::won() const {
  return static_cast<int>(std::count_if(_games.begin(), _games.end(), isWon));
}

AiResults::Scores AiResults::movesLeft() const {
  return figures(&AiGameResult::movesLeft, isWon);
}

AiResults::Scores AiResults::goalsLeft() const {
  Scores scores = figures(&AiGameResult::goalsLeft, isLost);
  // Here few is good, but figures() takes the largest as best. Losses with 2 and 7 goals left come
  // back as best 7, worst 2, and are swapped.
  std::swap(scores.best, scores.worst);
  return scores;
}

AiResults::Scores AiResults::scores() const {
  return figures(&AiGameResult::score, isAny);
}

double AiResults::averageShuffles() const {
  double shuffles = 0;
  for (const AiGameResult& game : _games) shuffles += game.shuffles;
  return _games.empty() ? 0 : shuffles / static_cast<double>(_games.size());
}

template <class Which>
int AiResults::reachedBy(double share, int AiGameResult::*figure, Which which) const {
  std::vector<int> values;
  for (const AiGameResult& game : _games) {
    if (which(game)) values.push_back(game.*figure);
  }
  if (values.empty()) return 0;
  std::sort(values.begin(), values.end());
  // The share must not be negative. Of 10, 20, 30, 40 a share of 0.5 gives place 2, so 30; a share
  // of 1 gives place 4, which is held to the last, 40.
  const auto place = static_cast<size_t>(share * static_cast<double>(values.size()));
  return values[std::min(values.size() - 1, place)];
}

int AiResults::scoreAt(double share) const {
  return reachedBy(share, &AiGameResult::score, isWon);
}

int AiResults::longestTurnAt(double share) const {
  return reachedBy(share, &AiGameResult::longestTurn, isAny);
}

}  // namespace match
