#pragma once

#include "features/level/GameMainScreen.h"
#include "features/screens/UIManager.h"
#include "logic/BoardMoveMaker.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {

// The first level on its screen, with a player who waits for what he taps.
class LevelFixture : public testing::Test {
 protected:
  // None on the title.
  GameMainScreen* screen() const { return game.singleton().uiManager()->rootScreen()->gameScreen(); }
  Board& board() const { return game.board(); }

  bool waitFor(const std::function<bool()>& happened) const {
    for (int i = 0; i < 600 && !happened(); ++i) game.driver->wait(0.1);
    return happened();
  }
  void tap(const std::string& name) const {
    waitFor([&] {
      const rt::DisplayObject* found = game.engine->stage->find(name);
      return found && found->isVisible();
    });
    game.driver->wait(0.7);
    game.driver->step("tap " + name);
  }
  void swipe() const {
    const BoardMoveMaker::Move move = board().moveMaker().getRandomMove();
    ASSERT_TRUE(move);
    game.swipe(*move.first, *move.second);
  }
  // The next move decides.
  void comeToTheEnd(bool isWon, int movesLeft) const {
    for (const rt::Ref<LevelRequirementDef>& goal : board().goals) {
      if (isWon) goal->current = goal->value;
    }
    board().rules().setMove(board().limit->value - movesLeft - 1);
    swipe();
  }

  rt::TestFolder folder;
  RunningGame game{folder.path(), "1_1"};
};

}  // namespace match
