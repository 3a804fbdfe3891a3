/*
 * Turns a curve into a chain of short straight pieces and finds places on it by distance. Both
 * builders feed add, which keeps the running length beside each point; at searches those lengths,
 * so equal parts mean equal distances however unevenly the points lie.
 */
#include "runtime/motion/Path.h"

#include <algorithm>

namespace rt {
namespace {

// Fine enough for the largest screen: pieces of a flight across it are some twenty points long.
constexpr int pieces = 32;

// Points at times that grow with their distance, so that a short leg makes no loop.
struct Knot {
  Point point;
  double time;
};

// The two times must differ; through sees to that by dropping a point that repeats the one before.
Point slope(const Knot& a, const Knot& b) {
  return (b.point - a.point) * (1 / (b.time - a.time));
}

// The direction at a knot of the parabola through three neighbours.
Point tangent(const Knot& a, const Knot& b, const Knot& c, double time) {
  // The slope from a to b, corrected by how much the slope changes towards c.
  Point first = slope(a, b), bend = (slope(b, c) - first) * (1 / (c.time - a.time));
  return first + bend * (2 * time - a.time - b.time);
}

}  // namespace

void Path::add(Point point) {
  // Both lists grow together: entry i is the distance from the start to point i.
  _lengths.push_back(_points.empty() ? 0 : _lengths.back() + (point - _points.back()).length());
  _points.push_back(point);
}

Path Path::through(std::vector<Point> points) {
  std::vector<Knot> knots;
  for (Point point : points) {
    double step = knots.empty() ? 0 : (point - knots.back().point).length();
    if (knots.empty() || step > 0) knots.push_back({point, knots.empty() ? 0 : knots.back().time + step});
  }
  Path path;
  if (knots.empty()) return path;
  path.add(knots[0].point);
  if (knots.size() == 2) path.add(knots[1].point);
  for (size_t i = 0; knots.size() > 2 && i + 1 < knots.size(); ++i) {
    const Knot &from = knots[i], &to = knots[i + 1];
    // An inner knot uses itself and its two neighbours, so the legs on either side share one
    // tangent. The end knots borrow the nearest three.
    size_t before = std::min(std::max<size_t>(i, 1) - 1, knots.size() - 3),
           after = std::min(i, knots.size() - 3);
    double span = to.time - from.time;
    Point leaving = tangent(knots[before], knots[before + 1], knots[before + 2], from.time) * span;
    Point arriving = tangent(knots[after], knots[after + 1], knots[after + 2], to.time) * span;
    for (int piece = 1; piece <= pieces; ++piece) {
      double t = static_cast<double>(piece) / pieces, u = 1 - t;
      path.add(from.point * ((1 + 2 * t) * u * u) + leaving * (t * u * u) + to.point * (t * t * (3 - 2 * t)) -
               arriving * (t * t * u));
    }
  }
  return path;
}

Path Path::bent(Point start, Point control, Point end) {
  Path path;
  for (int piece = 0; piece <= pieces; ++piece) {
    double t = static_cast<double>(piece) / pieces, u = 1 - t;
    path.add(start * (u * u) + control * (2 * t * u) + end * (t * t));
  }
  return path;
}

Point Path::at(double part) const {
  if (_points.empty()) return {};
  if (part == 1 || length() == 0) return _points.back();
  double way = part * length();
  // The search leaves out both ends, so next - 1 and next exist and a part outside 0 to 1 extends
  // the outermost piece. With lengths 0, 10, 30, half the way is 15: a quarter into the second
  // piece.
  auto next = std::upper_bound(_lengths.begin() + 1, _lengths.end() - 1, way) - _lengths.begin();
  double from = _lengths[next - 1], to = _lengths[next];
  double share = to > from ? (way - from) / (to - from) : 0;
  return _points[next - 1] + (_points[next] - _points[next - 1]) * share;
}

}  // namespace rt
