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

}  // namespace

template <class Which>
AiResults::Scores AiResults::figures(int AiGameResult::*figure, Which which) const {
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
  std::swap(scores.best, scores.worst);
  return scores;
}

AiResults::Scores AiResults::winScores() const {
  return figures(&AiGameResult::score, isWon);
}

AiResults::Scores AiResults::loseScores() const {
  return figures(&AiGameResult::score, isLost);
}

AiResults::Scores AiResults::scores() const {
  return figures(&AiGameResult::score, [](const AiGameResult&) { return true; });
}

double AiResults::averageShuffles() const {
  double shuffles = 0;
  for (const AiGameResult& game : _games) shuffles += game.shuffles;
  return _games.empty() ? 0 : shuffles / static_cast<double>(_games.size());
}

int AiResults::scoreAt(double share) const {
  std::vector<int> scores;
  for (const AiGameResult& game : _games) {
    if (game.won) scores.push_back(game.score);
  }
  if (scores.empty()) return 0;
  std::sort(scores.begin(), scores.end());
  const auto place = static_cast<size_t>(share * static_cast<double>(scores.size()));
  return scores[std::min(scores.size() - 1, place)];
}

}  // namespace match
