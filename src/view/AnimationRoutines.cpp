/*
 * Shows the requests that the manager takes off its queue. `routineOf` picks the first step by
 * type; a step starts its tweens on the pausable clock and has `later` bring the next one when
 * their time is up. The flow thus hangs on that call and not on the tweens, which others may end.
 * What has to last from step to step is kept in the play and its request, and `end` closes the
 * play, at once where there is nothing to show.
 */
#include <cmath>

#include "app/display/DisplayUtils.h"
#include "assets/Sounds.h"
#include "model/GameObjectUtil.h"
#include "runtime/stage/Image.h"
#include "view/AnimationDropUtil.h"
#include "view/AnimationManager.h"
#include "view/GameView.h"
#include "view/effect/GameEffectManager.h"

// How each kind of request is shown. Every routine leads to `end` by way of `later`.
namespace match {
namespace {

using rt::Ease;

double secondsFor(MoveEase ease, double cells) {
  // Three cells take 0.4 seconds from rest, 0.25 at full speed and 0.375 at the even pace.
  switch (ease) {
    case MoveEase::DROP_ACC:
      return AnimationDropUtil::getDropAccTime(cells);
    case MoveEase::DROP_LINEAR:
      return AnimationDropUtil::getDropLinearTime(cells);
    default:
      return cells / AnimationConfig::BLOCK_MOVE_SPEED;
  }
}

// None is the usual one.
rt::EaseFunction easeOf(MoveEase ease) {
  if (ease == MoveEase::NONE) return {};
  if (ease == MoveEase::DROP_LINEAR)
    return [](double elapsed, double, double, double total) { return elapsed / total; };
  // Both drop curves ignore the start and the change they are given and return the share of the
  // way covered. This one rests on the same formula as `getDropAccTime`, so time and curve have to
  // change together.
  return [](double elapsed, double, double, double total) {
    return AnimationDropUtil::dropAccEase(elapsed, total);
  };
}

// The scale at which something that measures `now` measures `wanted`.
double scaleFor(double wanted, double now, double scale) {
  // Something 68 wide at scale 1 that shall be 34 wide gets 0.5. A size of zero gives 0 instead of
  // a division by zero.
  return now > 0 ? scale * wanted / now : 0;
}

void removeAfter(rt::Tweens& tweens, rt::DisplayObject& shown, double seconds) {
  // The call is tied to the object shown and not to a play, so the removal doesn't depend on how
  // the play ends.
  tweens.after(seconds, shown, [&shown] { shown.removeFromParent(true); });
}

}  // namespace

using Manager = AnimationManager;

Manager::Step Manager::routineOf(const Animation& request) {
  static constexpr struct {
    AnimationType type;
    Step start;
  } ROUTINES[] = {
      {AnimationType::POSITION, &Manager::animatePosition},
      {AnimationType::SHRINK, &Manager::animateShrink},
      {AnimationType::ALPHA, &Manager::animateAlpha},
      {AnimationType::BREAK_MODIFIER, &Manager::animateBreakModifier},
      {AnimationType::BOUNCE, &Manager::animateBounce},
      {AnimationType::CHANGE_COLOR, &Manager::animateChangeColor},
      {AnimationType::TELEPORT, &Manager::animateTeleport},
      {AnimationType::TELEPORT_IN, &Manager::animateTeleportIn},
      {AnimationType::SPAWN, &Manager::animateSpawn},
      {AnimationType::FLYER_SPAWN, &Manager::animateSpawn},
      {AnimationType::FADE_IN_SPAWN, &Manager::animateFadeInSpawn},
      {AnimationType::KEY_FLY, &Manager::animateKey},
      {AnimationType::MOVE_TO, &Manager::animateMoveTo},
      {AnimationType::SNAKE_EGG_SPAWN, &Manager::animateSnakeEggSpawn},
      {AnimationType::WIGGLE, &Manager::animateWiggle},
      {AnimationType::HIGHLIGHT_WIGGLE, &Manager::animateHighlightWiggle},
      {AnimationType::HOLD_BOARD, &Manager::animateHoldBoard},
      {AnimationType::SPIN_DISAPPEAR, &Manager::animateSpinDisappear},
      {AnimationType::POWERUP, &Manager::animatePowerup},
      {AnimationType::NONE, &Manager::end},
  };
  for (const auto& routine : ROUTINES) {
    if (routine.type == request.type) return routine.start;
  }
  // A type that isn't in the table is left to the sprite; a new one that needs a routine has to be
  // entered above.
  return &Manager::animateFromSprite;
}

void Manager::animateFromSprite(Play& play) {
  // Nothing that holds the turn lasts that long: its end was forgotten or has got lost.
  constexpr double TOO_LONG = 5;
  if (!play.request->play) {
    // With neither a `play` nor a length nobody could tell when it is over, so it ends at once.
    if (play.request->length <= 0) return end(play);
    later(play, _services.engine.pausable, play.request->length, &Manager::end);
    return play.sprite->showMotion(*play.request);
  }
  // Booked before the call, for `play` may report its end right away; booked afterwards, it would
  // give a next step to a play that is already over.
  later(play, _services.engine.pausable, TOO_LONG, &Manager::end);
  play.request->play();
}

void Manager::animatePosition(Play& play) {
  Animation& way = *play.request;
  GameSprite& sprite = *play.sprite;
  const GameObject* model = sprite.model();
  // The row can't be turned into a position without the model's board, and an empty way has no
  // front.
  if (!model || way.positions.empty()) return end(play);
  const Animation::Cell cell = way.positions.front();
  // The cell is taken off as its leg begins. Cells that `addPosition` appends meanwhile land
  // behind it and are found when the leg is done.
  way.positions.erase(way.positions.begin());
  way.endPoint = {GameObjectUtil::fromXGridToX(cell.x), GameObjectUtil::fromYGridToY(cell.y, model->board())};

  // Measured from where the sprite is now and not from the last cell: 136 units at 68 a cell are 2
  // cells.
  const double cells =
      std::hypot(way.endPoint.x - sprite.x(), way.endPoint.y - sprite.y()) / GameSprite::CELL;
  const double seconds = secondsFor(way.manner.ease, cells);
  // Adds up over all legs, so that the landing fits the whole fall. An even move adds nothing and
  // therefore ends without a landing.
  if (way.manner.ease != MoveEase::NONE) play.fallen += cells;
  _services.engine.pausable.tween(sprite, seconds)
      .delay(way.manner.delay)
      .to("x", way.endPoint.x)
      .to("y", way.endPoint.y)
      .ease(easeOf(way.manner.ease))
      .owner(play)
      .onStart([this, &play] { tell(play.request->manner.startEventType); });
  // The tween waits out the delay first, so the next step has to count it too.
  later(play, _services.engine.pausable, way.manner.delay + seconds, &Manager::animatePositionComplete);
}

void Manager::animatePositionComplete(Play& play) {
  Animation& way = *play.request;
  GameSprite& sprite = *play.sprite;
  // Whatever has held it up, it stands where the board has it; unless it is on a new way already.
  if (sprite.animation() == &way) sprite.setPosition(way.endPoint.x, way.endPoint.y);
  if (!way.positions.empty()) {
    // The delay belongs to the first leg. The following ones run at top speed, since a fresh start
    // from rest would make the piece halt at each cell; a way that began at the even pace speeds
    // up here as well.
    way.manner.delay = 0;
    way.manner.ease = MoveEase::DROP_LINEAR;
    return animatePosition(play);
  }
  end(play);
}

// It swells with the hit and is gone in no time.
void Manager::animateShrink(Play& play) {
  constexpr double TIME = 0.2;
  // The curve first runs below zero, away from the goal: on the way from scale 1 to 0, a value of
  // -0.18 means 1.18.
  static const rt::EaseFunction POP =
      rt::easeFromSegments({{0, -0.2, -0.18}, {-0.18, -0.16, 0.3}, {0.3, 0.8, 1}});
  const Animation& request = *play.request;
  GameSprite& sprite = *play.sprite;
  // The goals are worked out from the size the sprite has now, before the delay has passed.
  _services.engine.pausable.tween(sprite, TIME)
      .delay(request.manner.delay)
      .to("scaleX", scaleFor(request.width, sprite.width(), sprite.scaleX()))
      .to("scaleY", scaleFor(request.height, sprite.height(), sprite.scaleY()))
      .ease(POP)
      .owner(play)
      .onStart([this, &play] {
        // Made when the tween starts, so that the effect keeps to the delay and comes with the
        // pop.
        if (play.sprite->matchEffectOn) _services.gameEffectManager->createMatchEffectOnSprite(*play.sprite);
      });
  later(play, _services.engine.pausable, request.manner.delay + TIME, &Manager::animateShrinkComplete);
}

void Manager::animateShrinkComplete(Play& play) {
  const GameObject* model = play.sprite->model();
  // After 1 hit of 2 the sprite stays, and `end` shows its next stage; after the second, or
  // without a model, `end` removes it.
  play.isLast = !model || model->explodeCount >= model->explodeNum;
  end(play);
}

void Manager::animateAlpha(Play& play) {
  const GameObject* model = play.sprite->model();
  // A gate takes its time.
  const double seconds = model && model->type() == GameObjectType::GATE ? 1 : 0.1;
  _services.engine.pausable.tween(*play.sprite, seconds).to("alpha", play.request->alpha);
  later(play, _services.engine.pausable, seconds, &Manager::animateAlphaComplete);
}

void Manager::animateAlphaComplete(Play& play) {
  // Off the stage before `end`, so the request's callbacks find the sprite without a parent.
  play.sprite->removeFromParent();
  end(play);
}

void Manager::animateBreakModifier(Play& play) {
  constexpr double TIME = 0.1;
  const bool isBubble = play.request->modifierType == GameObjectType::BUBBLE;
  // Whatever isn't a bubble sounds like a cage.
  Sounds::playSound(isBubble ? Sounds::SOUND_EXPLODE_BUBBLE : Sounds::SOUND_EXPLODE_CAGE);
  // What the piece wears fades, not the piece. With nothing worn the time still passes, and the
  // end comes as usual.
  if (rt::Container* worn = play.sprite->modContainer())
    _services.engine.pausable.tween(*worn, TIME).to("alpha", play.request->alpha);
  later(play, _services.engine.pausable, TIME, &Manager::animateBreakModifierComplete);
}

void Manager::animateBreakModifierComplete(Play& play) {
  rt::Container* worn = play.sprite->modContainer();
  // Only the contents go, and the container stays on the sprite. With `noRemove` they stay too, at
  // the alpha they have reached.
  if (worn && play.sprite->model() && !play.request->noRemove) worn->removeChildren(0, -1, true);
  end(play);
}

void Manager::animateBounce(Play& play) {
  // `time` is one way: a length of 1 gives 0.5 up and 0.5 back, hence the doubled wait below.
  const double seconds = play.request->time;
  _services.engine.pausable.tween(*play.sprite, seconds).to("scale", 1.5).repeat(1).yoyo();
  later(play, _services.engine.pausable, 2 * seconds, &Manager::end);
}

namespace {

// Seconds for one direction, so out and in again take 1 second together.
constexpr double FADE = 0.5;

}  // namespace

// The object has its new colour already, and shows it as it comes back.
void Manager::animateChangeColor(Play& play) {
  _services.gameEffectManager->changeColorEffect(*play.sprite);
  animateTeleport(play);
}

void Manager::animateTeleport(Play& play) {
  // The picture is faded and not the sprite, whose own alpha stays as it was.
  if (rt::Container* picture = play.sprite->spriteContainer())
    _services.engine.pausable.tween(*picture, FADE).to("alpha", 0);
  later(play, _services.engine.pausable, FADE, &Manager::animateTeleportStepTwo);
}

void Manager::animateTeleportStepTwo(Play& play) {
  rt::Container* picture = play.sprite->spriteContainer();
  if (!picture || !play.sprite->model()) return end(play);
  _services.engine.pausable.tween(*picture, FADE).to("alpha", 1);
  later(play, _services.engine.pausable, FADE, &Manager::end);
  // The look changes here because the picture is at its faintest, with the fade back just begun.
  play.sprite->update();
}

void Manager::animateTeleportIn(Play& play) {
  // The sprite starts at scale 0 and alpha 0, which `queueAnimation` has set.
  _services.engine.pausable.tween(*play.sprite, FADE).to("alpha", 1).to("scale", 1);
  later(play, _services.engine.pausable, FADE, &Manager::animateTeleportInComplete);
}

void Manager::animateTeleportInComplete(Play& play) {
  play.sprite->update();
  end(play);
}

void Manager::animateMoveTo(Play& play) {
  moveTo(play, play.request->length > 0 ? play.request->length : 0.7);
}

// Sparks stream out behind it.
void Manager::animateKey(Play& play) {
  constexpr double SPEED = 300;
  const double seconds = play.request->length > 0 ? play.request->length : 1;
  const rt::Point way = play.request->endPoint - rt::Point{play.sprite->x(), play.sprite->y()};
  const auto trail = _services.gameEffectManager->addParticleToSprite(*play.sprite, seconds);
  trail->setPosition(GameSprite::HALF, GameSprite::HALF);
  // The direction of flight is turned round by the two minus signs: for a key that flies straight
  // to the right, the angle is half a turn and the sparks go left.
  trail->settings().emitAngle.value = std::atan2(-way.y, -way.x);
  trail->settings().speed.value = SPEED;
  moveTo(play, seconds);
}

void Manager::moveTo(Play& play, double seconds) {
  const rt::Point end = play.request->endPoint;
  _services.engine.pausable.tween(*play.sprite, seconds).to("x", end.x).to("y", end.y);
  later(play, _services.engine.pausable, seconds, &Manager::end);
}

void Manager::animateSpawn(Play& play) {
  const double seconds = play.request->length > 0 ? play.request->length : 0.7;
  const rt::Point end = play.request->endPoint;
  rt::Tweens& tweens = _services.engine.pausable;
  tweens.tween(*play.sprite, seconds).to("x", end.x).to("y", end.y).ease(Ease::quadInOut);
  // What flies often stays small enough to see the board.
  const double near = play.request->type == AnimationType::FLYER_SPAWN ? 1.35 : 2;
  // One pass up and one back fill the time exactly: of 0.7 seconds the sprite grows for 0.35, and
  // it has its normal size again on arrival.
  tweens.tween(*play.sprite, seconds / 2).to("scale", near).repeat(1).yoyo();
  later(play, tweens, seconds, &Manager::end);
}

void Manager::animateFadeInSpawn(Play& play) {
  play.sprite->setAlpha(0);
  // The fade takes a second whatever the request's length, while the flight and the end follow
  // `animateSpawn`.
  _services.engine.pausable.tween(*play.sprite, 1).to("alpha", 1);
  animateSpawn(play);
}

void Manager::animateSnakeEggSpawn(Play& play) {
  constexpr double TILT = 0.35;
  GameSprite& sprite = *play.sprite;
  rt::Tweens& tweens = _services.engine.pausable;
  // The delays line up so that the turns don't overlap: tilted at 0.25, over to the other side at
  // 0.75, upright at 1. Growth runs beside them until 1 and is undone by 1.4, when the end comes.
  tweens.tween(sprite, 0.25).to("rotation", TILT);
  tweens.tween(sprite, 0.5).delay(0.25).to("rotation", -TILT);
  tweens.tween(sprite, 0.25).delay(0.75).to("rotation", 0);
  tweens.tween(sprite, 1).to("scale", 1.5);
  tweens.tween(sprite, 0.4).delay(1).to("scale", 1);
  later(play, tweens, 1.4, &Manager::end);
}

void Manager::animateWiggle(Play& play) {
  const Animation& request = *play.request;
  GameSprite& sprite = *play.sprite;
  rt::Tweens& tweens = _services.engine.pausable;
  // With a time of 0.2 and 3 repeats the shaking lasts 0.6 and the way home another 0.2, so the
  // end comes at 0.8. `repeat` counts all passes, which is why the tween is given one fewer.
  const double home = sprite.x(), passes = request.time * request.repeat;
  tweens.tween(sprite, request.time)
      .to("x", home + 1 + _services.random.unit() * 10)
      .ease(Ease::expoInOut)
      .repeat(request.repeat - 1);
  tweens.tween(sprite, request.time).delay(passes).to("x", home);
  later(play, tweens, passes + request.time, &Manager::end);
}

// It lights up, shakes and grows before it throws.
void Manager::animateHighlightWiggle(Play& play) {
  constexpr double GROWING = 0.2, HELD = 0.15, SHRINKING = 0.15, GROWN = 1.3;
  constexpr int SHAKES = 3;
  GameSprite& sprite = *play.sprite;
  rt::Tweens& tweens = _services.engine.pausable;
  const double home = sprite.x();
  // Three shakes of a third each fill the growing time. They leave the sprite off its place, so
  // the next tween but one brings it home.
  tweens.tween(sprite, GROWING / SHAKES).to("x", home + 8).ease(Ease::expoInOut).repeat(SHAKES - 1);
  tweens.tween(sprite, GROWING).to("scale", GROWN);
  tweens.tween(sprite, HELD).delay(GROWING).to("x", home);
  // The scales are read now, before the growing has begun, and so it returns to the size it came
  // with, separately for each axis. The whole takes 0.2 + 0.15 + 0.15 = 0.5 seconds.
  tweens.tween(sprite, SHRINKING)
      .delay(GROWING + HELD)
      .to("scaleX", sprite.scaleX())
      .to("scaleY", sprite.scaleY());
  _services.gameEffectManager->sparkleExplode(sprite);
  later(play, tweens, GROWING + HELD + SHRINKING, &Manager::end);
}

void Manager::animateHoldBoard(Play& play) {
  // Nothing moves, the turn just waits. `setLength` puts half the length into `duration`, so 3
  // seconds are stored as 1.5 and doubled here.
  later(play, _services.engine.pausable, 2 * play.request->duration, &Manager::end);
}

void Manager::animateSpinDisappear(Play& play) {
  const Animation& request = *play.request;
  rt::Tweens& tweens = _services.engine.pausable;
  tweens.tween(*play.sprite, request.duration).to("scale", request.scale).to("rotation", request.rotation);
  // The second half goes on to twice the scale and rotation while it fades. The step after it is
  // the one used for shrinking, so a sprite with hits left stays.
  tweens.tween(*play.sprite, request.duration)
      .delay(request.duration)
      .to("alpha", 0)
      .to("scale", 2 * request.scale)
      .to("rotation", 2 * request.rotation);
  later(play, tweens, 2 * request.duration, &Manager::animateShrinkComplete);
}

namespace {

constexpr double GATHERING = 0.25;

}  // namespace

// The pieces of a match fly together, and out of a burst of light grows what they have become.
void Manager::animatePowerup(Play& play) {
  GameSprite& sprite = *play.sprite;
  const GameObject* model = sprite.model();
  const auto* match = model ? model->data().instance<MatchCombo>() : nullptr;
  const GameSprite* centre = match ? GameSprite::of(match->matchPiece.get()) : nullptr;
  // These checks come before the alpha is set to 0, so a special without a match or a centre isn't
  // left invisible.
  if (!centre || !_services.view) return end(play);
  const rt::Point target = {std::trunc(centre->x()), std::trunc(centre->y())};
  GameView& view = *_services.view;
  rt::Tweens& tweens = _services.engine.pausable;
  sprite.setAlpha(0);
  // Booked before the pictures are touched: should one of them fail, step two still comes, and it
  // is what brings the alpha back.
  later(play, tweens, GATHERING, &Manager::animatePowerupStepTwo);

  bool isFirst = true;
  for (const rt::Ref<GameObject>& piece : match->matches) {
    const GameSprite* gathered = GameSprite::of(piece.get());
    rt::Container* container = gathered ? gathered->spriteContainer() : nullptr;
    // A piece without a picture is passed over and doesn't count as the first.
    if (!container || container->childCount() == 0) continue;
    // Each has its own end, for the sprite may not live to see it.
    const rt::Ref<rt::DisplayObject> picture = container->childAt(0);
    // Taken before the picture changes its parent, for afterwards its old place on the screen
    // would be lost.
    const rt::Matrix place = picture->matrixTo(&view.effects());
    const rt::Point middle = picture->bounds(picture.get()).centre();
    view.addEffect(picture);
    picture->setMatrix(place);
    // With the pivot in the middle it shrinks towards its centre. The position is then set to
    // where that centre was, or the picture would jump.
    picture->setPivot(middle.x, middle.y);
    picture->setPosition(place.apply(middle).x, place.apply(middle).y);
    tweens.tween(*picture, GATHERING).to("x", target.x).to("y", target.y);
    tweens.tween(*picture, 0.2).delay(0.15).to("scale", 0.1);
    if (isFirst) tweens.tween(*picture, 0.1).delay(GATHERING).to("alpha", 0);
    // The first picture stays 0.1 seconds longer to fill the spot while the light comes up, and is
    // gone at 0.35. The others vanish at 0.25, halfway through their shrinking.
    removeAfter(tweens, *picture, isFirst ? GATHERING + 0.1 : GATHERING);
    isFirst = false;
  }

  const auto light = rt::make<rt::Image>(_services.texture("circlePS"));
  DisplayUtils::movePivotToCenter(*light);
  light->setPosition(target.x, target.y);
  light->setScale(0);
  view.addEffect(light);
  // The light grows from 0.25 to 0.55 and fades from 0.4 on, so both are done when it is removed
  // at 0.55.
  tweens.tween(*light, 0.3).delay(GATHERING).to("scale", 2);
  tweens.tween(*light, 0.15).delay(0.4).to("alpha", 0);
  removeAfter(tweens, *light, 0.55);
}

void Manager::animatePowerupStepTwo(Play& play) {
  rt::Tweens& tweens = _services.engine.pausable;
  _services.gameEffectManager->sparkleExplode(*play.sprite);
  play.sprite->setScale(0.1);
  tweens.tween(*play.sprite, 0.3).to("scale", 1).ease(Ease::backOut);
  tweens.tween(*play.sprite, 0.1).to("alpha", 1);
  // Doesn't wait for the 0.3 seconds of growth: the turn may go on while the special is still
  // swelling.
  end(play);
}

}  // namespace match
