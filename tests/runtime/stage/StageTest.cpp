/*
 * Checks how a stage hands out touches, sizes and coordinates, how children change owners, and how
 * properties are reached by name and movie clips keep time. Stage tests start from a fresh Scene,
 * a square in a container on a stage, where listeners append what they hear to a Diary. A test
 * then acts and calls take(), which returns the text and empties it, so an expectation covers just
 * what happened since the previous take(). The order of words in that text is the order in which
 * the listeners ran.
 */
#include "runtime/stage/Stage.h"

#include <gtest/gtest.h>

#include <numbers>

#include "runtime/stage/MovieClip.h"
#include "runtime/stage/Quad.h"
#include "runtime/stage/SizedImage.h"

using namespace rt;

namespace {

// Writes down what its listeners hear.
struct Diary : Object {
  std::string text;

  // The names in events must outlive the listeners, because the pointer is captured and not the
  // characters; string literals do.
  void follow(DisplayObject& object, std::string name, std::initializer_list<const char*> events) {
    for (const char* event : events) {
      object.on(event, *this, [this, name, event](Event&) { text += name + "." + event + " "; });
    }
  }
  // Each touch by its phase, "left" when the pointer isn't on the object any more.
  void followTouches(DisplayObject& object, std::string name) {
    // The object is captured by reference and looked up again at each event, so it must still
    // exist whenever its listener runs. The name is copied.
    object.on("touch", *this, [this, name, &object](Event& event) {
      // The phase's number is the index here, so this order has to match the order of TouchPhase.
      constexpr const char* phases[] = {"hover", "began", "moved", "stationary", "ended"};
      Touch* touch = Touch::on(event, object);
      text += name + ":" + (touch ? phases[static_cast<int>(touch->phase())] : "left");
      // A cancelled touch gets an exclamation mark, so "stage:ended! " is an end that came from a
      // cancellation.
      text += touch && touch->isCancelled() ? "! " : " ";
    });
  }
  std::string take() { return std::exchange(text, {}); }
};

// Members are built in this order and destroyed in reverse: the clock has to exist before the
// stage that is made with it, and it goes last. Kept apart from the fixture so that a test can
// also build further scenes of its own.
struct Scene {
  Clock clock;
  Ref<Stage> stage = make<Stage>(clock);
  Diary diary;

  // A square of 100 in a container at (100, 100), both followed.
  Ref<Container> board = make<Container>();
  Ref<Quad> piece = make<Quad>(100.0, 100.0);

  Scene() {
    board->setPosition(100, 100);
    board->addChild(piece);
    stage->addChild(board);
  }
  void followAll() {
    diary.followTouches(*piece, "piece");
    diary.followTouches(*board, "board");
    diary.followTouches(*stage, "stage");
  }
};

struct StageTest : testing::Test, Scene {};

TEST_F(StageTest, ATouchBelongsToWhatItHitFirst) {
  followAll();
  // The square covers 100 to 200 both ways on the stage, so this point is in its middle and the
  // press climbs from piece to board to stage.
  stage->touch(TouchPhase::began, {150, 150});
  EXPECT_EQ(diary.take(), "piece:began board:began stage:began ");
  stage->touch(TouchPhase::began, {10, 10}, 2);
  stage->touch(TouchPhase::moved, {20, 20}, 2);
  EXPECT_EQ(diary.take(), "") << "a second finger does nothing";
  // Far outside the square, yet the touch keeps the target it began on.
  stage->touch(TouchPhase::moved, {600, 900});
  EXPECT_EQ(diary.take(), "piece:moved board:moved stage:moved ") << "wherever it goes";

  // With the target gone in the middle of a drag, the rest of the chain from the press must still
  // get its moves and its end.
  piece->dispose();
  stage->touch(TouchPhase::moved, {610, 900});
  EXPECT_EQ(diary.take(), "board:moved stage:moved ") << "the ancestors go on hearing a drag";
  stage->touch(TouchPhase::ended, {610, 900});
  EXPECT_EQ(diary.take(), "board:ended stage:ended ");

  stage->touch(TouchPhase::began, {610, 900});
  stage->cancelTouch();
  // Cancelling has already ended the touch, so this late release finds nothing to end and adds no
  // second entry.
  stage->touch(TouchPhase::ended, {610, 900});
  EXPECT_EQ(diary.take(), "stage:began stage:ended! ");
}

TEST_F(StageTest, AThumbThatHoldsThePhoneMakesNobodyDeaf) {
  clock.hold();
  diary.followTouches(*piece, "piece");
  // Beside everything, and then on a piece at the edge.
  stage->touch(TouchPhase::began, {2, 500}, 1);
  // The first finger rests on the bare stage, so the second takes over at once. The moves of the
  // first then reach nobody.
  stage->touch(TouchPhase::began, {150, 150}, 2);
  stage->touch(TouchPhase::moved, {3, 500}, 1);
  stage->touch(TouchPhase::moved, {160, 150}, 2);
  stage->touch(TouchPhase::ended, {160, 150}, 2);
  EXPECT_EQ(diary.take(), "piece:began piece:moved piece:ended ");
  // This finger does rest on the piece, but it moves just 2 and then stays for a second. The next
  // press takes over, and the piece hears a cancelled end before the new beginning.
  stage->touch(TouchPhase::began, {110, 150}, 1);
  stage->touch(TouchPhase::moved, {112, 150}, 1);
  clock.advance(1);
  stage->touch(TouchPhase::began, {150, 150}, 2);
  EXPECT_EQ(diary.take(), "piece:began piece:moved piece:ended! piece:began ");
  // A move of 30 makes this a drag. After the same pause of a second, the third finger is ignored,
  // where a move of 2 gave way.
  stage->touch(TouchPhase::moved, {180, 150}, 2);
  clock.advance(1);
  stage->touch(TouchPhase::began, {150, 150}, 3);
  EXPECT_EQ(diary.take(), "piece:moved ") << "a drag that pauses goes on";
}

TEST_F(StageTest, ASizeFromTheBackgroundIsToldOnReturn) {
  diary.follow(*stage, "stage", {"resize"});
  // While the stage is inactive two sizes come in and no event goes out. Activating it sends a
  // single event, with the last size in force.
  stage->setActive(false);
  stage->resize(640, 1280);
  stage->resize(960, 640);
  EXPECT_EQ(diary.take(), "");
  stage->setActive(true);
  EXPECT_EQ(diary.take(), "stage.resize ");
  EXPECT_EQ(stage->stageWidth(), 960);
  // Width is counted in points: 960 divided by 0.5 gives 1920.
  stage->setPointSize(0.5);
  EXPECT_EQ(diary.take(), "stage.resize ") << "half as large, there are twice as many";
  EXPECT_EQ(stage->stageWidth(), 1920);
  EXPECT_EQ(stage->contentScale(), 0.5);
}

TEST_F(StageTest, TouchesKnowWhereTheyAre) {
  // 1280 by 1920 pixels become 640 by 960 points, two pixels to a point. The press at (300, 320)
  // is therefore at (150, 160), and the move to (310, 340) at (155, 170). Taking off the board's
  // 100 leaves (55, 70) in the piece.
  stage->resize(1280, 1920);
  Touch* touch = nullptr;
  // The pointer is read after the dispatch, while the touch is still down. No end is sent in this
  // test.
  piece->on("touch", diary, [&](Event& event) { touch = Touch::on(event, *piece); });
  stage->touch(TouchPhase::began, {300, 320});
  stage->touch(TouchPhase::moved, {310, 340});
  ASSERT_TRUE(touch);
  EXPECT_EQ(touch->position(), (Point{155, 170}));
  EXPECT_EQ(touch->previous(), (Point{150, 160}));
  EXPECT_EQ(touch->positionIn(*piece), (Point{55, 70}));
  EXPECT_EQ(touch->target(), piece.get());
}

TEST_F(StageTest, ATurnedPhoneTapsNothing) {
  int taps = 0;
  piece->on("touch", diary, [&](Event& event) { taps += Touch::tapped(event) != nullptr; });
  // The first round is a plain tap and counts. In the second the stage changes size between press
  // and release, so the count has to stay at 1.
  for (const bool isTurned : {false, true}) {
    stage->touch(TouchPhase::began, {150, 150});
    if (isTurned) stage->resize(960, 640);
    stage->touch(TouchPhase::ended, {150, 150});
    EXPECT_EQ(taps, 1) << isTurned;
  }
}

TEST_F(StageTest, APressStillBubblesWhenItsHandlerDisposesTheTarget) {
  // The handler runs on the piece, first in the chain, and disposes the parent while the event is
  // still on its way up. The stage must be reached all the same.
  piece->on("touch", diary, [&](Event&) { board->dispose(); });
  diary.followTouches(*board, "board");
  diary.followTouches(*stage, "stage");
  stage->touch(TouchPhase::began, {150, 150});
  EXPECT_EQ(diary.take(), "stage:began ") << "the board's own listeners ended with it";
  EXPECT_EQ(stage->childCount(), 0);
}

TEST_F(StageTest, ThePointerLeavesWhatItHovered) {
  followAll();
  stage->touch(TouchPhase::hover, {150, 150});
  diary.take();
  // The point is beside the square. The old chain hears of it first, and the stage, being in both
  // the old chain and the new one, hears it twice.
  stage->touch(TouchPhase::hover, {300, 300});
  EXPECT_EQ(diary.take(), "piece:left board:left stage:hover stage:hover ");
  stage->endHover();
  EXPECT_EQ(diary.take(), "stage:left ");
}

TEST_F(StageTest, TheFrontTakesPressesFirst) {
  followAll();
  // The cover reaches from x 0 to 160 and the piece from 100 to 200. At x 150 they overlap and the
  // cover wins; at 170 just the piece is left. The release at 170 still goes to the cover, which
  // was pressed.
  Ref<Quad> cover = make<Quad>(160.0, 1000.0);
  stage->front().addChild(cover);
  diary.followTouches(*cover, "cover");
  stage->touch(TouchPhase::began, {150, 150});
  stage->touch(TouchPhase::ended, {170, 150});
  // No entry for the stage: touches in the front layer don't climb to the stage's listeners,
  // although the cover's stage() is that stage.
  EXPECT_EQ(diary.take(), "cover:began cover:ended ");
  EXPECT_EQ(cover->stage(), stage.get());
  stage->touch(TouchPhase::began, {170, 150});
  EXPECT_EQ(diary.take(), "piece:began board:began stage:began ");
}

TEST_F(StageTest, OnlyWhatIsOpenIsHit) {
  const struct {
    const char* what;
    // A plain function pointer, so the lambdas below can't capture anything and work on the scene
    // they are given.
    void (*change)(Scene&);
    Point point;
    bool isHit;
  } cases[] = {
      {"as it is", [](Scene&) {}, {150, 150}, true},
      {"alpha 0", [](Scene& t) { t.piece->setAlpha(0); }, {150, 150}, true},
      {"invisible", [](Scene& t) { t.piece->setVisible(false); }, {150, 150}, false},
      {"untouchable parent", [](Scene& t) { t.board->setTouchable(false); }, {150, 150}, false},
      {"scale 0", [](Scene& t) { t.piece->setScaleX(0); }, {100, 150}, false},
      {"clipped away",
       [](Scene& t) {
         // Clips are in the board's own coordinates. The point (150, 150) is (50, 50) there, below
         // a clip that ends at 40.
         t.board->setClip({0, 0, 100, 40});
       },
       {150, 150},
       false},
      {"clip that reaches upward",
       [](Scene& t) {
         // A negative height reaches back from y 100 to 40, which takes in the point at 50.
         t.board->setClip({0, 100, 100, -60});
       },
       {150, 150},
       true},
      // The board hangs to the left of its origin, and so does its clip.
      {"clip of a turned board, within",
       [](Scene& t) {
         // After a quarter turn, (x, y) in the board lies at (100 - y, 100 + x) on the stage. So
         // (20, 120) is (20, 80) in the board, within the clip's width of 30.
         t.board->setRotation(std::numbers::pi / 2), t.board->setClip({0, 0, 30, 100});
       },
       {20, 120},
       true},
      {"clip of a turned board, outside",
       [](Scene& t) {
         // Here (20, 140) is (40, 80) in the board: still on the piece, but past the clip's 30.
         t.board->setRotation(std::numbers::pi / 2), t.board->setClip({0, 0, 30, 100});
       },
       {20, 140},
       false},
  };
  for (const auto& each : cases) {
    // A new scene for each case, so that one change doesn't carry over into the next.
    Scene fresh;
    each.change(fresh);
    EXPECT_EQ(fresh.stage->hitTest(each.point) == fresh.piece.get(), each.isHit) << each.what;
  }
}

TEST_F(StageTest, WritingASizeChangesTheScale) {
  piece->setRotation(std::numbers::pi / 2);
  piece->setScaleY(3);
  // The scale becomes the wanted width over the present one, 600 / 300 = 2, even though a turned
  // square's width doesn't follow its x scale.
  piece->setWidth(600);
  // The turned square is 300 wide whatever its x scale is.
  EXPECT_DOUBLE_EQ(piece->scaleX(), 2);
  piece->setRotation(0);
  // A negative width mirrors: -50 over the unscaled 100 gives -0.5, while the width read back is
  // positive.
  piece->setWidth(-50);
  EXPECT_DOUBLE_EQ(piece->scaleX(), -0.5);
  EXPECT_DOUBLE_EQ(piece->width(), 50);

  Ref<Container> empty = make<Container>();
  empty->setScale(0.7);
  empty->setWidth(20);
  EXPECT_DOUBLE_EQ(empty->scaleX(), 0.7) << "nothing to measure, nothing to change";
  // Neither quad has any area, but together they must span 50 by 30. Bounds that skipped empty
  // rectangles would come out empty.
  for (const Point size : {Point{50, 0}, Point{0, 30}}) empty->addChild(make<Quad>(size.x, size.y));
  EXPECT_EQ(empty->bounds(empty.get()), (Rect{0, 0, 50, 30})) << "lines count too";

  Ref<TiledImage> tiles = make<TiledImage>(Texture::fromColor(10, 10, 0));
  tiles->setScale(2);
  // For tiles a width is the area to fill and leaves the scale alone: 35 stays 35, and the bounds
  // in the parent are 35 times 2.
  tiles->setWidth(35);
  EXPECT_EQ(tiles->width(), 35);
  EXPECT_EQ(tiles->scaleX(), 2);
  EXPECT_EQ(tiles->bounds().width, 70);
}

TEST_F(StageTest, PlacesConvertThroughAllAncestors) {
  board->setPivot(50, 50);
  board->setRotation(std::numbers::pi / 2);
  board->setScale(2);
  piece->setPosition(10, 0);
  // Step by step: the piece's origin is (10, 0) in the board, (-40, -50) from the pivot, (-80,
  // -100) when scaled, (100, -80) when turned, and (200, 20) with the board's position added.
  const Point global = piece->localToGlobal({0, 0});
  EXPECT_NEAR(global.x, 200, 1e-9);
  EXPECT_NEAR(global.y, 20, 1e-9);
  EXPECT_NEAR(piece->globalToLocal(global).x, 0, 1e-9);

  Ref<Quad> other = make<Quad>(10.0, 10.0);
  // Placed exactly on the piece's origin. Seen from the piece it is turned back and halved, so the
  // 10 by 10 square covers x 0 to 5 and y -5 to 0.
  other->setPosition(200, 20);
  stage->addChild(other);
  const Rect seen = other->bounds(piece.get());
  EXPECT_NEAR(seen.x, 0, 1e-9);
  EXPECT_NEAR(seen.y, -5, 1e-9);
  EXPECT_NEAR(seen.width, 5, 1e-9);

  Ref<Quad> copy = make<Quad>(1.0, 1.0);
  piece->setSkewX(0.3);
  // The copy has no parent, so its own matrix must carry the whole way to the stage, skew
  // included. A point away from the origin shows that more than the position was taken over.
  copy->setMatrix(piece->matrixTo(stage.get()));
  const Point far = copy->localToGlobal({30, 40}), wanted = piece->localToGlobal({30, 40});
  EXPECT_NEAR(far.x, wanted.x, 1e-9);
  EXPECT_NEAR(far.y, wanted.y, 1e-9);
}

TEST_F(StageTest, ChildrenMoveAndEndWithTheirContainer) {
  Ref<Container> other = make<Container>();
  stage->addChild(other);
  diary.follow(*piece, "piece", {"added", "removed", "addedToStage", "removedFromStage"});
  diary.follow(*stage, "stage", {"added", "removed"});
  // Adding a child that has a parent takes it out of there first, so all the leaving is heard
  // before the arriving.
  other->addChild(piece);
  EXPECT_EQ(diary.take(),
            "piece.removed stage.removed piece.removedFromStage piece.added stage.added piece.addedToStage ");
  EXPECT_FALSE(piece->isDisposed());

  // The piece has moved out, so the old container's end doesn't touch it.
  board->dispose();
  EXPECT_FALSE(piece->isDisposed());
  Ref<Container> inner = make<Container>();
  inner->addChild(make<Quad>());
  // Holds the leaf, so that it can still be asked after its container has ended.
  Ref<DisplayObject> leaf(inner->childAt(0));
  other->addChild(inner);
  // Plain removal leaves the whole branch alive. Passing true, as below, ends the removed
  // container and everything under it.
  other->removeChild(*inner);
  EXPECT_FALSE(leaf->isDisposed());
  other->addChild(inner);
  other->removeFromParent(true);
  EXPECT_TRUE(leaf->isDisposed() && piece->isDisposed() && inner->isDisposed());

  stage->addChild(stage);
  EXPECT_EQ(stage->childCount(), 0) << "nothing goes into itself";
}

TEST_F(StageTest, NamesAreFoundParentsFirst) {
  // Shelves named a, b and a, each holding a quad named "a": two shelves and three quads make five
  // matches.
  for (const char* name : {"a", "b", "a"}) {
    Ref<Container> shelf = make<Container>();
    shelf->setName(name);
    shelf->addChild(make<Quad>());
    shelf->childAt(0)->setName("a");
    stage->addChild(shelf);
  }
  // Index 0 is the board, so this is the first shelf, found before the quad of the same name
  // inside it.
  EXPECT_EQ(stage->find("a"), stage->childAt(1));
  EXPECT_EQ(stage->findAll("a").size(), 5u);
  EXPECT_EQ(stage->find("c"), nullptr);
}

TEST(Stage, LayoutsAndTweensReachItByName) {
  const Class* image = Class::find("Image");
  ASSERT_TRUE(image);
  Ref<Object> made = image->create({Texture::fromColor(10, 20, 0)});
  for (const char* name : {"x", "y", "pivotX", "pivotY", "width", "height", "scaleX", "scaleY", "scale",
                           "skewX", "skewY", "rotation", "alpha"}) {
    const Class::Property* property = image->property(name);
    ASSERT_TRUE(property && property->setNumber) << name;
    // Each number is read back right after it is set, because some properties write to the same
    // state: width, scaleX and scale all change the x scale.
    property->setNumber(*made, 0.5);
    EXPECT_NEAR(property->number(*made), 0.5, 1e-9) << name;
  }
  auto& object = static_cast<DisplayObject&>(*made);
  object.setClip({0, 8, 10, 4});
  // Writes one edge of an existing clip and must leave the other three numbers as they were.
  image->property("clipY")->setNumber(*made, 3);
  EXPECT_EQ(*object.clip(), (Rect{0, 3, 10, 4}));
  image->property("blendMode")->set(*made, "add");
  EXPECT_EQ(object.blendMode(), BlendMode::add);
  image->property("visible")->set(*made, "false");
  EXPECT_FALSE(object.isVisible());
}

TEST(Stage, MeasuresInPointsOfItsOwn) {
  const struct {
    double width, height, stageWidth, stageHeight;
  } cases[] = {{640, 960, 640, 960},   {1080, 1920, 640, 1138}, {1536, 2048, 720, 960},
               {2048, 1536, 960, 720}, {1920, 1080, 1138, 640}, {1125, 2436, 640, 1386}};
  // The stage gets at least 640 on its short side and 960 on its long one. For 1080 by 1920 the
  // width becomes 640 and the height 1920 * 640 / 1080, rounded to 1138. For 1536 by 2048 a width
  // of 640 would leave a height of 853, so the height is set to 960 and the width becomes 720.
  for (const auto& each : cases) {
    EXPECT_EQ(Stage::sizeFor(each.width, each.height), (Point{each.stageWidth, each.stageHeight}))
        << each.width;
  }
}

TEST(MovieClip, ReportsItsLastFrame) {
  std::vector<Ref<Texture>> frames;
  for (uint32_t color : {1, 2, 3}) frames.push_back(Texture::fromColor(10, 10, color));
  Ref<MovieClip> clip = make<MovieClip>(frames, 10.0);
  Diary diary;
  diary.follow(*clip, "clip", {"complete"});
  FrameClock clock;
  clock.add(*clip);
  std::string shown;
  // Three frames at ten a second: each step of 0.1 moves on by one, through 1, 2, back to 0, then
  // 1. The end is passed once, so one "complete" is heard.
  for (int i = 0; i < 4; ++i) {
    clock.advance(0.1);
    shown += std::to_string(clip->currentFrame());
  }
  EXPECT_EQ(shown, "1201");
  EXPECT_EQ(diary.take(), "clip.complete ");

  clip->setLooping(false);
  clip->setCurrentFrame(1);
  // Far longer than the clip. Without looping it stops on the last frame, and the second advance
  // must not report the end again.
  clock.advance(5);
  clock.advance(5);
  EXPECT_EQ(clip->currentFrame(), 2);
  EXPECT_EQ(diary.take(), "clip.complete ");
  // Playing from the end starts over, so a tenth of a second later frame 1 is showing.
  clip->play();
  EXPECT_TRUE(clip->isPlaying());
  clock.advance(0.1);
  EXPECT_EQ(clip->currentFrame(), 1);
}

}  // namespace
