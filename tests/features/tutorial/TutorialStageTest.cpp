// What tutorials show, by the commands that they use.

#include <cmath>

#include "app/GameCommand.h"
#include "app/display/DisplayUtils.h"
#include "features/tutorial/TutorialStage.h"
#include "runtime/text/TextLayout.h"
#include "support/Complaints.h"
#include "support/Pixels.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"
#include "ui/buttons/LabelButton.h"

namespace match {
namespace {

// Runs a whole game on level 1_1, gives it tutorial commands as text and looks at what ends up on
// the stage. Tests compare places in stage coordinates, ask by hit test who gets a touch, and read
// pixels for the darkening. The view is shared within a test, so rounds over a table reset it
// before the next one. The destructor demands that nothing was complained about, so a test that
// provokes a complaint has to clear it. That check runs in the destructor's body, while the game
// still exists.
struct TutorialStageTest : testing::Test {
  ~TutorialStageTest() override { EXPECT_EQ(complaints, ""); }

  // The commands run one right after another and the wait comes once, after the last. Holes,
  // balloons and arrows can thus be added first and shown by a later command of the same call.
  void say(std::initializer_list<std::string_view> commands) const {
    for (const std::string_view text : commands)
      GameCommandDispatcher::instance().executeCommandFromString(text);
    game.driver->wait(0.5);
  }
  rt::Stage& stage() const { return *game.engine->stage; }
  rt::DisplayObject* find(std::string_view name) const { return stage().find(name); }
  // Null when no overlay is up, which tests use to see that it has gone.
  const UIOverlay* overlay() const { return dynamic_cast<UIOverlay*>(find("tutorial_overlay")); }
  TutorialStage& view() const { return *game.singleton().tutorialStage(); }
  // The whole cell's square, taken through the sprite's matrix to the stage, so it follows any
  // resize. There has to be a piece in the cell.
  rt::Rect placeOf(int x, int y) const {
    const GameSprite* sprite = GameSprite::of(game.board().getObject(x, y));
    return sprite->matrixTo(nullptr).bounds({0, 0, GameSprite::CELL, GameSprite::CELL});
  }
  // Open means that the touch reaches something other than the overlay.
  bool isOpen(rt::Point point) const { return stage().hitTest(point) != overlay(); }
  // Of the floor in a cell's corner.
  uint32_t floorColour(int x, int y) const {
    // 26 units left of and above the centre, out towards the corner, where the piece doesn't cover
    // the floor. The shot is in pixels, hence the content scale.
    const rt::Point place = placeOf(x, y).centre() - rt::Point{26, 26};
    const double pixels = stage().contentScale();
    return rt::colorAt(game.engine->window->shot(), static_cast<int>(place.x * pixels),
                       static_cast<int>(place.y * pixels));
  }
  // How often the game says something on its bus.
  int& count(std::string_view event) {
    // Each counter has its own allocation, because the listener and the caller keep references to
    // it while the vector grows.
    counts.push_back(std::make_unique<int>(0));
    game.bus().on(event, *game.app, [&count = *counts.back()](rt::Event&) { ++count; });
    return *counts.back();
  }

  // Members go in reverse order, so the game is destroyed first, while the counters its listeners
  // write to, its folder and the complaints still exist.
  rt::Complaints complaints;
  rt::TestFolder folder;
  std::vector<std::unique_ptr<int>> counts;
  RunningGame game{folder.path(), "1_1"};
};

TEST_F(TutorialStageTest, LeavesItsHolesOnTheirCellsHoweverTheScreenTurns) {
  const auto piece = [&](int x, int y) -> GameObject& { return *game.board().getObject(x, y); };
  game.play({"wait 0.5"});
  // Both colours are taken before the overlay comes, as the measure for what it leaves alone and
  // what it darkens.
  const uint32_t seen = floorColour(1, 3), darkened = floorColour(5, 1);
  // 1_3 is in both lists: it gets a hole to be seen through, but touches there are still held.
  say({R"(showOverlay -type board -objects ["3_3","4_3","1_3"] -not_clickable ["1_3"])",
       "addBalloon -text play -no_skip_button 1",
       "showNarration -width 600 -height 230 -position 3_3 -offsetX -250 -offsetY -340"});
  EXPECT_EQ(floorColour(1, 3), seen);
  // Outside the holes 35% of the brightness is left. A channel of 200 becomes 70, give or take 2
  // for rounding.
  EXPECT_NEAR(floorColour(5, 1) & 0xFF, (darkened & 0xFF) * 0.35, 2);
  for (const char* size : {"resize 390 844", "resize 1024 768", "resize 768 1024", "resize 585 1266"}) {
    game.play({size, "wait 0.3"});
    ASSERT_TRUE(overlay());
    ASSERT_EQ(overlay()->holes().size(), 3u) << size;
    // Asked anew after each resize, since the cells have moved. The holes have to have moved with
    // them.
    const rt::Rect cells[] = {placeOf(3, 3), placeOf(4, 3), placeOf(1, 3)};
    const rt::Rect box = find("tutorial_container")->matrixTo(nullptr).bounds({0, 0, 600, 230});
    for (int i = 0; i < 3; ++i) {
      const rt::Rect& hole = overlay()->holes()[static_cast<size_t>(i)].place;
      // Holes lie on whole units, cut and not rounded: a cell at 100.7 has its hole at 100.
      EXPECT_EQ(hole.x, std::trunc(cells[i].x)) << size;
      EXPECT_EQ(hole.y, std::trunc(cells[i].y)) << size;
      EXPECT_EQ(hole.width, std::trunc(cells[i].width)) << size;
      EXPECT_TRUE(hole.clippedTo(box).isEmpty()) << size << ": the balloon hides a hole";
      // The first two cells let touches through. The third, 1_3, shows its piece but stays shut.
      EXPECT_EQ(isOpen(cells[i].centre()), i < 2) << size;
    }
    EXPECT_FALSE(isOpen(placeOf(5, 3).centre())) << size;
    EXPECT_FALSE(isOpen({5, stage().stageHeight() - 5})) << size;
  }
  EXPECT_TRUE(view().canSwipeObjects(piece(3, 3), piece(4, 3)));
  EXPECT_FALSE(view().canSwipeObjects(piece(1, 3), piece(2, 3)));
  EXPECT_FALSE(view().canSwipeObjects(piece(4, 3), piece(5, 3)));
  EXPECT_FALSE(game.board().hintEnabled);
  say({"hideNarration", "hideOverlay"});
  EXPECT_FALSE(overlay());
  EXPECT_FALSE(find("tutorial_balloon"));
  EXPECT_TRUE(game.board().hintEnabled);

  // Screens hold all touches by a name of their own.
  UIOverlayManger& overlays = view().overlay();
  overlays.addGeneralOverlay("doors");
  // Adding the same name twice makes one overlay, so the single removal below is enough to be rid
  // of it.
  overlays.addGeneralOverlay("doors");
  game.play({"resize 768 1024", "wait 0.3"});
  // Resetting the tutorial's view leaves the screens' overlays alone. This one still covers the
  // middle and the far corner after the resize.
  view().reset();
  EXPECT_EQ(stage().hitTest(placeOf(3, 3).centre())->name(), "doors");
  EXPECT_EQ(stage().hitTest({stage().stageWidth() - 1, 1})->name(), "doors");
  overlays.removeGeneralOverlay("doors");
  EXPECT_FALSE(find("doors"));
  // The swap that was refused above is allowed again once nothing lies over the board.
  EXPECT_TRUE(view().canSwipeObjects(piece(4, 3), piece(5, 3)));
}

TEST_F(TutorialStageTest, CutsHolesWhereACommandSays) {
  // The margin widens a hole on every side: 80 by 40 with a margin of 10 at the top left starts at
  // -10, -10 and measures 100 by 60. The hole at a cell adds its offset before its place is cut to
  // whole units.
  const struct {
    std::string_view hole;
    rt::Rect place;
    bool isOpen;
  } cases[] = {
      {"rectangle -width 80 -height 40 -margin 10 -position topLeft", {-10, -10, 100, 60}, true},
      {"rectangle -width 80 -height 40 -position 3_3 -offsetX 9 -not_clickable true",
       {std::trunc(placeOf(3, 3).x + 9), std::trunc(placeOf(3, 3).y), 80, 40},
       false},
      {"settings", {stage().stageWidth() - 100, stage().stageHeight() - 100, 100, 100}, true},
      // A picture can't be closed.
      {"image -name score_element_background -not_clickable true",
       find("score_element_background")->bounds(nullptr), true},
  };
  for (const auto& [hole, place, lets] : cases) {
    // The hole is given first and the overlay then takes it up. Without the reset at the end of
    // the round, the next one could find more than one hole.
    say({rt::join("addHole -type ", hole), "showOverlay -type invisible"});
    ASSERT_EQ(overlay()->holes().size(), 1u) << hole;
    EXPECT_EQ(overlay()->holes()[0].place, place) << hole;
    EXPECT_EQ(isOpen(place.centre()), lets) << hole;
    view().reset();
  }
}

// Whatever lies below.
TEST_F(TutorialStageTest, PutsWhoSpeaksAndPointsWhereACommandSays) {
  const double width = stage().stageWidth(), height = stage().stageHeight();
  const auto origin = [this](std::string_view name) { return find(name)->matrixTo(nullptr).apply({0, 0}); };
  const rt::Point piece{placeOf(3, 3).x, placeOf(3, 3).y};
  // Offsets are added to the place that the name gives. At the bottom right, -PoffsetY 7 counts
  // and -LoffsetY 90 doesn't: height - 230 + 7 is height - 223, and width - 600 - 5 is width -
  // 605.
  const struct {
    std::string_view place;
    rt::Point expected;
  } boxes[] = {{"topCenter", {(width - 600) / 2, 0}},
               {"middleCenter", {(width - 600) / 2, (height - 230) / 2}},
               {"bottomRight -offsetX -5 -PoffsetY 7 -LoffsetY 90", {width - 605, height - 223}},
               {"3_3 -offsetX -200 -offsetY 90", piece + rt::Point{-200, 90}},
               {"_settingsButton", origin("_settingsButton")}};
  for (const auto& [place, expected] : boxes) {
    say({R"(showOverlay -type board -objects ["3_3"])", "addBalloon -text play",
         rt::join("showNarration -width 600 -height 230 -position ", place)});
    EXPECT_NEAR((origin("tutorial_container") - expected).length(), 0, 0.01) << place;
    view().reset();
  }

  const rt::Point from = find("score_element_background")->bounds(nullptr).centre(),
                  to = find("_settingsButton")->bounds(nullptr).centre(), way = to - from;
  // The scale the board is drawn at, by which -boardScale multiplies an arrow's offset.
  const double scale =
      DisplayUtils::getRecursiveParentScale(game.singleton().gameController()->view().container()).x;
  // Between two objects the arrow sits halfway and turns along the way from one to the other,
  // whatever -Protation says. At a place it takes the given turn, or none. At a scale of 0.5, the
  // offset 10, 20 would move it by 5, 10.
  const struct {
    std::string_view place;
    rt::Point expected;
    double turned;
  } arrows[] = {
      {"-from score_element_background -to _settingsButton -offsetX 9 -Protation 90",
       (from + to) * 0.5 + rt::Point{9, 0}, std::atan2(way.y, way.x)},
      {"-position 3_3 -offsetX 10 -offsetY 20 -boardScale true -Protation 90",
       piece + rt::Point{10, 20} * scale, 90 * rt::degree},
      {"-position 3_3", piece, 0},
  };
  for (const auto& [place, expected, turned] : arrows) {
    say({rt::join("addArrow ", place), "showNarration -width 10 -height 10"});
    const rt::Container& game = UiKit::stage();
    // The arrow is looked for as the stage's topmost child, so it also has to lie above everything
    // else there.
    const rt::DisplayObject& arrow = *game.childAt(game.childCount() - 1);
    ASSERT_TRUE(dynamic_cast<const UIArrow*>(&arrow)) << place;
    EXPECT_NEAR((rt::Point{arrow.x(), arrow.y()} - expected).length(), 0, 0.01) << place;
    EXPECT_NEAR(arrow.rotation(), turned, 0.01) << place;
    view().reset();
  }
}

TEST_F(TutorialStageTest, TellsWhatKeepsThePlayerFromGoingOn) {
  // The obstacle names the object that couldn't be found, such as 77_1, a cell far off the board.
  // An invisible overlay without holes has no obstacle, yet it holds all touches, and the manager
  // is told so separately.
  const struct {
    std::string_view command, obstacle;
  } cases[] = {
      {R"(showOverlay -type board -objects ["3_3"])", ""},
      {R"(showOverlay -type board -objects ["3_3","77_1"])", "77_1 isn't there"},
      {R"(showOverlay -type boosters -objects ["boostSlot_instance_2"])", "boostSlot_instance_2 isn't there"},
      {R"(showOverlay -type invisible)", ""},
      {R"(showOverlay -type levelStartPopup)", "overlayHoleButton isn't there"},
  };
  for (const auto& [command, obstacle] : cases) {
    say({command});
    EXPECT_EQ(view().obstacle(), obstacle) << command;
    EXPECT_EQ(view().holdsTouches(), command.ends_with("invisible")) << command;
    view().reset();
    EXPECT_EQ(view().obstacle(), "");
  }
  // The turned screen no longer shows it.
  say({"addHole -type rectangle -width 60 -height 60 -position bottomRight -offsetY 200",
       "showOverlay -type invisible"});
  // The hole's top is at height - 60 + 200, which is 140 below the lower edge. It exists, but no
  // part of it can be touched.
  EXPECT_EQ(view().obstacle(), "nothing can be touched");
  view().reset();
  // A popup covers what the step points at.
  say({R"(showOverlay -type board -objects ["3_3"])"});
  EXPECT_FALSE(view().isInterrupted());
  game.play({"send confirmQuit", "wait 1"});
  EXPECT_NE(view().obstacle(), "");
  // The same popup gives both answers: it is in the way of the step, and it is something the
  // player has to deal with first.
  EXPECT_TRUE(view().isInterrupted());
  // What it speaks of isn't over it.
  say({"hideOverlay", "showOverlay -type invisible"});
  // The popup hasn't been closed. An overlay that points at nothing just isn't interrupted by it.
  EXPECT_FALSE(view().isInterrupted());
}

// Steps cut their holes by this name.
TEST_F(TutorialStageTest, FindsTheGreenFaceOfALevelsPopup) {
  game.play({"send failGame", "wait 1"});
  say({"addHole -type image -name overlayHoleButton", "showOverlay -type invisible"});
  ASSERT_EQ(overlay()->holes().size(), 1u);
  const rt::Rect button = find("_levelFailedButton")->bounds(nullptr);
  // The centre is compared and not the edges, because the hole follows the button's face, which
  // needn't be as large as the button.
  EXPECT_TRUE(button.contains(overlay()->holes()[0].place.centre()));
}

TEST_F(TutorialStageTest, AStepMaySendWhateverTheBoardSends) {
  for (const char* event : {"collectGoal", "plusMoves", "match", "explode", "modifierExplode", "noMove"})
    say({rt::join("dispatchEvent -type board -name ", event)});
  // collectGoal sent without its data is complained about but must not bring the game down. The
  // complaints are then cleared, as the destructor would fail the test over them.
  EXPECT_NE(complaints.find("collectGoal"), std::string::npos);
  complaints.clear();
}

TEST_F(TutorialStageTest, LetsThoseWhoKnowItAllLeaveAfterAWhile) {
  // Counting begins before the buttons exist, so no early event can slip by.
  int &skips = count("tutorialSkip"), &taps = count("tap");
  say({"showOverlay -type score_element", "addBalloon -id 1 -text play",
       "addButton -id 2 -text play -position bottomCenter",
       "showNarration -width 600 -height 330 -position middleCenter"});
  // The balloon itself lets touches through.
  const rt::Point text = find("_tutorialText")->bounds(nullptr).centre();
  // The touch falls through the balloon to the overlay below it, so a balloon over the board
  // doesn't take touches by itself.
  EXPECT_EQ(stage().hitTest(text), overlay());
  game.play({"tap tutorial_button"});
  EXPECT_EQ(taps, 1);
  // The driver throws when it can't tap what it is told to. Right after the balloon appears the
  // skip button can't be tapped yet, and after four more seconds it can.
  EXPECT_THROW(game.driver->step("tap tutorial_skip_button"), std::runtime_error);
  game.driver->wait(4);
  game.play({"tap tutorial_skip_button"});
  EXPECT_EQ(skips, 1);
  // The id picks what goes: the button had 2, while the balloon has 1 and stays.
  say({"removeButton -id 2"});
  EXPECT_FALSE(find("tutorial_button"));
  EXPECT_TRUE(find("tutorial_balloon"));
}

TEST_F(TutorialStageTest, ItsButtonsHaveTheirWordsOnOneLine) {
  say({"addButton -text privacy_policy", "showNarration -width 600 -height 330 -position middleCenter"});
  // The named object is a wrapper, and the button with the label is its first child.
  const auto* button =
      dynamic_cast<LabelButton*>(dynamic_cast<rt::Container&>(*find("tutorial_button")).childAt(0));
  ASSERT_TRUE(button);
  EXPECT_EQ(button->label().layout().lines().size(), 1u);
}

TEST_F(TutorialStageTest, HasCharactersWhoAreAnsweredWithATap) {
  // 'first' is the pose a character comes with and 'second' the one it has after the command. The
  // first row names the pose to hide, while in the second -show alone puts 'talk' away.
  const struct {
    std::string_view add, name, command, first, second, next;
  } cases[] = {
      {"addBelisande", "tutorial_belisande", "-hide belisande1 -show belisande2", "belisande1", "belisande2",
       "belisandeTutorialNext"},
      {"addWickwright", "tutorial_wickwright", "-show cheer", "talk", "cheer", "wickwrightTutorialNext"},
  };
  for (const auto& [add, name, command, first, second, next] : cases) {
    int& answers = count(next);
    say({rt::join(add, " -id 3 -position bottomCenter -text play"), "showNarration -width 10 -height 10"});
    const auto* panel = dynamic_cast<rt::Container*>(find(name));
    ASSERT_TRUE(panel) << name;
    EXPECT_TRUE(panel->find(first)->isVisible());
    EXPECT_FALSE(panel->find(second)->isVisible()) << name;
    // The part after the underscore: tutorial_belisande gives belisande, and so the command
    // belisandeCommand.
    const std::string who(name.substr(name.find('_') + 1));
    say({rt::join(who, "Command ", command, " -text settings")});
    EXPECT_FALSE(panel->find(first)->isVisible()) << name;
    EXPECT_TRUE(panel->find(second)->isVisible()) << name;
    game.play({"tap _tutorialButton"});
    EXPECT_EQ(answers, 1) << name;
    // A command for a character who has already gone must neither bring it back nor raise a
    // complaint, which the destructor would report.
    say({"hideNarration", rt::join(who, "Command -text play")});
    EXPECT_FALSE(find(name));
  }
}

}  // namespace
}  // namespace match
