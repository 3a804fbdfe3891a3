/*
 * Ties a gate to the key of its number. onMade() reads number and width into the master alone, and
 * openGate(), reached from KeyObject or from the last hit, removes the whole row once. Butterflies
 * are sent to the matching key if there is one.
 */
#include "model/pieces/GateObject.h"

#include <algorithm>

#include "model/BoardConfig.h"
#include "model/GameObjectUtil.h"
#include "model/pieces/KeyObject.h"
#include "runtime/core/Numbers.h"

namespace match {

void GateObject::onMade(const ObjectRecord&) {
  const rt::Value& numbers = data()["data"];
  if (!isMaster()) return;
  _gateNumber = rt::toInt(rt::toNumber(numbers["min"]));
  // Otherwise the width of 2 from the constructor stays.
  if (const int width = rt::toInt(rt::toNumber(numbers["max"])); width > 0) _width = width;
}

void GateObject::explode(double offset) {
  // The mark is used up by the hit that it stops, so the next one without it counts.
  if (has(FROM_BOOSTER)) return unmark(FROM_BOOSTER);
  FieldObject::explode(offset);
}

void GateObject::openGate() {
  if (std::exchange(_isOpen, true)) return;
  const rt::Ref<GameObject> keep(this);
  // A full count makes FieldObject::explode() turn down further hits.
  explodeCount = explodeNum;
  // By its last hit it has been told of already.
  if (!has(COUNTED)) board().send(BoardEventType::EXPLODE, this);
  board().presenter().playSound("sfx_unlock");
  removeAll();
}

GameObject* GateObject::findKey() const {
  const auto keys = GameObjectUtil::findAll(GameObjectType::KEY, board());
  const auto key = std::find_if(keys.begin(), keys.end(), [this](const GameObject* each) {
    return static_cast<const KeyObject*>(each)->keyNumber() == _gateNumber;
  });
  return key == keys.end() ? nullptr : *key;
}

GameObject* GateObject::butterflyTarget() {
  GameObject* key = findKey();
  return key ? key : this;
}

double GateObject::butterflyScore(double score, const GameObject& butterfly) const {
  constexpr double LAST_CHOICE = -1;
  const BoardConfig::ButterflyScores::Case& own = board().config().butterfly.of(type());
  // Where the config sets checksMaster, the cells beside the master get -1 too, as their
  // _gateNumber stays 0.
  if (own.checksMaster && !(_gateNumber > 0 && findKey())) return LAST_CHOICE;
  return FieldObject::butterflyScore(score + own.isMaster, butterfly);
}

BOARD_PIECE(GateObject)

}  // namespace match
