/*
 * Runs a level from loading to its end: it owns the board, the view that shows it and the display
 * above, and turns touches into swaps. Touches arrive from the stage and become cells of the view;
 * a choice or a drag ends in swipe(), which hands the move to the board. Frames drive the view's
 * clock, and the view in turn lets the board take its steps. Results come back as events on the
 * bus, and nextLevel() then leads into playLevel() again.
 */
#include "ui/PlayScene.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "assets/Sounds.h"
#include "config/TextManager.h"
#include "model/MatchManager.h"
#include "model/level/LevelDictionary.h"
#include "model/level/LevelLoader.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

// A finger that has gone this far means the neighbour on that side.
constexpr double SWIPE_LENGTH = BoardShow::CELL * 0.45;
constexpr double MARGIN = 14;

}  // namespace

const std::vector<std::string> PlayScene::SCENES = {"game", "particle", "background_0"};

PlayScene::PlayScene(Shop& shop, int seed) : _shop(shop), _random(seed) {
  setName("play");
}

void PlayScene::onCreated() {
  _background = rt::make<rt::Image>(_shop.texture("background_0"));
  _background->setTouchable(false);
  // Nothing shines through it. Mixing the whole screen would cost more than all the rest.
  _background->setBlendMode(rt::BlendMode::none);
  addChild(_background);
  // The view has to exist before the board, which is given a reference to it; the order of adding
  // also puts the display over the board.
  _show = rt::make<BoardShow>(_shop);
  _show->setName("board");
  addChild(_show);
  _hud = rt::make<Hud>(_shop);
  addChild(_hud);
  _board = rt::make<Board>(BoardSurroundings{_bus, *_show, _random, _config, _flags, _game, &_engine.timers});

  _engine.stage->on<&PlayScene::layOut>("resize", *this);
  _engine.stage->on<&PlayScene::onEnterFrame>("enterFrame", *this);
  _engine.stage->on<&PlayScene::onTouch>("touch", *this);
  _bus.on<&PlayScene::onGlazeBurst>(NotificationType::GLAZE_BURST, *this);
  _bus.on<&PlayScene::onBeforeFailGame>(NotificationType::BEFORE_FAIL_GAME, *this);
  _bus.on<&PlayScene::onCompleteGame>(NotificationType::COMPLETE_GAME, *this);
  _bus.on<&PlayScene::onFailGame>(NotificationType::FAIL_GAME, *this);
  _board->events.on<&PlayScene::onShuffling>(BoardEventType::SHUFFLING, *this);
}

void PlayScene::onDispose() {
  if (_board) _board->dispose();
  rt::Container::onDispose();
}

void PlayScene::playLevel(int episode, int game) {
  LevelLoader::loadLevel(episode, game);
  const rt::Ref<LevelDef> level = LevelDictionary::find(LevelDef::id(episode, game));
  // Leaves before anything is changed, so the level played so far stays the current one.
  if (!level) {
    rt::logError("there is no level ", episode, "_", game);
    return;
  }
  _episode = episode;
  _level = game;
  _board->paused = false;
  if (!_board->loadLevel(*level)) return;
  // A swipe before the level has begun would be a move for nothing.
  _board->rules().setGameState(GameState::PLACING_BOOSTERS);
  // The board's size is known only after loading, and the scale depends on it.
  layOut();
  _hud->show(*_board);
  _bus.dispatchEventWith(NotificationType::START_GAME_MUSIC);
  _show->setAlpha(0);
  _engine.plain.tween(*_show, 0.3).to("alpha", 1);
  // The start waits until the view has faded in, which takes 0.3 s; the bonus is given out before
  // the board begins.
  _engine.pausable.after(0.35, *this, [this] {
    _bus.dispatchEventWith(NotificationType::DISPATCH_PREGAME_BONUS);
    _board->start();
  });
}

void PlayScene::layOut() {
  const double width = _engine.stage->stageWidth(), height = _engine.stage->stageHeight();
  if (_background->texture()) {
    _background->fitTexture();
    // Back to 1 first, so that the sizes read next are the picture's own and not those of the last
    // layout.
    _background->setScale(1);
    const double cover = std::max(width / _background->width(), height / _background->height());
    _background->setScale(cover);
    _background->setPosition((width - _background->width()) / 2, (height - _background->height()) / 2);
  }
  const double across = _board->width() * BoardShow::CELL, down = _board->height() * BoardShow::CELL;
  // Before a level is loaded the board has no size; the background is laid out all the same.
  if (across <= 0) return;
  const double top = Hud::HEIGHT + 2 * MARGIN;
  // Shrinks a board that doesn't fit but doesn't enlarge a small one. A board 900 units wide on a
  // stage of 720 gets (720 - 42) / 900, about 0.75, if the height allows it.
  const double scale = std::min({1.0, (width - 3 * MARGIN) / across, (height - top - 3 * MARGIN) / down});
  _show->setScale(scale);
  _show->setPosition((width - across * scale) / 2, top + (height - top - down * scale) / 2);
  _hud->setPosition((width - Hud::WIDTH) / 2, MARGIN);
}

void PlayScene::onEnterFrame(rt::Event& event) {
  // A long frame is cut to the longest step, so that pieces don't jump after a hitch. While paused
  // the view stands still, but the display is refreshed.
  if (!_engine.pausable.isPaused()) _show->advance(std::min(event.data().number(), rt::longestStep));
  _hud->refresh(*_board);
}

void PlayScene::onTouch(rt::Event& event) {
  const rt::Touch* touch = rt::Touch::on(event, *_engine.stage);
  if (!touch) return;
  const rt::Point point = touch->positionIn(*_show);
  if (touch->phase() == rt::TouchPhase::began) choose(point);
  if (touch->phase() == rt::TouchPhase::moved) drag(point);
  if (touch->phase() == rt::TouchPhase::ended) _pressed = nullptr;
}

// The second of two neighbours swaps at once; any other sweet is chosen instead.
void PlayScene::choose(rt::Point point) {
  int x = 0, y = 0;
  GameObject* piece = _show->cellAt(point, x, y) ? _board->getObject(x, y) : nullptr;
  // Remembered before the old choice is cleared; from here on, each way out leaves nothing chosen
  // unless the code below chooses anew.
  GameObject* chosen = _chosen.get();
  _chosen = nullptr;
  _pressed = nullptr;
  _show->select(nullptr);
  if (!piece || !_board->interactable()) return;
  if (chosen && Board::isNeighbor(*chosen, *piece)) return swipe(*chosen, *piece);
  if (!piece->interactable()) return;
  _pressed = piece;
  _start = point;
  // A second tap on the chosen piece takes the mark off, but it stays pressed and can still be
  // dragged.
  if (chosen == piece) return;
  _chosen = piece;
  _show->select(piece);
}

void PlayScene::drag(rt::Point point) {
  GameObject* piece = _pressed.get();
  const rt::Point way = point - _start;
  if (!piece || std::max(std::abs(way.x), std::abs(way.y)) < SWIPE_LENGTH) return;
  // Let go at once, so one press gives at most one swap however far the finger goes on.
  _pressed = nullptr;
  // The longer direction wins, and a tie goes sideways. Screen y runs down and rows run up: a way
  // of 0.1 cells right and 0.5 up means the neighbour at y + 1.
  const bool across = std::abs(way.x) >= std::abs(way.y);
  const int x = piece->xGrid() + (across ? (way.x > 0 ? 1 : -1) : 0);
  const int y = piece->yGrid() + (across ? 0 : (way.y > 0 ? -1 : 1));
  GameObject* other = _board->isOnBoard(x, y) ? _board->getObject(x, y) : nullptr;
  if (other) swipe(*piece, *other);
}

void PlayScene::swipe(GameObject& first, GameObject& second) {
  _chosen = nullptr;
  _show->select(nullptr);
  _board->swipeObject(first, second, first.directionTo(second));
}

void PlayScene::onGlazeBurst() {
  Sounds::playSound(Sounds::SOUND_LEVEL_WIN);
  call("sweet_success");
  _engine.pausable.after(1, *this,
                         [this] { _bus.dispatchEventWith(NotificationType::END_GAME_BONUS_START); });
}

void PlayScene::onBeforeFailGame() {
  call("out_of_moves");
  _engine.pausable.after(1.2, *this, [this] {
    // Somebody may have gone on.
    if (!_board->rules().playing()) _bus.dispatchEventWith(NotificationType::FAIL_GAME);
  });
}

void PlayScene::call(std::string_view key) {
  // The middle of the board in the view's own units; the view's matrix turns it into this scene's,
  // where the display is.
  const double across = _board->width() * BoardShow::CELL, down = _board->height() * BoardShow::CELL;
  _hud->call(TextManager().getText(key), _show->matrix().apply({across / 2, down / 2}));
}

void PlayScene::onShuffling() {
  _board->registerShuffleAnimationCompleteCallback();
  Sounds::playSound(Sounds::SOUND_PIECES_SHUFFLING);
  // By now the pieces have their new grid places, so sending each sprite to its own piece's cell
  // shows the shuffle.
  for (const rt::Ref<GameObject>& piece : _board->objects()) {
    if (piece) _show->addPosition(*piece, piece->xGrid(), piece->yGrid());
  }
  _engine.pausable.after(0.5, *this, [this] {
    // Cleared before the events go out, so that listeners find the shuffle over.
    _board->shuffling = false;
    _bus.dispatchEventWith(NotificationType::SHUFFLE_ANIMATION_COMPLETE);
    _board->send(BoardEventType::SHUFFLE_ANIMATION_COMPLETE);
  });
}

void PlayScene::onCompleteGame() {
  nextLevel(true);
}

void PlayScene::onFailGame() {
  nextLevel(false);
}

// Lets the end be seen for 0.8 s and fades the view out; playLevel() brings it back. A lost level
// is played again.
void PlayScene::nextLevel(bool won) {
  _engine.plain.tween(*_show, 0.4).delay(0.8).to("alpha", 0).owner(*this).then([this, won] {
    if (!won) return playLevel(_episode, _level);
    // The next one, or the first of the next episode, or from the start again.
    for (const auto& [episode, game] : {std::pair(_episode, _level + 1), std::pair(_episode + 1, 1)}) {
      // Loaded before it is looked up, as in playLevel(). If level 15 of episode 1 was the last
      // there, 1_16 isn't found and 2_1 is tried; if that is missing too, the game goes back to
      // 1_1.
      LevelLoader::loadLevel(episode, game);
      if (LevelDictionary::find(LevelDef::id(episode, game))) return playLevel(episode, game);
    }
    playLevel(1, 1);
  });
}

}  // namespace match
