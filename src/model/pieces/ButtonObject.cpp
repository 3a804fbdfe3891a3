/*
 * Charges a button with hits and, on a tap, sets off the tiles that the button manager lists under
 * its data. The last hit primes it, the tap leads to press, and press schedules first the tiles
 * and then the button's own removal. Taps are answered by the object that master() returns, so the
 * primed flag counts there.
 */
#include "model/Board.h"
#include "model/ButtonManager.h"
#include "model/pieces/ButtonTileObject.h"
#include "model/pieces/FieldObject.h"

namespace match {

// Eight hits charge it. Then a tap sets off the tiles of its number, one after the other.
class ButtonObject : public FieldObject {
 public:
  ButtonObject(AbstractBoard& board, GameObjectType type) : FieldObject(board, type, 8) {}

  void onMatchBeside(GameObject& matched) override {
    // Asked before the base class handles the match, so the hit that completes the charge still
    // ticks and later ones are silent.
    if (const FieldObject* whole = master(); whole && whole->explodeCount < whole->explodeNum)
      board().presenter().playSound("obstacle_button_tick");
    FieldObject::onMatchBeside(matched);
  }
  bool tapable() const override {
    const auto* whole = static_cast<const ButtonObject*>(master());
    return whole && whole->_isPrimed;
  }
  void onTap() override {
    if (tapable()) static_cast<ButtonObject*>(master())->press();
  }

 protected:
  void onLastHit() override {
    _isPrimed = true;
    board().presenter().playSound("obstacle_button_charge");
    board().send(BoardEventType::BUTTON_ACTIVE, this);
    board().presenter().wait(RISING, *this, {});
  }

 private:
  // The player is to see it.
  static constexpr double RISING = 1;

  void press() {
    constexpr double SINKING = 0.1, AFTERGLOW = 1;
    // Cleared at once, so that a second tap during the waits finds the button not tapable and
    // cannot start the tiles again.
    _isPrimed = false;
    BoardPresenter& presenter = board().presenter();
    presenter.playSound("obstacle_button_click");
    board().send(BoardEventType::BUTTON_PRESSED, this);
    presenter.playEffect(*this, "press");
    const rt::Ref<ButtonObject> keep(this);
    presenter.wait(SINKING, *this, [keep] { keep->setOff(); });
    presenter.wait(SINKING + AFTERGLOW, *this, [keep] {
      // The button may have been disposed during the wait of 1.1, and then neither the event nor
      // the removal may follow.
      if (keep->isDisposed()) return;
      keep->board().send(BoardEventType::EXPLODE, keep.get());
      keep->removeAll();
    });
  }

  void setOff() {
    const auto* buttons =
        static_cast<const ButtonManager*>(static_cast<Board&>(board()).objectiveManager("button"));
    const auto* tiles = buttons ? buttons->getButtonTiles(data()["data"]) : nullptr;
    // Without a manager or tiles nothing goes off, but the second wait in press still removes the
    // button.
    if (!tiles) return;
    // Three tiles get the orders 0, 1 and 2, which they turn into delays of 0, 0.05 and 0.1. The
    // last one is told so and plays the closing sound.
    for (size_t i = 0; i < tiles->size(); ++i)
      static_cast<ButtonTileObject&>(*(*tiles)[i]).setOff(static_cast<int>(i), i + 1 == tiles->size());
  }

  bool _isPrimed = false;
};

BOARD_PIECE(ButtonObject)

}  // namespace match
