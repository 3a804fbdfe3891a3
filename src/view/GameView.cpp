/*
 * Lays out what surrounds the pieces of the board in play: clipping, floor, mask and two
 * containers for passing effects. The constructor puts these containers on the shared one and
 * enters the view in the services. Once created, it listens to the animation queue, to frames and
 * to restored textures, and the queue's reports carry the turn on. Clip areas, floor and mask
 * follow from the board's size, so initClipRect sets them together.
 */
#include "view/GameView.h"

#include "assets/AssetManager.h"
#include "model/Board.h"
#include "view/AnimationManager.h"
#include "view/effect/CompanionEffect.h"
#include "view/effect/EndGameBonusEffect.h"
#include "view/effect/GameEffectManager.h"

namespace match {
namespace {

// Their pictures reach beyond their cells, over the board's edge too.
constexpr Layer NOCLIP_LAYERS[] = {Layer::ENDS, Layer::GLASS};

}  // namespace

GameView::GameView(ViewServices& services, rt::Ref<rt::Container> container)
    : AbstractGameView(services, std::move(container)),
      _effects(rt::make<rt::Container>()),
      _blasts(rt::make<rt::Container>()),
      _stars(rt::make<EndGameBonusEffect>(services)),
      _companion(rt::make<CompanionEffect>(services)) {
  _tiles->setTouchable(false);
  layer(Layer::MASK).setTouchable(false);
  // Portals and baskets reach over pieces; a finger there means the piece.
  layer(Layer::ENDS).setTouchable(false);
  _effects->setTouchable(false);
  _blasts->setTouchable(false);
  // The order of these two calls puts effects above blasts.
  _container->addChild(_blasts);
  _container->addChild(_effects);
  _services.view = this;
}

void GameView::onCreated() {
  AnimationManager& queue = *_services.animationManager;
  queue.on<&GameView::onPreComplete>(AnimationManager::PRE_COMPLETE, *this);
  queue.on<&GameView::onComplete>(AnimationManager::COMPLETE, *this);
  _services.engine.stage->on<&GameView::onEnterFrame>("enterFrame", *this);
  _services.assets.on<&GameView::onTexturesRestored>(AssetManager::TEXTURES_RESTORED, *this);
}

void GameView::onDispose() {
  // Comes first, since it still releases both effects and empties the containers.
  boardReset();
  _stars->dispose();
  _companion->dispose();
  // Another view may have taken the entry since; that one has to stay.
  if (_services.view == this) _services.view = nullptr;
  AbstractGameView::onDispose();
}

void GameView::addEffect(rt::Ref<rt::DisplayObject> effect) {
  _effects->addChild(std::move(effect));
}

void GameView::addBlast(rt::Ref<rt::DisplayObject> blast) {
  _blasts->addChild(std::move(blast));
}

AbstractBoard* GameView::shownBoard() const {
  return _board;
}

void GameView::clear() {
  AbstractGameView::clear();
  _effects->removeChildren(0, -1, true);
  _blasts->removeChildren(0, -1, true);
}

void GameView::initClipRect() {
  if (!_board) return;
  const rt::Rect board = {0, 0, _board->width() * GameSprite::CELL, _board->height() * GameSprite::CELL};
  for (const rt::Ref<rt::Container>& layer : _layers) layer->setClip(board);
  constexpr double RIM = TilesBuilder::RIM;
  _blasts->setClip({-RIM, -RIM, board.width + 2 * RIM, board.height + 2 * RIM});
  // Has to follow the loop, which has just clipped these layers too.
  for (Layer free : NOCLIP_LAYERS) layer(free).clearClip();
  // Pieces land broad.
  constexpr double SQUASH = 8;
  // Eight units wider on either side, but not higher: pieces waiting above the top row stay hidden
  // until they fall in.
  layer(Layer::PIECES).setClip({-SQUASH, 0, board.width + 2 * SQUASH, board.height});
  buildTiles();
  buildMask();
}

void GameView::buildMask() {
  rt::Container& mask = layer(Layer::MASK);
  // The old mask goes first, so this can run again whenever the board's holes change.
  mask.removeChildren(0, -1, true);
  if (_board) mask.addChild(_tilesBuilder.buildMask(*_board));
}

void GameView::onTexturesRestored() {
  if (!_container->isVisible() || !_container->stage()) return;
  buildTiles();
  buildMask();
}

}  // namespace match
