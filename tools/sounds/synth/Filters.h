#pragma once

namespace sounds {

// Low, high and band pass at once; the cutoff may move at any time without a click.
class StateFilter {
 public:
  void tune(float hertz, float focus);
  void feed(float x);
  float low() const { return _low; }
  float high() const { return _high; }
  float band() const { return _band; }

 private:
  float _a1 = 0, _a2 = 0, _a3 = 0, _k = 1;
  float _s1 = 0, _s2 = 0;
  float _low = 0, _high = 0, _band = 0;
};

// A fixed second-order filter in double precision, for colouring and for measuring.
class Biquad {
 public:
  static Biquad peak(float hertz, float gain, float focus);
  static Biquad shelf(float hertz, float gain, float focus);
  static Biquad highPass(float hertz, float focus);
  float next(float x);

 private:
  double _b0 = 1, _b1 = 0, _b2 = 0, _a1 = 0, _a2 = 0;
  double _z1 = 0, _z2 = 0;
};

}  // namespace sounds
