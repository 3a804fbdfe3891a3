/*
 * Filters sound one sample at a time. The StateFilter must be tuned before its first feed and may
 * be tuned again between samples; its outputs are those of the latest feed. A Biquad is made once
 * by one of its three makers and then keeps its shape. Both remember earlier samples, so each
 * separate signal needs a filter of its own.
 */
#include "sounds/synth/Filters.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "sounds/synth/Wave.h"

namespace sounds {

void StateFilter::tune(float hertz, float focus) {
  // The tangent grows without bound towards half the sample rate, so the cutoff is held to 0.45 of
  // the rate, where g is about 6.3.
  const float g =
      std::tan(std::numbers::pi_v<float> * std::clamp(hertz, 10.f, sampleRate * 0.45f) / sampleRate);
  _k = 1 / std::max(focus, 0.1f);
  _a1 = 1 / (1 + g * (g + _k));
  _a2 = g * _a1;
  _a3 = g * _a2;
}

void StateFilter::feed(float x) {
  const float v3 = x - _s2;
  const float v1 = _a1 * _s1 + _a2 * v3;
  const float v2 = _s2 + _a2 * _s1 + _a3 * v3;
  _s1 = 2 * v1 - _s1;
  _s2 = 2 * v2 - _s2;
  _low = v2;
  _band = _k * v1;
  // The three outputs always add up to the input.
  _high = x - _k * v1 - v2;
}

namespace {

struct Corner {
  double cosine;
  double alpha;
};

Corner cornerAt(float hertz, float focus) {
  const double w = 2 * std::numbers::pi * hertz / sampleRate;
  return {std::cos(w), std::sin(w) / (2 * focus)};
}

}  // namespace

// At the centre the gain is a squared, hence 40 and not 20: 6 dB gives a = 1.41 and a factor of 2.
// A gain of 0 makes a = 1 and leaves the signal as it is.
Biquad Biquad::peak(float hertz, float gain, float focus) {
  const auto [c, alpha] = cornerAt(hertz, focus);
  const double a = std::pow(10.0, gain / 40.0);
  const double a0 = 1 + alpha / a;
  Biquad f;
  f._b0 = (1 + alpha * a) / a0;
  f._b1 = f._a1 = -2 * c / a0;
  f._b2 = (1 - alpha * a) / a0;
  f._a2 = (1 - alpha / a) / a0;
  return f;
}

// Low frequencies pass unchanged and those far above the corner get the full gain.
Biquad Biquad::shelf(float hertz, float gain, float focus) {
  const auto [c, alpha] = cornerAt(hertz, focus);
  const double a = std::pow(10.0, gain / 40.0);
  const double s = 2 * std::sqrt(a) * alpha;
  const double a0 = (a + 1) - (a - 1) * c + s;
  Biquad f;
  f._b0 = a * ((a + 1) + (a - 1) * c + s) / a0;
  f._b1 = -2 * a * ((a - 1) + (a + 1) * c) / a0;
  f._b2 = a * ((a + 1) + (a - 1) * c - s) / a0;
  f._a1 = 2 * ((a - 1) - (a + 1) * c) / a0;
  f._a2 = ((a + 1) - (a - 1) * c - s) / a0;
  return f;
}

Biquad Biquad::highPass(float hertz, float focus) {
  const auto [c, alpha] = cornerAt(hertz, focus);
  const double a0 = 1 + alpha;
  Biquad f;
  f._b0 = f._b2 = (1 + c) / 2 / a0;
  f._b1 = -(1 + c) / a0;
  f._a1 = -2 * c / a0;
  f._a2 = (1 - alpha) / a0;
  return f;
}

// _z1 needs the old _z2, so it must be updated first.
float Biquad::next(float x) {
  const double y = _b0 * x + _z1;
  _z1 = _b1 * x - _a1 * y + _z2;
  _z2 = _b2 * x - _a2 * y;
  return static_cast<float>(y);
}

}  // namespace sounds
