/*
 * Counts turns down with valid moves and sends GAME_OVER when none is left. The start comes from
 * the data if that is a number or text, and is five otherwise. Changes to the count go through
 * setTurnsLeft, which also tells the presenter.
 */
#include <algorithm>

#include "model/MatchManager.h"
#include "runtime/core/Numbers.h"

namespace match {

// Burns down with each move. The level is lost with the first one that goes out.
class CandleObject : public GameObject {
 public:
  CandleObject(AbstractBoard& board, GameObjectType type) : GameObject(board, type) {
    explodeSound = "sound_explode_candle";
  }

  void setData(const rt::Value& data) override {
    GameObject::setData(data);
    // Zero or less becomes 1, so no candle starts burnt out.
    if (data.isNumber() || data.isText()) _turnsLeft = std::max(rt::toInt(rt::toNumber(data)), 1);
  }
  void onMade(const ObjectRecord&) override {
    board().events.on<&CandleObject::onMoveDone>(BoardEventType::VALID_MOVE_COMPLETE, *this);
  }
  int turnsLeft() const override { return _turnsLeft; }
  void setTurnsLeft(int turns) override {
    _turnsLeft = turns;
    board().presenter().changed(*this);
  }
  rt::Ref<GameObject> clone() const override {
    rt::Ref<GameObject> copy = GameObject::clone();
    // Moves lower the count without touching the data, so the copy must be given the present
    // value.
    copy->setTurnsLeft(_turnsLeft);
    return copy;
  }

 private:
  void onMoveDone() {
    const MatchManager* rules = board().matchManager();
    if (spawned() || !rules || rules->move() == 0) return;
    setTurnsLeft(_turnsLeft - 1);
    // Tests for exactly zero, so a count that goes on below it sends no second event.
    if (_turnsLeft == 0) board().send(BoardEventType::GAME_OVER, this);
  }

  int _turnsLeft = 5;
};

BOARD_PIECE(CandleObject)

}  // namespace match
