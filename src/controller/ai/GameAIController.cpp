#include "controller/ai/GameAIController.h"

#include <algorithm>

#include "runtime/core/Log.h"

namespace match {
namespace {

// Best, worst and average of one figure over the games that count.
GameAIController::Scores figures(const std::vector<AiGameResult>& results, int AiGameResult::*figure,
                                 bool won) {
  GameAIController::Scores scores;
  int games = 0;
  double sum = 0;
  for (const AiGameResult& result : results) {
    if (result.won != won) continue;
    const int value = result.*figure;
    scores.best = games ? std::max(scores.best, value) : value;
    scores.worst = games ? std::min(scores.worst, value) : value;
    sum += value;
    ++games;
  }
  if (games > 0) scores.average = static_cast<int>(sum / games);
  return scores;
}

}  // namespace

GameAIController::GameAIController(Board& board) : _board(board) {
  board.events.on<&GameAIController::onGameFinished>(BoardEventType::AI_FINISHED_ONE_GAME, *this);
}

void GameAIController::play(int games) {
  for (int i = 0; i < games; ++i) _board.aiPlayOneGame();
}

void GameAIController::onGameFinished() {
  const AiGameResult& result = _board.aiResult;
  const std::string level = _board.level()->id();
  _resultDesc = result.won
                    ? rt::join("AI won level ", level, " with ", result.movesLeft,
                               " moves left. Score: ", result.score, ". Prebonus: ", result.preBonusScore)
                    : rt::join("AI failed level ", level, " with ", result.goalsLeft,
                               " goals left. Score: ", result.score);
  rt::logDebug(_resultDesc);
  _aiGameResults.push_back(result);
}

int GameAIController::getAINumWon() const {
  return static_cast<int>(std::count_if(_aiGameResults.begin(), _aiGameResults.end(),
                                        [](const AiGameResult& result) { return result.won; }));
}

GameAIController::Scores GameAIController::movesLeft() const {
  return figures(_aiGameResults, &AiGameResult::movesLeft, true);
}

// The fewest missing is the best.
GameAIController::Scores GameAIController::goalsLeft() const {
  Scores scores = figures(_aiGameResults, &AiGameResult::goalsLeft, false);
  std::swap(scores.best, scores.worst);
  return scores;
}

GameAIController::Scores GameAIController::winScores() const {
  return figures(_aiGameResults, &AiGameResult::score, true);
}

GameAIController::Scores GameAIController::loseScores() const {
  return figures(_aiGameResults, &AiGameResult::score, false);
}

double GameAIController::getAIAvgShufflesNum() const {
  double shuffles = 0;
  for (const AiGameResult& result : _aiGameResults) shuffles += result.shuffles;
  return _aiGameResults.empty() ? 0 : shuffles / static_cast<double>(_aiGameResults.size());
}

int GameAIController::scoreAt(double share) const {
  std::vector<int> scores;
  for (const AiGameResult& result : _aiGameResults) {
    if (result.won) scores.push_back(result.score);
  }
  if (scores.empty()) return 0;
  std::sort(scores.begin(), scores.end());
  return scores[std::min(scores.size() - 1, static_cast<size_t>(share * static_cast<double>(scores.size())))];
}

}  // namespace match
