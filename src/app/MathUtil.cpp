/*
 * Draws chance from two sources and measures distances on a plane. RandomUtil fills a table from
 * its seed and takes each draw as the difference of two entries, so a draw depends on the seed and
 * on the number of draws before it. MathUtil takes its plain draws from a machine-seeded source,
 * or from one shared seeded generator when both `pseudoRandom` and `pseudo` are true. The seeded
 * operations move that same generator on, so the order of calls decides what each one gets.
 */
#include "app/MathUtil.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <random>
#include <stdexcept>

#include "runtime/core/Numbers.h"
#include "runtime/core/Random.h"

namespace match {
namespace {

int32_t wrap(int64_t number) {
  return static_cast<int32_t>(static_cast<uint32_t>(number));
}

rt::Random& machineSource() {
  static rt::Random source((uint64_t{std::random_device()()} << 32) | std::random_device()());
  return source;
}

}  // namespace

RandomUtil::RandomUtil(int32_t seed) : _seed(seed) {
  // In 64 bits even the lowest int32_t has an absolute value. A seed and its negative give the
  // same table.
  int32_t last = wrap(161803398 - std::abs(int64_t{seed}));
  _table[55] = last;
  int32_t next = 1;
  for (int i = 1; i < 55; ++i) {
    // 21 and 55 share no factor, so i = 1, 2, 3 go to places 21, 42, 8, and each place from 1 to
    // 54 is filled once. Place 0 is never drawn from.
    int32_t& entry = _table[static_cast<size_t>(21 * i % 55)];
    entry = next;
    next = wrap(int64_t{last} - next);
    if (next < 0) next += MODULUS;
    last = entry;
  }
  for (int round = 0; round < 4; ++round) {
    for (size_t i = 1; i < 56; ++i) {
      // The partner lies 31 places on, in a circle from 1 to 55: place 1 takes 32, place 25 takes
      // 1. Place 55 may still hold a negative number here, so the difference needs 64 bits.
      _table[i] = wrap(int64_t{_table[i]} - _table[1 + (i + 30) % 55]);
      if (_table[i] < 0) _table[i] += MODULUS;
    }
  }
}

int32_t RandomUtil::nextMax(int32_t max) {
  if (max < 0) throw std::invalid_argument("Argument \"maxValue\" must be positive.");
  return static_cast<int32_t>(nextNumber() * max);
}

int32_t RandomUtil::nextMinMax(int32_t min, int32_t max) {
  if (min > max)
    throw std::invalid_argument("Argument \"minValue\" must be less than or equal to \"maxValue\".");
  int64_t range = int64_t{max} - min;
  if (range <= MODULUS) return wrap(min + static_cast<int64_t>(nextNumber() * static_cast<double>(range)));
  // One draw can't reach every number of so wide a range: a second one gives the sign.
  int64_t drawn = nextInt();
  if (nextInt() % 2 == 0) drawn = -drawn;
  // The sum runs from 0 to 4294967292, so the fraction stays below 1 and `max` isn't reached.
  double fraction = static_cast<double>(drawn + MODULUS - 1) / 4294967293.0;
  return wrap(min + static_cast<int64_t>(fraction * static_cast<double>(range)));
}

// Adds to what the buffer already holds, with one draw for each byte.
void RandomUtil::nextBytes(std::vector<uint8_t>& buffer, size_t length) {
  for (size_t i = 0; i < length; ++i) buffer.push_back(static_cast<uint8_t>(nextInt() % 256));
}

bool MathUtil::pseudoRandom = false;

RandomUtil& MathUtil::seeded() {
  static RandomUtil generator;
  return generator;
}

void MathUtil::setSeed(double seed) {
  // Cut to 32 bits, so that a time in milliseconds serves as well.
  seeded() = RandomUtil(rt::toInt(seed));
}

// `count` must not be 0; the callers check for an empty list first.
size_t MathUtil::place(size_t count, bool pseudo) {
  if (pseudoRandom && pseudo) return seeded().select(count);
  return static_cast<size_t>(machineSource().unit() * static_cast<double>(count));
}

double MathUtil::random(bool pseudo) {
  return pseudoRandom && pseudo ? seededRandom() : machineSource().unit();
}

double MathUtil::randomBetween(double a, double b, bool pseudo) {
  return std::min(a, b) + random(pseudo) * (std::max(a, b) - std::min(a, b));
}

double MathUtil::seededRandomBetween(double a, double b) {
  return std::min(a, b) + seededRandom() * (std::max(a, b) - std::min(a, b));
}

size_t MathUtil::rouletteSelectFromArray(const std::vector<double>& weights, bool pseudo) {
  double total = 0;
  for (double weight : weights) total += weight;
  double drawn = random(pseudo) * total;
  double sum = 0;
  for (size_t i = 0; i < weights.size(); ++i) {
    sum += weights[i];
    // The sum must pass the draw, not just meet it: with weights {2, 2} and a draw of 0.5, `drawn`
    // is 2 and place 1 is taken.
    if (sum > drawn) return i;
  }
  return weights.size();
}

std::string MathUtil::rouletteSelect(const rt::Value& weights, bool pseudo) {
  const std::vector<rt::Value::Member>& members = weights.members();
  if (members.empty()) return {};
  std::vector<double> numbers;
  for (const rt::Value::Member& member : members) numbers.push_back(rt::toNumber(member.second));
  // When nothing is hit, the list's length comes back and is lowered to the last place. The check
  // for an empty object keeps size() - 1 from wrapping.
  return members[std::min(rouletteSelectFromArray(numbers, pseudo), members.size() - 1)].first;
}

rt::Value MathUtil::weightedRandomSelect(const rt::Value::List& elements, const std::vector<double>& weights,
                                         bool pseudo) {
  if (elements.empty() || elements.size() != weights.size()) return {};
  double total = 0;
  for (double weight : weights) total += weight;
  double left = random(pseudo) * total;
  for (size_t i = 0; i < elements.size(); ++i) {
    left -= weights[i];
    // Meeting the border is enough here: weights {2, 2} and a draw of 0.5 leave 2, then 0, so the
    // first element is taken where rouletteSelectFromArray would take the second.
    if (left <= 0) return elements[i];
  }
  return {};
}

double MathUtil::distance2(double x1, double y1, double x2, double y2) {
  return (x1 - x2) * (x1 - x2) + (y1 - y2) * (y1 - y2);
}

double MathUtil::distance(double x1, double y1, double x2, double y2) {
  return std::sqrt(distance2(x1, y1, x2, y2));
}

double MathUtil::gridDistance(double x1, double y1, double x2, double y2) {
  return std::abs(x1 - x2) + std::abs(y1 - y2);
}

MathUtil::Step MathUtil::gridUnitVector(double x1, double y1, double x2, double y2) {
  int x = rt::toInt(x2 - x1), y = rt::toInt(y2 - y1);
  int longer = std::max(std::abs(x), std::abs(y));
  // Whole-number division drops the shorter way: from (0, 0) to (3, 1) it gives 3 / 3 = 1 and 1 /
  // 3 = 0.
  return longer == 0 ? Step{} : Step{x / longer, y / longer};
}

}  // namespace match
