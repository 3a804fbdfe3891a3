/*
 * Turns a part of the time into a part of the way. A few In curves are written out, and templates
 * mirror or join them into Out, InOut and OutIn. One constant table holds the results: eased reads
 * it by enum value, while findEase searches it by name, after the registered eases, and wraps the
 * curve it finds into an EaseFunction. easeFromSegments builds an ease from quadratic stretches
 * instead.
 */
#include "runtime/motion/Ease.h"

#include <cmath>
#include <map>
#include <numbers>
#include <string>
#include <vector>

namespace rt {
namespace {

constexpr double pi = std::numbers::pi;
// How far a back ease swings past its end: this gives a tenth of the way.
constexpr double overshoot = 1.70158;

template <int Power>
double power(double t) {
  double result = t;
  for (int i = 1; i < Power; ++i) result *= t;
  return result;
}
double sine(double t) {
  return 1 - std::cos(t * pi / 2);
}
double circle(double t) {
  return 1 - std::sqrt(1 - t * t);
}
// Brought to 0 at the start, where the bare power of two would leave a thousandth.
double exponential(double t) {
  // At 0 this is (1 - 1) / 1023 = 0, at 1 it is (1024 - 1) / 1023 = 1.
  return (std::exp2(10 * t) - 1) / 1023;
}
double back(double t) {
  // At 1 the bracket is 2.70158 - 1.70158 = 1. It is negative until t is about 0.63, so the motion
  // first backs away.
  return t * t * ((overshoot + 1) * t - overshoot);
}
double elastic(double t) {
  // The last factor forces 0 at the start, where the wave alone would leave about -0.0005. At 1
  // the sine is that of -pi / 2, which gives 1.
  return -std::exp2(10 * (t - 1)) * std::sin((t - 1.075) * 2 * pi / 0.3) * (t > 0);
}

// A ball that lands and hops three times, each hop half as long as the one before; seen backwards in time.
double bounce(double t) {
  constexpr double fall = 1 / 2.75;
  double end = 1 - fall;
  if (t >= end) return 1 - std::pow((1 - t) / fall, 2);
  // The hops are 1, 1/2 and 1/4 of a fall wide; with the fall itself that makes 2.75 falls, the
  // whole time from 0 to 1. They rise to 1/4, 1/16 and 1/64.
  for (double width = fall; width > fall / 5; width /= 2) {
    double centre = end - width / 2;
    end -= width;
    if (t >= end) return std::pow(width / fall / 2, 2) - std::pow((t - centre) / fall, 2);
  }
  return 0;
}

double slowMotion(double t) {
  constexpr double edge = 0.15, slope = 0.3;
  // The even line runs from 0.35 to 0.65. The bends at the edges supply the missing 0.35 on each
  // side and fade to nothing where they meet the line.
  double even = 0.5 + (t - 0.5) * slope, rest = 0.5 - 0.5 * slope;
  if (t < edge) return even - rest * power<4>((edge - t) / edge);
  if (t > 1 - edge) return even + rest * power<4>((t - 1 + edge) / edge);
  return even;
}

double linear(double t) {
  return t;
}

using Curve = double (*)(double);

template <Curve In>
double out(double t) {
  return 1 - In(1 - t);
}
template <Curve In>
double inOut(double t) {
  // Both halves give 0.5 in the middle, because In(1) is 1.
  return t < 0.5 ? In(2 * t) / 2 : 1 - In(2 - 2 * t) / 2;
}
template <Curve In>
double outIn(double t) {
  return t < 0.5 ? out<In>(2 * t) / 2 : 0.5 + In(2 * t - 1) / 2;
}

// The first entries must stand exactly as in the enum, since eased uses its value as the index.
// Further names may follow in any order.
struct Named {
  const char* name;
  Curve curve;
};
// clang-format off
constexpr Named names[] = {
    // In the order of the enum.
    {"linear", linear},
    {"quadIn", power<2>}, {"quadOut", out<power<2>>}, {"quadInOut", inOut<power<2>>},
    {"cubicIn", power<3>}, {"cubicOut", out<power<3>>}, {"cubicInOut", inOut<power<3>>},
    {"quartIn", power<4>}, {"quartOut", out<power<4>>}, {"quartInOut", inOut<power<4>>},
    {"quintIn", power<5>}, {"quintOut", out<power<5>>}, {"quintInOut", inOut<power<5>>},
    {"sineIn", sine}, {"sineOut", out<sine>}, {"sineInOut", inOut<sine>},
    {"circIn", circle}, {"circOut", out<circle>}, {"circInOut", inOut<circle>},
    {"expoIn", exponential}, {"expoOut", out<exponential>}, {"expoInOut", inOut<exponential>},
    {"backIn", back}, {"backOut", out<back>}, {"backInOut", inOut<back>},
    {"bounceIn", bounce}, {"bounceOut", out<bounce>}, {"bounceInOut", inOut<bounce>},
    {"elasticIn", elastic}, {"elasticOut", out<elastic>}, {"elasticInOut", inOut<elastic>},
    {"slowMotion", slowMotion},
    // What layouts say.
    {"easeIn", power<3>}, {"easeOut", out<power<3>>}, {"easeInOut", inOut<power<3>>}, {"easeOutIn", outIn<power<3>>},
    {"easeInBack", back}, {"easeOutBack", out<back>}, {"easeInOutBack", inOut<back>}, {"easeOutInBack", outIn<back>},
    {"easeInBounce", bounce}, {"easeOutBounce", out<bounce>}, {"easeInOutBounce", inOut<bounce>},
    {"easeOutInBounce", outIn<bounce>},
    {"easeInElastic", elastic}, {"easeOutElastic", out<elastic>}, {"easeInOutElastic", inOut<elastic>},
    {"easeOutInElastic", outIn<elastic>}};
// clang-format on

std::map<std::string, EaseFunction, std::less<>>& registered() {
  // Made at first use, so that statics elsewhere can register an ease during start-up.
  static std::map<std::string, EaseFunction, std::less<>> eases;
  return eases;
}

EaseFunction function(Curve curve) {
  // A motion that takes no time counts as done, which also avoids dividing by 0.
  return [curve](double elapsed, double start, double change, double total) {
    return start + change * (total > 0 ? curve(elapsed / total) : 1);
  };
}

}  // namespace

double eased(Ease ease, double progress) {
  return names[static_cast<int>(ease)].curve(progress);
}

EaseFunction findEase(std::string_view name) {
  // Asked first, so a registered ease hides a built-in one of the same name.
  if (auto own = registered().find(name); own != registered().end()) return own->second;
  for (const Named& each : names) {
    if (name == each.name) return function(each.curve);
  }
  return {};
}

void registerEase(std::string_view name, EaseFunction ease) {
  registered()[std::string(name)] = std::move(ease);
}

EaseFunction easeFromSegments(std::initializer_list<EaseSegment> segments) {
  // Copied, because the array behind the list does not outlive the call.
  return [stretches = std::vector<EaseSegment>(segments)](double elapsed, double, double, double total) {
    if (stretches.empty() || total <= 0) return 1.0;
    double place = elapsed / total * static_cast<double>(stretches.size());
    // With two stretches, 0.75 of the time gives place 1.5: stretch 1 at t = 0.5. At the full time
    // place is 2, which is held to stretch 1 at t = 1.
    size_t index = std::min(static_cast<size_t>(std::max(place, 0.0)), stretches.size() - 1);
    const auto& [start, control, end] = stretches[index];
    double t = place - static_cast<double>(index);
    return (1 - t) * (1 - t) * start + 2 * t * (1 - t) * control + t * t * end;
  };
}

}  // namespace rt
