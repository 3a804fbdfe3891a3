// The board's bookkeeping around goals, score and colours.

#include <algorithm>

#include "model/Board.h"
#include "model/BoardConfig.h"
#include "model/GameObject.h"
#include "model/MatchManager.h"
#include "model/MetaGame.h"

namespace match {
namespace {

using GoalType = LevelRequirementDef::Type;

bool isColorFilled(GameObjectType type) {
  return type == GameObjectType::COLOR_PIE || type == GameObjectType::COLOR_PIE_5 ||
         type == GameObjectType::CANDY_CORN;
}

// Tells whether an object counts under the rule: with masterString its data must read "master",
// with masterData its master field must be true, and without either every object counts.
bool isMaster(const rt::Value& data, const BoardConfig::ObjectCount& count) {
  if (count.masterString) return data.text() == "master";
  return !count.masterData || data["master"].boolean();
}

// Modifiers are looked for on the pieces layer, since they are worn by pieces; other types on the
// layer of their own.
int countOnBoard(const AbstractBoard& board, const BoardConfig::ObjectCount& rule) {
  int count = 0;
  for (const rt::Ref<GameObject>& object :
       board.layer(rule.modifier ? Layer::PIECES : getLayerIdFromType(rule.type))) {
    if (!object) continue;
    if (rule.modifier) {
      const GameObjectModifier* modifier = object->modifier();
      if (modifier && modifier->type() == rule.type) count += rule.layers ? modifier->explodeNum : 1;
    } else if (object->type() == rule.type && isMaster(object->data(), rule)) {
      // A fixed multiplier goes before layers: three counted objects with a multiplier of 4 give
      // 12. With layers, objects of explodeNum 2 and 3 give 5, and without either they give 2.
      count += rule.objectCountMul ? rule.objectCountMul : rule.layers ? object->explodeNum : 1;
    }
  }
  return count;
}

// The first BREAK_ALL or COLLECT goal wins at once. Failing that, the last BREAK or BREAK_MODIFIER
// goal is taken, so BREAK, BREAK, COLLECT gives the third and BREAK, BREAK the second. The list
// still owns the result.
LevelRequirementDef* mainGoal(const std::vector<rt::Ref<LevelRequirementDef>>& goals) {
  LevelRequirementDef* found = nullptr;
  for (const rt::Ref<LevelRequirementDef>& goal : goals) {
    if (goal->type == GoalType::BREAK_ALL || goal->type == GoalType::COLLECT) return goal.get();
    if (goal->type == GoalType::BREAK || goal->type == GoalType::BREAK_MODIFIER) found = goal.get();
  }
  return found;
}

}  // namespace

// Returns a copy because callers pass lists that end with the statement. Without a main goal it is
// a fresh definition, never null, so callers read its type without a check.
rt::Ref<LevelRequirementDef> Board::gameObjectiveGoal(
    const std::vector<rt::Ref<LevelRequirementDef>>& goals) {
  auto copy = rt::make<LevelRequirementDef>();
  if (const LevelRequirementDef* goal = mainGoal(goals)) copy->fromJSONObject(goal->toJSONObject());
  return copy;
}

std::string Board::getRealGameType(const LevelDef* level) {
  if (!level) return "";
  const rt::Ref<LevelRequirementDef> goal = gameObjectiveGoal(LevelRequirementDef::readAll(level->goals));
  if (goal->type == GoalType::COLLECT) return "ingredient";
  if (goal->type != GoalType::BREAK_ALL) return "decorating";
  return goal->object_type == GameObjectType::BUTTER ? "waffle" : std::string(toText(goal->object_type));
}

std::string Board::getRealGameTypeFail() const {
  // The candle is blamed only while moves are left. Once they have run out, the level's own type
  // is reported even if a candle failed too.
  return _rules->moveLeft() != 0 && _rules->isCandleFail() ? "candle" : getRealGameType(_level.get());
}

std::string Board::getCharacter(const LevelDef* level, bool inEpicFiestaMap) {
  if (inEpicFiestaMap) return "ani_fiesta";
  if (!level) return "";
  const rt::Ref<LevelRequirementDef> goal = gameObjectiveGoal(LevelRequirementDef::readAll(level->goals));
  if (goal->type == GoalType::COLLECT) return "ani_dravo";
  if (goal->type != GoalType::BREAK_ALL) return "ani_ravell";
  return goal->object_type == GameObjectType::POPSICLE ? "ani_pomo" : "ani_solenne";
}

bool Board::isItemizedDisplay(const LevelDef& level) {
  const auto goals = LevelRequirementDef::readAll(level.goals);
  return std::any_of(goals.begin(), goals.end(), [](const auto& goal) { return goal->isItemizedGoal(); });
}

int Board::score() const {
  return _rules->score();
}

// The threshold is the position of the last score reached, counted from 1, and an equal score
// counts. With 100, 200 and 300, a score of 250 gives 2. Without a level it goes to 0 and nobody
// is told.
void Board::updateThreshold() {
  if (!_level) {
    _currentThreshold = 0;
    return;
  }
  int threshold = 0;
  for (size_t i = 0; i < _level->scores.size(); ++i) {
    if (score() >= _level->scores[i]) threshold = static_cast<int>(i) + 1;
  }
  if (threshold == _currentThreshold) return;
  // Stored before the event goes out, so that listeners who ask the board get the new value.
  _currentThreshold = threshold;
  events.send({.type = BoardEventType::THRESHOLD_CHANGE, .number = threshold});
}

void Board::collectMatch(MatchType type) {
  // Makes room on the first call and changes nothing on later ones, so the collector may start
  // empty.
  _matchCollector.resize(static_cast<size_t>(MatchType::COUNT));
  ++_matchCollector[static_cast<size_t>(type)];
}

// Counts objects, or with countAllExplodeLayer the hits they can still take: an object with
// explodeNum 3 and explodeCount 1 then adds 2.
int Board::getBoardCount(Layer layer, GameObjectType type, bool countAllExplodeLayer) const {
  int count = 0;
  for (const rt::Ref<GameObject>& object : this->layer(layer)) {
    if (object && object->type() == type)
      count += countAllExplodeLayer ? object->explodeNum - object->explodeCount : 1;
  }
  return count;
}

// A goal can't ask for more than there is. Of two goals on one type only the later is lowered.
void Board::checkGoalsValues() {
  for (const BoardConfig::ObjectCount& rule : config().objectCounts) {
    // Types outside FINITE keep the amount their goal asks for.
    if (!isAmong(rule.type, FINITE)) continue;
    auto goal =
        std::find_if(goals.rbegin(), goals.rend(), [&](const rt::Ref<LevelRequirementDef>& candidate) {
          return candidate->object_type == rule.type &&
                 (candidate->type == GoalType::BREAK || candidate->type == GoalType::BREAK_MODIFIER);
        });
    // Only ever lowers: a goal of 10 with 7 on the board becomes 7, while a goal of 5 stays.
    if (goal != goals.rend()) (*goal)->value = std::min((*goal)->value, countOnBoard(*this, rule));
  }
}

// What tracking reports of a goal: the amount at the start, later the progress made.
void Board::standardizeGoalsValues() {
  for (const rt::Ref<LevelRequirementDef>& goal : goals) {
    // A negative start value marks a goal that hasn't been through here yet, so the first call and
    // later ones report different things.
    const bool isFirst = goal->start_value < 0;
    int value = isFirst ? goal->value : goal->current;
    const GameObjectType type = goal->object_type;
    // For these the amount is counted on the board. With 12 at first, both values become 12; when
    // 5 are left, the later call reports 12 - 5 = 7.
    if (goal->type == GoalType::BREAK_ALL &&
        (type == GameObjectType::BUTTER || type == GameObjectType::POPSICLE)) {
      const int left = getBoardCount(getLayerIdFromType(type), type);
      value = isFirst ? left : goal->start_value - left;
    }
    if (isFirst) goal->start_value = value;
    goal->current_value = value;
  }
}

// The table passed in goes first, then the level's, then all colours, each used when the one
// before selects no row.
ColorWeights Board::getFinalColorSet(const ColorTable* table) const {
  // The rules are asked for the progress only if one of the tables has conditions that could
  // depend on it.
  const bool hasConditions =
      (table && !table->conditions.empty()) || (_level && !_level->colorTable.conditions.empty());
  const LevelProgress progress = hasConditions ? _rules->progress() : LevelProgress();
  const ColorTable::Row* row = table ? table->select(progress) : nullptr;
  if (!row && _level) row = _level->colorTable.select(progress);
  const ColorWeights weights = row ? row->weights : ColorWeights::all();
  if (_rules->gameState() != GameState::GAME_COMPLETE) return weights;
  // The division is between integers, so the step rises by one for each full MAX_CASCADES, and
  // stays 0 until the first is reached.
  return LevelDef::addColorsToTable(weights, _glazeBurstCascades / LevelDef::MAX_CASCADES);
}

ColorWeights Board::defaultColorSet() const {
  return _level ? _level->colorTable.defaultColorSet() : ColorWeights::all();
}

// Takes only pieces with exactly one colour left to fill. A colour appears once for each such
// piece, so it can come up several times, in column order.
std::vector<MatchColor> Board::getLastColorList() const {
  std::vector<MatchColor> colors;
  for (int x = 0; x < _width; ++x) {
    for (int y = 0; y < _height; ++y) {
      const GameObject* object = getObject(x, y);
      if (!object || !isColorFilled(object->type())) continue;
      const std::vector<MatchColor> left = object->colorsLeftList();
      if (left.size() == 1) colors.push_back(left.front());
    }
  }
  return colors;
}

bool Board::checkIfContainColorFilledObjects() const {
  return std::any_of(objects().begin(), objects().end(), [](const rt::Ref<GameObject>& object) {
    return object && isColorFilled(object->type());
  });
}

void Board::countDownToSale() {
  if (flags().aiMode || _saleShowing || !config().FLASH_SALES_ENABLED) return;
  // -1 means that the countdown hasn't begun. With a frequency of n, the sale comes on the nth
  // counted call; calls while one is showing don't count.
  if (_saleCountdown == -1) _saleCountdown = FLASH_SALE_FREQUENCY;
  if (--_saleCountdown > 0) return;
  _saleCountdown = FLASH_SALE_FREQUENCY;
  // Set before the call, so that a sale which ends at once can clear it again.
  _saleShowing = true;
  // The sale can outlast the board, so the callback checks the weak reference before it touches
  // the member.
  game().showSale([this, board = rt::Weak<Board>(this)] {
    if (board) _saleShowing = false;
  });
}

}  // namespace match
