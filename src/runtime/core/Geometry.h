#pragma once

#include <algorithm>
#include <cmath>
#include <numbers>

namespace rt {

// Angles are in radians.
constexpr double degree = std::numbers::pi / 180;

struct Point {
  double x = 0, y = 0;

  Point operator+(Point other) const { return {x + other.x, y + other.y}; }
  Point operator-(Point other) const { return {x - other.x, y - other.y}; }
  Point operator*(double factor) const { return {x * factor, y * factor}; }
  double length() const { return std::hypot(x, y); }
  bool operator==(const Point&) const = default;
};

struct Rect {
  double x = 0, y = 0, width = 0, height = 0;

  double right() const { return x + width; }
  double bottom() const { return y + height; }
  Point centre() const { return {x + width / 2, y + height / 2}; }
  bool isEmpty() const { return width <= 0 || height <= 0; }
  bool contains(Point point) const {
    return point.x >= x && point.x < right() && point.y >= y && point.y < bottom();
  }
  // The part that both cover; empty, on the border of the other, when they don't meet.
  Rect clippedTo(const Rect& other) const {
    double left = std::max(std::min(x, other.right()), other.x),
           top = std::max(std::min(y, other.bottom()), other.y);
    return {left, top, std::max(0.0, std::min(right(), other.right()) - left),
            std::max(0.0, std::min(bottom(), other.bottom()) - top)};
  }
  // The smallest one around both; an empty one adds nothing.
  Rect joined(const Rect& other) const {
    if (isEmpty()) return other;
    if (other.isEmpty()) return *this;
    double left = std::min(x, other.x), top = std::min(y, other.y);
    return {left, top, std::max(right(), other.right()) - left, std::max(bottom(), other.bottom()) - top};
  }
  Rect grown(double by) const { return {x - by, y - by, width + 2 * by, height + 2 * by}; }
  bool operator==(const Rect&) const = default;
};

// x' = a x + c y + tx, y' = b x + d y + ty. y grows downward, so positive angles turn clockwise.
struct Matrix {
  double a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

  Point apply(Point point) const { return {a * point.x + c * point.y + tx, b * point.x + d * point.y + ty}; }
  // First `inner`, then this.
  Matrix operator*(const Matrix& inner) const {
    return {a * inner.a + c * inner.b, b * inner.a + d * inner.b,        a * inner.c + c * inner.d,
            b * inner.c + d * inner.d, a * inner.tx + c * inner.ty + tx, b * inner.tx + d * inner.ty + ty};
  }
  double determinant() const { return a * d - b * c; }
  // What can't be turned back (a scale of 0) gives the identity.
  Matrix inverted() const {
    double size = determinant();
    if (size == 0) return {};
    return {d / size, -b / size, -c / size, a / size, (c * ty - d * tx) / size, (b * tx - a * ty) / size};
  }
  // The upright box around the turned rectangle.
  Rect bounds(const Rect& rect) const {
    Point corners[] = {apply({rect.x, rect.y}), apply({rect.right(), rect.y}), apply({rect.x, rect.bottom()}),
                       apply({rect.right(), rect.bottom()})};
    double left = corners[0].x, right = left, top = corners[0].y, bottom = top;
    for (Point corner : corners) {
      left = std::min(left, corner.x);
      right = std::max(right, corner.x);
      top = std::min(top, corner.y);
      bottom = std::max(bottom, corner.y);
    }
    return {left, top, right - left, bottom - top};
  }
  bool operator==(const Matrix&) const = default;
};

}  // namespace rt
