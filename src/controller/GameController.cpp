/*
 * Builds the view, the board and the helpers for gestures, tap selection and boosters, and passes
 * input between them. Raw touches press pieces and hurry the bonus, while recognized gestures
 * reach onSwipe and onTap, which lead to a swap on the board or to the selector. While a booster
 * is active both gesture handlers stand back. prepareLevel readies config and random numbers.
 */
#include "controller/GameController.h"

#include "config/GameConfig.h"
#include "controller/BoardTouch.h"
#include "controller/gestures/Match3SwipeGestureRecognizer.h"
#include "controller/gestures/TapGestureRecognizer.h"
#include "model/MatchManager.h"
#include "runtime/core/Log.h"

namespace match {

GameController::GameController(ViewServices& services, MetaGame& game, SessionFlagsVO& flags, int seed)
    : _engine(services.engine),
      _game(game),
      _random(seed),
      _view(rt::make<GameView>(services, rt::make<rt::Container>())),
      _board(rt::make<Board>(
          BoardSurroundings{services.bus, *_view, _random, _config, flags, game, &services.engine.timers})),
      _gestureManager(rt::make<GestureManager>(_view->container())),
      _clickSelectorController(rt::make<ClickSelectorController>(services, *_board, _view->container())),
      _boosterManager(rt::make<BoosterManager>(services, *_board, game, _view->container())) {
  _gestureManager->addGestureRecognizer(rt::make<Match3SwipeGestureRecognizer>());
  _gestureManager->addGestureRecognizer(rt::make<TapGestureRecognizer>());
  _gestureManager->on<&GameController::onSwipe>(GestureEvent::SWIPE, *this);
  _gestureManager->on<&GameController::onTap>(GestureEvent::TAP, *this);
  _view->container().on<&GameController::onTouch>("touch", *this);
  // Listens on the stage as well as on the view's container, so that touches beside the board
  // count for the bonus.
  _engine.stage->on<&GameController::onStageTouch>("touch", *this);
}

void GameController::onDispose() {
  // The helpers go before the board and the view that they work on: the selector, for one, still
  // has to take its highlight out of the container.
  _boosterManager->dispose();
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

void GameController::prepareLevel() {
  // Comes first, as the random settings read below are taken from the config.
  refreshConfig();
  MathUtil::pseudoRandom = GameConfig::PSEUDO_RANDOM_ENABLED;
  // Without pseudo random numbers nothing is seeded here, and _random carries on from where it
  // was.
  if (!MathUtil::pseudoRandom) return;
  if (GameConfig::PSEUDO_RANDOM_RANDOM_SEED) {
    // Drawn before the generators are seeded and stored in the setting, so the log line and both
    // seedings below use the same number.
    GameConfig::PSEUDO_RANDOM_SEED = static_cast<int>(MathUtil::random(false) * RandomUtil::MODULUS);
  }
  rt::logInfo("the level's seed is ", GameConfig::PSEUDO_RANDOM_SEED);
  MathUtil::setSeed(GameConfig::PSEUDO_RANDOM_SEED);
  // Both generators start from the one seed, so the logged number is enough to set them the same
  // way again.
  _random = RandomUtil(GameConfig::PSEUDO_RANDOM_SEED);
}

void GameController::setContainer(rt::Container* parent) {
  // The board is cleared before the view changes its place; a null parent just takes the view off
  // the stage.
  reset();
  _view->container().removeFromParent();
  if (parent) parent->addChild(&_view->container());
}

// The piece under the finger answers at once.
void GameController::onTouch(rt::Event& event) {
  const rt::Touch* touch = rt::Touch::on(event, _view->container());
  // Moving keeps the piece pressed. Any other phase lets go of it, and only a new touch goes on to
  // press another.
  if (!touch || touch->phase() == rt::TouchPhase::moved) return;
  if (_pressed) _pressed->letGo();
  _pressed = nullptr;
  if (touch->phase() != rt::TouchPhase::began) return;
  GameSprite* sprite = BoardTouch::findGameSpriteParent(dynamic_cast<rt::DisplayObject*>(event.target()));
  // By now the old piece has been let go, so a touch on an empty or fixed spot leaves nothing
  // pressed.
  if (!sprite || !sprite->model() || !sprite->model()->interactable()) return;
  _pressed = sprite;
  sprite->press();
}

// Wherever it is: a tap shortens the bonus, and ends it where it brings no points.
void GameController::onStageTouch(rt::Event& event) {
  const rt::Touch* touch = rt::Touch::on(event, *_engine.stage);
  if (!touch || touch->phase() != rt::TouchPhase::began || !BoardPace::isBonus(*_board)) return;
  _config.SCORE_REMOVAL_ENABLED ? _board->rules().skipFanFare() : _view->hurry();
}

void GameController::onSwipe(rt::Event& event) {
  // Then the touches are the booster's.
  if (_game.isBoosterActive()) return;
  const GestureEvent& swipe = GestureEvent::of(event);
  const BoardTouch::Pair pair = BoardTouch::getSwipeObject(swipe, *_board);
  // Both pieces must exist before they are dereferenced; a swipe over the edge ends here. The game
  // then has its say on the move, for example to hold the player to certain pieces.
  if (!pair || !_game.maySwipe(*pair.first, *pair.second)) return;
  _board->swipeObject(*pair.first, *pair.second, swipe.swipeDirection);
  // A swipe overrides a tap selection, so a later tap starts afresh instead of pairing with the
  // old piece.
  _clickSelectorController->reset();
}

void GameController::onTap(rt::Event& event) {
  if (!_board->interactable() || _game.isBoosterActive()) return;
  const GameSprite* sprite = BoardTouch::findGameSpriteParent(GestureEvent::of(event).beginTarget.get());
  // A sprite may have no model, and then the tap is ignored and the selection stays.
  if (sprite && sprite->model()) _clickSelectorController->select(*sprite->model());
}

}  // namespace match
