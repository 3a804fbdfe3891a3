/*
 * Turns a few points into one smooth curve and keeps it twice: as SVG path text, and as a chain of
 * sampled points with the way walked up to each. The constructor fills both in the same pass, so
 * `_points` and `_walked` share their indices. Questions about places and distances are answered
 * from the samples, which are not rounded as the text is.
 */
#include "map/text/Road.h"

#include <algorithm>
#include <cmath>

#include "runtime/core/Numbers.h"

namespace map {
namespace {

std::string textOf(rt::Point point) {
  return rt::numberText(std::round(10 * point.x) / 10) + ',' + rt::numberText(std::round(10 * point.y) / 10);
}

double between(rt::Point a, rt::Point b) {
  return std::hypot(a.x - b.x, a.y - b.y);
}

}  // namespace

Road::Road(const std::vector<rt::Point>& through) {
  // It begins and ends straight upwards: there it meets the road of the neighbour.
  constexpr double straight = 120;
  // Needs at least two points. The added neighbours share the x of the second and the last but
  // one, so the curve's ends have no sideways slope: from (100, 1000) to (200, 700) the first
  // handle is (100, 930).
  std::vector<rt::Point> points = through;
  points.insert(points.begin(), {through[1].x, through.front().y + straight});
  points.push_back({through[through.size() - 2].x, through.back().y - straight});
  _points = {through.front()};
  _walked = {0};
  const auto beyond = [](rt::Point end, double way) { return textOf({end.x, end.y + way}); };
  _path = 'M' + beyond(through.front(), straight) + 'L' + textOf(through.front());
  for (size_t i = 1; i + 2 < points.size(); ++i) {
    const rt::Point a = points[i], b = points[i + 1];
    const rt::Point c{a.x + (b.x - points[i - 1].x) / 6, a.y + (b.y - points[i - 1].y) / 6};
    const rt::Point d{b.x - (points[i + 2].x - a.x) / 6, b.y - (points[i + 2].y - a.y) / 6};
    _path += 'C' + textOf(c) + ',' + textOf(d) + ',' + textOf(b);
    constexpr int steps = 40;
    // Starts at 1, because the point at t = 0 is already there as the end of the piece before.
    for (int step = 1; step <= steps; ++step) {
      const double t = double(step) / steps, u = 1 - t;
      const double shares[] = {u * u * u, 3 * u * u * t, 3 * u * t * t, t * t * t};
      const rt::Point next{shares[0] * a.x + shares[1] * c.x + shares[2] * d.x + shares[3] * b.x,
                           shares[0] * a.y + shares[1] * c.y + shares[2] * d.y + shares[3] * b.y};
      _walked.push_back(_walked.back() + between(_points.back(), next));
      _points.push_back(next);
    }
  }
  _path += 'L' + beyond(through.back(), -straight);
}

rt::Point Road::at(double way) const {
  // Clamped so that a segment is found for any way; before the start or past the end its line is
  // simply prolonged, which beside() needs there.
  const size_t next = std::clamp<size_t>(
      size_t(std::lower_bound(_walked.begin(), _walked.end(), way) - _walked.begin()), 1, _walked.size() - 1);
  const rt::Point a = _points[next - 1], b = _points[next];
  const double share = (way - _walked[next - 1]) / (_walked[next] - _walked[next - 1]);
  return {a.x + (b.x - a.x) * share, a.y + (b.y - a.y) * share};
}

rt::Point Road::beside(double way, double distance) const {
  // The direction is taken over four units around the place and turned by a right angle: walking
  // straight up, (0, -4), a distance of 30 gives x + 30.
  const rt::Point from = at(way - 2), to = at(way + 2), middle = at(way);
  const double length = between(from, to);
  return {middle.x - (to.y - from.y) / length * distance, middle.y + (to.x - from.x) / length * distance};
}

double Road::distance(rt::Point point) const {
  double nearest = 1e9;
  for (const rt::Point& each : _points) nearest = std::min(nearest, between(each, point));
  return nearest;
}

}  // namespace map
