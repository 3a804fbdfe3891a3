/*
 * Adds a room or an echo to a sound in place, both made of ring buffers that feed back into
 * themselves. Without a loop the sound is first lengthened for the tail; with one, a first run
 * fills the buffers and its output is thrown away. In both, delays are read before they are
 * written.
 */
#include "sounds/synth/Space.h"

#include <array>
#include <cmath>

#include "sounds/synth/Filters.h"

namespace sounds {

namespace {

// With out() read before in(), a frame comes back exactly one line length later. Needs at least
// one frame.
class Delay {
 public:
  explicit Delay(std::size_t frames) : _line(frames) {}
  float out() const { return _line[_at]; }
  void in(float x) {
    _line[_at] = x;
    if (++_at == _line.size()) _at = 0;
  }

 private:
  std::vector<float> _line;
  std::size_t _at = 0;
};

// Eight delays that feed each other through a matrix that loses nothing; only air and walls take the sound
// away.
class Room {
 public:
  explicit Room(float ring) {
    static const std::array<int, count> lengths = {1031, 1181, 1327, 1523, 1693, 1871, 2053, 2251};
    for (std::size_t i = 0; i < count; ++i) {
      _delays.emplace_back(lengths[i]);
      // Longer delays lose more at each pass, so that after `ring` seconds all eight are down by
      // 10^-3, that is 60 dB.
      _keep[i] = std::pow(10.f, -3.f * static_cast<float>(lengths[i]) / (ring * sampleRate));
    }
  }

  void next(float left, float right, float& wetLeft, float& wetRight) {
    std::array<float, count> x;
    float sum = 0;
    for (std::size_t i = 0; i < count; ++i) {
      _dull[i] += 0.42f * (_delays[i].out() - _dull[i]);
      x[i] = _dull[i] * _keep[i];
      sum += x[i];
    }
    wetLeft = x[0] - x[2] + x[4] - x[6];
    wetRight = x[1] - x[3] + x[5] - x[7];
    _early.in(_cutLeft.next(left));
    _earlyRight.in(_cutRight.next(right));
    for (std::size_t i = 0; i < count; ++i) {
      // Taking a quarter of the sum from each keeps the energy: a lone 1 becomes 0.75 and seven
      // times -0.25, whose squares add up to 1 again.
      _delays[i].in((i % 2 == 0 ? _early.out() : _earlyRight.out()) + x[i] - sum * 2 / count);
    }
  }

 private:
  static constexpr std::size_t count = 8;
  std::vector<Delay> _delays;
  std::array<float, count> _keep{};
  std::array<float, count> _dull{};
  Delay _early{353};
  Delay _earlyRight{419};
  Biquad _cutLeft = Biquad::highPass(180, 0.7f);
  Biquad _cutRight = Biquad::highPass(180, 0.7f);
};

}  // namespace

void addRoom(Stereo& sound, float ring, float share, bool loop) {
  Room room(ring);
  if (!loop) sound.resize(sound.size() + static_cast<std::size_t>(ring * 0.9f * sampleRate));
  float left = 0, right = 0;
  if (loop) {
    for (std::size_t i = 0; i < sound.size(); ++i) room.next(sound.left[i], sound.right[i], left, right);
  }
  for (std::size_t i = 0; i < sound.size(); ++i) {
    room.next(sound.left[i], sound.right[i], left, right);
    sound.left[i] += share * left;
    sound.right[i] += share * right;
  }
}

void addEcho(Stereo& sound, float time, float share, bool loop) {
  const auto frames = static_cast<std::size_t>(time * sampleRate);
  Delay toRight(frames), toLeft(frames);
  float dullLeft = 0, dullRight = 0;
  // Room for the repeats until they fall below 2%: a share of 0.5 gives 1 + 5.6, cut to 6. The
  // share must lie between 0 and 1.
  if (!loop)
    sound.resize(sound.size() + frames * static_cast<std::size_t>(1 + std::log(0.02f) / std::log(share)));
  for (int pass = loop ? 0 : 1; pass < 2; ++pass) {
    for (std::size_t i = 0; i < sound.size(); ++i) {
      dullLeft += 0.35f * (toLeft.out() - dullLeft);
      dullRight += 0.35f * (toRight.out() - dullRight);
      const float dry = 0.5f * (sound.left[i] + sound.right[i]);
      // The dry sound enters on the right alone and the left is fed from there, so repeats change
      // sides and shrink by `share` at each crossing.
      toRight.in(share * (dry + dullLeft));
      toLeft.in(share * dullRight);
      if (pass == 0) continue;
      sound.left[i] += dullLeft;
      sound.right[i] += dullRight;
    }
  }
}

}  // namespace sounds
