/*
 * Turns a type or a record into a board object through tables indexed by the type's number. A
 * record goes the whole way: bare object, cell, modifier, data, specifiers, colour, and last the
 * kind's own onMade(). A copy skips all that: the kind's copy constructor takes over its state,
 * and joinBoard() ties it to the new board. Modifiers come from a short list of their own,
 * searched by type.
 */
#include "model/GameObjectFactory.h"

#include <algorithm>

#include "model/Board.h"

namespace match {

// Each kind is defined in another file, so its specialisations must be declared before the tables
// below take their addresses.
#define KIND(constant, text, layer, type, can, groups, ...)            \
  class type;                                                          \
  template <>                                                          \
  rt::Ref<GameObject> makePiece<type>(AbstractBoard&, GameObjectType); \
  template <>                                                          \
  rt::Ref<GameObject> copyPiece<type>(const GameObject&);
#include "model/types/GameObjectTypes.def"

// For rows that name the base class itself, which has no file with BOARD_PIECE.
template <>
rt::Ref<GameObject> makePiece<GameObject>(AbstractBoard& board, GameObjectType type) {
  return rt::make<GameObject>(board, type);
}
template <>
rt::Ref<GameObject> copyPiece<GameObject>(const GameObject& piece) {
  return rt::make<GameObject>(piece);
}

class BubbleModifier;
class CageModifier;
class SnakeEggModifier;
template <>
rt::Ref<GameObjectModifier> makeModifier<BubbleModifier>(GameObject&, const rt::Value&);
template <>
rt::Ref<GameObjectModifier> makeModifier<CageModifier>(GameObject&, const rt::Value&);
template <>
rt::Ref<GameObjectModifier> makeModifier<SnakeEggModifier>(GameObject&, const rt::Value&);

namespace {

struct ModifierMaker {
  GameObjectType type;
  rt::Ref<GameObjectModifier> (*make)(GameObject&, const rt::Value&);
};
// A new modifier needs a row here: joinBoard() rebuilds what a piece wears through this list and
// uses the result unchecked.
constexpr ModifierMaker MODIFIERS[] = {{GameObjectType::BUBBLE, &makeModifier<BubbleModifier>},
                                       {GameObjectType::CAGE, &makeModifier<CageModifier>},
                                       {GameObjectType::SNAKE_EGG, &makeModifier<SnakeEggModifier>}};

using Maker = rt::Ref<GameObject> (*)(AbstractBoard&, GameObjectType);

// The rows must stand in the order of the enum's values, the first at 1. Index 0 has no maker, so
// createModel() turns NONE away before it gets here.
constexpr Maker MAKERS[] = {
    nullptr,
#define KIND(constant, text, layer, type, can, groups, ...) &makePiece<type>,
#include "model/types/GameObjectTypes.def"
};

// Same order as MAKERS. copyPiece casts without a check, so the index has to come from the
// object's own type.
constexpr rt::Ref<GameObject> (*COPIERS[])(const GameObject&) = {
    nullptr,
#define KIND(constant, text, layer, type, can, groups, ...) &copyPiece<type>,
#include "model/types/GameObjectTypes.def"
};

// A colour that objects on the board wait for as their last one comes
// more often by this share of all weights.
constexpr double LAST_COLOR_BOOST = 0.3;

ColorWeights boosted(const ColorWeights& weights, const std::vector<MatchColor>& wanted) {
  ColorWeights result = weights;
  // Taken from the weights before any boost, so each wanted colour gains the same. Four colours of
  // 10 give 12: a single wanted one rises to 22 of 52, from 25% to about 42%. A colour of weight 0
  // stays out even if wanted.
  const double boost = weights.total() * LAST_COLOR_BOOST;
  for (MatchColor color : MATCH_COLORS) {
    const bool isWanted = std::find(wanted.begin(), wanted.end(), color) != wanted.end();
    if (isWanted && weights[color] != 0) result.set(color, weights[color] + boost);
  }
  return result;
}

MatchColor firstColor(const ObjectRecord& record, const Board& board) {
  if (isExistCertainColor(record.color)) return record.color;
  if (!board.level()) return MatchColor::ANY;
  const bool isReleasable =
      record.type == GameObjectType::CATERPILLAR || record.type == GameObjectType::CANDY_BUTTERFLY;
  if (isReleasable && board.containColorFilledObjects()) {
    const std::vector<MatchColor> wanted = board.getLastColorList();
    if (!wanted.empty()) return selectColor(boosted(board.getFinalColorSet(), wanted), board.random());
  }
  // Only a random colour on a real cell looks at the level's design. A designed RANDOM takes the
  // board's one shared colour, so such cells match each other; NONE falls through to the weighted
  // draw.
  if (record.color == MatchColor::RANDOM && !record.fromDisplayCase &&
      board.isOnBoard(record.xGrid, record.yGrid)) {
    const MatchColor designed = board.levelColor(board.getKey(record.xGrid, record.yGrid));
    if (designed == MatchColor::RANDOM) return board.randomColor;
    if (designed != MatchColor::NONE) return designed;
  }
  return selectColor(board.getFinalColorSet(), board.random());
}

}  // namespace

rt::Ref<GameObject> GameObjectFactory::createBare(GameObjectType type, AbstractBoard& board) {
  return MAKERS[static_cast<int>(type)](board, type);
}

rt::Ref<GameObject> GameObjectFactory::createCopy(const GameObject& object, AbstractBoard& board) {
  rt::Ref<GameObject> copy = COPIERS[static_cast<int>(object.type())](object);
  // Until this call the copy still points to the old board and shares the original's modifier.
  copy->joinBoard(board);
  return copy;
}

rt::Ref<GameObject> GameObjectFactory::createModel(const ObjectRecord& record, AbstractBoard& board) {
  if (record.type == GameObjectType::NONE) return nullptr;
  rt::Ref<GameObject> made = createBare(record.type, board);
  made->setCell(record.xGrid, record.yGrid);
  if (record.modifierType != GameObjectType::NONE) {
    made->setModifier(createModifier(record.modifierType, *made, record.modifierData));
  }
  // Absent data would otherwise reach kinds that read their hits from it.
  if (!record.data.isAbsent()) made->setData(record.data);
  made->specifiers = record.specifiers;
  // The first test is what makes the cast to Board valid; on other boards the object keeps the
  // colour it was built with.
  if (board.isGameBoard() && isAmong(record.type, COLORED)) {
    made->setColor(firstColor(record, static_cast<const Board&>(board)));
  }
  // Last, so that the kind finds everything else set and may overrule it.
  made->onMade(record);
  return made;
}

rt::Ref<GameObject> GameObjectFactory::createModel(GameObjectType type, int x, int y, AbstractBoard& board) {
  ObjectRecord record;
  record.type = type;
  record.xGrid = x;
  record.yGrid = y;
  return createModel(record, board);
}

rt::Ref<GameObjectModifier> GameObjectFactory::createModifier(GameObjectType type, GameObject& object,
                                                              const rt::Value& data) {
  for (const ModifierMaker& maker : MODIFIERS) {
    if (maker.type == type) return maker.make(object, data);
  }
  return nullptr;
}

}  // namespace match
