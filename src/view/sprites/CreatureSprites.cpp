/*
 * Draws a caterpillar that can whirl away, and the cells of a snake, turned to suit their state
 * and direction. Each redraw of a snake cell first stops its tongue, then starts it again if the
 * cell is a head. From there flickLater() and flick() call each other in turn, until
 * stopFlicking() breaks the chain.
 */
#include "view/sprites/CreatureSprites.h"

#include <numbers>

#include "assets/Sounds.h"
#include "model/pieces/SnakeObject.h"

namespace match {
namespace {

constexpr double TONGUE_Y_CHANGE = 20;

// Drawn looking down, and tails looking up.
double turnOf(const SnakeObject& snake) {
  if (snake.state() == SnakeObject::State::BODY || snake.isAlone()) return 0;
  const bool isHead = snake.state() == SnakeObject::State::HEAD;
  switch (snake.direction()) {
    case Direction::N:
      // Going north, a head that is drawn looking down needs half a turn, and a tail none.
      return isHead ? 2 * GameSprite::QUARTER : 0;
    case Direction::E:
      return isHead ? -GameSprite::QUARTER : GameSprite::QUARTER;
    case Direction::W:
      return isHead ? GameSprite::QUARTER : -GameSprite::QUARTER;
    default:
      return isHead ? 0 : 2 * GameSprite::QUARTER;
  }
}

}  // namespace

bool CaterpillarSprite::showEffect(std::string_view name) {
  if (name != "transform") return false;
  rt::Container& picture = *spriteContainer();
  // Pivot and position move together, so that the picture turns about the middle of its cell
  // without jumping there.
  picture.setPivot(HALF, HALF);
  picture.setPosition(HALF, HALF);
  _services.animationFactory->caterpillarComplete({.base = rt::Ref(&picture), .callback = [] {}});
  return true;
}

void CaterpillarSprite::setSprite() {
  MatchSprite::setSprite();
  auto* picture = dynamic_cast<rt::Image*>(_displayObject.get());
  if (picture && !model()->board().isGameBoard() && isCertainColor(model()->color()))
    picture->setColor(name2Color(model()->color()));
}

const SnakeObject* SnakeSprite::snake() const {
  return dynamic_cast<const SnakeObject*>(model());
}

// A head creeps out of the cell behind it.
void SnakeSprite::onCreated() {
  constexpr double TIME = 0.25;
  MatchSprite::onCreated();
  if (!snake() || snake()->isAlone()) return;
  const rt::Ref<rt::Container>& picture = spriteContainer();
  const double home = picture->y();
  // The shift is along the sprite's own axis, which turns with it. Up in the picture is therefore
  // behind a head, whichever way it looks.
  picture->setY(home - CELL / 2);
  _services.engine.pausable.tween(*picture, TIME).to("y", home).ease(rt::Ease::backOut);
}

void SnakeSprite::setSprite() {
  // The cell may no longer be a head, and a timer left running would add a second chain of flicks.
  stopFlicking();
  if (!snake()) return;
  setRotation(turnOf(*snake()));
  if (snake()->state() == SnakeObject::State::HEAD) {
    if (!_tongue) _tongue = createImage("snake_tongue", 14, 26);
    if (_tongue) {
      _tongue->setPivot(7, 13);
      _tongue->setPosition(HALF, CELL - TONGUE_Y_CHANGE);
      // A flick that was cut short may have left it askew.
      _tongue->setRotation(0);
      // At the bottom of the pile, so that it slides out from under the head.
      addChildAt(_tongue, 0);
      flickLater();
    }
  }
  MatchSprite::setSprite();
}

void SnakeSprite::stopFlicking() {
  _next.kill();
  if (_flick) _flick->stop();
  _flick = nullptr;
  if (_tongue) _tongue->removeFromParent();
}

void SnakeSprite::flickLater() {
  _next = _services.engine.plain.after(_services.random.between(2, 4), *this, [this] { flick(); });
}

void SnakeSprite::flick() {
  constexpr double SWAY = 0.175, VOLUME = 0.1;
  if (_services.random.below(3) == 1)
    Sounds::playSound(Sounds::SOUND_SUGAR_SHRINE_CHARGE, 0, true, false, VOLUME);
  _flick = _services.engine.plain.timeline(*_tongue);
  const double home = CELL - TONGUE_Y_CHANGE;
  _flick->tween(*_tongue, 0.03).to("y", home + TONGUE_Y_CHANGE);
  _flick->tween(*_tongue, 0.03).to("rotation", SWAY);
  // The step before ends at +SWAY, so the even steps, from 0 on, swing to the other side.
  for (int i = 0; i < 11; ++i) _flick->tween(*_tongue, 0.05).to("rotation", i % 2 ? SWAY : -SWAY);
  _flick->tween(*_tongue, 0.03).to("rotation", 0);
  _flick->tween(*_tongue, 0.03).to("y", home);
  _flick->play();
  // A flick takes 0.67 in all and the shortest wait is 2, so two never overlap.
  flickLater();
}

}  // namespace match
