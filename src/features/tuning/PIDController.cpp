#include "features/tuning/PIDController.h"

#include <algorithm>
#include <cmath>

#include "app/MathUtil.h"

namespace match {
namespace {

constexpr int TRIES = 1000;

// Cheng's algorithm BA.
double betaSample(double a, double b) {
  const double sum = a + b, least = std::min(a, b);
  const double q = least <= 1 ? 1 / least : std::sqrt((sum - 2) / (2 * a * b - sum));
  const double g = a + 1 / q;
  double w = 0;
  for (int i = 0; i < TRIES; ++i) {
    const double u1 = MathUtil::random(false), u2 = MathUtil::random(false);
    const double v = q * std::log(u1 / (1 - u1));
    w = a * std::exp(v);
    if (sum * std::log(sum / (b + w)) + g * v - std::log(4) >= std::log(u1 * u1 * u2)) break;
  }
  return std::isinf(w) ? 1 : w / (b + w);
}

}  // namespace

double PIDController::calculate(double setPoint, double measuredValue) {
  const double error = setPoint - measuredValue;
  _integral += error * _settings.dt;
  const double change = (error - _previousError) / _settings.dt;
  _previousError = error;
  const double answer = _settings.kp * error + _settings.ki * _integral + _settings.kd * change;
  return std::max(std::min(answer, _settings.max), _settings.min);
}

BetaDistributionProgressionCurve::BetaDistributionProgressionCurve(double alpha, double beta) {
  if (!(alpha > 0 && beta > 0)) return;
  for (int i = 0; i < SAMPLES; ++i) _samples.push_back(betaSample(alpha, beta));
  std::sort(_samples.begin(), _samples.end());
}

double BetaDistributionProgressionCurve::evaluate(double t) const {
  const auto below = std::lower_bound(_samples.begin(), _samples.end(), std::clamp(t, 0.0, 1.0));
  return static_cast<double>(below - _samples.begin()) / SAMPLES;
}

double BetaDistributionProgressionCurve::evaluateMoves(int currentMove, int totalMoves) const {
  return totalMoves > 0 ? evaluate(static_cast<double>(currentMove) / totalMoves) : 0;
}

}  // namespace match
