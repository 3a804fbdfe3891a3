#pragma once

namespace match {

// How fast pieces move, in cells and seconds.
struct AnimationConfig {
  static constexpr double BLOCK_MOVE_SPEED = 8;
  static constexpr double BLOCK_TERMINAL_SPEED = 12;
  static constexpr double GRAVITY = 40;
};

// Sweets fall like real ones, up to a pace that the eye can follow.
struct AnimationDropUtil {
  // Seconds for a fall over that many cells, from rest or at full speed.
  static double getDropAccTime(double cells);
  static double getDropLinearTime(double cells) { return cells / AnimationConfig::BLOCK_TERMINAL_SPEED; }
  // The share of a fall that lasts `total` seconds which is behind it after `elapsed`.
  static double dropAccEase(double elapsed, double total);
};

}  // namespace match
