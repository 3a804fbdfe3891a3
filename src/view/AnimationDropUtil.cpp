/*
 * Describes a fall that gathers speed up to a limit and then goes on evenly, as time from distance
 * and as progress from time.
 */
#include "view/AnimationDropUtil.h"

#include <cmath>

namespace match {
namespace {

constexpr double SPEED = AnimationConfig::BLOCK_TERMINAL_SPEED, GRAVITY = AnimationConfig::GRAVITY;
// Until the top speed is reached.
constexpr double RISE_TIME = SPEED / GRAVITY, RISE_CELLS = SPEED * RISE_TIME / 2;

double fallen(double seconds) {
  return seconds < RISE_TIME ? GRAVITY * seconds * seconds / 2 : RISE_CELLS + SPEED * (seconds - RISE_TIME);
}

}  // namespace

double AnimationDropUtil::getDropAccTime(double cells) {
  // The rise takes 0.3 seconds and 1.8 cells, so 3 cells need 0.3 + 1.2 / 12 = 0.4 seconds.
  return cells < RISE_CELLS ? std::sqrt(2 * cells / GRAVITY) : RISE_TIME + (cells - RISE_CELLS) / SPEED;
}

double AnimationDropUtil::dropAccEase(double elapsed, double total) {
  return total > 0 ? fallen(elapsed) / fallen(total) : 1;
}

}  // namespace match
