/*
 * Remembers one tapped piece and marks it with a single image that is moved from piece to piece.
 * select() decides what a tap means, and reset() drops both piece and image; a board change or the
 * start of a booster calls reset() too.
 */
#include "controller/ClickSelectorController.h"

#include "app/NotificationType.h"
#include "assets/Sounds.h"
#include "model/GameObjectUtil.h"

namespace match {
namespace {

constexpr double SIZE = GameObjectUtil::BLOCK_SIZE;
// The highlight breathes.
constexpr double PULSE_SCALE = 1.07;
constexpr double PULSE_TIME = 0.45;

}  // namespace

ClickSelectorController::ClickSelectorController(ViewServices& services, Board& board,
                                                 rt::Container& container)
    : _services(services), _board(board), _container(container) {
  _board.events.on<&ClickSelectorController::reset>(BoardEventType::CHANGE, *this);
  _services.bus.on<&ClickSelectorController::reset>(NotificationType::BOOSTER_START, *this);
  _services.assets.on<&ClickSelectorController::refreshPiece>(AssetManager::TEXTURES_RESTORED, *this);
}

// Clears the selection first, so that the highlight doesn't stay behind in the container, which
// belongs to someone else.
void ClickSelectorController::onDispose() {
  reset();
  rt::Object::onDispose();
}

void ClickSelectorController::select(GameObject& object) {
  // A piece that can't be moved may still react to a tap; either way the current selection stays.
  if (!object.interactable()) {
    if (object.tapable()) object.onTap();
    return;
  }
  // The selection is held weakly and a board change clears it, so these references keep both
  // pieces for the length of the swap.
  const rt::Ref<GameObject> selected = _selected.get(), tapped(&object);
  if (selected == tapped) return reset();
  // A tap on a piece that isn't a neighbor falls through and moves the selection there.
  if (selected && Board::isNeighbor(*selected, *tapped)) {
    _board.swipeObject(*selected, *tapped);
    return reset();
  }
  _selected = tapped;
  highlight(*tapped);
  // Not by way of the bus: there a tap is what tutorials wait for.
  Sounds::playSound(Sounds::SOUND_GEM_DRAG);
}

void ClickSelectorController::reset() {
  _selected = nullptr;
  if (_highlight) _highlight->removeFromParent(true);
  _highlight = nullptr;
}

void ClickSelectorController::highlight(const GameObject& object) {
  // Built only after a reset; otherwise the same image moves on with its pulse still running.
  if (!_highlight) {
    const rt::Ref<rt::Texture> texture = _services.texture("piece_selector_0");
    // Without the texture the piece stays selected, and a second tap still works, just without a
    // highlight.
    if (!texture) return;
    _highlight = rt::make<rt::Image>(texture);
    _highlight->setName("piece_selector");
    _highlight->setTouchable(false);
    _highlight->setOwnSize(SIZE, SIZE);
    // The pivot in the middle makes it grow evenly to all sides and lets it be placed by its
    // center.
    _highlight->setPivot(SIZE / 2, SIZE / 2);
    _services.engine.pausable.tween(*_highlight, PULSE_TIME)
        .to("scale", PULSE_SCALE)
        .ease(rt::Ease::sineInOut)
        .repeat(-1)
        .yoyo();
  }
  _container.addChild(_highlight);
  _highlight->setPosition(GameObjectUtil::fromXGridToX(object.xGrid()),
                          GameObjectUtil::fromYGridToY(object.yGrid(), _board));
}

// What was drawn anew may have come to lie above it.
void ClickSelectorController::refreshPiece() {
  if (_highlight) _container.addChild(_highlight);
}

}  // namespace match
