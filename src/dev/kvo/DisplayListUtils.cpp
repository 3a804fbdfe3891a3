/*
 * Walks the display tree for debugging and logs a line for each object, either for the whole tree
 * or for what lies at a point. Both go through visit, which passes parents before their children,
 * and through describe, which makes the text. The depth that the walk hands over becomes the
 * indentation.
 */
#include "dev/kvo/DisplayListUtils.h"

#include <cmath>
#include <numbers>

#include "dev/kvo/Format.h"
#include "dev/kvo/Transform.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/text/TextField.h"

namespace match::kvo {
namespace {

// The visitor runs before the children are counted, so it may change those of its own object. The
// count then stays fixed, so it shouldn't add or remove siblings.
void visitFrom(rt::DisplayObject& object, int index, int depth, const DisplayListUtils::Visitor& visitor) {
  visitor(object, index, depth);
  auto* container = dynamic_cast<rt::Container*>(&object);
  for (int i = 0, count = container ? container->childCount() : 0; i < count; ++i) {
    if (rt::DisplayObject* child = container->childAt(i)) visitFrom(*child, i, depth + 1, visitor);
  }
}

std::string labelOf(const rt::DisplayObject& object) {
  if (const auto* field = dynamic_cast<const rt::TextField*>(&object)) return field->text();
  return object.name().empty() ? "<anon>" : object.name();
}

// The engine's own classes are known by their short names.
std::string classOf(const rt::DisplayObject& object) {
  const rt::Class& type = object.classInfo();
  return type.name().starts_with("rt.") ? std::string(type.bareName()) : type.name();
}

// 12.3456 becomes 1234.56, then 1235, then 12.35.
double hundredths(double number) {
  return rt::rounded(number * 100) / 100;
}

double degrees(double radians) {
  return radians * 180 / std::numbers::pi;
}

}  // namespace

void DisplayListUtils::visit(rt::DisplayObject& root, const Visitor& visitor) {
  visitFrom(root, 0, 0, visitor);
}

std::string DisplayListUtils::describe(const rt::DisplayObject& object) {
  const rt::Rect bounds = object.bounds(nullptr);
  const rt::Point origin = object.localToGlobal({});
  const Transform transform = Transform::fromObject(object);
  // This sprintf returns a std::string and takes numbers for %s, unlike C's. The pairs are the
  // origin on the stage, then the position from the object's own transform, then the size on the
  // stage.
  std::string text = sprintf("(%3s %3s) (%3s %3s) %3dx%3d", hundredths(origin.x), hundredths(origin.y),
                             hundredths(transform.x), hundredths(transform.y), bounds.width, bounds.height);
  if (transform.isScaled()) text += sprintf(" scale(%.2f, %.2f)", transform.scaleX, transform.scaleY);
  if (transform.isRotated()) text += sprintf(" rot(%.0f)", degrees(transform.rotation));
  if (transform.isSkewed())
    text += sprintf(" skew(%.0f, %.0f)", degrees(transform.skewX), degrees(transform.skewY));
  return text + sprintf(" %s (%s)", classOf(object), labelOf(object));
}

void DisplayListUtils::dumpTree(rt::DisplayObject& root) {
  visit(root, [](rt::DisplayObject& object, int, int depth) {
    rt::logInfo(std::string(static_cast<size_t>(2 * depth), ' '), describe(object));
  });
}

// Goes on into children even when the parent misses the point. Only bounding boxes count, so
// hidden objects can be listed as well.
void DisplayListUtils::pinpoint(rt::Stage& stage, rt::Point point) {
  visit(stage, [&](rt::DisplayObject& object, int, int depth) {
    if (object.bounds(nullptr).contains(point))
      rt::logInfo(std::string(static_cast<size_t>(2 * depth), ' '), describe(object));
  });
}

}  // namespace match::kvo
