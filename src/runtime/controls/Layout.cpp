/*
 * Places children one after the other along a line and works out how much room they take. One pass
 * stretches and validates each child and notes its size; a second one sets the positions, since
 * alignment needs the total length and the greatest breadth first. Sizes are read and written as
 * they count in the parent, so `takenSize` and `stretch` must agree on which classes keep a size
 * beside their scale. Arranging stores nothing in the layout itself, which lets one layout serve
 * many containers.
 */
#include "runtime/controls/Layout.h"

#include <algorithm>
#include <cmath>

#include "runtime/controls/Control.h"
#include "runtime/stage/SizedImage.h"
#include "runtime/text/TextField.h"

namespace rt {
namespace {

// Serves both axes, so "middle" counts as "center" for a row too, while "left", "top" and unknown
// names all give `start`.
Align alignFrom(const std::string& name) {
  if (name == "center" || name == "middle") return Align::centre;
  if (name == "right" || name == "bottom") return Align::end;
  return name == "justify" ? Align::justify : Align::start;
}

// `justify` counts as `start` here, so along the line it begins at the padding.
double shareOf(Align align) {
  return align == Align::centre ? 0.5 : align == Align::end ? 1 : 0;
}

// The size in the parent is written by way of the scale where that is all that an object has.
void stretch(DisplayObject& child, bool isAcross, double length) {
  // For an object with a size of its own the scale is divided out: a length of 100 at scale 0.5
  // writes 200, which `takenSize` turns back into 100. At scale 0 the length is written as it is,
  // to avoid dividing by zero.
  const double scale = std::abs(isAcross ? child.scaleX() : child.scaleY());
  const bool hasOwnSize =
      dynamic_cast<Control*>(&child) || dynamic_cast<SizedImage*>(&child) || dynamic_cast<TextField*>(&child);
  const double wanted = std::max(length, 0.0) / (hasOwnSize && scale > 0 ? scale : 1);
  if (isAcross) {
    child.setWidth(wanted);
  } else {
    child.setHeight(wanted);
  }
}

void validate(DisplayObject& child) {
  if (auto* control = dynamic_cast<Control*>(&child)) control->validate();
}

}  // namespace

Point takenSize(const DisplayObject& object) {
  const bool hasOwnSize = dynamic_cast<const Control*>(&object) || dynamic_cast<const SizedImage*>(&object) ||
                          dynamic_cast<const TextField*>(&object);
  const Point size{object.width(), object.height()};
  return hasOwnSize ? Point{size.x * std::abs(object.scaleX()), size.y * std::abs(object.scaleY())} : size;
}

const Class& Layout::type() {
  static const Class& type = Class::define<Layout>("rt.Layout", EventDispatcher::type());
  return type;
}
RT_CLASS(Layout)

const Class& LineLayout::type() {
  static const Class& type =
      Class::define<LineLayout>("rt.LineLayout", Layout::type())
          .property<&LineLayout::gap, &LineLayout::setGap>("gap")
          .property<&LineLayout::padding, &LineLayout::setPadding>("padding")
          .property<&LineLayout::paddingTop, &LineLayout::setPaddingTop>("paddingTop")
          .property<&LineLayout::paddingRight, &LineLayout::setPaddingRight>("paddingRight")
          .property<&LineLayout::paddingBottom, &LineLayout::setPaddingBottom>("paddingBottom")
          .property<&LineLayout::paddingLeft, &LineLayout::setPaddingLeft>("paddingLeft")
          .property<&LineLayout::horizontalAlignName, &LineLayout::setHorizontalAlignName>("horizontalAlign")
          .property<&LineLayout::verticalAlignName, &LineLayout::setVerticalAlignName>("verticalAlign")
          .property<&LineLayout::requestedRowCount, &LineLayout::setRequestedRowCount>("requestedRowCount");
  return type;
}
RT_CLASS(LineLayout)

const Class& VerticalLayout::type() {
  static const Class& type = Class::define<VerticalLayout>("rt.VerticalLayout", LineLayout::type());
  return type;
}
RT_CLASS(VerticalLayout)

const Class& HorizontalLayout::type() {
  static const Class& type = Class::define<HorizontalLayout>("rt.HorizontalLayout", LineLayout::type());
  return type;
}
RT_CLASS(HorizontalLayout)

void LineLayout::setPadding(double padding) {
  // One "change" for all four sides, sent even if nothing differs.
  _top = _right = _bottom = _left = padding;
  changed();
}

std::string LineLayout::horizontalAlignName() const {
  constexpr const char* names[] = {"left", "center", "right", "justify"};
  // Indexed by the value of `Align`, so the names must keep its order.
  return names[static_cast<int>(_horizontal)];
}

std::string LineLayout::verticalAlignName() const {
  constexpr const char* names[] = {"top", "middle", "bottom", "justify"};
  return names[static_cast<int>(_vertical)];
}

void LineLayout::setHorizontalAlignName(const std::string& name) {
  setHorizontalAlign(alignFrom(name));
}
void LineLayout::setVerticalAlignName(const std::string& name) {
  setVerticalAlign(alignFrom(name));
}

// Written once for both directions: `along` is the way the line runs, `across` the other one.
Layout::Result LineLayout::arrange(Container& children, Point room) {
  const bool isVertical = _isVertical;
  const auto along = [&](Point point) { return isVertical ? point.y : point.x; };
  const auto across = [&](Point point) { return isVertical ? point.x : point.y; };
  const auto point = [&](double along, double across) {
    return isVertical ? Point{across, along} : Point{along, across};
  };
  const double before = isVertical ? _top : _left, after = isVertical ? _bottom : _right;
  const double near = isVertical ? _left : _top, far = isVertical ? _right : _bottom;
  const Align alignAlong = isVertical ? _vertical : _horizontal,
              alignAcross = isVertical ? _horizontal : _vertical;
  const int count = children.childCount();
  const double gaps = _gap * std::max(count - 1, 0);

  double widest = 0;
  // Without a written size `justify` has no room to hand out, so a round beforehand finds the
  // widest child, and all are stretched to that.
  if (std::isnan(across(room)) && alignAcross == Align::justify) {
    for (int i = 0; i < count; ++i) {
      validate(*children.childAt(i));
      widest = std::max(widest, across(takenSize(*children.childAt(i))));
    }
  }
  const double inner = std::isnan(across(room)) ? widest : across(room) - near - far;

  double length = 0, seen = 0;
  std::vector<Point> sizes;
  for (int i = 0; i < count; ++i) {
    DisplayObject& child = *children.childAt(i);
    if (alignAcross == Align::justify) stretch(child, isVertical, inner);
    if (_isShared && !std::isnan(along(room))) {
      stretch(child, !isVertical, (along(room) - before - after - gaps) / count);
    }
    // Comes after stretching, since a new breadth may change the length, as with a label that
    // breaks its lines.
    validate(child);
    sizes.push_back(takenSize(child));
    widest = std::max(widest, across(sizes.back()));
    length += along(sizes.back());
    // The length up to the last requested child, padding included: padding of 10 at both ends, a
    // gap of 5 and children of 40 make 10 + 80 + 5 + 10 = 105 for a count of 2.
    if (i < _requested) seen = before + length + _gap * i + after;
  }

  Result result;
  result.content = point(before + length + gaps + after, near + widest + far);
  result.view = _requested > 0 ? point(seen, across(result.content)) : result.content;
  double at = before;
  if (!std::isnan(along(room))) {
    // Content longer than the room isn't moved back but starts at the padding. With 200 of room
    // and 150 of content, `centre` adds 25.
    at += shareOf(alignAlong) * std::max(along(room) - along(result.content), 0.0);
  }
  // A child wider than the room widens the line for the others too, so no offset gets negative.
  const double width = std::isnan(across(room)) ? widest : std::max(inner, widest);
  for (int i = 0; i < count; ++i) {
    DisplayObject& child = *children.childAt(i);
    const Point size = sizes[static_cast<size_t>(i)];
    const Point place = point(at, near + shareOf(alignAcross) * (width - across(size)));
    // A position refers to the pivot, so the pivot's scaled offset is added to bring the corner to
    // `place`.
    child.setPosition(place.x + child.pivotX() * std::abs(child.scaleX()),
                      place.y + child.pivotY() * std::abs(child.scaleY()));
    at += along(size) + _gap;
  }
  return result;
}

}  // namespace rt
