// Points and goals: what every match and every broken object brings.

#include <algorithm>

#include "model/BoardConfig.h"
#include "model/CollectionPerk.h"
#include "model/GameObjectUtil.h"
#include "model/MatchManager.h"
#include "model/MetaGame.h"
#include "model/ObjectiveUtil.h"

namespace match {
namespace {

using Goal = LevelRequirementDef;
using Type = GameObjectType;

// Cells count nine to a row in what tracking is told, whatever the board's width.
constexpr int MAX_ROW_COL_SIZE = 9;

// Pads to a fixed width for the tracking strings: 7 becomes "07" and 42 stays "42", while 100 and
// above keep all their digits.
std::string twoDigits(int number) {
  return number >= 0 && number <= 9 ? '0' + std::to_string(number) : std::to_string(number);
}

// A collectible above the cell comes closer: a full point when it lies in the second row,
// half a point above that.
double collectibleValue(const AbstractBoard& board, int x, int y) {
  // Rows count upwards from 0. For a cell in row 0, collectibles in rows 1 and 3 of its column
  // give 1 + 0.5 = 1.5; from row 1 upwards the full point is out of reach, since the search starts
  // above the cell.
  double value = 0;
  for (int row = y + 1; row < board.height(); ++row) {
    const GameObject* piece = board.getObject(x, row);
    if (piece && piece->type() == Type::DROP_DOWN_COLLECTIBLE) value += row == 1 ? 1 : 0.5;
  }
  return value;
}

}  // namespace

int GameObject::points() const {
  return _board->config().objectScore[static_cast<size_t>(_type)];
}

// Butter under a matchable piece is paid together with that piece. Although the method is const,
// it marks the butter as scored, so that updateScoreWithObject() does not pay for it again when it
// breaks; call it just where the points are really added.
int MatchManager::getButterBonus(const GameObject& object) const {
  GameObject* butter = _board.getObject(object.xGrid(), object.yGrid(), Type::BUTTER);
  if (!butter || butter->has(EXPLODED) || !object.matchable()) return 0;
  butter->mark(HAS_SCORED);
  return butter->points();
}

int MatchManager::getScoreWithObject(const GameObject& object) const {
  if (object.modifier()) {
    const int worn = _board.config().objectScore[static_cast<size_t>(object.modifier()->type())];
    // A worn modifier with a score of its own replaces the score of its wearer. Butter beneath is
    // then neither paid nor marked, and keeps its points for its own break.
    if (worn != 0) return worn;
  }
  return getButterBonus(object) + object.points();
}

void MatchManager::onMatch(const BoardEvent& event) {
  // The match's own points are not multiplied, those of its pieces are: with 60 for the match and
  // three pieces of 10 at multiplier 2, it brings 60 + 3 * 20 = 120.
  int points = _board.config().matchScore[static_cast<size_t>(event.match->type)];
  for (const rt::Ref<GameObject>& piece : event.match->matches) {
    // A piece shared by two matches is paid in the first. The mark also keeps the explosion that
    // follows from paying for it again.
    if (piece->has(HAS_SCORED)) continue;
    piece->mark(HAS_SCORED);
    points += getScoreWithObject(*piece) * _multiplier;
  }
  if (!_board.config().SCORE_REMOVAL_ENABLED) _board.presenter().showMatchScore(*event.match, points);
  setScore(_score + points);
  updateScoreGoals();
  // Raised after use, so the first match of a cascade counts once, the second twice;
  // onMovePostComplete() sets it back to 1.
  ++_multiplier;
}

void MatchManager::updateScoreGoals() {
  for (const rt::Ref<Goal>& goal : _board.goals) {
    // The goal takes over the whole score instead of adding to its own count, so calling this
    // repeatedly does no harm.
    if (goal->type == Goal::Type::SCORE) goal->current = _score;
  }
}

void MatchManager::onAddedExtraMovePoints(const BoardEvent& event) {
  setScore(_score + event.number);
}

void MatchManager::onForceShowObjectScore(const BoardEvent& event) {
  if (event.object && !_board.config().SCORE_REMOVAL_ENABLED) {
    _board.presenter().showObjectScore(*event.object, event.text, event.number);
  }
}

// Scores once, but objects with several hits, and buttons, score at every one.
void MatchManager::updateScoreWithObject(GameObject& object) {
  if (!object.has(HAS_SCORED)) {
    object.mark(HAS_SCORED);
    const int points = getScoreWithObject(object);
    if (points > 0) {
      if (!_board.config().SCORE_REMOVAL_ENABLED && !_board.flags().aiManyMode) {
        _board.presenter().showObjectScore(object, std::to_string(points), 0);
      }
      setScore(_score + points);
      updateScoreGoals();
    }
  }
  // Clearing the mark lets the next hit score. With explodeNum 3, the mark goes at explodeCount 1
  // and 2 and stays at 3. This also clears a mark set by onMatch().
  if (object.explodeCount < object.explodeNum || object.type() == Type::BUTTON) object.unmark(HAS_SCORED);
}

// An object may serve several goals at once, so the loop does not stop at the first. COUNTED is
// tested here but not set.
void MatchManager::countForGoals(GameObject& object) {
  if (object.has(COUNTED)) return;
  for (const rt::Ref<Goal>& goal : _board.goals) {
    if (!goal->isItemizedGoal() || !ObjectiveUtil::countsForGoal(object, *goal)) continue;
    // Sent before the goal is tested for being full, so listeners hear of a collectible even when
    // it no longer raises the count.
    if (goal->type == Goal::Type::COLLECT) _board.send(BoardEventType::COLLECTIBLE_COLLECTED);
    // A full goal is not raised further, so current stops at value.
    if (goal->current >= goal->value || !object.isWantedBy(*goal)) continue;
    ++goal->current;
    if (!_board.flags().aiManyMode) {
      _board.events.send({.type = BoardEventType::COLLECT_GOAL, .object = &object, .goal = goal.get()});
    }
  }
}

// Goals are counted first, because chargeCollectionPerk() further down asks how near they are to
// completion and must see this explosion included.
void MatchManager::onExplode(const BoardEvent& event) {
  GameObject& object = *event.object;
  countForGoals(object);
  updateScoreWithObject(object);
  for (const rt::Ref<Goal>& goal : _board.goals) {
    // EXPLODE goals name their object by text, so the id is compared with the type's name. An
    // object that wears a modifier does not count.
    const bool counts =
        goal->type == Goal::Type::EXPLODE && !object.modifier() && goal->current < goal->value;
    if (counts && goal->id == toText(object.type())) ++goal->current;
  }
  _maxSpawnManager.tryMinusMaxSpawnNumber(object);
  if (_board.game().isCollected(object)) ++collectionEventObjectiveCollectAmount;
  if (object.type() == Type::MATCH_OBJECT) chargeCollectionPerk(object);
  if (_board.game().countsForCompetition(object)) _board.send(BoardEventType::PVP_COLLECTION_COUNT_CHANGE);
  countForTracking(object);
}

bool MatchManager::isNearComplete() const {
  bool any = false;
  for (const rt::Ref<Goal>& goal : _board.goals) {
    // Collectible goals are left out of the judgement. A level with no other goals is therefore
    // never near completion here.
    if (goal->type == Goal::Type::COLLECT) continue;
    if (!goal->nearComplete()) return false;
    any = true;
  }
  return any;
}

void MatchManager::chargeCollectionPerk(const GameObject& object) {
  CollectionPerk* perk = _board.game().collectionPerk();
  if (!perk || isNearComplete()) return;
  const bool isOpen = !simpleCheckGameComplete();
  // A perk with charges is switched on and announced before the colour is added, so that the piece
  // that woke it counts too.
  if (isOpen && perk->charges() > 0 && !perk->isActive()) {
    perk->setActive(true);
    _board.bus().dispatchEventWith(perk->updateEvent(), true, rt::Value::object({{"color", ""}}));
  }
  if (perk->isActive()) perk->addColorToTable(object.color());
  // Set again at the end: the perk stays on while goals are open and goes off once they are met,
  // after this piece's colour has been added.
  perk->setActive(isOpen);
}

void MatchManager::countForTracking(const GameObject& object) {
  // The table is built at the first explosion of an attempt, since endAttempt() empties it.
  // Tracked types start at 0 and the rest at -1, which the last line leaves alone. Without a level
  // it stays empty.
  if (_trackingObstacles.empty() && _board.level()) {
    _trackingObstacles.assign(static_cast<size_t>(Type::COUNT), -1);
    for (Type type : _board.level()->getObstaclesForTracking())
      _trackingObstacles[static_cast<size_t>(type)] = 0;
  }
  // A modifier is counted in place of the piece that wears it.
  const Type type = object.modifier() ? object.modifier()->type() : object.type();
  if (_trackingObstacles.empty()) return;
  int& count = _trackingObstacles[static_cast<size_t>(type)];
  if (count >= 0) ++count;
}

void MatchManager::clearGoalsCurrent() {
  for (const rt::Ref<Goal>& goal : _board.goals) goal->current = 0;
}

// The pointers are borrowed from the board's goals and must not outlive them.
std::vector<Goal*> MatchManager::unCompleteGoals() const {
  std::vector<Goal*> open;
  for (const rt::Ref<Goal>& goal : _board.goals) {
    if (!goal->isComplete()) open.push_back(goal.get());
  }
  return open;
}

// A board without goals counts as complete, since nothing in the list fails the test.
bool MatchManager::simpleCheckGameComplete() const {
  return std::all_of(_board.goals.begin(), _board.goals.end(),
                     [](const auto& goal) { return goal->isComplete(); });
}

int MatchManager::getObjectivePercentage() const {
  int total = 0;
  for (const rt::Ref<Goal>& goal : _board.goals) {
    // A value of 0 would divide by zero below.
    if (!goal->isItemizedGoal() || goal->objective_percentage <= 0 || goal->value == 0) continue;
    // The running total is cut to a whole number after each goal, not once at the end: two goals
    // worth 50 that are a third done give 16, then 32, where the exact sum would be 33.3.
    total = static_cast<int>(total +
                             static_cast<double>(goal->current) * goal->objective_percentage / goal->value);
  }
  return total;
}

LevelProgress MatchManager::progress() const {
  // Hands out the address of the live table, not a copy; it is null until something has been
  // counted.
  return {_move, getObjectivePercentage(), _trackingObstacles.empty() ? nullptr : &_trackingObstacles};
}

void MatchManager::countBreakAllGoals() {
  for (const rt::Ref<Goal>& goal : _board.goals) {
    const bool isCounted = goal->object_type == Type::BUTTER || goal->object_type == Type::POPSICLE;
    if (goal->type != Goal::Type::BREAK_ALL || !isCounted) continue;
    // For butter and popsicles the target is the number found on the board, which replaces the
    // goal's earlier value. Other BREAK_ALL goals keep theirs.
    goal->value = getBoardCount(getLayerIdFromType(goal->object_type), goal->object_type);
  }
}

std::vector<std::string> MatchManager::getRemainingRequirementItems() const {
  std::vector<std::string> items;
  const std::vector<Goal*> open = unCompleteGoals();
  for (size_t i = 0; i < open.size(); ++i) {
    const Type type =
        open[i]->type == Goal::Type::COLLECT ? Type::DROP_DOWN_COLLECTIBLE : open[i]->object_type;
    for (const rt::Ref<GameObject>& object : _board.layer(getLayerIdFromType(type))) {
      if (!object || !ObjectiveUtil::doesGameObjectMeetRequirement(*object, type, *open[i])) continue;
      const int hits = object->explodeNum > 0 ? object->explodeNum - object->explodeCount : 0;
      // Goal, cell and hits are joined without separators: goal 0, column 4, row 2 and two hits
      // left give "0", "22" (2 * 9 + 4) and "02", so "02202". The goal's number is its place among
      // the open goals and shifts when an earlier one is met.
      items.push_back(std::to_string(i) + twoDigits(object->yGrid() * MAX_ROW_COL_SIZE + object->xGrid()) +
                      twoDigits(hits));
    }
  }
  return items;
}

int MatchManager::getBoardCount(Layer layer, Type type) const {
  return _board.getBoardCount(layer, type);
}

double MatchManager::canMatchObjectOrTarget(const Goal& goal, const MatchCombo& match) const {
  if (!match.matchPiece) return 0;
  const GameObject& piece = *match.matchPiece;
  // On a trial move the piece still stands in its old cell, so its own xGrid() and yGrid() would
  // judge the wrong place.
  const int x = match.matchPieceTargetX, y = match.matchPieceTargetY;
  // The piece that was moved stands last and is judged by the cell that it moves to.
  const size_t others = match.matches.empty() ? 0 : match.matches.size() - 1;
  double gain = ObjectiveUtil::countsForGoal(piece, goal) ? 1 : 0;

  if (goal.object_type == Type::BUTTER) {
    // One point for each matched cell with butter: a match of three over two buttered cells gains
    // 2 here.
    gain += _board.getObject(x, y, Type::BUTTER) ? 1 : 0;
    for (size_t i = 0; i < others; ++i) {
      gain += _board.getObject(match.matches[i]->xGrid(), match.matches[i]->yGrid(), Type::BUTTER) ? 1 : 0;
    }
  }
  if (goal.type == Goal::Type::COLLECT) {
    gain += collectibleValue(_board, x, y);
    for (size_t i = 0; i < others; ++i) {
      gain += collectibleValue(_board, match.matches[i]->xGrid(), match.matches[i]->yGrid());
    }
  }
  // The rest concerns goals whose objects are hit from a neighbouring cell; for others the gain is
  // final.
  if (!isAmong(goal.object_type, NEAR_MATCH)) return gain;

  // Only what lies around the target cell and the others is looked at.
  int left = x, right = x, bottom = y, top = y;
  // The box around the match, widened by one cell, rules out distant targets cheaply: a row from
  // column 2 to 4 in row 3 leaves columns 1 to 5 and rows 2 to 4.
  for (size_t i = 0; i < others; ++i) {
    left = std::min(left, match.matches[i]->xGrid());
    right = std::max(right, match.matches[i]->xGrid());
    bottom = std::min(bottom, match.matches[i]->yGrid());
    top = std::max(top, match.matches[i]->yGrid());
  }
  auto touches = [&](const GameObject& target) {
    const int tx = target.xGrid(), ty = target.yGrid();
    if (tx < left - 1 || tx > right + 1 || ty < bottom - 1 || ty > top + 1) return false;
    // Neighbours share a side: a diagonal cell has distance 2 and does not count.
    auto isBeside = [&](int px, int py) { return std::abs(px - tx) + std::abs(py - ty) == 1; };
    if (isBeside(x, y)) return true;
    return std::any_of(match.matches.begin(), match.matches.end(), [&](const rt::Ref<GameObject>& matched) {
      // The moved piece is skipped because its old cell is not part of the match; its target cell
      // has been tested above.
      return matched.get() != &piece && isBeside(matched->xGrid(), matched->yGrid());
    });
  };
  // A target gains one point however many matched cells it touches.
  for (const rt::Ref<GameObject>& target : _board.objects()) {
    if (!target || target->type() != goal.object_type || !touches(*target)) continue;
    const bool isRock = target->type() == Type::ROCK_CANDY || target->type() == Type::FALLING_ROCK_CANDY;
    // Rock candy counts when it has the colour of the match.
    if (isRock && target->color() != piece.color()) continue;
    if (target->type() == Type::COLOR_PIE || target->type() == Type::COLOR_PIE_5) {
      const std::vector<MatchColor> lacking = target->colorsLeftList();
      // A pie gains nothing from a colour that it already has.
      if (std::find(lacking.begin(), lacking.end(), piece.color()) == lacking.end()) continue;
    }
    ++gain;
  }
  return gain;
}

bool MatchManager::UnderGlass(int x, int y) const {
  const GameObject* glass = GetGlassAt(x, y);
  // Glass whose hits are used up no longer covers the cell, even if it is still on the board.
  return glass && glass->explodeCount < glass->explodeNum;
}

GameObject* MatchManager::GetGlassAt(int x, int y) const {
  return _board.getObject(x, y, Type::GLASS);
}

std::vector<GameObject*> MatchManager::GetGlasses(const GameObject& object) const {
  std::vector<GameObject*> glasses;
  // A part of a larger object is traced to its master, so that the glass under the whole object is
  // found from any of its cells.
  const GameObject* master = object.findMaster();
  const GameObject& whole = master ? *master : object;
  for (int x = whole.xGrid(); x < whole.xGrid() + whole.fieldWidth(); ++x) {
    // The master's cell is the left one of the highest row, so rows are walked downwards: a 2 by 2
    // object at column 3, row 5 covers columns 3 and 4 in rows 5 and 4.
    for (int y = whole.yGrid(); y > whole.yGrid() - whole.fieldHeight(); --y) {
      if (GameObject* glass = GetGlassAt(x, y)) glasses.push_back(glass);
    }
  }
  return glasses;
}

}  // namespace match
