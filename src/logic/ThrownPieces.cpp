#include "logic/ThrownPieces.h"

#include "logic/ObjectBreakerUtil.h"
#include "model/BoardConfig.h"
#include "model/GameObjectFactory.h"

namespace match {
namespace {

using Type = GameObjectType;

// What it was to replace may have been broken meanwhile, and its cell taken by another.
void land(const rt::Ref<GameObject>& piece, GameObject& target) {
  AbstractBoard& board = piece->board();
  const GameObject* standing = board.getObject(target.xGrid(), target.yGrid());
  if (standing && standing != &target) return piece->dispose();
  piece->setCell(target.xGrid(), target.yGrid());
  board.addObjects({piece});
}

}  // namespace

std::vector<rt::Ref<GameObject>> ThrownPieces::pickTargets(GameObject& source, int count,
                                                           MatchColor avoided) {
  return ObjectBreakerUtil::customGetRandomOnNextReduce(source.board(), &source, count,
                                                        {.avoidedColor = avoided});
}

void ThrownPieces::throwOnto(GameObject& source, const rt::Ref<GameObject>& target, ObjectRecord record) {
  AbstractBoard& board = source.board();
  record.xGrid = source.xGrid();
  record.yGrid = source.yGrid();
  const rt::Ref<GameObject> piece = GameObjectFactory::createModel(record, board);
  if (!piece) return;
  target->mark(REPLACED);
  board.presenter().added(*piece);
  board.presenter().play(*piece, AnimationType::SPAWN, target.get(),
                         [piece, target] { land(piece, *target); });
}

ObjectRecord ThrownPieces::draw(AbstractBoard& board, const std::string& type, MatchColor color,
                                const rt::Value& data) {
  ObjectRecord record;
  record.type = type.empty() ? Type::MATCH_OBJECT : gameObjectType(type);
  record.color = color;
  record.data = data;
  if (type == "rand_line_breaker")
    record.type = board.random().nextNumber() < 0.5 ? Type::ROW_BREAKER : Type::COLUMN_BREAKER;
  if (type == "all_breakers") {
    const auto& all = board.config().levelEditTemplate["all_breakers_list"].members();
    record.type = Type::MATCH_OBJECT;
    if (!all.empty()) record.type = gameObjectType(all[board.random().select(all.size())].first);
  }
  if (record.type == Type::CHEESECAKE && !data) record.data = "Random";
  return record;
}

}  // namespace match
