/*
 * Plays touches and frames against a ParallaxScrollView and checks where its offset goes and which
 * events are sent. press() lays a finger on the button, moves it and lifts it, and rest() then
 * runs frames until a glide should be over. The diary collects the events of button and view in
 * one string, so their order is checked along with their number. take() empties it, which is why a
 * test takes out what it has caused before it looks at the next step.
 */
#include <gtest/gtest.h>

#include "runtime/controls/Button.h"
#include "runtime/controls/Scene.h"
#include "ui/scroll/ParallaxPlane.h"
#include "ui/scroll/ParallaxScrollView.h"

namespace match {
namespace {

using rt::TouchPhase;

// A view of 600 by 800 over a road that is 5000 long, with a button at 300, 400.
struct ScrollViewTest : testing::Test, Scene {
  ScrollViewTest() {
    road->addChild(rt::make<rt::Quad>(600.0, 5000.0));
    button->addChild(rt::make<rt::Quad>(80.0, 80.0));
    button->setPosition(260, 360);
    road->addChild(button);
    view->containerView().addChild(road);
    view->setContentSize({600, 5000});
    stage->addChild(view);
    diary.follow(*button, "button", {"triggered"});
    diary.follow(*view, "view",
                 {"willBeginDragging", "endedDragging", "willBeginDecelerating", "endedDecelerating"});
  }
  // The finger goes down at the button and moves by so much each 10 ms.
  void press(const std::vector<double>& moves, double restSeconds = 0) {
    double y = 400;
    stage->touch(TouchPhase::began, {300, y});
    for (double move : moves) {
      // Speed needs time: without this step between moves there would be no pace from which a
      // throw could be measured.
      clock.advance(0.01);
      stage->touch(TouchPhase::moved, {300, y += move});
    }
    clock.advance(restSeconds);
    // Read before the finger is lifted, so that it holds the offset of the drag alone, without the
    // glide.
    dragged = view->getContentOffset().y;
    stage->touch(TouchPhase::ended, {300, y});
  }
  double rest() {
    // A fixed number of frames, not a loop until the view stops, so that a view which doesn't come
    // to rest fails a check instead of hanging the test.
    for (int i = 0; i < 600; ++i) frame();
    return view->getContentOffset().y;
  }

  rt::Ref<rt::Container> road = rt::make<rt::Container>();
  rt::Ref<rt::Button> button = rt::make<rt::Button>();
  rt::Ref<ParallaxScrollView> view = rt::make<ParallaxScrollView>(rt::Rect{0, 0, 600, 800});
  double dragged = 0;
};

TEST_F(ScrollViewTest, FollowsAFingerAndGlidesOn) {
  const std::string drags = "view.willBeginDragging view.endedDragging ";
  const std::string glides = drags + "view.willBeginDecelerating view.endedDecelerating ";
  const struct {
    const char* what;
    double from;
    std::vector<double> moves;
    double restSeconds, dragged, final;
    // A row's text isn't used where there are no moves: the loop expects the button's event there.
    std::string heard;
  } cases[] = {
      {"a tap", 500, {}, 0, 500, 500, ""},
      {"a trembling finger", 500, {-5, 3, -8}, 0, 500, 500, "button.triggered "},
      {"from where it passed the threshold", 500, {-11, -1, -1, -1}, 0, 503, 503, drags},
      {"a throw", 500, {-20, -20, -20, -20}, 0, 560, 1543, glides},
      {"a throw that was held back", 500, {-20, -20, -20, -20}, 0.5, 560, 560, drags},
      {"beyond the end, which gives way", 4200, {-20, -40, -40}, 0.5, 4240, 4200, glides},
      {"beyond the start", 0, {20, 40, 40}, 0.5, -40, 0, glides},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    view->setContentOffset({0, each.from});
    // The button moves along with the offset, so that it is under the finger at 400 in each case.
    button->setY(360 + each.from);
    press(each.moves, each.restSeconds);
    EXPECT_EQ(dragged, each.dragged);
    EXPECT_NEAR(rest(), each.final, 2);
    EXPECT_EQ(diary.take(), each.moves.empty() ? "button.triggered " : each.heard);
    EXPECT_FALSE(view->decelerating());
  }
}

TEST_F(ScrollViewTest, ASwipeWithinOneFrameCounts) {
  // Within the button, to its edge, and far away.
  for (const double way : {-8.0, -30.0, -200.0}) {
    diary.take();
    view->setContentOffset({0, 500});
    button->setY(860);
    stage->touch(TouchPhase::began, {300, 400});
    // The clock stands still between these touches, as when all of them arrive in one frame.
    stage->touch(TouchPhase::moved, {300, 400 + way});
    stage->touch(TouchPhase::ended, {300, 400 + way});
    if (way == -8) {
      EXPECT_EQ(rest(), 500) << "a tap";
      EXPECT_EQ(diary.take(), "button.triggered ");
    } else {
      // Here the whole move counts, with nothing swallowed by the threshold: -30 leads to 530 and
      // -200 to 700.
      EXPECT_EQ(view->getContentOffset().y, 500 - way);
      EXPECT_GT(rest(), 600) << "it glides on";
      EXPECT_EQ(diary.take(),
                "view.willBeginDragging view.endedDragging view.willBeginDecelerating "
                "view.endedDecelerating ")
          << way;
    }
  }
}

TEST_F(ScrollViewTest, StopsWhereItMustAndNowhereElse) {
  // The drag alone gives 7 * 60 = 420, so it takes the glide to reach the bound at 1000.
  const std::vector<double> hard(8, -60);
  view->setArtificialBoundsY(true, 0, 1000);
  view->bounces = false;
  press(hard);
  EXPECT_EQ(rest(), 1000) << "the map ends before its content";
  view->bounces = true;
  view->setArtificialBoundsY(false);

  view->setContentOffset({0, 0});
  press(hard);
  for (int i = 0; i < 5; ++i) frame();
  const double before = view->getContentOffset().y;
  // A child comes and goes in the content during the glide, which has to go on regardless.
  road->addChild(rt::make<rt::Quad>(1.0, 1.0));
  road->removeChild(*road->childAt(road->childCount() - 1), true);
  frame();
  EXPECT_GT(view->getContentOffset().y, before) << "something far away was taken out";
  diary.take();
  // Puts the button right under the finger; otherwise it would prove nothing that it isn't
  // triggered.
  button->setY(360 + view->getContentOffset().y);
  press({});
  const double caught = view->getContentOffset().y;
  EXPECT_EQ(rest(), caught);
  EXPECT_EQ(diary.take(), "view.endedDragging view.endedDecelerating ")
      << "a finger that stops it presses nothing";

  press(hard);
  // Leaving the stage ends a glide at once, without another frame.
  view->removeFromParent();
  EXPECT_FALSE(view->decelerating());
  stage->addChild(view);

  view->setVerticalVelocity(-3);
  const double from = view->getContentOffset().y;
  view->resumeScrolling();
  // A negative velocity leads back towards the start. The way is about 250, not the 1497 that 3 *
  // 499 would give.
  EXPECT_NEAR(rest(), from - 0.5 * 499, 20) << "gently";

  view->setContentSize({600, 300});
  view->alwaysBounceVertical = true;
  press({20, 30, 30});
  EXPECT_EQ(rest(), 0);
  EXPECT_FALSE(view->decelerating()) << "content that is smaller than the view comes to rest too";
}

TEST_F(ScrollViewTest, PlanesPassAtTheirOwnSpeed) {
  const rt::Ref<ParallaxPlane> planes[] = {rt::make<ParallaxPlane>(0, 0, 0.9, 0.1),
                                           rt::make<ParallaxPlane>(10, 20, 0.5, 0.5),
                                           rt::make<ParallaxPlane>(0, 0, 0.2, 0.2)};
  for (const auto& plane : planes) view->addChild(plane);
  view->setContentOffset({0, 300});
  // The plane starts at 20 and moves by half the offset: 20 - 300 * 0.5 = -130.
  EXPECT_EQ(planes[1]->y(), -130);
  // They were added in the opposite order, so the view sorts them. The fourth argument alone can't
  // decide it, as the plane with 0.1 there lies in front.
  EXPECT_EQ(view->childIndex(*planes[2]), 1) << "the slowest lies at the back, above the content";
  EXPECT_EQ(view->childIndex(*planes[0]), 3);
}

}  // namespace
}  // namespace match
