/*
 * Moves what lies on conveyor belts one belt onward after a valid move. init collects the belts
 * and the leaps between separate ones, and numberLines gives connected belts a common groupId. On
 * the event, findHeldLines first marks the lines that must stand still, then the loads of the
 * others are gathered and carried. These steps ask targetOf where a belt leads, so they agree on
 * leaps.
 */
#include "model/ConveyorBeltManager.h"

#include <algorithm>
#include <set>

#include "logic/ObjectBreakerUtil.h"
#include "model/pieces/ConveyorBeltObject.h"
#include "runtime/core/Numbers.h"

namespace match {

ConveyorBeltManager::ConveyorBeltManager(Board& board) : _board(board) {
  board.events.on<&ConveyorBeltManager::onMoveDone>(BoardEventType::VALID_MOVE_COMPLETE_CONVEYOR_BELT, *this);
}

void ConveyorBeltManager::reset() {
  _belts.clear();
  _leaps.clear();
  _lines = 0;
}

void ConveyorBeltManager::init() {
  reset();
  if (!_board.level()) return;
  for (const rt::Value& entry : _board.level()->data.items()) {
    if (entry["type"].text() != toText(GameObjectType::CONVEYOR_BELT)) continue;
    auto key = [&](const char* column, const char* row) {
      return _board.getKey(rt::toInt(rt::toNumber(entry[column])), rt::toInt(rt::toNumber(entry[row])));
    };
    _leaps.emplace(key("from_column", "from_row"), key("to_column", "to_row"));
  }
  for (const rt::Ref<GameObject>& object : _board.layer(getLayerIdFromType(GameObjectType::CONVEYOR_BELT))) {
    if (object && object->type() == GameObjectType::CONVEYOR_BELT)
      _belts.emplace_back(static_cast<ConveyorBeltObject*>(object.get()));
  }
  numberLines();
}

ConveyorBeltObject* ConveyorBeltManager::targetOf(const ConveyorBeltObject& belt) const {
  const auto leap = _leaps.find(belt.key());
  if (leap == _leaps.end()) return belt.getNext();
  // Undoes the key: at a width of 9, key 31 is column 4, row 3.
  const int x = leap->second % _board.width(), y = leap->second / _board.width();
  return static_cast<ConveyorBeltObject*>(_board.getObject(x, y, GameObjectType::CONVEYOR_BELT));
}

// Whoever leads into a line belongs to it.
void ConveyorBeltManager::numberLines() {
  // If a walk from B numbers B and C as 1, a later start at A takes 2, meets B and turns all 2s
  // into 1. A ring stops at its own number.
  for (const rt::Ref<ConveyorBeltObject>& first : _belts) {
    if (first->groupId > 0) continue;
    const int number = ++_lines;
    ConveyorBeltObject* belt = first.get();
    for (; belt && belt->groupId == 0; belt = targetOf(*belt)) belt->groupId = number;
    if (!belt || belt->groupId == number) continue;
    for (const rt::Ref<ConveyorBeltObject>& each : _belts) {
      if (each->groupId == number) each->groupId = belt->groupId;
    }
  }
}

// By what can't be carried, and where two things would come into one cell.
std::vector<bool> ConveyorBeltManager::findHeldLines() const {
  // Merged lines leave numbers without belts, so the size follows _lines; entry 0 stays unused, as
  // numbers start at 1.
  std::vector<bool> held(static_cast<size_t>(_lines) + 1);
  std::set<const ConveyorBeltObject*> entered;
  for (const rt::Ref<ConveyorBeltObject>& belt : _belts) {
    const GameObject* piece = _board.getObject(belt->xGrid(), belt->yGrid());
    const ConveyorBeltObject* target = targetOf(*belt);
    const bool isStuck = piece && !piece->movable() && !piece->transportable();
    // A target that leads nowhere counts as crowded, so in a line from A to B to C that ends at C,
    // B holds the whole line. The insert fails when a second belt enters the same target.
    const bool isCrowded = target && (!targetOf(*target) || !entered.insert(target).second);
    if (isStuck || isCrowded) held[static_cast<size_t>(belt->groupId)] = true;
  }
  return held;
}

void ConveyorBeltManager::onMoveDone() {
  if (_belts.empty()) return;
  const std::vector<bool> held = findHeldLines();
  struct Load {
    rt::Ref<GameObject> object;
    const ConveyorBeltObject *belt, *target;
  };
  // Loads are gathered before any is moved; carrying at once would let a piece reach the next belt
  // and be picked up again there.
  std::vector<Load> loads;
  for (const rt::Ref<ConveyorBeltObject>& belt : _belts) {
    const ConveyorBeltObject* target = targetOf(*belt);
    if (held[static_cast<size_t>(belt->groupId)] || !target) continue;
    _board.presenter().playEffect(*belt, "run");
    for (Layer layer : {Layer::PIECES, Layer::UNDER}) {
      if (GameObject* object = _board.getObject(belt->xGrid(), belt->yGrid(), layer))
        loads.push_back({rt::Ref<GameObject>(object), belt.get(), target});
    }
  }
  for (const Load& load : loads) carry(*load.object, *load.belt, *load.target);
}

// Over a gap it leaves the one cell and comes into the other as if the belt went on between them.
void ConveyorBeltManager::carry(GameObject& load, const ConveyorBeltObject& belt,
                                const ConveyorBeltObject& target) const {
  // The cell from which the target is entered. For neighbours it is the belt's own cell, and the
  // slide is skipped.
  const int x = target.xGrid() + stepX(target.from()), y = target.yGrid() + stepY(target.from());
  if (x != belt.xGrid() || y != belt.yGrid()) {
    _board.presenter().slideOut(load, belt.xGrid() + stepX(belt.to()), belt.yGrid() + stepY(belt.to()));
    _board.removeReference(load);
    load.setCell(x, y);
    _board.presenter().changed(load);
  }
  ObjectBreakerUtil::moveObjectTo(load, target.xGrid(), target.yGrid());
}

}  // namespace match
