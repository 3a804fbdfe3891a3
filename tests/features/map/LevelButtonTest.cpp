// The stops of the road: what a piece of the map shows of its levels, what a tap does, and how the companion
// opens the next one.

#include "assets/Layouts.h"
#include "config/ModelManager.h"
#include "features/map/LevelButton.h"

#include <gtest/gtest.h>

#include "config/GameConfig.h"
#include "features/map/LevelFriendsDisplay.h"
#include "features/map/MapElement.h"
#include "features/map/Pomo.h"
#include "model/level/LevelDictionary.h"
#include "runtime/core/Json.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

// Stands in for the map screen that a piece reports to. A scene added and removed again leaves
// loading at 0, while lands goes on growing until a test sets it back.
struct Screen : MapElementHost {
  rt::Container& mapContainer() override { return *map; }
  bool isMapShown() const override { return isShown; }
  void addLoadingScene(std::string_view) override { ++loading; }
  void removeLoadingScene(std::string_view) override { --loading; }
  void onLandShown(MapElement&) override { ++lands; }

  rt::Ref<rt::Container> map = rt::make<rt::Container>();
  bool isShown = true;
  int loading = 0, lands = 0;
};

// Members are made in the order of their declaration: folder comes before run, which takes its
// path, and both stand before the constructor's body uses them.
struct Road : testing::Test {
  Road() {
    bool isReady = false;
    run.singleton().load({"map_elements"}, *run.app, [&] { isReady = true; });
    // The load answers through a callback, so time is moved on until the flag turns, for 100 steps
    // of 0.1 seconds at the utmost: 10 seconds in total.
    for (int i = 0; i < 100 && !isReady; ++i) run.driver->wait(0.1);
    run.engine->stage->addChild(screen.map);
  }
  // A destructor's body runs before the members go, so the map leaves the stage while the engine
  // still stands.
  ~Road() override { screen.map->removeFromParent(true); }

  // The piece gets its host and its parent before init. The map is then shifted by the piece's own
  // y: a piece at 500 puts the map at -500, so its top lands at 0, where taps can reach the
  // buttons.
  rt::Ref<MapElement> addPiece(int episode, bool isHollow = false) {
    auto piece = rt::make<MapElement>(episode, isHollow);
    piece->setMapScreen(&screen);
    screen.map->addChild(piece);
    piece->init();
    screen.map->setY(-piece->y());
    return piece;
  }
  void unlock(int game) { user().setUnlockedGamePure(game); }
  User& user() const { return *run.singleton().user(); }
  GameQuestions& questions() const { return run.singleton().questions(); }
  // Finds the button where a player sees it.
  void tap(const LevelButton& button) const {
    const rt::Point place = button.localToGlobal({LevelButton::WIDTH / 2.0, LevelButton::HEIGHT / 2.0});
    run.driver->step(rt::join("tap ", place.x, " ", place.y));
  }

  rt::TestFolder folder;
  RunningGame run{folder.path(), "1_1"};
  Screen screen;
};

TEST(MapElement, KnowsWhereEachPieceLies) {
  // The offsets below depend on the number of episodes. EXPECT lets the test run on after a
  // mismatch, so the last line still puts the former number back.
  const int episodes = std::exchange(GameConfig::MAX_EPISODES, 121);
  constexpr std::pair<int, int> heights[] = {{-1, 758}, {0, 1136},  {22, 1136}, {23, 568},  {26, 568},
                                             {27, 758}, {159, 758}, {160, 378}, {900, 378}, {901, 758}};
  for (const auto& [episode, height] : heights) EXPECT_EQ(MapElement::mapHeight(episode), height) << episode;
  // A piece's offset is the height of the lands after it, less one for each of them. Episode 121
  // is the last and has 0; 120 has 758 - 1 = 757; 26 has 95 * 757 = 71915. For -1 the result is
  // that of 0, the whole road.
  constexpr std::pair<int, int> offsets[] = {{-1, 99153}, {0, 99153}, {1, 98018}, {22, 74183},
                                             {26, 71915}, {120, 757}, {121, 0}};
  for (const auto& [episode, offset] : offsets)
    EXPECT_EQ(MapElement::negativeMapHeight(episode), offset) << episode;
  // With false the lands don't overlap by one: 99153 + 121 = 99274.
  EXPECT_EQ(MapElement::negativeMapHeight(-1, false), 99274);
  GameConfig::MAX_EPISODES = episodes;
}

TEST_F(Road, BringsAndTakesAwayItsLand) {
  const auto piece = addPiece(1, true);
  EXPECT_FALSE(piece->bgVisible());
  EXPECT_EQ(piece->levelButton(1), nullptr);
  ASSERT_TRUE(piece->needLoadScene());

  // Gone past before the pictures were there.
  piece->bgInit();
  // The land is given up while its pictures are still on their way. Their arrival must not show
  // it.
  piece->bgDump();
  run.driver->wait(1);
  EXPECT_FALSE(piece->bgVisible());
  EXPECT_TRUE(piece->needLoadScene());
  // The same, and back again.
  piece->bgInit();
  piece->bgDump();
  piece->bgInit();
  run.driver->wait(1);
  // A dump lay between two requests for the same pictures. It must not dispose what the later one
  // shows, so the texture has to be alive and not merely set.
  const auto* land = dynamic_cast<rt::Image*>(piece->childAt(0));
  ASSERT_TRUE(land && land->texture());
  EXPECT_FALSE(land->texture()->isDisposed());
  piece->bgDump();
  screen.lands = 0;

  for (int round = 1; round <= 2; ++round) {
    piece->bgInit();
    // The host hears of a land after time has gone on, not within bgInit: round 1 finds 0 here and
    // 1 after the wait.
    EXPECT_EQ(screen.lands, round - 1);
    run.driver->wait(1);
    // This count was not reset above, so 0 shows that the loads given up earlier were balanced
    // too.
    EXPECT_EQ(screen.loading, 0);
    EXPECT_EQ(screen.lands, round);
    ASSERT_TRUE(piece->bgVisible());
    EXPECT_FALSE(piece->defaultBG());
    EXPECT_EQ(piece->levelCount(), 15);
    const auto tree = rt::make<rt::Container>();
    piece->addChild(tree);
    piece->setParallaxObjectsOnMap({tree});
    piece->bgDump();
    EXPECT_TRUE(tree->isDisposed());
    EXPECT_EQ(piece->levelButton(1), nullptr);
    EXPECT_TRUE(piece->needLoadScene()) << "its pictures are still in memory";
  }
}

// As other hands write them: counted from the land's corner.
TEST_F(Road, HasFiguresBesideIt) {
  const auto figure = rt::make<SubObject>();
  figure->name = "dragonBoneChest$2";
  figure->x = 100;
  figure->y = 250;
  // The keys differ from the record's fields: anim is read as animName, scale as size and flip as
  // flipped.
  figure->data = R"({"skeleton": "VLRChests2", "armature": "Chests", "anim": "CopperChest", "scale": 0.5,
                     "flip": true, "delay": 1})";
  Layouts::loadLayouts("Episode1Layout");
  std::vector<rt::Ref<SubObject>>& layout = Layouts::getLayouts("Episode1Layout")->portrait->children;
  // The layout is shared, so the figure is added just before the piece reads it and taken off
  // right after. As the last entry it is also the last record, which back() relies on.
  layout.push_back(figure);
  const auto piece = addPiece(1);
  layout.pop_back();
  const MapSceneObject& record = piece->sceneObjects().back();
  EXPECT_EQ(record.skeleton + ' ' + record.armature + ' ' + record.animName, "VLRChests2 Chests CopperChest");
  EXPECT_TRUE(record.flipped);
  EXPECT_EQ(record.size, 0.5);
  EXPECT_EQ(record.delay, 1);
  const LevelButton& first = *piece->levelButton(record.level);
  // A record keeps its place relative to the button of its level, so button and record together
  // must give the corner's 100 and 250 again.
  EXPECT_NEAR(first.x() + record.x, 100, 1);
  EXPECT_NEAR(first.y() + record.y, 250, 1);
}

TEST_F(Road, ShowsWhatThePlayerHasMadeOfEachLevel) {
  unlock(4);
  // Level 4 is unlocked, but while it is named here its button stays locked until the companion
  // comes.
  user().levelUpLevel = "1_4";
  const auto piece = addPiece(1);
  using Button = LevelButton;
  const Button::State states[] = {Button::PLAYED, Button::PLAYED, Button::PLAYED, Button::LOCKED,
                                  Button::LOCKED};
  for (int game = 1; game <= 5; ++game)
    EXPECT_EQ(piece->levelButton(game)->state(), states[game - 1]) << game;

  // The companion comes and opens it.
  const auto pomo = rt::make<Pomo>();
  screen.map->addChild(pomo);
  bool isOpen = false;
  pomo->registerMoveOnComplete(piece->levelButton(4), [&] { isOpen = true; });
  pomo->moveOnComplete();
  // The state changes at once, but the callback waits for the animation to end.
  EXPECT_EQ(piece->levelButton(4)->state(), Button::AVAILABLE);
  EXPECT_FALSE(isOpen);
  run.driver->wait(3);
  EXPECT_TRUE(isOpen);
  // What is open already needs no more.
  isOpen = false;
  pomo->registerMoveOnComplete(piece->levelButton(3), [&] { isOpen = true; });
  pomo->moveOnComplete();
  EXPECT_TRUE(isOpen);

  user().levelUpLevel.clear();
  unlock(5);
  // With no level left for the companion to open, the resync makes level 5 available directly.
  piece->resyncButtons();
  EXPECT_EQ(piece->levelButton(5)->state(), Button::AVAILABLE);
}

TEST_F(Road, EventsHaveMapsOfTheirOwn) {
  constexpr int event = 1700000000;
  questions().eventMap.answer(*run.app, [](std::string_view) {
    return rt::parseJson(R"({"layout": "Episode1Layout", "levels": [{"score": 5, "stars": 2}]})");
  });
  questions().epicFiestaEvent.answer(*run.app, [] { return event; });
  questions().grulokEvent.answer(*run.app, [] { return event; });
  questions().epicFiestaLevel.answer(*run.app, [] { return 3; });
  questions().grulokLevel.answer(*run.app, [] { return 3; });
  // The four ids make a map of four levels. The player stands on 3, so 3 is available and 4 is
  // locked; the two maps differ in what they make of 1 and 2.
  for (const ModelManager::Name dictionary :
       {ModelManager::EVENT_DICTIONARY, ModelManager::GRULOK_LEVEL_DICTIONARY})
    LevelDictionary::setEventEpisode(dictionary, {1, 2, 3, 4}, event);
  const struct {
    std::string_view map;
    std::string states;
  } cases[] = {{MapElement::EPIC_FIESTA_EVENT, "unplayable unplayable available locked "},
               {MapElement::GRULOK_EVENT, "played played available locked "}};
  for (const auto& each : cases) {
    const auto piece = rt::make<MapElement>(-1, false, std::string(each.map));
    piece->setMapScreen(&screen);
    screen.map->addChild(piece);
    piece->init();
    std::string states;
    for (int game = 1; game <= piece->levelCount(); ++game)
      states += std::string(piece->levelButton(game)->state()) + ' ';
    EXPECT_EQ(states, each.states);
  }
}

TEST_F(Road, TapsChooseTheLevelOnce) {
  unlock(3);
  const auto piece = addPiece(1);
  run.driver->wait(1);
  int requests = 0;
  run.bus().on(NotificationType::REQUEST_START_GAME, *piece, [&](rt::Event&) { ++requests; });
  // The piece's triggers go off when this event arrives. That is why the second tap below, on
  // level 3, must neither ask for another start nor change the current level from 1_2.
  run.bus().on(NotificationType::DISABLE_BUTTONS, *piece,
               [&](rt::Event&) { piece->turnOffMapButtonTriggers(); });
  tap(*piece->levelButton(4));
  EXPECT_EQ(requests, 0) << "it is locked";
  tap(*piece->levelButton(2));
  tap(*piece->levelButton(3));
  EXPECT_EQ(requests, 1);
  EXPECT_EQ(user().currentLevel(), "1_2");
}

TEST_F(Road, TheSwordIsShownOnceAndLetsTheMapGoOn) {
  int sword = 1, closed = 0;
  questions().pendingSwordLevel.answer(*run.app, [&] { return sword; });
  questions().takeSword.answer(*run.app, [&] { sword = -1; });
  // The level is cloned because its number is changed to match the pending sword, and the running
  // game's own level must keep its number.
  const rt::Ref<LevelDef> level = run.singleton().gameController()->board().level()->clone();
  level->numericId = 1;
  const auto button = rt::make<LevelButton>(LevelButton::FIRST_TRY_WON, level);
  screen.map->addChild(button);
  run.bus().on(NotificationType::CLOSE_POPUP, *button, [&](rt::Event&) { ++closed; });
  run.bus().dispatchEventWith(NotificationType::MAP_READY_TWO);
  EXPECT_EQ(sword, 1);
  // The first start takes the sword and sets the pending level to -1. The second then finds
  // nothing to show, so closed must stay at 1.
  for (int i = 0; i < 2; ++i) {
    run.bus().dispatchEventWith(NotificationType::FTW_SWORD_ANIMATION_START);
    run.driver->wait(4);
  }
  EXPECT_EQ(sword, -1);
  EXPECT_EQ(closed, 1);
}

TEST_F(Road, WhoeverWaitsThereMakesWayForChests) {
  int band = 41, bandit = 43;
  questions().levelProgression.answer(
      *run.app, [] { return rt::parseJson(R"({"tiers": [40, 41, 60], "won": 0, "awarded": -1})"); });
  questions().mariachiLevel.answer(*run.app, [&] { return band; });
  questions().moveMariachis.answer(*run.app, [&](int level) { band = level; });
  questions().banditoLevel.answer(*run.app, [&] { return bandit; });
  questions().moveBandito.answer(*run.app, [&](int level) { bandit = level; });
  // The chests lie on the levels 41, 42 and 61.
  const auto piece = addPiece(1);
  // From 41 the band passes 42, which has a chest, and ends on 43. The bandit stood there and ends
  // on 40, the nearest level below without a chest.
  EXPECT_EQ(band, 43);
  EXPECT_EQ(bandit, 40);
}

TEST_F(Road, FriendsSpreadOut) {
  rt::Value friends = rt::Value::list();
  for (int i = 0; i < 6; ++i) friends.push(rt::Value::object({{"photoUrl", std::to_string(i)}}));
  const auto display = rt::make<LevelFriendsDisplay>(friends);
  screen.map->addChild(display);
  display->setExpanded(true);
  EXPECT_FALSE(display->expanded()) << "they still move";
  run.driver->wait(1);
  // Six friends are given, but four pictures are shown. The first lies on top as the last child,
  // and the others are shifted by 5 each, so the fourth stands at 3 * 5 = 15.
  ASSERT_EQ(display->childCount(), 4);
  const rt::DisplayObject &last = *display->childAt(0), &first = *display->childAt(3);
  EXPECT_EQ(first.x(), 0);
  EXPECT_EQ(last.x(), 15);
  display->setExpanded(true);
  run.driver->wait(1);
  // Spread out, the fourth picture stands in the second column and one row up, with a gap of 5
  // both ways.
  EXPECT_EQ(last.x(), last.width() + 5);
  EXPECT_EQ(last.y(), -last.height() - 5);
}

}  // namespace
}  // namespace match
