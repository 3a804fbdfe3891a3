// Plays a level with a finger on the screen, and the same moves without pictures beside it.

#include <gtest/gtest.h>

#include "features/level/PlayScene.h"
#include "logic/BoardMoveMaker.h"
#include "model/GameObjectUtil.h"
#include "model/MatchManager.h"
#include "model/QuietBoard.h"
#include "runtime/engine/Driver.h"
#include "support/BoardText.h"
#include "support/TestFolder.h"

namespace match {
namespace {

rt::Point placeOf(const PlayScene& scene, int x, int y) {
  return scene.view().container().localToGlobal(
      {GameObjectUtil::fromXGridToX(x), GameObjectUtil::fromYGridToY(y, scene.board())});
}

struct Screen : testing::Test {
  Screen() {
    rt::Engine::Settings settings;
    settings.places.data = folder.path();
    settings.isSimulated = true;
    engine = std::make_unique<rt::Engine>(settings);
    singleton = std::make_unique<Singleton>(*engine);
    singleton->load(PlayScene::SCENES, *engine->stage, [this] { isReady = true; });
  }
  void playBoth(int level);

  rt::TestFolder folder;
  std::unique_ptr<rt::Engine> engine;
  std::unique_ptr<Singleton> singleton;
  bool isReady = false;
  std::string ends;
};

void Screen::playBoth(int level) {
  constexpr int SEED = 7;
  rt::Driver driver(*engine, singleton->bus());
  driver.wait(0.5);
  ASSERT_TRUE(isReady);
  rt::Ref<PlayScene> scene = rt::make<PlayScene>(*singleton, SEED);
  engine->stage->addChild(scene);
  scene->playLevel(1, level);
  ASSERT_TRUE(scene->board().level()) << "./workshop builds the levels";
  EXPECT_FALSE(scene->board().interactable()) << "a swipe before the level begins";

  QuietBoard<> quiet(BoardConfig::current(), {}, SEED);
  const rt::Ref<Board> twin = quiet.board;
  twin->loadLevel(*scene->board().level());
  quiet.presenter->settle();

  // How each of them ended; the end bonus of a won level is part of it.
  std::string end, quietEnd;
  for (const char* result : {"completeGame", "failGame"}) {
    singleton->bus().on(result, *scene, [&, result](rt::Event&) {
      end = std::string(result) + " " + boardText(scene->board());
    });
    quiet.bus->on(result, *twin,
                  [&, result](rt::Event&) { quietEnd = std::string(result) + " " + boardText(*twin); });
  }

  auto rest = [&] {
    for (int i = 0; i < 600 && end.empty() && !scene->board().interactable(); ++i) driver.wait(0.1);
  };
  rest();
  ASSERT_EQ(boardText(scene->board()), boardText(*twin)) << "before the first move";
  int moves = 0;
  while (end.empty() && moves < 40) {
    ++moves;
    const BoardMoveMaker::Move found = scene->board().moveMaker().getRandomMove();
    ASSERT_TRUE(found);
    const int x = found.first->xGrid(), y = found.first->yGrid();
    const int toX = found.second->xGrid(), toY = found.second->yGrid();
    const rt::Point from = placeOf(*scene, x, y);
    const rt::Point to = placeOf(*scene, toX, toY);
    driver.step(rt::join("swipe ", from.x, " ", from.y, " ", to.x, " ", to.y));
    rest();
    twin->swipeObject(*twin->getObject(x, y), *twin->getObject(toX, toY), found.direction);
    quiet.presenter->settle();
    if (!end.empty()) break;
    ASSERT_EQ(boardText(scene->board()), boardText(*twin))
        << "after move " << moves << " from " << x << "," << y;
  }
  EXPECT_EQ(end, quietEnd);
  ends += end.substr(0, end.find(" ") + 1);
  EXPECT_GT(moves, 5);
  scene->removeFromParent(true);
}

// An easy one is won, with its bonus; a hard one is lost by careless play.
TEST_F(Screen, ALevelGoesAsItDoesWithoutPictures) {
  for (int level : {1, 15}) {
    SCOPED_TRACE(level);
    playBoth(level);
  }
  EXPECT_EQ(ends, "completeGame failGame ");
}

TEST_F(Screen, ADeveloperCanRepeatALevel) {
  rt::Driver(*engine, singleton->bus()).wait(0.5);
  ASSERT_TRUE(isReady);
  const rt::Ref<PlayScene> scene = rt::make<PlayScene>(*singleton, 1);
  engine->stage->addChild(scene);
  GameConfig::PSEUDO_RANDOM_ENABLED = true;
  GameConfig::PSEUDO_RANDOM_SEED = 5;
  // The board, and what is drawn around it.
  const auto play = [&] {
    scene->playLevel(1, 3);
    return rt::join(boardText(scene->board()), MathUtil::random());
  };
  const std::string first = play();
  EXPECT_EQ(play(), first);
  GameConfig::PSEUDO_RANDOM_RANDOM_SEED = true;
  EXPECT_NE(play(), first);
  GameConfig::PSEUDO_RANDOM_ENABLED = GameConfig::PSEUDO_RANDOM_RANDOM_SEED = false;
  EXPECT_NE(play(), play());
  scene->removeFromParent(true);
}

}  // namespace
}  // namespace match
