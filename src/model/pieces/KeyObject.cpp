/*
 * Leads a key to the gate with its number. When the key breaks, doExplode() looks for that gate,
 * sends a clone flying to it and then breaks the key itself; the gate opens only when the flight's
 * callback runs.
 */
#include "model/pieces/KeyObject.h"

#include "model/GameObjectUtil.h"
#include "model/pieces/GateObject.h"
#include "runtime/core/Numbers.h"

namespace match {

void KeyObject::onMade(const ObjectRecord& record) {
  if (const rt::Value& number = record.stored["keyNumber"]) setData(number);
}

void KeyObject::setData(const rt::Value& data) {
  GameObject::setData(data);
  _keyNumber = rt::toInt(rt::toNumber(data));
  _id = std::to_string(_keyNumber);
}

GateObject* KeyObject::findGate() const {
  GateObject* found = nullptr;
  for (GameObject* object : GameObjectUtil::findAll(GameObjectType::GATE, board())) {
    auto* gate = static_cast<GateObject*>(object);
    // The other cells of a gate keep number 0, so without isMaster() a key 0 would find them. If
    // several masters match, the last one found wins.
    if (gate->isMaster() && gate->gateNumber() == _keyNumber) found = gate;
  }
  return found;
}

// It is a look-alike that flies, for the key itself breaks.
void KeyObject::doExplode() {
  if (const rt::Ref<GateObject> gate = findGate()) {
    gate->mark(REPLACED);
    const rt::Ref<GameObject> flying = clone();
    board().presenter().playSound("sfx_key");
    board().presenter().added(*flying);
    board().presenter().play(*flying, AnimationType::KEY_FLY, gate.get(), [flying, gate] {
      flying->dispose();
      // The gate may have gone during the flight; one that is open already is left alone by
      // openGate().
      if (!gate->isDisposed()) gate->openGate();
    });
  }
  GameObject::doExplode();
}

BOARD_PIECE(KeyObject)

}  // namespace match
