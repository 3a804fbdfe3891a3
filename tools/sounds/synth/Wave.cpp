/*
 * Sizes, scales and mixes stereo buffers, treating both channels alike.
 */
#include "sounds/synth/Wave.h"

#include <algorithm>

namespace sounds {

void Stereo::resize(std::size_t frames) {
  left.resize(frames);
  right.resize(frames);
}

void Stereo::scale(float gain) {
  for (float& x : left) x *= gain;
  for (float& x : right) x *= gain;
}

void Stereo::add(const Stereo& other, std::size_t at, float gain) {
  // Grows but never shrinks: adding 100 frames at 50 to 120 makes 150, the new ones starting
  // silent.
  if (size() < at + other.size()) resize(at + other.size());
  for (std::size_t i = 0; i < other.size(); ++i) {
    left[at + i] += gain * other.left[i];
    right[at + i] += gain * other.right[i];
  }
}

}  // namespace sounds
