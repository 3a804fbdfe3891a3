/*
 * Changes pivots, scales and visibility straight on the objects given, with no state of its own.
 * Centring goes through movePivot, and showInBox ends in resizeToFitBox once the new picture is in
 * place.
 */
#include "app/display/DisplayUtils.h"

#include <algorithm>

namespace match {

void DisplayUtils::movePivot(rt::DisplayObject& object, double x, double y) {
  if (object.pivotX() != 0) return;
  object.setPivot(x, y);
  object.setPosition(object.x() + x, object.y() + y);
}

void DisplayUtils::movePivotToCenter(rt::DisplayObject& object) {
  movePivot(object, object.width() / 2, object.height() / 2);
}

void DisplayUtils::resetPivot(rt::DisplayObject& object) {
  // Position first: with the pivot already zeroed there would be nothing left to subtract.
  object.setPosition(object.x() - object.pivotX(), object.y() - object.pivotY());
  object.setPivot(0, 0);
}

rt::Point DisplayUtils::getRecursiveParentScale(const rt::DisplayObject& object) {
  rt::Point scale{1, 1};
  for (const rt::DisplayObject* at = &object; at; at = at->parent()) {
    // Scales multiply: 0.5 inside a parent of 3 gives 1.5.
    scale = {scale.x * at->scaleX(), scale.y * at->scaleY()};
  }
  return scale;
}

void DisplayUtils::resizeToFitBox(double size, rt::DisplayObject& object) {
  const double longer = std::max(object.width(), object.height());
  // Corrects the present scale: a longer side of 200 at scale 0.5 gets 0.25 for a box of 100. An
  // empty object keeps its scale, as 0 can't be divided by.
  if (longer > 0) object.setScale(object.scale() * size / longer);
}

void DisplayUtils::showInBox(double size, rt::Image& image, rt::Ref<rt::Texture> texture) {
  if (!texture) return;
  image.setTexture(texture);
  // Before the resize, which measures the image.
  image.fitTexture();
  image.setPivot(texture->width() / 2, texture->height() / 2);
  resizeToFitBox(size, image);
}

void DisplayUtils::showOnly(const rt::Container& container, std::string_view name) {
  for (int i = 0; i < container.childCount(); ++i)
    container.childAt(i)->setVisible(container.childAt(i)->name() == name);
}

std::vector<rt::DisplayObject*> DisplayUtils::findChildrenByName(const rt::Container& container,
                                                                 std::string_view name) {
  return container.findAll(name);
}

}  // namespace match
