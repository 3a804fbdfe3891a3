/*
 * Checks the bounce effect at chosen moments of its run, and the helpers that move pivots, fit
 * sizes and search the display tree. The numbers are worked out by hand from the sizes and scales
 * set in each test.
 */
#include <gtest/gtest.h>

#include "app/display/DisplayUtils.h"
#include "app/display/TweenEffects.h"
#include "runtime/stage/Quad.h"

namespace match {
namespace {

TEST(TweenEffects, BounceToAndFroAndComeToRest) {
  // The effect runs in tweens, which has plain as its parent: just plain is updated, and tweens
  // moves along unless it is paused.
  rt::Tweens plain, tweens(&plain);
  const auto target = rt::make<rt::Quad>(10, 10);
  TweenEffects::bounceHorizontal(
      tweens, *target, {.time = 1, .strength = 0.4, .repeat = 3, .decrease = 0.5, .scaleFactor = 2});
  auto expectScale = [&](double x, double y) {
    EXPECT_NEAR(target->scaleX(), x, 1e-9);
    EXPECT_NEAR(target->scaleY(), y, 1e-9);
  };
  plain.update(0.5);
  // Width and height swing in opposite directions around the base scale 2. Halfway the swing is
  // 0.2; at 0.75 it is 0.1 the other way, halved by decrease.
  expectScale(2 * 1.2, 2 * 0.8);
  tweens.pause();
  // The time that passes during a pause is lost, not caught up after resume().
  plain.update(1);
  expectScale(2 * 1.2, 2 * 0.8);
  tweens.resume();
  plain.update(0.25);
  expectScale(2 * 0.9, 2 * 1.1);
  plain.update(0.2);
  expectScale(2, 2);
  EXPECT_FALSE(tweens.isTweening(*target));
}

TEST(DisplayUtils, MovesPivotsWithoutMovingObjects) {
  const auto quad = rt::make<rt::Quad>(40, 20);
  quad->setPosition(5, 5);
  const rt::Rect before = quad->bounds();
  DisplayUtils::movePivotToCenter(*quad);
  EXPECT_EQ(quad->pivotX(), 20);
  EXPECT_EQ(quad->bounds(), before);
  DisplayUtils::movePivot(*quad, 1, 1);
  EXPECT_EQ(quad->pivotX(), 20);
  DisplayUtils::resetPivot(*quad);
  EXPECT_EQ(quad->bounds(), before);
  quad->setScale(3);
  // At scale 3 the quad measures 120 by 60, so the longer side, its width, is brought to 80.
  DisplayUtils::resizeToFitBox(80, *quad);
  EXPECT_EQ(quad->width(), 80);
}

TEST(DisplayUtils, FindsAllOfANameParentsFirst) {
  const auto root = rt::make<rt::Container>(), outer = rt::make<rt::Container>();
  const auto inner = rt::make<rt::Quad>(), last = rt::make<rt::Quad>();
  for (rt::DisplayObject* object :
       std::initializer_list<rt::DisplayObject*>{outer.get(), inner.get(), last.get()}) {
    object->setName("star");
  }
  outer->setScale(2);
  inner->setScale(3);
  root->addChild(outer);
  outer->addChild(inner);
  root->addChild(last);
  EXPECT_EQ(DisplayUtils::findChildrenByName(*root, "star"),
            (std::vector<rt::DisplayObject*>{outer.get(), inner.get(), last.get()}));
  // The object's own scale counts too: 2 of outer times 3 of inner gives 6.
  EXPECT_EQ(DisplayUtils::getRecursiveParentScale(*inner), (rt::Point{6, 6}));
}

}  // namespace
}  // namespace match
