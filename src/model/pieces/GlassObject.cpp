#include "model/pieces/GlassObject.h"

#include "model/GameObjectUtil.h"

namespace match {

// A blocker with layers left keeps the hit to itself.
void GlassObject::onHitWithin(GameObject& hit) {
  if (!hit.breakable()) return;
  const bool isLastHit = hit.explodeCount >= hit.explodeNum;
  if (!isLastHit && !fromBooster && !GameObjectUtil::isMatchObject(hit)) return;
  explode(hit.animationOffset);
  // Nothing holds a bottle that goes off.
  while (hit.type() == GameObjectType::SODA && explodeCount < explodeNum) {
    ++explodeCount;
    forceExplode();
  }
}

BOARD_PIECE(GlassObject)

}  // namespace match
