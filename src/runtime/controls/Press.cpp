#include "runtime/controls/Press.h"

#include "runtime/stage/Container.h"

namespace rt {

void takeTouch(const Touch& touch, const DisplayObject& taker) {
  for (DisplayObject* at = touch.target(); at; at = at->parent()) {
    auto* presser = at == &taker ? nullptr : dynamic_cast<Presser*>(at);
    if (presser) presser->losePress();
  }
}

}  // namespace rt
