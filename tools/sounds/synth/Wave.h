/*
 * Holds stereo sound as two parallel float channels and draws repeatable noise from a seed.
 */
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace sounds {

constexpr int sampleRate = 44100;

struct Stereo {
  std::vector<float> left;
  std::vector<float> right;

  // Reads `left` alone, so both channels must stay equally long.
  std::size_t size() const { return left.size(); }
  void resize(std::size_t frames);
  void scale(float gain);
  void add(const Stereo& other, std::size_t at, float gain);
};

// The same noise on every machine and in every build.
class Noise {
 public:
  explicit Noise(std::uint32_t seed) : _state(seed * 2654435761u + 0x9E3779B9u) {}
  float next() {  // -1 to 1
    // Xorshift step; each call advances the state, so call order decides the values.
    _state ^= _state << 13;
    _state ^= _state >> 17;
    _state ^= _state << 5;
    return static_cast<float>(static_cast<std::int32_t>(_state)) / 2147483648.0f;
  }
  // A 0 from next() lands midway: between(2, 4) gives 3.
  float between(float low, float high) { return low + (high - low) * (next() * 0.5f + 0.5f); }

 private:
  std::uint32_t _state;
};

}  // namespace sounds
