// What happens to one cell when a break reaches it.

#include "logic/ObjectBreakerUtil.h"

#include <algorithm>

#include "model/MatchManager.h"

namespace match {
namespace {

using Type = GameObjectType;

GameObject* liveGlass(const GameObject& object) {
  const MatchManager* rules = object.board().matchManager();
  return rules && rules->UnderGlass(object) ? rules->GetGlass(object) : nullptr;
}

void hitAsBooster(GameObject& object) {
  object.mark(FROM_BOOSTER);
  object.explode();
}

// Takes all the layers that an object or a modifier has left.
template <class Hit>
void strip(int hits, Hit hit) {
  for (int i = 0; i < std::max(hits, 1); ++i) hit();
}

void stripObject(GameObject& object) {
  strip(object.explodeNum - object.explodeCount, [&object] {
    ++object.explodeCount;
    object.forceExplode();
  });
}

bool isSugarOrRock(Type type) {
  return type == Type::CHOCOLATE_CHIP || type == Type::SUGAR || type == Type::ROCK_CANDY ||
         type == Type::FALLING_ROCK_CANDY;
}

// A soda's line strips what others only chip. Whether it dealt with the piece.
bool breakWithSoda(GameObject& source, GameObject& target, bool isBooster) {
  const rt::Ref<GameObject> glass = liveGlass(target);
  if (!isBooster && isSugarOrRock(target.type()) && !target.modifier() && !glass) {
    stripObject(target);
    return true;
  }
  if (target.type() == Type::SODA) {
    if (!target.has(EXPLODED)) isBooster ? target.explode() : target.fireOwnLine();
    return true;
  }
  if (glass) {
    stripObject(*glass);
    return true;
  }
  if (target.chargeable()) return false;
  if (target.modifier() && target.modifier()->type() == Type::CAGE) {
    const rt::Ref<GameObjectModifier> cage = target.modifier();
    strip(cage->explodeNum - cage->explodeCount, [&cage] { cage->explode(); });
    return true;
  }
  if (!isBooster && !target.breakable() &&
      (target.type() == Type::COLOR_PIE || target.type() == Type::COLOR_PIE_5)) {
    target.colorExplode(source.color());
    return true;
  }
  return false;
}

}  // namespace

bool ObjectBreakerUtil::breakObject(GameObject& source, int x, int y, double delay, bool isBooster,
                                    std::string_view effect) {
  const rt::Ref<GameObject> target = source.board().getObject(x, y);
  if (!target) {
    breakGlassAt(source.board(), x, y);
    return true;
  }
  const Type type = target->type();
  if (type == Type::STEEL || type == Type::GATE || type == Type::TAFFY) {
    if (isBooster) {
      hitAsBooster(*target);
      return true;
    }
    if (type == Type::STEEL) source.board().presenter().wiggle(*target);
    if (type != Type::TAFFY) return false;
    const bool isCovered = target->modifier() || liveGlass(*target);
    target->explode();
    return isCovered;
  }
  if (source.type() == Type::SODA && breakWithSoda(source, *target, isBooster)) return true;

  const double offset = source.animationOffset + delay;
  if (target->chargeable()) {
    target->charge(offset, isBooster);
  } else if (target->breakable()) {
    if (isBooster) target->mark(FROM_BOOSTER);
    target->explode(offset);
    if (!effect.empty()) source.board().presenter().playEffect(*target, effect);
  } else if (isBooster) {
    if (isAmong(type, SPECIAL) || isAmong(type, ONLY_EFFECT)) hitAsBooster(*target);
  } else {
    breakGlass(target.get());
  }
  return true;
}

void ObjectBreakerUtil::breakGlass(GameObject* object) {
  if (!object) return;
  if (const rt::Ref<GameObject> glass = liveGlass(*object)) glass->explode();
}

void ObjectBreakerUtil::breakGlassAt(AbstractBoard& board, int x, int y) {
  if (const rt::Ref<GameObject> glass = board.getObject(x, y, Type::GLASS)) glass->explode();
}

}  // namespace match
