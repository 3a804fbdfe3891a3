// Where pieces with a will of their own go: creatures to the next cell,
// butterflies to the piece that helps most.

#include <algorithm>
#include <cmath>

#include "logic/PortalUtil.h"
#include "model/BoardConfig.h"
#include "model/GameObjectUtil.h"

namespace match {
namespace {

using GoalType = LevelRequirementDef::Type;

bool isAmongTypes(const std::vector<GameObjectType>& types, GameObjectType type) {
  return std::find(types.begin(), types.end(), type) != types.end();
}

bool isSideways(Direction direction) {
  return direction == Direction::E || direction == Direction::W;
}

// Whether breaking what lies in the piece's cell counts for the goal.
bool servesGoal(const GameObject& piece, const LevelRequirementDef& goal) {
  // A modifier goal is settled here by the type of the piece's own modifier; the goal's colour is
  // not looked at.
  if (goal.type == GoalType::BREAK_MODIFIER) {
    return piece.modifier() && piece.modifier()->type() == goal.object_type;
  }
  if (goal.type != GoalType::BREAK && goal.type != GoalType::BREAK_ALL) return false;
  // A popsicle comes free by breaking what covers it.
  const GameObjectType type =
      goal.object_type == GameObjectType::POPSICLE ? GameObjectType::POPSICLE_COVER : goal.object_type;
  // The look-up goes by cell, not by the piece itself, so a piece also serves a goal through
  // something else that shares its cell. A goal without a certain colour accepts whatever colour
  // is found.
  const GameObject* wanted = piece.board().getObject(piece.xGrid(), piece.yGrid(), type);
  return wanted && (!isExistCertainColor(goal.color) || wanted->color() == goal.color);
}

// True when the cover in the piece's cell is one hit from breaking and no popsicle lies beneath
// it. With explodeNum 2 and explodeCount 1 the difference is 1, so the next hit would open an
// empty spot.
bool isLastCoverOfNothing(const GameObject& piece) {
  const GameObject* cover =
      piece.board().getObject(piece.xGrid(), piece.yGrid(), GameObjectType::POPSICLE_COVER);
  return cover && cover->explodeNum - cover->explodeCount == 1 && !GameObjectUtil::popsicleCoverCheck(*cover);
}

// Adds up what hitting this piece is worth, each part taken from the board's configuration. Every
// unfinished goal that the piece serves adds its points, so a piece that serves two goals gets
// them twice. The piece's own adjustment comes last, through `butterflyScore`.
double scoreOf(const GameObject& piece, const GameObject& butterfly) {
  const AbstractBoard& board = piece.board();
  const BoardConfig::ButterflyScores& scores = board.config().butterfly;
  double score = 0;
  // Fractions are dropped after each step and not once at the end: 2.5 and 2.5 give 2, then 4, not
  // 5. Changing the order of fractional parts can therefore change the score.
  auto add = [&score](double points) { score = std::trunc(score + points); };
  for (const rt::Ref<LevelRequirementDef>& goal : board.goals) {
    if (!goal->isComplete() && servesGoal(piece, *goal)) add(scores.goal);
  }
  if (GameObjectUtil::underDropDown(piece)) add(scores.dropDown);
  if (GameObjectUtil::isBonusObject(piece)) add(scores.bonus);
  if (GameObjectUtil::isObstacle(piece)) add(scores.obstacle);
  if (isLastCoverOfNothing(piece)) add(scores.noPopsicle);
  return std::trunc(piece.butterflyScore(score, butterfly));
}

}  // namespace

// Adjusts the common score by the case configured for this piece's type. If that case checks
// colours, the butterfly's colour is sought among those the piece still lacks. With a score of 10,
// colorTrue 5 and addOn 2, a wanted colour gives 17. The addOn counts whether or not colours are
// checked.
double GameObject::butterflyScore(double score, const GameObject& butterfly) const {
  const BoardConfig::ButterflyScores::Case& own = _board->config().butterfly.of(_type);
  if (own.checksColor) {
    const std::vector<MatchColor> lacking = colorsLeftList();
    const bool takes = std::find(lacking.begin(), lacking.end(), butterfly.color()) != lacking.end();
    score += takes ? own.colorTrue : own.colorFalse;
  }
  return score + own.addOn;
}

// `from` is the side of the target cell through which the mover comes in, not its direction of
// travel: a step to the east enters by the west side.
bool GameObjectUtil::findIfMovePlace(const AbstractBoard& board, int x, int y, Direction from,
                                     const MoveRules& rules) {
  // The bounds come first, so that walls and pieces are looked up only for cells on the board.
  if (!board.isOnBoard(x, y) || board.isClosed(x, y, from)) return false;
  if (isSideways(from) && board.getObject(x, y, Layer::GLASS)) return false;
  const GameObject* piece = board.getObject(x, y);
  if (!piece) return true;
  if (!piece->isFamily()) return isAmongTypes(rules.canMoveOnObstacles, piece->type());
  // An unset avoidedTag must end the test before the tag is read through the optional. After that
  // a single mark, modifier, display case or listed type is enough to keep the mover out.
  return rules.avoidedTag && !piece->has(REPLACED) && !piece->modifier() && !piece->has(*rules.avoidedTag) &&
         !board.getObject(x, y, GameObjectType::DISPLAY_CASE) &&
         !isAmongTypes(rules.piecesToAvoid, piece->type());
}

// Picks at random among the neighbours that can be entered, or gives nothing when there are none.
// A border is tested from both sides: the loop checks the walls and glass of the object's own
// cell, `findIfMovePlace` those of the neighbour. With `ignored` at NONE, none of the four ways is
// skipped.
std::optional<GameObjectUtil::MovePlace> GameObjectUtil::findAdjacentMovePlace(const GameObject& object,
                                                                               const MoveRules& rules,
                                                                               Direction ignored) {
  const AbstractBoard& board = object.board();
  std::vector<MovePlace> places;
  for (Direction way : {Direction::E, Direction::W, Direction::N, Direction::S}) {
    if (way == ignored || board.isClosed(object.xGrid(), object.yGrid(), way)) continue;
    if (isSideways(way) && board.getObject(object.xGrid(), object.yGrid(), Layer::GLASS)) continue;
    const int x = object.xGrid() + stepX(way), y = object.yGrid() + stepY(way);
    if (findIfMovePlace(board, x, y, getOpposite(way), rules)) places.push_back({x, y, way});
  }
  if (places.empty()) return std::nullopt;
  return places[board.random().select(places.size())];
}

// Looks at the one cell from which a piece would drop into this one: the portal's inlet if the
// cell is an outlet, otherwise the cell above. Rows count upwards, so on a board 9 high a piece in
// row 8 has nothing above it and gets false.
bool GameObjectUtil::underDropDown(const GameObject& object) {
  const AbstractBoard& board = object.board();
  int x = object.xGrid(), y = object.yGrid();
  if (const Portal* portal = PortalUtil::fromOutlet(board, x, y)) {
    x = portal->inletX;
    y = portal->inletY;
  } else if (++y >= board.height()) {
    return false;
  }
  return board.getObject(x, y, GameObjectType::DROP_DOWN_COLLECTIBLE);
}

// Tells whether the object's cell lies within a popsicle, whose own cell is its upper left corner.
// A popsicle at (2, 5), 2 wide and 3 high, spans columns 2 to 3 and rows 5 down to 3. An object at
// (3, 3) gives right 1 and down 2 and is inside; at (4, 3), right is 2 and it is outside.
bool GameObjectUtil::popsicleCoverCheck(const GameObject& object) {
  for (const rt::Ref<GameObject>& popsicle : object.board().layer(Layer::FLOOR)) {
    if (!popsicle || popsicle->type() != GameObjectType::POPSICLE) continue;
    const int right = object.xGrid() - popsicle->xGrid(), down = popsicle->yGrid() - object.yGrid();
    if (right >= 0 && right < popsicle->fieldWidth() && down >= 0 && down < popsicle->fieldHeight())
      return true;
  }
  return false;
}

// Scores the eligible pieces and draws one at random from those that share the highest score.
GameObject* GameObjectUtil::getButterflyTargetByScore(const GameObject& butterfly) {
  const AbstractBoard& board = butterfly.board();
  std::vector<GameObject*> best;
  double highest = 0;
  for (int x = 0; x < board.width(); ++x) {
    for (int y = 0; y < board.height(); ++y) {
      GameObject* piece = board.getObject(x, y);
      if (!piece || piece->has(EXPLODED) || piece->has(REPLACED)) continue;
      // The table is indexed by the number of the type, so it needs an entry for each type a piece
      // can have.
      if (board.config().butterfly.excluded[static_cast<size_t>(piece->type())]) continue;
      const double score = scoreOf(*piece, butterfly);
      // An empty list, not the starting 0, marks that nothing has been found yet, so a first piece
      // with a negative score is still accepted. Scores of 4, 7, 7 and 3 leave the two sevens: the
      // first 7 clears the list, the second joins it.
      if (!best.empty() && score < highest) continue;
      if (best.empty() || score > highest) best.clear();
      highest = score;
      best.push_back(piece);
    }
  }
  // The drawn piece has the last word through `butterflyTarget`, so the result need not be the
  // piece that was scored.
  return best.empty() ? nullptr : best[board.random().select(best.size())]->butterflyTarget();
}

}  // namespace match
