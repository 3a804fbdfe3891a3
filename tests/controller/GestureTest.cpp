// Drags on a plain surface, and what the recognizers make of them.

#include <gtest/gtest.h>

#include "controller/gestures/ExtendedGestureRecognizer.h"
#include "controller/gestures/GestureManager.h"
#include "controller/gestures/Match3SwipeGestureRecognizer.h"
#include "controller/gestures/TapGestureRecognizer.h"
#include "runtime/core/Log.h"
#include "runtime/stage/Quad.h"
#include "runtime/stage/Stage.h"

namespace match {
namespace {

using enum rt::TouchPhase;

// Builds a stage with a surface and a piece that covers it, and keeps whatever gestures arrive as
// one line of text. A single string comparison then checks kind, direction, points, order and
// number of events at once. The recognizers are left to each test.
struct Gestures : testing::Test {
  Gestures() {
    stage->resize(640, 960);
    stage->addChild(surface);
    surface->addChild(piece);
    for (std::string_view type : {GestureEvent::SWIPE, GestureEvent::TAP}) {
      manager->on(type, *surface, [this](rt::Event& event) { hear(event); });
    }
  }
  // Points are written relative to START, so a touch at 300,400 reads 0,0. A gesture without a
  // begin point makes value() throw and fails the test, while a missing end is simply left out, as
  // in "swipe 40,0; ".
  void hear(const rt::Event& event) {
    const GestureEvent& gesture = GestureEvent::of(event);
    const rt::Point begin = gesture.beginPoint.value() - START;
    heard += rt::join(event.type(), toText(gesture.swipeDirection), " ", begin.x, ",", begin.y);
    if (gesture.endPoint) {
      const rt::Point end = *gesture.endPoint - START;
      heard += rt::join(" to ", end.x, ",", end.y);
    }
    heard += gesture.beginTarget == piece.get() ? "; " : " off the piece; ";
  }
  void touch(rt::TouchPhase phase, rt::Point point, int finger = 0) {
    stage->touch(phase, START + point, finger);
  }
  // Down at the first of the points, up at the last.
  std::string drag(const std::vector<rt::Point>& points) {
    // With a single point the loop doesn't run, and the finger goes down and up on the same spot.
    touch(began, points.front());
    for (size_t i = 1; i < points.size(); ++i) touch(moved, points[i]);
    touch(ended, points.back());
    // Hands over the text and empties it, so the next drag starts from nothing.
    return std::exchange(heard, "");
  }

  // Far enough from the edges that drags to the left or upwards stay on the surface.
  static constexpr rt::Point START{300, 400};
  // Members are built in this order: the stage takes the clock and the manager takes the surface,
  // so those two have to be declared first.
  rt::Clock clock;
  rt::Ref<rt::Stage> stage = rt::make<rt::Stage>(clock);
  rt::Ref<rt::Container> surface = rt::make<rt::Container>();
  rt::Ref<rt::Quad> piece = rt::make<rt::Quad>(640.0, 960.0);
  rt::Ref<GestureManager> manager = rt::make<GestureManager>(*surface);
  std::string heard;
};

TEST_F(Gestures, OnTheBoardAreSwipesAndTaps) {
  manager->addGestureRecognizer(rt::make<Match3SwipeGestureRecognizer>());
  manager->addGestureRecognizer(rt::make<TapGestureRecognizer>());
  // Along one axis the edge lies between 5 and 6 points. Off the axes length alone isn't enough:
  // 30,30 is about 42 long and still a tap, while the shorter but steeper 36,40 against 30,30
  // already leans far enough to be a swipe south.
  const struct {
    std::vector<rt::Point> points;
    const char* gesture;
  } drags[] = {
      {{{0, 0}}, "tap 0,0 to 0,0; "},
      {{{0, 0}, {5, 0}}, "tap 0,0 to 5,0; "},
      {{{0, 0}, {6, 0}}, "swipeE 0,0 to 6,0; "},
      {{{0, 0}, {0, -6}}, "swipeN 0,0 to 0,-6; "},
      {{{0, 0}, {-3, 1}, {-8, 2}, {90, 90}, {0, 0}}, "swipeW 0,0 to -8,2; "},
      // Between two ways it takes more to know.
      {{{0, 0}, {30, 30}}, "tap 0,0 to 30,30; "},
      {{{0, 0}, {40, 20}}, "swipeE 0,0 to 40,20; "},
      {{{0, 0}, {20, 40}}, "swipeS 0,0 to 20,40; "},
      {{{0, 0}, {36, 40}}, "swipeS 0,0 to 36,40; "},
      {{{0, 0}, {40, -40}}, "swipeE 0,0 to 40,-40; "},
      {{{0, 0}, {35, 35}, {4, 4}}, "tap 0,0 to 4,4; "},
  };
  // In the long drag -3,1 is too short, -8,2 makes the swipe, and the rest adds nothing, not even
  // a tap when the finger returns to its start.
  for (const auto& [points, gesture] : drags) {
    EXPECT_EQ(drag(points), gesture) << points.back().x << "," << points.back().y;
  }
  // No move is sent between down and up, and 50 points are too far for a tap.
  touch(began, {0, 0});
  touch(ended, {50, 0});
  EXPECT_EQ(heard, "") << "away at one go is neither";
}

TEST_F(Gestures, ADragIsReportedAsItGoesUnlessItWasATap) {
  manager->addGestureRecognizer(rt::make<TapGestureRecognizer>());
  manager->addGestureRecognizer(rt::make<ExtendedGestureRecognizer>());
  // The begin point of these swipes travels with the finger, and the release adds one with an end.
  // In the shorter drag below, the tap takes the place of that last swipe.
  EXPECT_EQ(drag({{0, 0}, {40, 0}, {80, 0}}), "swipe 0,0; swipe 40,0; swipe 80,0; swipe 80,0 to 80,0; ");
  EXPECT_EQ(drag({{0, 0}, {40, 0}}), "swipe 0,0; swipe 40,0; tap 0,0 to 40,0; ");
}

TEST_F(Gestures, ComeFromOneFingerThatStays) {
  manager->addGestureRecognizer(rt::make<Match3SwipeGestureRecognizer>());
  manager->addGestureRecognizer(rt::make<TapGestureRecognizer>());
  touch(began, {0, 0}, 1);
  // The second finger goes 20 points while the first is down, enough for a swipe, and moves again
  // after the first has left. Neither counts, because it didn't begin the gesture.
  touch(began, {100, 0}, 2);
  touch(moved, {120, 0}, 2);
  touch(ended, {0, 0}, 1);
  touch(moved, {140, 0}, 2);
  touch(ended, {140, 0}, 2);
  EXPECT_EQ(std::exchange(heard, ""), "tap 0,0 to 0,0; ");

  touch(began, {0, 0});
  stage->cancelTouch();
  EXPECT_EQ(heard, "") << "the system took the finger away";

  touch(began, {0, 0});
  stage->resize(1280, 1920);
  // START plus 300,400 is 600,800, which on the doubled stage is the same spot of the screen as
  // 300,400 was before.
  touch(moved, {300, 400});
  touch(ended, {300, 400});
  EXPECT_EQ(heard, "") << "the finger is where it was, but the surface isn't";
}

TEST_F(Gestures, MayBringOtherRecognizers) {
  manager->addGestureRecognizer(rt::make<TapGestureRecognizer>());
  // The recognizers are exchanged while the tap of one of them is still being delivered, so the
  // manager has to bear a change of its list in the middle of an event.
  manager->on(GestureEvent::TAP, *surface, [this](rt::Event&) {
    manager->removeGestureRecognizers();
    manager->addGestureRecognizer(rt::make<Match3SwipeGestureRecognizer>());
  });
  EXPECT_EQ(drag({{0, 0}}), "tap 0,0 to 0,0; ");
  EXPECT_EQ(drag({{0, 0}, {9, 0}}), "swipeE 0,0 to 9,0; ");
}

}  // namespace
}  // namespace match
