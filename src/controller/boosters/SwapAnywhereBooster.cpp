/*
 * Lets the player swap two tapped pieces. The first tap stores a piece in _first and highlights
 * it; tapping it again takes that back, and tapping another one accepts and starts the swap. The
 * board changes only after the animation, then resettles, and the booster completes.
 */
#include "app/NotificationType.h"
#include "controller/boosters/TapBooster.h"
#include "logic/BoardSwapper.h"
#include "model/MatchManager.h"
#include "view/effect/SwapGemsEffect.h"

namespace match {

// Two pieces change places, wherever they are: one after the other is tapped. Matches that come of it break;
// no move is counted.
class SwapAnywhereBooster : public TapBooster {
 public:
  using TapBooster::TapBooster;

 protected:
  void choose(GameObject& tapped, GameObject&) override {
    if (!mayMove(tapped)) return;
    if (_first == &tapped) {
      _services.bus.dispatchEventWith(NotificationType::TAP);
      return forget();
    }
    const rt::Ref<GameSprite> sprite = GameSprite::of(&tapped);
    // If the first piece has been disposed of in the meantime, this tap counts as the first one
    // again.
    if (!_first || _first->isDisposed()) {
      // It can still be put back.
      _services.bus.dispatchEventWith(NotificationType::TAP);
      _first = &tapped;
      if (sprite) _effect->selectGem(*sprite);
      return;
    }
    accept(tapped);
    swap(tapped);
  }
  void onDispose() override {
    _effect->dispose();
    TapBooster::onDispose();
  }

 private:
  bool mayMove(const GameObject& piece) const {
    return piece.interactable() && !_board.rules().UnderGlass(piece) &&
           !_board.getObject(piece.xGrid(), piece.yGrid(), GameObjectType::DISPLAY_CASE);
  }
  void forget() {
    _effect->deselect();
    _first = nullptr;
  }
  void swap(GameObject& other) {
    _services.bus.dispatchEventWith(NotificationType::BOOSTER_ANIMATION_START);
    // forget() clears _first, and the callback runs later, so both pieces are held here.
    const rt::Ref<GameObject> first = _first, second(&other);
    forget();
    const auto swapped = [this, first, second] {
      _board.swapper().swap(*first, *second, false, false);
      _board.resettle();
      // Taken before complete(), so that the last event needs no member of this booster.
      rt::EventDispatcher& bus = _services.bus;
      complete();
      bus.dispatchEventWith(NotificationType::BOOSTER_ANIMATION_COMPLETE);
    };
    const rt::Ref<GameSprite> one = GameSprite::of(first.get()), two = GameSprite::of(&other);
    // With a sprite missing there is nothing to animate, and the swap goes through later() without
    // a delay.
    one&& two ? _effect->start(*one, *two, swapped) : later(0, swapped);
  }

  rt::Ref<GameObject> _first;
  rt::Ref<SwapGemsEffect> _effect = rt::make<SwapGemsEffect>(_services);
};

BOARD_BOOSTER(SwapAnywhereBooster)

}  // namespace match
