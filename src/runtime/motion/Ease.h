#pragma once

#include <functional>
#include <initializer_list>
#include <string_view>

namespace rt {

// How a motion gets from its start to its end. In starts slowly, Out ends slowly; power 2 is quad, 3 cubic, 4
// quart, 5 quint.
// `slowMotion` is fast, slow and even in the middle, and fast again.
// clang-format off
enum class Ease : unsigned char {
  linear,
  quadIn, quadOut, quadInOut,
  cubicIn, cubicOut, cubicInOut,
  quartIn, quartOut, quartInOut,
  quintIn, quintOut, quintInOut,
  sineIn, sineOut, sineInOut,
  circIn, circOut, circInOut,
  expoIn, expoOut, expoInOut,
  backIn, backOut, backInOut,
  bounceIn, bounceOut, bounceInOut,
  elasticIn, elasticOut, elasticInOut,
  slowMotion
};
// clang-format on

// An ease of one's own. It is told the seconds since the start, 0, 1, and the seconds in all, and answers
// with the part of the way that is done: 0 at the start, 1 at the end.
using EaseFunction = std::function<double(double elapsed, double start, double change, double total)>;

// The part of the way that is done after a part of the time, both from 0 to 1.
double eased(Ease ease, double progress);

// Eases by name, for layouts and other data: each ease above under its own name, the layouts' "easeIn",
// "easeOutBack" and so on, and whatever was registered. An unknown name gives none.
EaseFunction findEase(std::string_view name);
void registerEase(std::string_view name, EaseFunction ease);

// A stretch of a drawn ease: a quadratic curve from start to end, which `control` bends.
struct EaseSegment {
  double start, control, end;
};
// Stretches that take the same time each.
EaseFunction easeFromSegments(std::initializer_list<EaseSegment> segments);

}  // namespace rt
