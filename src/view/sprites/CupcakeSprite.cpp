/*
 * Builds a cupcake from a cake and, if it has yet to be hit and takes several hits, a cream layer.
 * The first setSprite() makes the parts, and later ones only check whether the cream has to go.
 * Effects by name then move the whole or scatter crumbs.
 */
#include "view/sprites/CupcakeSprite.h"

#include "assets/ParticleName.h"

namespace match {

void CupcakeSprite::setSprite() {
  // With explodeNum 2 there is cream at count 0 and none from count 1 on.
  const bool hasCream = model()->explodeNum > 1 && model()->explodeCount == 0;
  if (_base) {
    // If the cream picture wasn't found, _icing is null and there is nothing to take off.
    if (_icing && !hasCream) loseCream();
    return;
  }
  _base = rt::make<rt::Container>();
  _base->setPivot(HALF, HALF);
  _base->setPosition(HALF, HALF);
  _cupcake = rt::make<rt::Container>();
  const std::string look = isCertainColor(model()->color()) ? model()->textureName() : "generic_cupcake";
  if (const rt::Ref<rt::Image> picture = createImage(look)) _cupcake->addChild(picture);
  // It stands on the floor of its cell.
  _cupcake->setPivot(0, CELL);
  _cupcake->setPosition(0, CELL);
  _base->addChild(_cupcake);
  if (const rt::Ref<rt::Image> cream = hasCream ? createImage("cupcake_cream") : nullptr) {
    _icing = rt::make<rt::Container>();
    _icing->addChild(cream);
    _base->addChild(_icing);
  }
  show(_base);
}

void CupcakeSprite::loseCream() {
  // Emptying the field first keeps a further setSprite() from taking the same cream off twice. The
  // callback holds the reference until the animation is done with it.
  const rt::Ref<rt::Container> cream = std::exchange(_icing, nullptr);
  _services.animationFactory->cupcakeRemoveIcing(
      {.base = _base, .cupcake = _cupcake, .icing = cream, .callback = [cream] {
         cream->removeFromParent(true);
       }});
  burst({.emitter = ParticleName::splatPS,
         .texture = ParticleName::blockerCageWhitePS,
         .scale = 1.25,
         .duration = 0.15},
        {x(), y() - HALF});
}

bool CupcakeSprite::showEffect(std::string_view name) {
  if (name == "bump") {
    _services.animationFactory->cupcakeBumped({.base = _base, .callback = [] {}});
    return true;
  }
  if (name != "break") return false;
  const rt::Point centre = {x(), y()};
  burst({.emitter = ParticleName::tinySparklesBurstPS,
         .texture = ParticleName::cakeCrumb,
         .scale = 1.25,
         .duration = 0.08},
        centre);
  // Half a cell higher than the sparkles, around the top of the cake.
  burst(
      {.emitter = ParticleName::splatPS, .texture = ParticleName::cakeCrumb, .scale = 1.5, .duration = 0.15},
      {centre.x, centre.y - HALF});
  return true;
}

}  // namespace match
