#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

#include "runtime/core/Value.h"

namespace match {

// The seeded generator: Knuth's subtractive method over 2^31 - 1. The same seed gives the same draws on every
// machine, which events shared by all players, replays and tests rely on. The rules of a level draw from one
// of these and from nothing else.
class RandomUtil {
 public:
  static constexpr int32_t MODULUS = 2147483647;

  explicit RandomUtil(int32_t seed = 0);

  int32_t seed() const { return _seed; }
  // From 0 up to but not MODULUS.
  int32_t nextInt() {
    if (++_next >= 56) _next = 1;
    if (++_nextBack >= 56) _nextBack = 1;
    int32_t value = _table[_next] - _table[_nextBack];
    if (value < 0) value += MODULUS;
    _table[_next] = value;
    return value;
  }
  // From 0 up to but not 1. Dividing would give another last bit now and then.
  double nextNumber() { return nextInt() * (1.0 / MODULUS); }
  // From 0 up to but not `max`; std::invalid_argument when it is below 0.
  int32_t nextMax(int32_t max);
  // From `min` up to but not `max`; std::invalid_argument when they are the wrong way round.
  int32_t nextMinMax(int32_t min, int32_t max);
  void nextBytes(std::vector<uint8_t>& buffer, size_t length);

  // A place in a list of that length, which must not be 0.
  size_t select(size_t count) { return static_cast<size_t>(nextInt()) % count; }
  // Brings a list into random order: takes out one after the other.
  template <class T>
  void shuffle(std::vector<T>& items) {
    std::vector<T> left = std::move(items);
    items.clear();
    items.reserve(left.size());
    while (!left.empty()) {
      auto place = left.begin() + static_cast<std::ptrdiff_t>(select(left.size()));
      items.push_back(std::move(*place));
      left.erase(place);
    }
  }
  // The place at which a draw over the summed weights falls; `count` when there is nothing to draw.
  size_t roulette(const double* weights, size_t count) {
    double total = 0;
    for (size_t i = 0; i < count; ++i) total += weights[i];
    double drawn = nextNumber() * total;
    double sum = 0;
    for (size_t i = 0; i < count; ++i) {
      sum += weights[i];
      if (sum > drawn) return i;
    }
    return count;
  }

 private:
  int32_t _seed;
  std::array<int32_t, 56> _table{};
  int _next = 0;
  int _nextBack = 21;
};

// Chance for everything outside the board: rewards, effects, orders of lists. Draws come from the machine's
// own source. `setSeed` begins a row of draws that all devices share, taken with the `seeded…` operations and
// ended by `clearSeed`. While `pseudoRandom` is on, the plain draws come from that generator too, so that a
// whole run can be repeated; a draw that must stay free says so with its last argument.
class MathUtil {
 public:
  static bool pseudoRandom;

  // From 0 up to but not 1.
  static double random(bool pseudo = true);
  static double randomBetween(double a, double b, bool pseudo = true);
  // One of the items; an empty one (an absent value, no text, no object) when there are none.
  template <class T>
  static T randomSelect(const std::vector<T>& items, bool pseudo = true) {
    return items.empty() ? T() : items[place(items.size(), pseudo)];
  }
  template <class T>
  static std::vector<T> shuffle(std::vector<T> items, bool pseudo = true) {
    std::vector<T> shuffled;
    shuffled.reserve(items.size());
    while (!items.empty()) {
      auto taken = items.begin() + static_cast<std::ptrdiff_t>(place(items.size(), pseudo));
      shuffled.push_back(std::move(*taken));
      items.erase(taken);
    }
    return shuffled;
  }

  // The place that a draw over the weights hits; the list's length when there is nothing to draw.
  static size_t rouletteSelectFromArray(const std::vector<double>& weights, bool pseudo = true);
  // The key of an object of weights; the last one when nothing can be drawn, none for an empty object.
  static std::string rouletteSelect(const rt::Value& weights, bool pseudo = true);
  // An absent value when the lists don't belong together.
  static rt::Value weightedRandomSelect(const rt::Value::List& elements, const std::vector<double>& weights,
                                        bool pseudo = false);

  // Any whole number will do, such as a time: it is cut to 32 bits.
  static void setSeed(double seed);
  static void clearSeed() { setSeed(0); }
  template <class T>
  static T seededRandomSelect(const std::vector<T>& items) {
    return items.empty() ? T() : items[seeded().select(items.size())];
  }
  template <class T>
  static std::vector<T> seededShuffle(std::vector<T> items) {
    seeded().shuffle(items);
    return items;
  }
  static double seededRandomBetween(double a, double b);

  static bool inRangeWithEqual(double value, double min, double max) { return min <= value && value <= max; }
  static double distance2(double x1, double y1, double x2, double y2);
  static double distance(double x1, double y1, double x2, double y2);
  static double gridDistance(double x1, double y1, double x2, double y2);

  struct Step {
    int x = 0, y = 0;
    bool operator==(const Step&) const = default;
  };
  // One step along the longer way; along both axes only on a true diagonal.
  static Step gridUnitVector(double x1, double y1, double x2, double y2);

 private:
  static RandomUtil& seeded();
  static double seededRandom() { return seeded().nextInt() / static_cast<double>(RandomUtil::MODULUS); }
  static size_t place(size_t count, bool pseudo);
};

}  // namespace match
