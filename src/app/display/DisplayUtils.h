#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "runtime/stage/Container.h"
#include "runtime/stage/Image.h"

namespace match {

struct DisplayUtils {
  static constexpr uint32_t combineRGB(uint32_t red, uint32_t green, uint32_t blue) {
    return red << 16 | green << 8 | blue;
  }

  // Moves the pivot and leaves the object where it is. One that has a pivot already keeps it.
  static void movePivot(rt::DisplayObject& object, double x, double y);
  static void movePivotToCenter(rt::DisplayObject& object);
  static void resetPivot(rt::DisplayObject& object);

  // Of the object and all its ancestors together, x and y.
  static rt::Point getRecursiveParentScale(const rt::DisplayObject& object);
  // Its longer side fills the box.
  static void resizeToFitBox(double size, rt::DisplayObject& object);
  // The same for an image that shows something else now, whatever its shape. Its middle stays where it is.
  static void showInBox(double size, rt::Image& image, rt::Ref<rt::Texture> texture);

  // Of a container's children, those of that name.
  static void showOnly(const rt::Container& container, std::string_view name);
  // All objects of a name below a container, parents before children. For the first one ask the container.
  static std::vector<rt::DisplayObject*> findChildrenByName(const rt::Container& container,
                                                            std::string_view name);
};

}  // namespace match
