/*
 * Fills coloured slots one by one and calls goOff of the derived class when none is left. A match
 * beside it or colorExplode brings a certain colour, while a booster fills a slot drawn by chance.
 * The marks on the object tell doExplode which of these it is, so they must be set before explode
 * and are cleared after it.
 */
#include "model/pieces/ColorFilledObject.h"

#include <algorithm>

namespace match {

void ColorFilledObject::setSlots(const std::vector<MatchColor>& colors) {
  _slots.clear();
  for (MatchColor color : colors) _slots.push_back({color});
  explodeNum = static_cast<int>(_slots.size());
}

std::vector<MatchColor> ColorFilledObject::colorsLeftList() const {
  std::vector<MatchColor> left;
  for (const Slot& slot : _slots) {
    if (!slot.isFull) left.push_back(slot.color);
  }
  return left;
}

rt::Ref<GameObject> ColorFilledObject::clone() const {
  rt::Ref<GameObject> copy = GameObject::clone();
  // The base copy does not know the slots, and without this line filled ones would be lost.
  static_cast<ColorFilledObject&>(*copy)._slots = _slots;
  return copy;
}

void ColorFilledObject::onMatchBeside(GameObject& matched) {
  // That one has no colour to give.
  if (matched.type() != GameObjectType::MATCH_EXPLODER) explodeBeside(matched);
}

void ColorFilledObject::colorExplode(MatchColor color) {
  mark(ADJACENT_MATCH);
  explodeColorInfo = color;
  explode();
}

void ColorFilledObject::explode(double offset) {
  // A full one is going off already, and its own blast reaches it too.
  if (colorsLeftList().empty()) return;
  const rt::Ref<GameObject> keep(this);
  GameObject::explode(offset);
  // Clears the marks so that another match in the same step counts, and none is mistaken for the
  // cause of a later hit.
  unmark(EXPLODED);
  unmark(ADJACENT_MATCH);
  unmark(FROM_BOOSTER);
}

bool ColorFilledObject::fill(MatchColor color) {
  // Takes the first open slot of the colour. With two red slots, one red match fills one and the
  // next match the other.
  const auto slot = std::find_if(_slots.begin(), _slots.end(),
                                 [color](const Slot& each) { return !each.isFull && each.color == color; });
  if (slot == _slots.end()) return false;
  slot->isFull = true;
  board().presenter().playSound("sound_squish");
  board().presenter().changed(*this);
  return true;
}

void ColorFilledObject::doExplode() {
  // Filled slots decide, not hits, so the count is held at zero until the object is full.
  explodeCount = 0;
  bool isFilled = false;
  if (has(ADJACENT_MATCH)) {
    isFilled = fill(explodeColorInfo);
  } else if (has(FROM_BOOSTER)) {
    const std::vector<MatchColor> left = colorsLeftList();
    // The list cannot be empty here, because explode returns early when no colour is left.
    isFilled = fill(left[board().random().select(left.size())]);
  }
  if (!isFilled) return;
  board().presenter().queueEmpty();
  if (!colorsLeftList().empty()) return board().presenter().playEffect(*this, "bump");
  explodeCount = explodeNum;
  goOff();
}

}  // namespace match
