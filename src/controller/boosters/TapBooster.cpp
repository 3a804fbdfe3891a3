/*
 * Turns a tap gesture into a call of choose(), with the piece that was seen and the cell under the
 * finger. The subclass calls accept() once it has a target; that sets `activated`, and further
 * taps are dropped.
 */
#include "controller/boosters/TapBooster.h"

#include "app/NotificationType.h"
#include "controller/BoardTouch.h"
#include "controller/gestures/TapGestureRecognizer.h"
#include "model/MatchManager.h"
#include "model/pieces/GlassObject.h"
#include "view/GameView.h"

namespace match {

void TapBooster::onCreated() {
  AbstractBooster::onCreated();
  _gestures.removeGestureRecognizers();
  _gestures.addGestureRecognizer(rt::make<TapGestureRecognizer>());
  _gestures.on<&TapBooster::onTap>(GestureEvent::TAP, *this);
}

void TapBooster::onTap(rt::Event& event) {
  if (activated || !_board.interactable()) return;
  _services.bus.dispatchEventWith(NotificationType::BOOSTER_START);
  const GestureEvent& tap = GestureEvent::of(event);
  const GameSprite* sprite = BoardTouch::findGameSpriteParent(tap.beginTarget.get());
  const rt::Ref<GameObject> tapped = sprite ? sprite->model() : nullptr;
  if (!tapped) return;
  rt::Ref<GameObject> cell = tapped;
  // Only a piece with a master can cover other cells. The part under the finger is looked up on
  // the same layer and taken only if it shares that master; otherwise the cell stays the tapped
  // piece.
  if (tap.endPoint && tapped->findMaster()) {
    GameObject* under = BoardTouch::objectAt(_services.view->container().globalToLocal(*tap.endPoint), _board,
                                             tapped->layer());
    if (under && under->findMaster() == tapped->findMaster()) cell = under;
  }
  choose(*tapped, *cell);
}

void TapBooster::accept(GameObject& target) {
  if (GameObject* glass = _board.rules().GetGlass(target))
    static_cast<GlassObject*>(glass)->fromBooster = true;
  activated = true;
  _services.bus.dispatchEventWith(NotificationType::TAP);
}

}  // namespace match
