#pragma once

#include "config/SessionFlagsVO.h"
#include "controller/ClickSelectorController.h"
#include "controller/boosters/BoosterManager.h"
#include "controller/gestures/GestureManager.h"
#include "model/Board.h"
#include "model/BoardConfig.h"
#include "model/MetaGame.h"
#include "view/GameView.h"
#include "view/ViewServices.h"

namespace match {

// Joins the one board, its view and the player's finger. A screen takes the view into its own tree for as
// long as it shows; everybody else finds the board here.
class GameController : public rt::Object {
 public:
  GameController(ViewServices& services, MetaGame& game, SessionFlagsVO& flags, int seed);

  void reset();
  // What the board goes by was changed while the game runs.
  void refreshConfig() { _config = BoardConfig::current(); }
  // Before each level: settings may have changed, and where the run is to be repeated, chance begins anew.
  void prepareLevel();
  // The screen's place for the board; none takes it out. The board is reset first.
  void setContainer(rt::Container* parent);
  Board& board() const { return *_board; }
  GameView& view() const { return *_view; }
  BoosterManager& boosterManager() const { return *_boosterManager; }

 protected:
  void onDispose() override;

 private:
  void onTouch(rt::Event& event);
  void onStageTouch(rt::Event& event);
  void onSwipe(rt::Event& event);
  void onTap(rt::Event& event);

  rt::Engine& _engine;
  MetaGame& _game;
  RandomUtil _random;
  // As it was when the level began.
  BoardConfig _config = BoardConfig::current();
  rt::Ref<GameView> _view;
  rt::Ref<Board> _board;
  rt::Ref<GestureManager> _gestureManager;
  rt::Ref<ClickSelectorController> _clickSelectorController;
  rt::Ref<BoosterManager> _boosterManager;
  rt::Weak<GameSprite> _pressed;
};

}  // namespace match
