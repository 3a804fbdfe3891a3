#include "logic/MatchSpawner.h"

#include <array>

#include "app/NotificationType.h"
#include "logic/ObjectBreakerUtil.h"
#include "model/GameObjectFactory.h"
#include "model/MatchManager.h"

namespace match {
namespace {

using Type = GameObjectType;

struct Earned {
  Type special = Type::NONE;
  std::string_view sound;
};

// A row of four makes what breaks a column, and the other way round.
Earned earnedBy(MatchType type) {
  switch (type) {
    case MatchType::MATCH_4_COLUMN:
      return {Type::ROW_BREAKER, "sound_create_row_column"};
    case MatchType::MATCH_4_ROW:
      return {Type::COLUMN_BREAKER, "sound_create_row_column"};
    case MatchType::MATCH_5:
      return {Type::RAINBOW, "sound_create_rainbow"};
    case MatchType::MATCH_L:
      return {Type::BOMB_BREAKER, "sound_create_bomb"};
    case MatchType::MATCH_T:
      return {Type::X_BREAKER, "sound_create_x"};
    case MatchType::MATCH_B:
    case MatchType::MATCH_DOUBLEFLY:
      return {Type::CANDY_BUTTERFLY, "sound_create_rainbow"};
    default:
      return {};
  }
}

// Seconds until pieces one cell away break, two cells away, and so on.
constexpr std::array<double, 9> WAVE = {0.3, 0.305, 0.31, 0.315, 0.32, 0.325, 0.33, 0.335, 0.34};

// How the combination is seen to break. A piece whose bubble takes the hit keeps its own look.
void setLook(GameObject& piece, BreakType look) {
  if (!piece.modifier() || !piece.modifier()->explodable()) piece.breakType = look;
}

void fly(MatchCombo& match, Type held) {
  for (const rt::Ref<GameObject>& piece : match.matches) piece->disarm();
  match.matchPiece->morphType = BreakType::BUTTERFLY;
  match.matchPiece->arm(held);
  match.matchPiece->explode();
}

}  // namespace

rt::Ref<GameObject> MatchSpawner::spawnFromMatch(MatchCombo& match) {
  if (match.matches.empty() || !match.matchPiece) return nullptr;
  GameObject* spot = match.matchPiece.get();
  // A rainbow would hide in a display case; it is made beside it.
  if (match.type == MatchType::MATCH_5 && match.matches.size() > 1 &&
      _board.getObject(spot->xGrid(), spot->yGrid(), Type::DISPLAY_CASE)) {
    spot = match.matches[1].get();
  }
  if (spot->type() == Type::COOKIE_BOX || spot->type() == Type::MATCH_EXPLODER) return nullptr;
  const Earned earned = earnedBy(match.type);
  if (earned.special == Type::NONE) return nullptr;

  constexpr NotificationType::Name created = NotificationType::CREATE_MATCH_BONUS_FROM_MOVE;
  if (_board.bus().hasEventListener(created)) {
    _board.bus().dispatchEventWith(created, false, rt::Value::object({{"type", toText(match.type)}}));
  }
  if (match.matchPiece->modifier()) return nullptr;
  _board.presenter().playSound(earned.sound);
  ObjectRecord record;
  record.type = earned.special;
  record.xGrid = spot->xGrid();
  record.yGrid = spot->yGrid();
  record.color = spot->color();
  // The picture shows how the pieces of the match come together.
  record.data = rt::Value(static_cast<rt::Object*>(&match));
  rt::Ref<GameObject> special = GameObjectFactory::createModel(record, _board);
  special->setColor(spot->color());
  _board.rules().maxSpawnManager().addMaxSpawnNumber(earned.special);
  return special;
}

void MatchSpawner::releaseTwoButterflies(MatchCombo& match) {
  rt::Ref<GameObject> third = spawnFromMatch(match);
  for (const rt::Ref<GameObject>& piece : match.matches) piece->arm();
  ObjectBreakerUtil::breakArray(match.matches);
  if (!third) return;
  _board.addObject(third);
  third->explode();
}

void MatchSpawner::applyBreakerFromMatch(MatchCombo& match) {
  using Break = ObjectBreakerUtil;
  GameObject& piece = *match.matchPiece;
  const bool isRainbow =
      match.type >= MatchType::MATCH_RAINBOW && match.type <= MatchType::MATCH_RAINBOW_BUTTERFLY;
  if (isRainbow || match.type == MatchType::MATCH_RAINBOW_BOMB || match.type == MatchType::MATCH_RAINBOW_X) {
    piece.morphType = BreakType::RAINBOW;
  }
  switch (match.type) {
    case MatchType::MATCH_RAINBOW:
      return Break::breakTheSameColor(piece);
    case MatchType::MATCH_RAINBOW_PLUS_FIVE_SECONDS: {
      const bool isFirst = match.matches[0]->type() == Type::PLUS_FIVE_SECONDS;
      match.matches[isFirst ? 0 : 1]->forceExplode();
      return Break::breakTheSameColor(piece);
    }
    case MatchType::MATCH_RAINBOW_RAINBOW:
      setLook(piece, BreakType::DOUBLE_RAINBOW);
      for (const rt::Ref<GameObject>& each : match.matches) _board.presenter().playEffect(*each, "swell");
      return Break::breakAllWithTime(piece, WAVE);
    case MatchType::MATCH_RAINBOW_LINEBREAKER:
      return Break::morphTheSameColorTo(piece, std::array{Type::ROW_BREAKER, Type::COLUMN_BREAKER});
    case MatchType::MATCH_RAINBOW_BUTTERFLY:
      Break::morphTheSameColorTo(piece, std::array{Type::CANDY_BUTTERFLY});
      return Break::breakTheSameColor(piece);
    case MatchType::MATCH_RAINBOW_BOMB:
      return Break::morphTheSameColorTo(piece, std::array{Type::GENERIC_BOMB_BREAKER});
    case MatchType::MATCH_RAINBOW_X:
      return Break::morphTheSameColorTo(piece, std::array{Type::GENERIC_X_BREAKER});
    case MatchType::MATCH_ROWFLY:
      return fly(match, Type::ROW_BREAKER);
    case MatchType::MATCH_COLFLY:
      return fly(match, Type::COLUMN_BREAKER);
    case MatchType::MATCH_BOMBFLY:
      return fly(match, Type::BOMB_BREAKER);
    case MatchType::MATCH_XFLY:
      return fly(match, Type::X_BREAKER);
    case MatchType::MATCH_DOUBLEFLY:
      return releaseTwoButterflies(match);
    case MatchType::MATCH_LINEBREAKER_LINEBREAKER:
      setLook(piece, BreakType::CROSS);
      return Break::breakCross(piece, 1);
    case MatchType::MATCH_LINEBREAKER_BOMB:
      setLook(piece, BreakType::BIG_CROSS);
      return Break::breakCrossSynced(piece, 2);
    case MatchType::MATCH_LINEBREAKER_X:
    case MatchType::MATCH_X_X:
      setLook(piece, BreakType::EIGHT_DIRECTION);
      return Break::break8Direction(piece);
    case MatchType::MATCH_BOMB_BOMB:
      setLook(piece, BreakType::BIG_BOMB);
      return Break::breakDiamond(piece, Break::BOMB_RAD + 1);
    case MatchType::MATCH_BOMB_X:
      setLook(piece, BreakType::BOMB_X);
      Break::breakDiamond(piece, Break::BOMB_RAD);
      return Break::break8Direction(piece);
    default:
      return;
  }
}

}  // namespace match
