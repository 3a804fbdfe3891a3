/*
 * Turns a rounded rectangle into untextured quads whose vertices carry their own alpha, which
 * gives smooth edges. The setters only change values and reset the scale that the quads were built
 * for; draw() then builds them again for the painter's current pixels a unit. An outline is laid
 * first, and fill, fades and line are all made by moving its points outward or inward.
 */
#include "runtime/stage/Shape.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace rt {
namespace {

struct OutlinePoint {
  // On a round corner `outward` has length 1. On a sharp one it is a diagonal such as (1, 1), so
  // that a move by 2 shifts both adjoining edges by 2.
  Point place, outward;
};

// How many straight pieces a quarter of a circle needs to look round.
int piecesFor(double radiusInPixels) {
  constexpr double flaw = 0.08;  // of a pixel
  // Such a corner is too small to show, and below 0.04 pixels acos() would get a value out of its
  // range.
  if (radiusInPixels < 0.5) return 1;
  // A piece that spans twice the angle a strays from the circle by radius * (1 - cos a). That is
  // set equal to the flaw, and a quarter then takes pi / 4 / a pieces: for 10 pixels a is about
  // 0.127, which gives 6.2 and so 7 pieces.
  return std::clamp(static_cast<int>(std::ceil(std::numbers::pi / 4 / std::acos(1 - flaw / radiusInPixels))),
                    2, 48);
}

// The points run clockwise on the screen, and the outline closes from the last to the first.
std::vector<OutlinePoint> outline(const Rect& frame, double corner, double pixels) {
  std::vector<OutlinePoint> points;
  const double radius = std::clamp(corner, 0.0, std::min(frame.width, frame.height) / 2);
  if (radius <= 0) {
    for (const Point side : {Point{-1, -1}, Point{1, -1}, Point{1, 1}, Point{-1, 1}}) {
      points.push_back({{side.x < 0 ? frame.x : frame.right(), side.y < 0 ? frame.y : frame.bottom()}, side});
    }
    return points;
  }
  const int pieces = piecesFor(radius * pixels);
  const Point centres[] = {{frame.right() - radius, frame.bottom() - radius},
                           {frame.x + radius, frame.bottom() - radius},
                           {frame.x + radius, frame.y + radius},
                           {frame.right() - radius, frame.y + radius}};
  for (int quarter = 0; quarter < 4; ++quarter) {
    // Both ends of the quarter are included; the straight sides are the steps from one quarter's
    // last point to the next one's first.
    for (int i = 0; i <= pieces; ++i) {
      const double angle = (quarter + static_cast<double>(i) / pieces) * std::numbers::pi / 2;
      const Point outward{std::cos(angle), std::sin(angle)};
      points.push_back({centres[quarter] + outward * radius, outward});
    }
  }
  return points;
}

}  // namespace

const Class& Shape::type() {
  static const Class& type =
      Class::define<Shape>("rt.Shape", DisplayObject::type()).constructor<double, double, double>();
  return type;
}
RT_CLASS(Shape)

Ref<Shape> Shape::disc(double radius, uint32_t color) {
  Ref<Shape> shape = make<Shape>(Rect{-radius, -radius, radius * 2, radius * 2}, radius);
  shape->setFill(color);
  return shape;
}

Ref<Shape> Shape::circle(double radius, double thickness, uint32_t color, double alpha) {
  Ref<Shape> shape = disc(radius, 0);
  shape->setFill(0, 0);
  shape->setLine(thickness, color, alpha);
  return shape;
}

void Shape::setFill(uint32_t color, double alpha) {
  // A `_builtFor` of 0 makes the next draw() build again, whatever the scale.
  _fillColor = color, _fillAlpha = alpha, _builtFor = 0;
}

void Shape::setLine(double thickness, uint32_t color, double alpha) {
  _thickness = thickness, _lineColor = color, _lineAlpha = alpha, _builtFor = 0;
}

void Shape::setFrame(const Rect& frame, double corner) {
  _frame = frame, _corner = corner, _builtFor = 0;
}

Rect Shape::bounds(const DisplayObject* space) const {
  const Rect whole{_frame.x - _thickness / 2, _frame.y - _thickness / 2, _frame.width + _thickness,
                   _frame.height + _thickness};
  return clipped(matrixTo(space).bounds(whole), space);
}

// Each edge fades out over one pixel, half within and half without.
void Shape::build(double pixels) {
  _corners.clear();
  _builtFor = pixels;
  const std::vector<OutlinePoint> points = outline(_frame, _corner, pixels);
  const double fade = 0.5 / pixels;
  // The index wraps around, so that the last piece of a band ends at the first point.
  const auto vertex = [&](size_t i, double outward, uint32_t color, double alpha) {
    const OutlinePoint& point = points[i % points.size()];
    const Point place = point.place + point.outward * outward;
    return Vertex{static_cast<float>(place.x), static_cast<float>(place.y), 0, 0, color,
                  static_cast<float>(alpha)};
  };
  // A band along the outline, from one distance and strength to another.
  const auto band = [&](double from, double fromAlpha, double to, double toAlpha, uint32_t color) {
    for (size_t i = 0; i < points.size(); ++i) {
      _corners.insert(_corners.end(),
                      {vertex(i, from, color, fromAlpha), vertex(i + 1, from, color, fromAlpha),
                       vertex(i, to, color, toAlpha), vertex(i + 1, to, color, toAlpha)});
    }
  };
  if (_fillAlpha > 0 && !_frame.isEmpty()) {
    // In a shape narrower than a pixel, a full half pixel inward would make opposite edges cross.
    const double inner = std::min(fade, std::min(_frame.width, _frame.height) / 2);
    // A fan around point 0, two triangles to a quad: eight points give 1-0-2-3, 3-0-4-5 and
    // 5-0-6-7. It works because the outline is convex.
    for (size_t i = 1; i + 1 < points.size(); i += 2) {
      const size_t last = std::min(i + 2, points.size() - 1);
      for (const size_t corner : {i, size_t(0), i + 1, last}) {
        _corners.push_back(vertex(corner, -inner, _fillColor, _fillAlpha));
      }
    }
    band(-inner, _fillAlpha, fade, 0, _fillColor);
  }
  if (_thickness > 0 && _lineAlpha > 0) {
    // What is thinner than a pixel is paler instead.
    const double half = _thickness / 2, full = std::max(half - fade, 0.0);
    // At one pixel a unit, a line of 4 is full from -1.5 to 1.5 and fades out at 2.5 on both
    // sides. A line of 0.5 has no full part; it peaks at half its alpha and fades out at 0.75.
    const double alpha = _lineAlpha * std::min(1.0, half / fade);
    band(-half - fade, 0, -full, alpha, _lineColor);
    if (full > 0) band(-full, alpha, full, alpha, _lineColor);
    band(full, alpha, half + fade, 0, _lineColor);
  }
}

void Shape::draw(Painter& painter) {
  const double pixels = painter.pixels();
  if (pixels <= 0) return;
  // Quads built for 2 pixels a unit serve from 1.9 to 2.1, so a slow zoom doesn't build them anew
  // in each frame.
  if (std::abs(pixels - _builtFor) > _builtFor * 0.05) build(pixels);
  painter.quads(nullptr, _corners.data(), static_cast<int>(_corners.size() / 4));
}

}  // namespace rt
