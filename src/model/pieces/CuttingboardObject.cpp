/*
 * Turns the side names in its data into a bit mask, one bit for each direction, that closes()
 * reads.
 */
#include "model/pieces/CuttingboardObject.h"

namespace match {

void CuttingboardObject::setData(const rt::Value& data) {
  GameObject::setData(data);
  _sides = 0;
  for (const rt::Value& side : data.items()) {
    const Direction way = getCardinal(direction(side.text()));
    if (way != Direction::NONE) _sides |= static_cast<uint16_t>(1 << static_cast<int>(way));
  }
}

BOARD_PIECE(CuttingboardObject)

}  // namespace match
