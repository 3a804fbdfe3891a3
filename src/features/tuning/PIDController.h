#pragma once

#include <vector>

#include "features/tuning/PIDConfigVO.h"

namespace match {

// Answers to the gap between what should be and what is: to the gap itself, to the sum of all gaps so far and
// to how the gap changes.
class PIDController {
 public:
  explicit PIDController(const PIDObjectiveDef& settings) : _settings(settings) {}

  double calculate(double setPoint, double measuredValue);
  void reset() { _previousError = _integral = 0; }

 private:
  PIDObjectiveDef _settings;
  double _previousError = 0, _integral = 0;
};

// How much of a goal should be done after a part of the moves: the share of a beta distribution below it, as
// told by samples. With 2 and 2 the way is slow, fast, slow; shapes that aren't above 0 ask for nothing.
class BetaDistributionProgressionCurve {
 public:
  static constexpr int SAMPLES = 2000;

  BetaDistributionProgressionCurve(double alpha, double beta);

  // From 0 at the start to 1 at the end.
  double evaluate(double t) const;
  double evaluateMoves(int currentMove, int totalMoves) const;

 private:
  std::vector<double> _samples;  // sorted
};

}  // namespace match
