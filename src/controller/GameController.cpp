#include "controller/GameController.h"

#include "controller/BoardTouch.h"
#include "controller/gestures/Match3SwipeGestureRecognizer.h"
#include "controller/gestures/TapGestureRecognizer.h"

namespace match {

GameController::GameController(ViewServices& services, MetaGame& game, int seed)
    : _game(game),
      _random(seed),
      _view(rt::make<GameView>(services, rt::make<rt::Container>())),
      _board(rt::make<Board>(
          BoardSurroundings{services.bus, *_view, _random, _config, _flags, game, &services.engine.timers})),
      _gestureManager(rt::make<GestureManager>(_view->container())),
      _clickSelectorController(rt::make<ClickSelectorController>(services, *_board, _view->container())) {
  _gestureManager->addGestureRecognizer(rt::make<Match3SwipeGestureRecognizer>());
  _gestureManager->addGestureRecognizer(rt::make<TapGestureRecognizer>());
  _gestureManager->on<&GameController::onSwipe>(GestureEvent::SWIPE, *this);
  _gestureManager->on<&GameController::onTap>(GestureEvent::TAP, *this);
}

void GameController::onDispose() {
  _gestureManager->dispose();
  _clickSelectorController->dispose();
  _board->dispose();
  _view->container().removeFromParent(true);
  _view->dispose();
  rt::Object::onDispose();
}

void GameController::reset() {
  _board->reset();
}

void GameController::setContainer(rt::Container* parent) {
  reset();
  _view->container().removeFromParent();
  if (parent) parent->addChild(&_view->container());
}

void GameController::onSwipe(rt::Event& event) {
  // Then the touches are the booster's.
  if (_game.isBoosterActive()) return;
  const GestureEvent& swipe = GestureEvent::of(event);
  const BoardTouch::Pair pair = BoardTouch::getSwipeObject(swipe, *_board);
  if (!pair || !_game.maySwipe(*pair.first, *pair.second)) return;
  _board->swipeObject(*pair.first, *pair.second, swipe.swipeDirection);
  _clickSelectorController->reset();
}

void GameController::onTap(rt::Event& event) {
  if (!_board->interactable() || _game.isBoosterActive()) return;
  const GameSprite* sprite = BoardTouch::findGameSpriteParent(GestureEvent::of(event).beginTarget.get());
  if (sprite && sprite->model()) _clickSelectorController->select(*sprite->model());
}

}  // namespace match
