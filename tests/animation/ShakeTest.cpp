/*
 * Shakes objects with a controller driven by hand-fed tweens and checks that they end where they
 * belong. Each controller adds its letter to one shared string when it completes, which shows both
 * whether and in which order shakes ended.
 */
#include <gtest/gtest.h>

#include "animation/ShakeController.h"
#include "runtime/stage/Quad.h"

namespace match {
namespace {

struct Shake : testing::Test {
  rt::Ref<rt::Quad> thing(double x, double y) {
    auto made = rt::make<rt::Quad>(10, 10, 0);
    made->setPosition(x, y);
    return made;
  }
  // Listens before starting, so no ending can be missed. Callers drop the returned reference, and
  // the shake runs on without it.
  rt::Ref<ShakeController> shake(rt::DisplayObject& target, char letter) {
    auto made = rt::make<ShakeController>(tweens, target);
    made->on(ShakeController::COMPLETE, *this->owner, [this, letter](rt::Event&) { heard += letter; });
    made->shake(0.5, 16, 16, true);
    return made;
  }
  void pass(double seconds) {
    for (; seconds > 1e-9; seconds -= 0.01) tweens.update(0.01);
  }
  static rt::Point placeOf(const rt::DisplayObject& object) { return {object.x(), object.y()}; }

  rt::Tweens tweens;
  rt::Ref<rt::Object> owner = rt::make<rt::Object>();
  std::string heard;
};

TEST_F(Shake, PutsEverythingBackExactly) {
  // Fractions like 0.1 and a third show rounding errors: adding offsets and taking them off again
  // could miss the exact comparison below.
  const rt::Ref<rt::Quad> board = thing(0.1, 1 / 3.0), piece = thing(34, 102);
  shake(*board, 'b');
  shake(*piece, 'p');
  pass(0.2);
  const rt::Point far = placeOf(*board) - rt::Point{0.1, 1 / 3.0};
  EXPECT_GT(far.length(), 0);
  EXPECT_LT(std::max(std::abs(far.x), std::abs(far.y)), 16);
  EXPECT_NE(far.x, piece->x() - 34) << "in step";
  EXPECT_EQ(heard, "");
  pass(0.06);
  EXPECT_EQ(placeOf(*board), (rt::Point{0.1, 1 / 3.0}));
  EXPECT_EQ(placeOf(*piece), (rt::Point{34, 102}));
  EXPECT_EQ(heard, "bp");
}

// What can come between: another shake, a window that changes its size, a level that ends.
TEST_F(Shake, EndsAtHomeWhateverComesBetween) {
  const rt::Ref<rt::Quad> board = thing(5, 7);
  shake(*board, '1');
  pass(0.2);
  shake(*board, '2');
  // A new shake completes the running one at once.
  EXPECT_EQ(heard, "1");
  pass(0.1);
  // A move during a shake sets a new home.
  board->setPosition(50, 70);
  pass(0.2);
  EXPECT_EQ(heard, "12");
  EXPECT_EQ(placeOf(*board), (rt::Point{50, 70}));

  shake(*board, '3');
  pass(0.2);
  tweens.killEverything();
  tweens.update(0.01);
  // Killed tweens still bring the board home, but '3' is never heard.
  EXPECT_EQ(placeOf(*board), (rt::Point{50, 70}));

  shake(*board, '4');
  pass(0.2);
  board->dispose();
  pass(0.2);
  EXPECT_EQ(heard, "12");
}

}  // namespace
}  // namespace match
