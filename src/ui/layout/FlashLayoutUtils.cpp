/*
 * Puts an object at the left or lower edge of the stage or in its middle, counting in pixels cut
 * to whole numbers. Each function sets one coordinate and leaves the other alone, so two of them
 * combine, as layoutBottomLeft does.
 */
#include <algorithm>

#include "ui/UiKit.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

// Of the stage in pixels.
int widthInPixels() {
  return static_cast<int>(LayoutUtils::stageWidth() * LayoutUtils::contentScaleFactor());
}
int heightInPixels() {
  return static_cast<int>(LayoutUtils::stageHeight() * LayoutUtils::contentScaleFactor());
}

// A negative length asks for the measured one; 0 counts as a length.
int lengthOr(int custom, double measured) {
  return custom >= 0 ? custom : static_cast<int>(measured);
}

}  // namespace

void FlashLayoutUtils::layoutLeft(rt::DisplayObject& object, int padding) {
  object.setX(padding);
}

void FlashLayoutUtils::layoutBottom(rt::DisplayObject& object, int padding, int customHeight) {
  // Padding moves the object down: 960 high, an object of 100 and a padding of -10 give 850.
  object.setY(heightInPixels() - lengthOr(customHeight, object.height()) + padding);
}

void FlashLayoutUtils::layoutBottomLeft(rt::DisplayObject& object, int paddingX, int paddingY,
                                        int customHeight) {
  layoutBottom(object, paddingY, customHeight);
  layoutLeft(object, paddingX);
}

void FlashLayoutUtils::centerWidth(rt::DisplayObject& object, int padding, int customWidth) {
  object.setX((widthInPixels() - lengthOr(customWidth, object.width())) / 2 + padding);
}

void FlashLayoutUtils::centerHeight(rt::DisplayObject& object, int padding, int customHeight) {
  object.setY((heightInPixels() - lengthOr(customHeight, object.height())) / 2 + padding);
}

}  // namespace match
