/*
 * Checks that a slider keeps its thumb and value within its limits when set or dragged, and that a
 * meter without pictures has no width.
 */
#include "runtime/stage/Quad.h"
#include "ui/UiFixture.h"
#include "ui/widgets/LoaderMeter.h"
#include "ui/widgets/Slider.h"

namespace match {
namespace {

using WidgetsTest = UiFixture;

TEST_F(WidgetsTest, ASliderKeepsWithinItsStops) {
  const auto sprite = rt::make<rt::Container>();
  const auto track = rt::make<rt::Quad>(200.0, 20.0), thumb = rt::make<rt::Quad>(40.0, 40.0);
  track->setName("background");
  track->setX(100);
  thumb->setName("thumb");
  thumb->setX(200);
  sprite->addChild(track);
  sprite->addChild(thumb);
  engine.stage->addChild(sprite);
  const auto slider = rt::make<Slider>(sprite);
  slider->init();
  slider->maxValue = 10;
  // The thumb's x runs from 100 to 300, the track's start and end, so 200 is half of 10.
  EXPECT_EQ(slider->value(), 5);
  slider->setValue(10);
  EXPECT_EQ(thumb->x(), 300);

  slider->setMinPosition(0.25);
  int changes = 0;
  slider->on("change", *sprite, [&](rt::Event&) { ++changes; });
  driver.step("swipe 310 10 20 10");
  // The swipe goes far past the stop, which is at 100 + 0.25 * 200 = 150.
  EXPECT_EQ(thumb->x(), 150);
  EXPECT_EQ(slider->value(), 2.5);
  EXPECT_GT(changes, 0);
  slider->setMaxPosition(0.1);
  // The new maximum lies below the minimum of 0.25 and wins: 100 + 0.1 * 200 = 120.
  EXPECT_EQ(thumb->x(), 120);
}

TEST_F(WidgetsTest, AMeterWithoutPicturesIsEmpty) {
  const auto meter = rt::make<LoaderMeter>(true);
  meter->update(0.5);
  EXPECT_EQ(meter->width(), 0);
}

}  // namespace
}  // namespace match
