// Breaks that find pieces by what they are, wherever they stand, and the random picks.

#include <algorithm>
#include <cmath>

#include "logic/ObjectBreakerUtil.h"
#include "model/GameObjectUtil.h"
#include "model/MatchManager.h"

namespace match {
namespace {

// Column by column, bottom up: the order in which one break sets off the next.
template <class Visit>
void forCells(const AbstractBoard& board, Visit visit) {
  for (int x = 0; x < board.width(); ++x) {
    for (int y = 0; y < board.height(); ++y) visit(x, y, rt::Ref<GameObject>(board.getObject(x, y)));
  }
}

}  // namespace

void ObjectBreakerUtil::breakTheSameColor(GameObject& source, bool isBooster) {
  const rt::Ref<GameObject> keep(&source);
  forCells(source.board(), [&](int x, int y, const rt::Ref<GameObject>& piece) {
    if (!piece || !piece->matchable() || piece->color() != source.color()) return;
    piece->morphType = source.morphType;
    breakObject(*piece, x, y, source.animationOffset, isBooster);
  });
}

void ObjectBreakerUtil::breakAllWithTime(GameObject& source, std::span<const double> delays) {
  const rt::Ref<GameObject> keep(&source);
  const double start = source.animationOffset;
  forCells(source.board(), [&](int x, int y, const rt::Ref<GameObject>& piece) {
    const double distance = std::hypot(x - source.xGrid(), y - source.yGrid());
    const auto away = std::min(static_cast<size_t>(std::floor(distance + 0.5)), delays.size());
    if (piece && piece->breakable() && !piece->chargeable()) piece->morphType = source.morphType;
    if (away == 0) return;
    const double offset = start + delays[away - 1];
    if (!piece) {
      breakGlassAt(source.board(), x, y);
    } else if (piece->chargeable()) {
      piece->charge(offset);
    } else if (piece->breakable()) {
      piece->explode(offset);
    } else {
      breakGlass(piece.get());
    }
  });
}

bool ObjectBreakerUtil::canBreakAllBonuses(const AbstractBoard& board) {
  return std::any_of(board.objects().begin(), board.objects().end(), [](const rt::Ref<GameObject>& piece) {
    return piece && GameObjectUtil::isBonusObject(*piece);
  });
}

bool ObjectBreakerUtil::breakAllBonuses(AbstractBoard& board) {
  bool found = false;
  forCells(board, [&](int, int, const rt::Ref<GameObject>& piece) {
    if (!piece || !GameObjectUtil::isBonusObject(*piece)) return;
    found = true;
    const MatchManager* rules = board.matchManager();
    if (rules && rules->UnderGlass(*piece)) {
      const rt::Ref<GameObject> glass = rules->GetGlass(*piece);
      if (glass->breakable()) glass->explode();
    } else if (piece->modifier() && piece->modifier()->explodable()) {
      rt::Ref<GameObjectModifier>(piece->modifier())->explode();
    } else {
      piece->explode();
    }
  });
  return found;
}

void ObjectBreakerUtil::breakArray(const std::vector<rt::Ref<GameObject>>& objects, bool isBooster) {
  for (const rt::Ref<GameObject>& object : objects) {
    if (!object) continue;
    if (isBooster) object->mark(FROM_BOOSTER);
    if (object->breakable()) {
      object->explode(object->animationOffset + STEP);
    } else if (isAmong(object->type(), SPECIAL) || isAmong(object->type(), ONLY_EFFECT)) {
      object->mark(FROM_BOOSTER);
      object->explode();
    } else {
      breakGlass(object.get());
    }
  }
}

void ObjectBreakerUtil::breakArrayOnNextReduce(const std::vector<rt::Ref<GameObject>>& objects) {
  for (const rt::Ref<GameObject>& object : objects) object->board().explodeQueue.push_back(object);
}

std::vector<rt::Ref<GameObject>> ObjectBreakerUtil::customGetRandomOnNextReduce(AbstractBoard& board,
                                                                                const GameObject* source,
                                                                                int count, const Pick& pick) {
  std::vector<rt::Ref<GameObject>> found;
  forCells(board, [&](int, int, const rt::Ref<GameObject>& piece) {
    if (!piece || !piece->isFamily() || piece == source || piece->hasSpecifier(NO_REPLACE_SPECIFIER)) return;
    if (pick.onlyMatchObject && piece->type() != GameObjectType::MATCH_OBJECT) return;
    if (pick.noModifier && piece->modifier()) return;
    if (pick.notExploded && (piece->has(EXPLODED) || piece->has(DIRECT_MATCH))) return;
    if (pick.notReplaced && piece->has(REPLACED)) return;
    if (pick.avoidedColor != MatchColor::NONE && piece->color() == pick.avoidedColor) return;
    if (GameObjectUtil::hasTileSpecifier(*piece, "no_replace")) return;
    if (pick.notUnderGlass && board.matchManager() && board.matchManager()->UnderGlass(*piece)) return;
    if (!pick.filter || pick.filter(*piece)) found.push_back(piece);
  });
  board.random().shuffle(found);
  if (found.size() > static_cast<size_t>(std::max(count, 0)))
    found.resize(static_cast<size_t>(std::max(count, 0)));
  return found;
}

}  // namespace match
