/*
 * Moves the properties of a small test object over time and checks values, order of calls and
 * lifetimes. Two makes of Tweens are used: updating plain drives pausable as well, while pausable
 * can be paused, ended or run ahead by itself. Most tests set up tweens, timers or a timeline,
 * pass some frames by hand and compare the properties and a string of letters, one for each call.
 * The last test checks the ease curves by themselves, without any clock.
 */
#include "runtime/motion/Tweens.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "runtime/core/Class.h"
#include "runtime/motion/FrameClock.h"
#include "runtime/motion/Timeline.h"

using namespace rt;

namespace {

struct Piece : Object {
  double x() const { return _x; }
  double y() const { return _y; }
  double scaleX() const { return _scaleX; }
  double scaleY() const { return _scaleY; }
  bool isVisible() const { return _visible; }
  void setX(double x) { _x = x; }
  void setY(double y) { _y = y; }
  void setScaleX(double scale) { _scaleX = scale; }
  void setScaleY(double scale) { _scaleY = scale; }
  void setVisible(bool visible) { _visible = visible; }

  // The class is defined once, on the first call. Note that "scale" uses the same getter and
  // setter as "scaleX", so tweens of these two names compete for one property.
  static const Class& type() {
    static const Class& type = Class::define<Piece>("test.Piece", Object::type())
                                   .property<&Piece::x, &Piece::setX>("x")
                                   .property<&Piece::y, &Piece::setY>("y")
                                   .property<&Piece::scaleX, &Piece::setScaleX>("scaleX")
                                   .property<&Piece::scaleY, &Piece::setScaleY>("scaleY")
                                   .property<&Piece::scaleX, &Piece::setScaleX>("scale")
                                   .property<&Piece::isVisible, &Piece::setVisible>("visible");
    return type;
  }
  const Class& classInfo() const override { return type(); }

 private:
  double _x = 0, _y = 0, _scaleX = 1, _scaleY = 1;
  bool _visible = true;
};

struct TweensTest : testing::Test {
  // plain comes first because pausable is given its address and so has to be built after it and
  // destroyed before it.
  Tweens plain, pausable{&plain};
  Ref<Piece> piece = make<Piece>();
  Object game;
  std::string told;

  TweenMaker::Call tell(char letter) {
    return [this, letter] { told += letter; };
  }
  void pass(std::initializer_list<double> frames) {
    for (double seconds : frames) plain.update(seconds);
  }
};

TEST_F(TweensTest, ReadsItsStartWhenItsDelayHasRunOut) {
  plain.tween(*piece, 1).to("x", 100).delay(1).ease(Ease::linear);
  plain.tween(*piece, 1).by("y", 10).delay(1).ease(Ease::linear);  // a change counts from now
  piece->setX(50);
  piece->setY(5);
  pass({0.5});
  EXPECT_EQ(piece->x(), 50);
  piece->setX(80);
  // At 1.5 s both are halfway. x runs from 80, read when the delay ended, to 100, so it is 90. The
  // goal of y was fixed at 0 + 10 when the tween was made, and it starts from 5, so it is 7.5.
  pass({0.5, 0.5});
  EXPECT_DOUBLE_EQ(piece->x(), 90);
  EXPECT_DOUBLE_EQ(piece->y(), 7.5);
  pass({0.5});
  EXPECT_EQ(piece->x(), 100);
  EXPECT_EQ(piece->y(), 10);
}

TEST_F(TweensTest, TakesOverOnlyWhatItShares) {
  plain.tween(*piece, 1).to("x", 100).to("y", 100).ease(Ease::linear).then(tell('a'));
  plain.tween(*piece, 1).to("scaleX", 3).then(tell('s'));
  pausable.tween(*piece, 1).to("x", 0).delay(0.5).then(tell('b'));
  plain.tween(*piece, 1).to("scale", 1).delay(0.5).then(tell('c'));  // leaves nothing to the first
  // At 0.5 s the tween of the other make takes x away at 50, and the first goes on with y alone,
  // which is 75 at 0.75 s. It still completes, but the one that lost its single property to
  // "scale" never tells its s.
  pass({0.5, 0.25});
  EXPECT_LT(piece->x(), 50);
  EXPECT_EQ(piece->y(), 75);
  pass({0.25, 0.5});
  EXPECT_EQ(told, "abc");
  EXPECT_EQ(piece->x(), 0);
}

// 30 frames, or 12 and 18: sums of fractions that differ by a hair.
TEST_F(TweensTest, OfTwoThatBeginTogetherTheLaterOneWins) {
  for (int late = 1; late < 30; ++late) {
    Ref<Piece> pulled = make<Piece>();
    plain.tween(*pulled, 1).to("x", -1).delay(30 / 60.0);
    for (int i = 0; i < late; ++i) plain.update(1 / 60.0);
    // Both delays run out at frame 30. With late at 12, the second tween waits 18 more frames, and
    // rounding may put its start slightly before the first one's. Being made later, it must win
    // all the same, so x is above 0 two frames on.
    plain.tween(*pulled, 1).to("x", 1).delay((30 - late) / 60.0);
    for (int i = late; i < 32; ++i) plain.update(1 / 60.0);
    EXPECT_GT(pulled->x(), 0) << late;
  }
}

TEST_F(TweensTest, WhatIsDueTogetherCompletesTogetherInOrder) {
  Ref<Piece> other = make<Piece>();
  Ref<Object> owner = make<Object>();
  plain.tween(*piece, 0.3).to("x", 1).then([&] {
    told += 'a';
    other = nullptr;
    owner = nullptr;
  });
  // The first completion drops this target, but the tween is due in the same update and still
  // tells its b. A lost owner is different: the tween below is due as well and stays silent.
  pausable.tween(*other, 0.3).to("x", 1).then(tell('b'));
  plain.tween(*piece, 0.3).to("y", 1).owner(*owner).then(tell('-'));
  // Due a little earlier than the others, but reached by the same update, so it is called in the
  // order of making.
  plain.after(0.29, game, tell('c'));
  plain.tween(*other, 0.9).to("y", 1).then(tell('-'));
  pass({0.1, 0.1, 0.1});
  EXPECT_EQ(told, "abc");
  pass({1});
  EXPECT_EQ(told, "abc");
}

// A popup may close, and go, in the completion of a tween that isn't its own.
TEST_F(TweensTest, WhoeverCallsStaysInMemoryUntilTheCallsAreOver) {
  struct Popup : Object {
    std::string name = "a name too long for the text's own room";
    Ref<Popup>* holder;
    void close() {
      *holder = nullptr;
      EXPECT_TRUE(isDisposed());
      // Text this long lives on the heap, so the write would touch freed memory if dropping the
      // last Ref had destroyed the popup at once.
      name += "!";
    }
  };
  Ref<Popup> popup = make<Popup>();
  popup->holder = &popup;
  Popup* closing = popup.get();
  // Two properties, so that neither tween takes over the other. Both are due together, and the
  // second calls a popup that the first has already disposed.
  for (int i = 0; i < 2; ++i)
    plain.tween(*piece, 0.1).to(i ? "x" : "y", 1).then([closing] { closing->close(); });
  pass({0.1});
  EXPECT_FALSE(popup);
}

// A piece that falls over several cells arrives at the same moment, however the frames come.
TEST_F(TweensTest, HandsLeftOverTimeOn) {
  for (double frame : {1 / 60.0, 0.07, 0.1}) {
    Ref<Piece> falling = make<Piece>();
    int cells = 0;
    std::function<void()> fall = [&] {
      // The next fall starts inside the update that ended the last one and gets the time left
      // over. With a frame of 0.1 s the first cell is done after 0.0833 s, and the remaining
      // 0.0167 s take the piece 13.6 into the second: 81.6 in all.
      if (cells++ < 5) plain.tween(*falling, 1 / 12.0).by("y", 68).ease(Ease::linear).then(fall);
    };
    fall();
    double passed = 0;
    // Five cells take 0.417 s, and the loop ends before that, so the piece is still falling when
    // it is compared.
    for (; passed < 0.35; passed += frame) plain.update(frame);
    EXPECT_NEAR(falling->y(), passed * 12 * 68, 1e-6) << frame;
    // A waiting completion refers to locals of this round, so it must not outlive them.
    plain.killEverything();
  }
}

TEST_F(TweensTest, ZeroSecondsSetAtOnceAndCompleteAtTheNextUpdate) {
  plain.tween(*piece, 0).to("x", 5).then([&] {
    told += 'a';
    // A wait of zero made during an update runs in the next one, even if that passes no time. So
    // one that renews itself can't hold up an update.
    plain.after(0, game, tell('b'));
  });
  EXPECT_EQ(piece->x(), 5);
  EXPECT_EQ(told, "");
  pass({0.1});
  EXPECT_EQ(told, "a");
  pass({0});
  EXPECT_EQ(told, "ab");
}

TEST_F(TweensTest, APauseIsACountAndHoldsOnlyItsOwnMake) {
  pausable.tween(*piece, 1).to("x", 100).ease(Ease::linear);
  plain.tween(*piece, 1).to("y", 100).ease(Ease::linear);
  pausable.pause();
  pausable.pause();
  // Made during the pause, this wait begins to count when the pause is over.
  pausable.after(0.1, game, tell('p'));
  plain.after(0.1, game, tell('a'));
  pass({0.5});
  // Two pauses need two resumes, so x doesn't move yet.
  pausable.resume();
  pass({0});
  EXPECT_EQ(piece->x(), 0);
  EXPECT_EQ(piece->y(), 50);
  EXPECT_EQ(told, "a");
  pausable.resume();
  pass({0.1});
  EXPECT_EQ(piece->x(), 10);
  EXPECT_EQ(told, "ap");
  pausable.pause();
  // This ends what pausable runs and also clears its pauses. The tween of y belongs to plain and
  // reaches its goal.
  pausable.killAll();
  EXPECT_FALSE(pausable.isPaused());
  pass({0.4});
  EXPECT_EQ(piece->x(), 10);
  EXPECT_EQ(piece->y(), 100);
}

TEST_F(TweensTest, OneMakeMayRunAhead) {
  pausable.tween(*piece, 1).to("x", 100).ease(Ease::linear);
  plain.tween(*piece, 1).to("y", 100).ease(Ease::linear);
  pausable.after(0.3, game, [&] {
    told += 'p';
    plain.after(0.2, game, tell('a'));
  });
  // This moves pausable alone. The next pass adds 0.1 s to both makes, so x stands at 0.5 s and y
  // at 0.1 s.
  pausable.advance(0.4);
  EXPECT_EQ(piece->x(), 40);
  EXPECT_EQ(piece->y(), 0);
  EXPECT_EQ(told, "p");
  pass({0.1});
  EXPECT_EQ(piece->x(), 50);
  EXPECT_EQ(piece->y(), 10);
  pass({0.2});
  EXPECT_EQ(told, "pa");
}

TEST_F(TweensTest, ANewLevelEndsAllButTheFrameClock) {
  FrameClock clock;
  Ref<Timeline> timeline = pausable.timeline(game);
  timeline->wait(0.2).call(tell('t')).play();
  plain.after(0.2, game, tell('a'));
  plain.after(0.1, game, [&] {
    // The makes driven by plain are ended too. The p is due in this very update but comes later in
    // order, so it isn't told; n is made after the end and survives.
    plain.killEverything();
    plain.after(0.1, game, tell('n'));
  });
  pausable.after(0.1, game, tell('p'));
  clock.tween(*piece, 1).to("x", 100);
  for (int i = 0; i < 2; ++i) {
    clock.advance(0.1);
    plain.update(0.1);
  }
  EXPECT_EQ(told, "n");
  EXPECT_FALSE(timeline->isPlaying());
  // The FrameClock keeps its own tweens, and this one names no ease: 0.2 of the way in 0.2 s is a
  // straight run.
  EXPECT_DOUBLE_EQ(piece->x(), 20);
}

TEST_F(TweensTest, RepeatsSwingsAndPlaysBackwards) {
  Tween endless = plain.tween(*piece, 0.5).to("x", 10).repeat(-1).ease(Ease::linear);
  // There and back with a rest of 0.5 s between: at 10 from 0.5 to 1 s, at 5 at 1.25 s, and done
  // at 0 at 1.5 s.
  plain.tween(*piece, 0.5).to("y", 10).repeat(1, 0.5).yoyo().ease(Ease::linear).then(tell('y'));
  // Since it is kept, the tween can be reversed through its handle after it has completed.
  Tween flight = plain.tween(*piece, 1).to("scaleX", 3).ease(Ease::linear).keep().then(tell('k'));
  pass({0.75});
  EXPECT_EQ(piece->x(), 5);
  EXPECT_EQ(piece->y(), 10);
  pass({0.5});
  EXPECT_EQ(piece->y(), 5);
  EXPECT_EQ(piece->scaleX(), 3);
  EXPECT_FALSE(flight.isActive());
  flight.reverse();
  // Going back at 2 a second, the scale falls from 3 to 2.5. Its return to 1 tells no second k.
  pass({0.25});
  EXPECT_EQ(piece->y(), 0);
  EXPECT_EQ(piece->scaleX(), 2.5);
  EXPECT_EQ(piece->x(), 0);
  pass({5});
  EXPECT_EQ(piece->scaleX(), 1);
  EXPECT_EQ(told, "ky");
  EXPECT_TRUE(endless.isActive());
  EXPECT_TRUE(plain.isTweening(*piece));
  endless.kill();
  EXPECT_FALSE(endless.isActive());
  // The kept flight rests at its start and doesn't count as tweening.
  EXPECT_FALSE(plain.isTweening(*piece));
}

TEST_F(TweensTest, EndsWithWhatItIsToldToEndWith) {
  Ref<Piece> other = make<Piece>();
  for (Piece* each : {piece.get(), other.get()}) {
    plain.tween(*each, 0.1).to("x", 1).then(tell('t'));
    plain.tween(*each, 0.1).to("y", 1).owner(game).then(tell('o'));
    plain.tween(*each, 0.1).to("scaleX", 1).name("blink").then(tell('n'));
    plain.every(0.05, *each, tell('e')).kill();
  }
  // The three ways to end tweens overlap on purpose of the set-up above: names and owners are
  // ended on both pieces, then the rest of other, which leaves one t.
  plain.killNamed("blink");
  plain.killOwnedBy(game);
  plain.killTweensOf(*other);
  pass({0.1});
  EXPECT_EQ(told, "t");
  plain.after(0.1, *other, tell('-'));
  // The test still holds a Ref, but a released owner must silence its timer.
  other->release();
  pass({0.1});
  EXPECT_EQ(told, "t");
}

TEST_F(TweensTest, AnErrorCostsTheOthersNothing) {
  plain.after(0.1, game, [] { throw std::runtime_error("a broken popup"); });
  plain.tween(*piece, 0.1).to("x", 1).then(tell('a'));
  plain.every(0.1, game, tell('e'));
  plain.tween(*piece, 1).to("scaleX", 2).onUpdate([] { throw std::runtime_error("at every step"); });
  // This comes after the calls that throw, and must still move in both updates: 2 of 10 after 0.2
  // s.
  plain.tween(*piece, 1).to("y", 10).ease(Ease::linear);
  pass({0.1, 0.1});
  EXPECT_EQ(told, "aee");
  EXPECT_EQ(piece->x(), 1);
  EXPECT_DOUBLE_EQ(piece->y(), 2);
}

TEST_F(TweensTest, FollowsACurve) {
  piece->setX(0);
  plain.tween(*piece, 1).through({{100, -100}, {200, 0}}).ease(Ease::linear);
  double highest = 0;
  for (int i = 0; i < 20; ++i) {
    plain.update(0.05);
    // y grows downwards, so the highest point is the smallest value.
    highest = std::min(highest, piece->y());
  }
  EXPECT_NEAR(highest, -100, 0.5);
  EXPECT_EQ(piece->x(), 200);
  EXPECT_EQ(piece->y(), 0);
  // The first point pulls the curve without lying on it. Halfway from (200, 0), x is 50 + 50 + 0 =
  // 100 and y is half of 200.
  plain.tween(*piece, 1).bent({100, 200}, {0, 0}).ease(Ease::linear);
  pass({0.5});
  EXPECT_NEAR(piece->x(), 100, 0.01);
  EXPECT_NEAR(piece->y(), 100, 0.01);
}

TEST_F(TweensTest, ATimelineRepeatsItsFirstRun) {
  piece->setX(10);
  Ref<Timeline> timeline = plain.timeline(game);
  timeline->tween(*piece, 0.1).to("x", 20).ease(Ease::linear).then(tell('x'));
  timeline->tween(*piece, 0.1).to("x", 12).ease(Ease::linear);
  timeline->hide(*piece, 0.1).call(tell('h'));
  timeline->show(*piece, 0.1);
  // tweenAt and callAt place a step at a fixed time beside the chain, without making it longer.
  // The chain takes 0.4 s: two tweens, then the waits before hiding and showing.
  timeline->tweenAt(0, *piece, 0.2).to("y", 2).ease(Ease::linear);
  timeline->callAt(0.05, tell('c'));
  timeline->repeat(1).then(tell('t'));
  pass({0.1});
  EXPECT_EQ(piece->x(), 10);  // it waits for its start
  timeline->play();
  struct {
    double x, y;
    bool visible;
    const char* told;
  } moments[] = {{15, 0.5, true, "c"},  {20, 1, true, "cx"},  {16, 1.5, true, "cx"},
                 {12, 2, true, "cx"},   {12, 2, true, "cx"},  {12, 2, false, "cxh"},
                 {12, 2, false, "cxh"}, {10, 0, true, "cxh"}, {15, 0.5, true, "cxhc"}};
  // Each moment is 0.05 s after the one before. The eighth, at 0.4 s, is the end of the first run
  // and already the start of the second, so x is back at the 10 it first had, not at 12.
  for (const auto& moment : moments) {
    pass({0.05});
    EXPECT_NEAR(piece->x(), moment.x, 1e-9);
    EXPECT_NEAR(piece->y(), moment.y, 1e-9);
    EXPECT_EQ(piece->isVisible(), moment.visible);
    EXPECT_EQ(told, moment.told);
  }
  pass({0.1, 0.1, 0.1, 0.1});
  // The timeline's own completion comes once, after the last run.
  EXPECT_EQ(told, "cxhcxht");
  EXPECT_FALSE(timeline->isPlaying());
}

TEST_F(TweensTest, ATimelineStopsAndJumps) {
  Ref<Timeline> timeline = plain.timeline(game);
  timeline->tween(*piece, 1).to("x", 10).ease(Ease::linear);
  timeline->call(tell('c')).hide(*piece, 0).repeat(-1).play();
  pass({0.5});
  timeline->stop();
  pass({0.5});
  EXPECT_EQ(piece->x(), 5);
  timeline->play();
  // Playing after a stop starts from the beginning, with the first values set at once.
  EXPECT_EQ(piece->x(), 0);
  // The jump sets the final values, skips the call and ends even endless repeats. With true, as
  // below, the call is made.
  timeline->jumpToEnd();
  pass({0.5});
  EXPECT_EQ(piece->x(), 10);
  EXPECT_FALSE(piece->isVisible());
  EXPECT_EQ(told, "");
  timeline->play();
  timeline->jumpToEnd(true);
  EXPECT_EQ(told, "c");

  // Nobody else holds it, and its owner ends it.
  Ref<Object> owner = make<Object>();
  plain.timeline(*owner)->wait(0.1).call(tell('o')).repeat(-1).play();
  pass({0.15});
  owner = nullptr;
  // The next o would be due at 0.2 s, within this pass.
  pass({0.15});
  EXPECT_EQ(told, "co");
}

TEST(Ease, RunsFromStartToEnd) {
  // This covers the eases up to slowMotion, so one added after it would go unchecked.
  for (int i = 0; i <= static_cast<int>(Ease::slowMotion); ++i) {
    Ease ease = static_cast<Ease>(i);
    EXPECT_NEAR(eased(ease, 0), 0, 1e-9) << i;
    EXPECT_NEAR(eased(ease, 1), 1, 1e-9) << i;
    double step = 0;
    for (double t = 0; t < 1; t += 0.001)
      step = std::max(step, std::abs(eased(ease, t + 0.001) - eased(ease, t)));
    EXPECT_LT(step, 0.05) << i;  // no jumps
  }
  // Each segment gives start, pull and end, and the three share the time equally. The first ends
  // at 1/3 with 0.768; 0.75 lies a quarter into the last, at about 1.032.
  registerEase("Settle", easeFromSegments({{0, 0.51, 0.768}, {0.768, 1.026, 1.032}, {1.032, 1.038, 1}}));
  struct {
    const char* name;
    double at, done;
  } cases[] = {{"quadOut", 0.5, 0.75},      {"easeIn", 0.5, 0.125},       {"easeOut", 0.5, 0.875},
               {"backOut", 0.5, 1.0876975}, {"bounceOut", 0.5, 0.765625}, {"sineInOut", 0.5, 0.5},
               {"slowMotion", 0.15, 0.395}, {"Settle", 1 / 3.0, 0.768},   {"Settle", 0.75, 1.0314}};
  for (const auto& each : cases) {
    ASSERT_TRUE(findEase(each.name)) << each.name;
    // The arguments are time, start, change and duration, so 0.5 is asked as 1 of 2 seconds. For
    // quadOut that gives 1 - 0.5 * 0.5 = 0.75.
    EXPECT_NEAR(findEase(each.name)(each.at * 2, 0, 1, 2), each.done, 1e-3) << each.name;
  }
  EXPECT_FALSE(findEase("unheard"));
}

}  // namespace
