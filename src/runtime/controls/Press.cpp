/*
 * Makes pressers give up a finger, either upwards from the touched object or downwards through a
 * whole tree.
 */
#include "runtime/controls/Press.h"

#include "runtime/stage/Container.h"

namespace rt {

void takeTouch(const Touch& touch, const DisplayObject& taker) {
  for (DisplayObject* at = touch.target(); at; at = at->parent()) {
    auto* presser = at == &taker ? nullptr : dynamic_cast<Presser*>(at);
    if (presser) presser->losePress();
  }
}

void losePresses(DisplayObject& top) {
  if (auto* presser = dynamic_cast<Presser*>(&top)) presser->losePress();
  auto* container = dynamic_cast<Container*>(&top);
  // From the last child down, so that one that removes itself shifts none still to come.
  for (int i = container ? container->childCount() : 0; i-- > 0;) {
    if (DisplayObject* child = container->childAt(i)) losePresses(*child);
  }
}

}  // namespace rt
