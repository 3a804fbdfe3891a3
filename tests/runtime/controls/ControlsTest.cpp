/*
 * Drives the controls as a player would, with touches and keys, and compares places, sizes and
 * heard events with written values. Time stands still until `frame` moves it; that also runs the
 * tweens and lays out what was invalidated, so a test changes something, runs a frame and then
 * reads. Events land in the diary as text, and `take` empties it, so each check sees just what
 * came after the last one. The scroll, list and input fixtures put their control on the stage and
 * run one frame in their constructors. Many tables share one control between their rows, so the
 * order of the cases matters there.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "runtime/controls/Label.h"
#include "runtime/controls/LayoutGroup.h"
#include "runtime/controls/List.h"
#include "runtime/controls/Scene.h"
#include "runtime/controls/ScreenNavigator.h"
#include "runtime/controls/TextButton.h"
#include "runtime/controls/TextInput.h"
#include "runtime/core/Log.h"

using namespace rt;

namespace {

struct ControlsTest : testing::Test, Scene {};

// Writes its name whenever it is validated, so that the order of the layout can be read as text.
// `setMeasured` is made public so that a callback from outside can set the size.
struct Box : Control {
  using Control::setMeasured;
  std::string* diary = nullptr;
  std::function<void(Box&)> onDraw;

  void onValidate() override {
    // Written before the callback runs: a box whose callback throws still shows up in the diary.
    if (diary) *diary += name() + " ";
    if (onDraw) onDraw(*this);
  }
};

Ref<Quad> quad(double width, double height) {
  return make<Quad>(width, height);
}

// Validation runs from parent to child, once for each control on the stage however often it was
// invalidated. `outer` resizes `inner` while it is itself drawn, and that must still be seen in
// the same pass.
TEST_F(ControlsTest, AreLaidOutOncePerFrameParentsFirst) {
  Ref<Box> outer = make<Box>(), broken = make<Box>(), inner = make<Box>();
  outer->setName("outer"), inner->setName("inner"), broken->setName("broken");
  for (Box* box : {outer.get(), inner.get(), broken.get()}) box->diary = &diary.text;
  // Each run of `outer` widens `inner` by one until it is 3 wide, so a second run of `outer`
  // leaves `inner` with something new to lay out.
  outer->onDraw = [&](Box&) { inner->setWidth(inner->width() < 3 ? inner->width() + 1 : 3); };
  inner->onDraw = [&](Box& box) { box.setMeasured(50, 20); };
  broken->onDraw = [](Box&) { throw std::runtime_error("no such picture"); };
  inner->invalidate("size");
  // The box that fails stands before `inner`, so `inner` is reached only if the error is caught on
  // the way.
  outer->addChild(broken);
  outer->addChild(inner);
  Control::validateAll(*stage);
  EXPECT_EQ(diary.take(), "") << "not on the stage yet";

  stage->addChild(outer);
  std::string logged;
  LogListener log([&](LogLevel, std::string_view line) { logged += line; });
  // Six calls for two boxes, but the diary below shows one run of each.
  for (int i = 0; i < 3; ++i) inner->invalidate("data"), outer->invalidate();
  Control::validateAll(*stage);
  EXPECT_EQ(diary.take(), "outer broken inner ") << "one that fails doesn't keep the others from it";
  EXPECT_NE(logged.find("no such picture"), std::string::npos);
  EXPECT_EQ(inner->width(), 1) << "a written size holds";
  EXPECT_EQ(inner->height(), 20);
  Control::validateAll(*stage);
  EXPECT_EQ(diary.take(), "");

  outer->invalidate();
  // Runs `outer` alone. It raises the width of `inner` from 1 to 2, and `inner` waits with that
  // until the next `validateAll`.
  outer->validate();
  EXPECT_EQ(diary.take(), "outer ") << "at once";
  Control::validateAll(*stage);
  EXPECT_EQ(diary.take(), "inner ") << "what an earlier validation has changed";
  // NAN takes the written width back, so the measured 50 counts again.
  inner->setWidth(NAN);
  inner->validate();
  EXPECT_EQ(inner->width(), 50);
}

// The navigator holds one screen at a time and disposes of the old one before it makes the next,
// hence "gone made". Asking for the screen that already shows makes nothing new.
TEST_F(ControlsTest, ScreensReplaceEachOther) {
  struct Screen : Box {
    explicit Screen(std::string& heard) : heard(heard) { heard += "made "; }
    void onDispose() override { heard += "gone ", Box::onDispose(); }
    std::string& heard;
  };
  Ref<ScreenNavigator> screens = make<ScreenNavigator>();
  stage->addChild(screens);
  diary.follow(*screens, "", {"transitionComplete"});
  for (const char* id : {"map", "game"}) screens->addScreen(id, [&] { return make<Screen>(diary.text); });
  screens->addScreen("broken", []() -> Ref<Control> { throw std::runtime_error("no such scene"); });
  // Asks for another screen while it is being made. The inner call makes the map and completes;
  // the screen returned here then comes too late and is disposed of at once, which is the "made
  // gone" at the end of the expected text.
  screens->addScreen("hasty", [&] {
    screens->showScreen("map");
    return make<Screen>(diary.text);
  });
  screens->showScreen("map");
  screens->showScreen("map");
  EXPECT_EQ(diary.take(), "made .transitionComplete ");
  frame();
  EXPECT_EQ(screens->activeScreen()->height(), 960);
  // The handler runs on the screen that `showScreen` disposes of, so the dispatch has to survive
  // the end of its own target.
  screens->activeScreen()->on("touch", diary, [&](Event&) { screens->showScreen("game"); });
  tap({100, 100});
  EXPECT_EQ(diary.take(), "gone made .transitionComplete ") << "by the old one's own handler";
  screens->showScreen("hasty");
  EXPECT_EQ(diary.take(), "gone made .transitionComplete made gone ") << "the last one asked for stays";
  EXPECT_EQ(screens->activeScreenID(), "map");
  // Errors of a factory reach the caller, and so does an unknown id. The navigator must still work
  // afterwards, with a single child and nothing left over.
  EXPECT_THROW(screens->showScreen("broken"), std::runtime_error);
  EXPECT_THROW(screens->showScreen("editor"), std::invalid_argument);
  screens->showScreen("game");
  EXPECT_EQ(screens->childCount(), 1);
}

// The second child is 50 x 15 at scale 2 with its pivot in the middle of its lower edge, so it
// takes up 100 x 30. The layout has to place these outer bounds and not the child's own x and y.
TEST_F(ControlsTest, LinesPlaceTheirChildren) {
  const struct {
    const char* what;
    bool isVertical;
    void (*change)(LineLayout&, LayoutGroup&);
    const char* places;  // x,y,width x height of each child, then the group's size
  } cases[] = {
      {"column", true, [](LineLayout&, LayoutGroup&) {}, "0,0,40x20 0,20,100x30 | 100x50"},
      {"row", false, [](LineLayout&, LayoutGroup&) {}, "0,0,40x20 40,0,100x30 | 140x30"},
      {"gap and padding", true,
       [](LineLayout& line, LayoutGroup&) { line.setPadding(5), line.setGap(7), line.setPaddingBottom(1); },
       "5,5,40x20 5,32,100x30 | 110x63"},
      {"right", true, [](LineLayout& line, LayoutGroup&) { line.setHorizontalAlignName("right"); },
       "60,0,40x20 0,20,100x30 | 100x50"},
      {"in the middle of a room", true,
       [](LineLayout& line, LayoutGroup& group) {
         // In 200 x 100 the first child starts at (200 - 40) / 2 = 80. Both together are 50 high,
         // which leaves 25 above them.
         line.setHorizontalAlignName("center"), line.setVerticalAlignName("middle");
         group.setWidth(200), group.setHeight(100);
       },
       "80,25,40x20 50,45,100x30 | 200x100"},
      {"justified", true,
       [](LineLayout& line, LayoutGroup& group) {
         // Both children get the width that the padding leaves, 80 - 20 = 60, whether they were
         // narrower or wider before. Their heights stay.
         line.setHorizontalAlignName("justify"), line.setPadding(10), group.setWidth(80);
       },
       "10,10,60x20 10,30,60x30 | 80x70"},
      {"shared height", true,
       [](LineLayout& line, LayoutGroup& group) {
         // The gap is taken off first, then the rest is shared evenly: (90 - 10) / 2 = 40 for
         // each.
         line.setShared(true), line.setGap(10), group.setHeight(90);
       },
       "0,0,40x40 0,50,100x40 | 100x90"},
      {"one row is asked for", true, [](LineLayout& line, LayoutGroup&) { line.setRequestedRowCount(1); },
       "0,0,40x20 0,20,100x30 | 100x20"},
  };
  for (const auto& each : cases) {
    Ref<LineLayout> line =
        each.isVertical ? Ref<LineLayout>(make<VerticalLayout>()) : make<HorizontalLayout>();
    Ref<LayoutGroup> group = make<LayoutGroup>(line);
    group->addChild(quad(40, 20));
    Ref<Quad> second = quad(50, 15);
    second->setScale(2);
    second->setPivot(25, 15);
    group->addChild(second);
    each.change(*line, *group);
    // The group isn't on a stage, so no frame would reach it; it is validated directly.
    group->validate();
    std::string places;
    for (int i = 0; i < 2; ++i) {
      const Rect box = group->childAt(i)->bounds();
      places += join(box.x, ",", box.y, ",", box.width, "x", box.height, " ");
    }
    EXPECT_EQ(places + join("| ", group->width(), "x", group->height()), each.places) << each.what;
  }
}

// A group notices changes in its children without being told to lay out again: a new size, a child
// that goes, one that comes, a new gap in its layout.
TEST_F(ControlsTest, GroupsFollowTheirChildren) {
  Ref<LayoutGroup> group = make<LayoutGroup>(make<VerticalLayout>());
  Ref<Box> box = make<Box>();
  box->setHeight(30);
  Ref<Quad> quads[] = {quad(10, 10), quad(10, 20)};
  group->addChild(quads[0]);
  group->addChild(box);
  group->addChild(quads[1]);
  stage->addChild(group);
  // Makes the change, lets one frame lay it out and gives the height that comes of it.
  const auto heightAfter = [&](const auto& change) {
    change();
    frame();
    return group->contentHeight();
  };
  EXPECT_EQ(heightAfter([] {}), 60);
  EXPECT_EQ(heightAfter([&] { box->setHeight(0); }), 30);
  EXPECT_EQ(heightAfter([&] { quads[0]->dispose(); }), 20) << "nobody said that it has gone";
  EXPECT_EQ(heightAfter([&] { group->addChild(quad(10, 5)); }), 25);
  // Three children are left, 0, 20 and 5 high. Two gaps of 4 make 25 + 8 = 33, so a child without
  // height still gets its gap.
  EXPECT_EQ(heightAfter([&] { static_cast<LineLayout*>(group->layout())->setGap(4); }), 33);
  // The second child ends at 4 + 20 = 24 and the third starts at 28, so 26 lies between them.
  EXPECT_EQ(stage->hitTest({5, 26}), nullptr) << "touches fall through gaps";
}

// A press has to begin on the button itself, but it may end up to about 50 beside it: 249 counts
// and 251 doesn't, with the edge at 200.
TEST_F(ControlsTest, APressCountsNearTheButton) {
  // From 100 to 200 on both axes.
  const struct {
    const char* what;
    // `swipe` sends no move for the last point, only the release. The last point therefore stands
    // twice where the finger has to move there first.
    std::vector<Point> way;
    bool isCancelled, counts;
  } cases[] = {
      {"a tap", {{150, 150}, {150, 150}}, false, true},
      {"just near enough", {{190, 150}, {249, 150}, {249, 150}}, false, true},
      {"too far", {{190, 150}, {251, 150}, {251, 150}}, false, false},
      {"there and back", {{150, 150}, {280, 150}, {160, 150}, {160, 150}}, false, true},
      {"begun beside it", {{230, 150}, {150, 150}, {150, 150}}, false, false},
      {"cancelled", {{150, 150}, {150, 150}}, true, false},
  };
  // Listens on the stage and not on the button: "triggered" bubbles up.
  diary.follow(*stage, "stage", {"triggered"});
  for (const auto& each : cases) {
    Ref<Button> button = make<Button>();
    button->addChild(quad(100, 100));
    button->setPosition(100, 100);
    stage->addChild(button);
    swipe(each.way, each.isCancelled);
    EXPECT_EQ(diary.take(), each.counts ? "stage.triggered " : "") << each.what;
    EXPECT_EQ(button->state(), "up") << each.what;
    // The next case puts its button in the same place, so this one has to go.
    button->dispose();
  }
}

TEST_F(ControlsTest, AButtonShowsItsState) {
  Ref<Button> button = make<Button>();
  Ref<Quad> face = quad(100, 50);
  face->setPosition(50, 0);
  button->addChild(face);
  stage->addChild(button);
  EXPECT_EQ(button->childCount(), 1);
  EXPECT_EQ(button->childAt(0), face.get());
  button->setScaleWhenDown(0.5);
  stage->touch(TouchPhase::began, {100, 20});
  // The face spans 50 to 150 and 0 to 50, so its middle is (100, 25). Half its size around that
  // point starts at 75 and 12.5.
  EXPECT_EQ(button->bounds(), (Rect{75, 12.5, 50, 25})) << "it shrinks about its own middle";
  // Disabled while the finger is still down: the button goes back to full size, and the release
  // further down must not trigger it.
  button->setEnabled(false);
  EXPECT_EQ(button->bounds(), (Rect{50, 0, 100, 50}));
  EXPECT_EQ(face->parent()->alpha(), 0.5);
  diary.follow(*button, "button", {"triggered"});
  stage->touch(TouchPhase::ended, {100, 20});
  button->setEnabled(true);
  EXPECT_EQ(diary.take(), "");
  EXPECT_THROW(button->setState("pressed"), std::invalid_argument);
  stage->touch(TouchPhase::hover, {100, 20});
  EXPECT_TRUE(stage->hasHand());
  stage->touch(TouchPhase::hover, {400, 20});
  EXPECT_FALSE(stage->hasHand());

  // The button is gone when its own handler returns, yet the event has to go on up to the stage.
  button->on("triggered", diary, [&](Event&) { button->dispose(); });
  diary.follow(*stage, "stage", {"triggered"});
  tap({100, 20});
  EXPECT_EQ(diary.take(), "button.triggered stage.triggered ") << "it goes in its own handler";
}

// Nested scrollers and the buttons in them all want the same touch. A small movement leaves it
// with the button; a longer one gives it to the scroller of that direction, and the button's press
// is lost.
TEST_F(ControlsTest, ADragTakesTheFingerFromWhatLiesUnderIt) {
  // A page of 300 x 300 that scrolls down, with a strip in it that scrolls to the right.
  Ref<ScrollContainer> page = make<ScrollContainer>(make<VerticalLayout>());
  Ref<ScrollContainer> strip = make<ScrollContainer>(make<HorizontalLayout>());
  page->setWidth(300), page->setHeight(300);
  strip->setWidth(300);
  // Six buttons make the strip 600 wide in a view of 300, so it has something to scroll.
  for (int i = 0; i < 6; ++i) {
    Ref<Button> button = make<Button>();
    button->addChild(quad(100, 200));
    strip->addChild(button);
  }
  page->addChild(strip);
  page->addChild(quad(300, 800));
  stage->addChild(page);
  frame();
  diary.follow(*page, "page", {"triggered", "scrollStart"});
  diary.follow(*strip, "strip", {"scrollStart"});
  const struct {
    const char* what;
    Point end;
    const char* heard;
  } cases[] = {
      {"a tap that trembles", {56, 54}, "page.triggered "},
      {"down", {50, 20}, "page.scrollStart "},
      {"to the right", {20, 50}, "strip.scrollStart "},
  };
  for (const auto& each : cases) {
    swipe({{50, 50}, each.end, each.end});
    EXPECT_EQ(diary.take(), each.heard) << each.what;
    // A case must not start while the scroller of the last one is still moving.
    page->stopScrolling(), strip->stopScrolling();
  }
  // What fits isn't dragged, and its buttons are as forgiving as others.
  strip->removeChildren(1);
  frame();
  // The finger goes 30 to the side, as far as in the case that dragged the strip, but stays on the
  // one button left. With nothing to scroll this is a press.
  swipe({{50, 50}, {80, 50}, {80, 50}});
  EXPECT_EQ(diary.take(), "page.triggered ");
}

// A view of 200 x 200 on something 2000 high: it scrolls from 0 to 1800, and one page is 200.
struct ScrollTest : ControlsTest {
  Ref<ScrollContainer> view = make<ScrollContainer>();

  ScrollTest() {
    view->setWidth(200), view->setHeight(200);
    view->addChild(quad(200, 2000));
    stage->addChild(view);
    frame();
    diary.follow(*view, "", {"scrollStart", "scrollComplete"});
  }
  // A throw that leaves the finger at 1000 a second.
  void fling(double distance) {
    // Five moves, each given the time that fits its length: for a distance of 100, steps of 20 in
    // 0.02 seconds. No time passes between the last move and the release, so the finger is at full
    // speed when it leaves.
    const double step = distance / 5;
    stage->touch(TouchPhase::began, {100, 100});
    for (int i = 1; i <= 5; ++i) {
      clock.advance(std::abs(step) / 1000);
      stage->touch(TouchPhase::moved, {100, 100 + i * step});
    }
    stage->touch(TouchPhase::ended, {100, 100 + distance});
  }
  void waitForRest(double step = 1 / 60.0) {
    // The limit on the number of frames ends the wait even if the view never comes to rest; the
    // checks after it then fail instead of the test hanging.
    for (int i = 0; i < 1000 && view->isScrolling(); ++i) frame(step);
  }
};

// The same throw is played with short, usual and long frames. The places of rest may differ by a
// few points, but not with the frame rate as such.
TEST_F(ScrollTest, ComesToRestAtTheSamePlaceWhateverTheFrames) {
  double rests[3];
  const double steps[] = {1 / 120.0, 1 / 60.0, 0.1};
  for (int i = 0; i < 3; ++i) {
    view->setScrollY(500);
    fling(-100);
    // The finger goes 100 and the view 90: the first 10 are used up before the touch counts as a
    // drag.
    EXPECT_DOUBLE_EQ(view->scrollY(), 590) << "it follows the finger, but for the first bit";
    waitForRest(steps[i]);
    rests[i] = view->scrollY();
    EXPECT_EQ(diary.take(), ".scrollStart .scrollComplete ");
  }
  // 1000 / 2.002 is about 499.5, so the view should rest near 1089.5, well before its end at 1800.
  EXPECT_NEAR(rests[0], 590 + 1000 / 2.002, 8);
  EXPECT_NEAR(rests[1], rests[0], 2);
  EXPECT_NEAR(rests[2], rests[0], 8);
}

TEST_F(ScrollTest, GivesWayBeyondItsEndsAndComesBack) {
  double furthest = 0;
  // Measures how far the view goes beyond its lower end. The listener stays for the whole test, so
  // `furthest` is set back before the next throw.
  view->on("scroll", diary, [&](Event&) { furthest = std::max(furthest, view->scrollY() - 1800); });
  view->setScrollY(1750);
  fling(-100);
  waitForRest();
  EXPECT_EQ(view->scrollY(), 1800);
  EXPECT_GT(furthest, 15);
  EXPECT_LT(furthest, 100);

  view->setScrollY(1750);
  furthest = 0;
  stage->touch(TouchPhase::began, {100, 190});
  // 100 points in a tenth of a millisecond would be a million a second. Taken as it is, that speed
  // would throw the view far out, so the overshoot is checked.
  clock.advance(0.0001);
  stage->touch(TouchPhase::moved, {100, 90});
  stage->touch(TouchPhase::ended, {100, 90});
  waitForRest();
  EXPECT_EQ(view->scrollY(), 1800);
  EXPECT_LT(furthest, 200) << "a swipe that comes at once, after a frame that took long";

  // Without elasticity the view stops dead: from 20 the throw would lead to -70, but it stays at 0
  // even while the finger is down.
  view->setElastic(false);
  view->setScrollY(20);
  furthest = 0;
  fling(100);
  EXPECT_EQ(view->scrollY(), 0);
  waitForRest();
  EXPECT_EQ(view->scrollY(), 0);

  // A position set by code may lie outside for the moment; the next frame brings it back to the
  // end.
  view->setScrollY(5000);
  frame();
  EXPECT_EQ(view->scrollY(), 1800) << "code that goes too far";
  view->childAt(0)->dispose();
  frame();
  EXPECT_EQ(view->scrollY(), 0) << "nothing is left to see";
}

// Two ways to end a throw: a touch ends it with "scrollComplete", a position set by code ends it
// silently.
TEST_F(ScrollTest, StopsUnderAFingerAndForCode) {
  view->setScrollY(500);
  fling(-100);
  frame();
  diary.take();
  tap({100, 100});
  EXPECT_EQ(diary.take(), ".scrollComplete ");
  // The finger left it at 590, and one frame at 1000 a second adds less than 17. Anything above
  // 620 would mean that it had gone on.
  EXPECT_LT(view->scrollY(), 620);

  fling(-100);
  diary.take();
  view->setScrollY(300);
  for (int i = 0; i < 5; ++i) frame();
  EXPECT_EQ(view->scrollY(), 300);
  EXPECT_EQ(diary.take(), "") << "code that moves it wants no answer";
}

TEST_F(ScrollTest, SettlesAtPages) {
  // As a wheel of digits does it: each rest leads to the nearest page, and that ends.
  view->on("scrollComplete", diary, [&](Event&) { view->scrollToPage(0, view->pageY(), 0.1); });
  view->setDeceleration(0.99);
  fling(-100);
  waitForRest();
  EXPECT_EQ(diary.take(), ".scrollStart .scrollComplete .scrollStart .scrollComplete ");
  EXPECT_EQ(view->scrollY(), 200);
  // From here on the view's own snapping is tested, so the handler above must not move it as well.
  view->removeEventListeners("scrollComplete");

  view->setSnapsToPages(true);
  const struct {
    const char* what;
    // Speed decides, not the nearest page: the finger takes the view from 200 to about 280, which
    // is still nearer to page 1, yet it goes on to page 2 at 400.
    double distance, page;
  } cases[] = {{"a throw goes on by one", -90, 2}, {"and back", 90, 1}};
  for (const auto& each : cases) {
    fling(each.distance);
    waitForRest();
    EXPECT_EQ(view->scrollY(), each.page * 200) << each.what;
  }
  // `swipe` waits half a second before it lets go, so no speed is left and the nearest page wins:
  // about 250 goes back to 200.
  swipe({{100, 100}, {100, 40}, {100, 40}});
  waitForRest();
  EXPECT_EQ(view->scrollY(), 200) << "a nudge is none";
  view->setSnapsToPixels(true);
  tweens.tween(*view, 1).to("scrollY", 100).ease(Ease::linear);
  // 0.015 of the way from 200 to 100 is 198.5, which becomes 199 both in what is read and in where
  // the child is drawn.
  frame(0.015);
  EXPECT_EQ(view->scrollY(), 199);
  EXPECT_EQ(view->childAt(0)->bounds(stage.get()).y, -199);
}

// High for even numbers, low for odd ones.
struct Row : ListRow {
  // Counts the rows built and the records given to them, over all rows. Being static, they outlive
  // a test, so the fixture sets them back to 0 before its list makes any.
  static inline int made = 0, shown = 0;
  Ref<Button> button = make<Button>();
  Row() {
    ++made;
    button->addChild(quad(40, 40));
    button->setX(150);
    addChild(button);
  }
  void onData() override { ++shown; }
  void onValidate() override { setMeasured(200, data().integer() % 2 ? 40 : 100); }
};

// A list of the numbers 0 to 999, 300 high with gaps of 2. An even row and an odd one take up 100
// + 2 + 40 + 2 = 144 together.
struct ListTest : ControlsTest {
  Ref<List> list = make<List>();

  ListTest() {
    Row::made = Row::shown = 0;
    list->setRowFactory([] { return make<Row>(); });
    list->setWidth(200), list->setHeight(300);
    list->setGap(2);
    Value numbers = Value::list();
    for (int i = 0; i < 1000; ++i) numbers.push(i);
    list->setData(numbers);
    stage->addChild(list);
    frame();
  }
  // Index and top of each row that is seen.
  std::string seen() {
    // Asks for each index in turn, so the text is in the order of the data whichever row object
    // shows a record. An index without a row gives null and is left out.
    std::string text;
    for (int i = 0; i < 1000; ++i) {
      const ListRow* row = list->rowOf(i);
      if (row) text += join(row->data(), "@", rounded(row->bounds(stage.get()).y), " ");
    }
    return text;
  }
};

// The list builds little more than the rows that fit and gives them new records as it scrolls.
// Since it can't know the height of a row that it hasn't shown, it also has to keep what is seen
// in place when a guess turns out wrong.
TEST_F(ListTest, UsesItsRowsAgain) {
  EXPECT_EQ(seen(), "0@0 1@102 2@144 3@246 4@288 ");
  // 60 steps of 50 pass some 40 records. With those of the start that stays below 60, unless rows
  // are filled again without need.
  for (int i = 0; i < 60; ++i) {
    list->setScrollY(list->scrollY() + 50);
    frame();
  }
  EXPECT_LE(Row::made, 7);
  EXPECT_LT(Row::shown, 60) << "each record once";

  list->scrollToIndex(501);
  frame();
  EXPECT_EQ(seen().substr(0, 12), "501@0 502@42");
  // Rows that come into view above turn out higher than they were thought to be; nothing jumps.
  for (int i = 0; i < 10; ++i) {
    // Scrolling back by 20 has to move row 501 down by exactly 20, also when a newly measured row
    // above it changes the heights. Ten steps make 200, so the row stays in view.
    const double before = list->rowOf(501)->bounds(stage.get()).y;
    list->setScrollY(list->scrollY() - 20);
    frame();
    EXPECT_NEAR(list->rowOf(501)->bounds(stage.get()).y, before + 20, 0.01) << i;
  }
  list->scrollToIndex(999);
  // `scrollToIndex` takes effect in the next frame; a position set before then replaces it.
  list->setScrollY(7);
  frame();
  EXPECT_EQ(list->scrollY(), 7) << "the last word counts";
  list->scrollToIndex(999);
  frame();
  // Nothing follows the last row, so it can't go to the top; it ends where the list ends, at 300.
  EXPECT_EQ(rounded(list->rowOf(999)->bounds(stage.get()).bottom()), 300);
  list->scrollToIndex(100, 0.5);
  // 40 frames are two thirds of a second, enough for the half second asked for.
  for (int i = 0; i < 40; ++i) frame();
  EXPECT_EQ(seen().substr(0, 5), "100@0");
  EXPECT_LE(Row::made, 8);
}

// The cases build on each other: each starts with the selection that the one before it left.
// "change" is sent only when the index really becomes another.
TEST_F(ListTest, SelectsByTapAndByCode) {
  diary.follow(*list, "", {"change"});
  const struct {
    const char* what;
    std::function<void()> act;
    int index;
    bool changes;
  } cases[] = {
      {"a tap",
       [&] {
         // Row 1 spans 102 to 142, so 120 hits it, to the left of its button.
         tap({50, 120});
       },
       1, true},
      {"the same again",
       [&] {
         tap({50, 120});
       },
       1, false},
      {"by code", [&] { list->setSelectedIndex(0); }, 0, true},
      {"the same by code", [&] { list->setSelectedIndex(0); }, 0, false},
      {"a button in a row",
       [&] {
         // The button covers 150 to 190 of row 1 and keeps the tap to itself, so the selection
         // stays at 0.
         tap({160, 120});
       },
       0, false},
      {"a drag",
       [&] {
         swipe({{50, 220}, {50, 200}, {50, 200}});
       },
       0, false},
      {"none", [&] { list->setSelectedIndex(-1); }, -1, true},
      {"one that there isn't", [&] { list->setSelectedIndex(1000); }, -1, false},
  };
  for (const auto& each : cases) {
    each.act();
    EXPECT_EQ(list->selectedIndex(), each.index) << each.what;
    EXPECT_EQ(diary.take(), each.changes ? ".change " : "") << each.what;
    frame();
  }
  list->stopScrolling();
  list->setSelectedIndex(1);
  frame();
  EXPECT_TRUE(list->rowOf(1)->isSelected());
  // New data drops the selection, and a row that is used again must not keep the mark of the
  // record that it showed before.
  list->setData(Value::list({5, 6}));
  frame();
  EXPECT_EQ(list->selectedIndex(), -1);
  EXPECT_EQ(seen(), "5@0 6@42 ");
  EXPECT_FALSE(list->rowOf(1)->isSelected());
}

// Three inputs below each other, 100 apart, named after their first text: "a", "b" and "c".
struct InputTest : ControlsTest {
  Ref<Container> page = make<Container>();
  Ref<TextInput> inputs[3];

  InputTest() {
    for (int i = 0; i < 3; ++i) {
      inputs[i] = make<TextInput>(std::string(1, static_cast<char>('a' + i)));
      inputs[i]->setName(inputs[i]->text());
      inputs[i]->setY(i * 100);
      page->addChild(inputs[i]);
    }
    stage->addChild(page);
    frame();
  }
  void press(const char* key, bool ctrl = false, bool shift = false) {
    KeyEvent event(key, ctrl, shift);
    stage->key(event);
  }
  // Sends the text to the stage as the platform's keyboard would. The input that has the focus is
  // expected to pick it up there.
  void type(const char* text) { stage->dispatchEventWith("textInput", false, text); }
  std::string focus() const { return TextInput::focused() ? TextInput::focused()->name() : "none"; }
};

// Games save an input's text on "focusOut". A tap on a button therefore has to take the focus away
// before the button triggers, or its handler would read the old text.
TEST_F(InputTest, StoresItsTextBeforeTheNextButtonTriggers) {
  Ref<TextButton> button = make<TextButton>("OK");
  button->setPosition(400, 0);
  stage->addChild(button);
  std::string stored;
  inputs[0]->on("focusOut", diary, [&](Event&) { stored = inputs[0]->text(); });
  diary.follow(*stage, "", {"focusIn", "focusOut", "triggered"});
  // Checked inside the handler, since the order is what counts. The diary below proves that the
  // handler was reached at all.
  button->on("triggered", diary, [&](Event&) { EXPECT_EQ(stored, "a1"); });
  tap({20, 20});
  press("End");
  type("1");
  tap({420, 20});
  EXPECT_EQ(diary.take(), ".focusIn .focusOut .triggered ");
  tap({20, 20});
  tap({20, 120});
  EXPECT_EQ(diary.take(), ".focusIn .focusOut .focusIn ");
  inputs[1]->removeFromParent();
  EXPECT_EQ(diary.take(), ".focusOut ");
  // An input taken off the stage loses the focus, so this text goes to nobody.
  type("2");
  EXPECT_EQ(inputs[1]->text(), "b");
}

TEST_F(InputTest, TheTabKeyLeadsOn) {
  // From "a" the focus goes on to "b" by order, and from "b" back to "a" by this link: "baba"
  // after four presses.
  inputs[1]->setNextFocus(inputs[0].get());
  inputs[0]->setFocus();
  std::string way;
  for (int i = 0; i < 4; ++i) press("Tab"), way += focus();
  EXPECT_EQ(way, "baba");
  inputs[0]->dispose();
  EXPECT_EQ(focus(), "none");

  inputs[1]->setFocus();
  // The link of "b" leads to an input that has been disposed of, so the usual order takes over.
  press("Tab");
  EXPECT_EQ(focus(), "c") << "the next one that is there";
  Ref<Container> popup = make<Container>();
  popup->addChild(inputs[1]);
  stage->addChild(popup);
  // "b" now lives in the popup and "c" is alone in the page. Tab looks only within the same child
  // of the stage and so comes back to "c".
  inputs[2]->setFocus();
  press("Tab");
  EXPECT_EQ(focus(), "c") << "there is no other in its popup";
}

// One input goes through all cases, so each begins with the text, caret and limits that the last
// one left.
TEST_F(InputTest, TakesWhatIsTyped) {
  TextInput& input = *inputs[0];
  diary.follow(input, "", {"change", "enter"});
  input.setFocus();
  const struct {
    const char* what;
    std::function<void()> act;
    const char* text;
    // Counted in letters and not in bytes: "späße" has 5, though it takes 7 bytes in UTF-8.
    size_t caret;
    bool changes;
  } cases[] = {
      {"in place of what is chosen", [&] { press("A", true), type("späße"); }, "späße", 5, true},
      {"backwards", [&] { press("Backspace"); }, "späß", 4, true},
      {"to the left", [&] { press("Left"), press("Left"); }, "späß", 2, false},
      {"forwards", [&] { press("Delete"); }, "spß", 2, true},
      {"with shift", [&] { press("Home", false, true), type("x"); }, "xß", 1, true},
      {"at the start", [&] { press("Home"), press("Backspace"); }, "xß", 0, false},
      {"no more than allowed", [&] { input.setMaxLetters(4), press("End"), type("12345"); }, "xß12", 4, true},
      {"digits only", [&] { input.setAllowed(U"0123456789"), press("A", true), type("7b\n8"); }, "78", 2,
       true},
      {"by code", [&] { input.setText("5"), input.setText("5"); }, "5", 1, true},
  };
  for (const auto& each : cases) {
    each.act();
    EXPECT_EQ(input.text(), each.text) << each.what;
    EXPECT_EQ(input.selectionEnd(), each.caret) << each.what;
    EXPECT_EQ(diary.take(), each.changes ? ".change " : "") << each.what;
  }
  press("Enter");
  EXPECT_EQ(diary.take(), ".enter ");
  EXPECT_EQ(focus(), "none");
}

}  // namespace
