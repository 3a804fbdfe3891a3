// Somebody who has never played before does only what the game shows.

#include "config/ModelManager.h"
#include "config/TextManager.h"
#include "config/TutorialDef.h"
#include "features/level/BoostSlot.h"
#include "features/map/LevelButton.h"
#include "features/map/MapScreen.h"
#include "features/screens/UIManager.h"
#include "features/store/StoreManager.h"
#include "features/tutorial/TutorialManager.h"
#include "features/tutorial/UIOverlay.h"
#include "logic/BoardGrid.h"
#include "logic/BoardMoveMaker.h"
#include "model/level/LevelDictionary.h"
#include "model/level/LevelLoader.h"
#include "runtime/core/Text.h"
#include "support/Complaints.h"
#include "support/RunningGame.h"
#include "support/TestBoard.h"
#include "support/TestFolder.h"

namespace match {
namespace {

// "3_12", a level or a cell.
std::pair<int, int> pairOf(const std::string& text) {
  return {std::stoi(text), std::stoi(text.substr(text.find('_') + 1))};
}

struct NewPlayer : testing::Test {
  const TutorialManager& tutorials() const { return *game.singleton().tutorialManager(); }
  bool tap(const std::string& what) const {
    try {
      game.driver->step("tap " + what);
      return true;
    } catch (const std::runtime_error&) {
      return false;
    }
  }
  bool tapLevel() const {
    const User& user = *game.singleton().user();
    const auto* map = dynamic_cast<MapScreen*>(game.singleton().uiManager()->rootScreen()->mapScreen());
    const LevelButton* button = map ? map->levelButton(user.unlockedLevelPure()) : nullptr;
    if (!button || !button->stage()) return false;
    // On its number.
    const rt::Rect face = button->background()->bounds(nullptr);
    return tap(rt::join(face.centre().x, " ", face.bottom() - 5));
  }
  // The swap that is shown, or a good one of their own.
  bool swap() const {
    Board& board = game.board();
    if (!board.interactable()) return false;
    if (!tutorials().active()) {
      const BoardMoveMaker::Move move = board.moveMaker().getAIMove(0);
      if (move) game.swipe(*move.first, *move.second);
      return static_cast<bool>(move);
    }
    BoardGrid grid;
    grid.read(board);
    for (const rt::Ref<GameObject>& piece : board.objects()) {
      if (!piece) continue;
      for (const Direction way : {Direction::N, Direction::E}) {
        const GameObject* other = board.getObject(piece->xGrid() + stepX(way), piece->yGrid() + stepY(way));
        if (!other || !tutorials().maySwipe(*piece, *other)) continue;
        if (!grid.isValidMove(grid.place(piece->xGrid(), piece->yGrid()), way)) continue;
        game.swipe(*piece, *other);
        return true;
      }
    }
    return false;
  }
  void act() const {
    const bool isPopup = !UiKit::instance().popups->isEmpty();
    for (const char* button : {"tutorial_button", "_nextButton", "_levelFailedButton", "_playButton"}) {
      if (tap(button)) return;
    }
    if (!isPopup && !swap()) tapLevel();
  }

  rt::TestFolder folder;
  RunningGame game{folder.path(), "", 7, "", BuildConfig{.CONSENT_ENABLED = false}};
};

TEST_F(NewPlayer, GetsThroughTheFirstLevels) {
  rt::Complaints complaints;
  std::set<std::string> taught;
  game.play({"wait 1", "tap _genericButton"});
  User& user = *game.singleton().user();
  for (int i = 0; i < 1200 && user.unlockedLevelId() < 6; ++i) {
    game.driver->wait(0.5);
    if (tutorials().active()) taught.insert(tutorials().getTutorialId());
    act();
  }
  EXPECT_EQ(user.unlockedLevelId(), 6);
  EXPECT_EQ(taught, (std::set<std::string>{"MAP_LEVEL_1", "FTUE_LEVEL_1", "MAP_LEVEL_2", "FTUE_LEVEL_2",
                                           "LEVEL_BUTTERFLY", "LEVEL_APPLE"}));
  EXPECT_TRUE(user.ftue_completed());
  EXPECT_EQ(complaints, "");
}

TEST_F(NewPlayer, FindsTheWayHoweverTheWindowTurns) {
  game.play({"resize 1280 720", "wait 1"});
  const rt::Stage& stage = *game.engine->stage;
  EXPECT_LE(stage.find("_genericButton")->bounds(nullptr).bottom(), stage.stageHeight());
  game.play({"tap _genericButton", "wait 4", "resize 640 1138", "wait 1"});
  ASSERT_TRUE(tapLevel());
  game.play({"wait 1", "resize 1280 720", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "PlayLevelPopup") << "the map's lesson is over";
  game.play({"tap generic_exit", "wait 3"});
  EXPECT_EQ(tutorials().getTutorialId(), "MAP_LEVEL_1");
  ASSERT_TRUE(tapLevel());
  game.play({"wait 1"});
  EXPECT_EQ(RunningGame::popup(), "PlayLevelPopup") << "its lower edge is lit, too";
}

// Whatever boosters are sold for a board. Lessons know them by their places.
TEST_F(NewPlayer, IsShownEachBoosterInALevelThatOffersIt) {
  std::map<std::string, int> lessons;
  for (const auto& [id, entry] : ModelManager::instance().getModel("tutorialConfig")->objects().members()) {
    const auto& tutorial = *entry.instance<TutorialDef>();
    if (id.starts_with("BOOSTER_")) lessons[rt::lowerCase(id.substr(8))] = tutorial.level;
  }
  User& user = *game.singleton().user();
  game.play({"wait 1", "tap _genericButton", "wait 2"});
  for (const StoreManager::Item& item : game.singleton().storeManager()->getStoreItems("booster")) {
    SCOPED_TRACE(item->name);
    ASSERT_TRUE(lessons.contains(item->name));
    user.setUnlockedLevel(user.getLevelId(lessons[item->name]));
    user.setCurrentLevel(user.unlockedLevel());
    user.user_game_data.tutorial_level_completed = 0;
    game.play({"send requestStartGame", "wait 2", "tap _playButton"});
    for (int i = 0; i < 20 && !tutorials().active(); ++i) game.driver->wait(1);
    const auto* overlay = dynamic_cast<UIOverlay*>(game.engine->stage->find("tutorial_overlay"));
    ASSERT_TRUE(overlay && overlay->holes().size() == 1);
    const rt::DisplayObject* shown = overlay->holes()[0].target.get();
    while (shown && !dynamic_cast<const BoostSlot*>(shown)) shown = shown->parent();
    ASSERT_TRUE(shown);
    EXPECT_EQ(dynamic_cast<const BoostSlot*>(shown)->boost(), item->name);
    game.play({"send exitGame", "wait 4"});
  }
}

TEST_F(NewPlayer, IsShownTheBoostersToChooseBeforeALevel) {
  User& user = *game.singleton().user();
  game.play({"wait 1", "tap _genericButton", "wait 2"});
  int lessons = 0;
  for (const auto& [id, entry] : ModelManager::instance().getModel("tutorialConfig")->objects().members()) {
    if (!id.starts_with("PREGAME_")) continue;
    SCOPED_TRACE(id);
    user.setUnlockedLevel(user.getLevelId(entry.instance<TutorialDef>()->level));
    user.setCurrentLevel(user.unlockedLevel());
    game.play({"send requestStartGame", "wait 2"});
    EXPECT_EQ(game.popup(), "PlayLevelPopup");
    EXPECT_EQ(tutorials().getTutorialId(), id);
    game.play({"send closePopups", "wait 3"});
    ++lessons;
  }
  EXPECT_EQ(lessons, 3);
}

// Tutorials know levels by their cells: who changes a board changes both.
TEST_F(NewPlayer, IsShownSwapsThatMatch) {
  const User& user = *game.singleton().user();
  int swaps = 0;
  for (const auto& [id, entry] : ModelManager::instance().getModel("tutorialConfig")->objects().members()) {
    const auto& tutorial = *entry.instance<TutorialDef>();
    for (int step = 0; step < tutorial.stepCount(); ++step) {
      rt::Ref<LevelDef> level;
      const TutorialStep shown = *tutorial.getStep(step);
      for (const std::string& text : shown.commands) {
        const GameCommand command = GameCommand::fromString(text);
        const rt::Value& param = command.param;
        EXPECT_TRUE(!param["text"] || TextManager().keyExists(param["text"].text())) << text;
        // Later steps stand on what the first has left.
        if (tutorial.type != TutorialDef::LEVEL || step > 0) continue;
        if (!level) {
          const std::string name = user.getLevelId(tutorial.level);
          LevelLoader::loadDefaultByEpisode(pairOf(name).first);
          LevelLoader::loadLevel(pairOf(name).first, pairOf(name).second);
          level = LevelDictionary::find(name);
          ASSERT_TRUE(level) << id;
        }
        TestBoard<> test(step + 3);
        Board& board = *test.board;
        ASSERT_TRUE(board.loadLevel(*level)) << id;
        const auto expectPiece = [&](const std::string& cell) {
          const auto [x, y] = pairOf(cell);
          const GameObject* piece = board.getObject(x, y);
          EXPECT_TRUE(piece && piece->type() != GameObjectType::EMPTY) << id << " speaks of " << cell;
        };
        // What stands beside a cell, too.
        if (std::isdigit(param["position"].text()[0])) expectPiece(param["position"].text());
        if (param["type"] != "board") continue;
        BoardGrid grid;
        grid.read(board);
        std::vector<int> open;
        for (const rt::Value& cell : param["objects"].items()) {
          expectPiece(cell.text());
          const auto [x, y] = pairOf(cell.text());
          if (std::ranges::count(param["not_clickable"].items(), cell) == 0) open.push_back(grid.place(x, y));
        }
        if (open.empty()) continue;
        ASSERT_EQ(open.size(), 2u) << id;
        const Direction way = std::abs(open[0] - open[1]) == 1 ? Direction::E : Direction::N;
        EXPECT_TRUE(grid.isValidMove(std::min(open[0], open[1]), way)) << id;
        ++swaps;
      }
    }
  }
  EXPECT_GE(swaps, 5);
}

}  // namespace
}  // namespace match
