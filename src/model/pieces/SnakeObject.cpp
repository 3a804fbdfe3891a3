/*
 * Runs a snake as a chain of pieces, one for each cell, joined by links towards head and tail.
 * After a move the head finds a free place and grow() puts a new head there, so the snake gets
 * longer and no cell moves. Hits are first marked by explode(); takeHits() then sorts them into
 * snakes that die and cells that are cut out. Both ways end in directExplode(), which clears the
 * links, so whatever needs the links must run before it.
 */
#include "model/pieces/SnakeObject.h"

#include <algorithm>

#include "model/BoardConfig.h"
#include "model/GameObjectFactory.h"
#include "model/GameObjectUtil.h"
#include "model/MatchManager.h"

namespace match {
namespace {

// From one cell of a dying snake to the next.
constexpr double STEP = 0.1;

bool isUpright(Direction way) {
  return way == Direction::N || way == Direction::S;
}

// The next direction clockwise, with W going round to N.
constexpr Direction toTheRight(Direction way) {
  switch (way) {
    case Direction::N:
      return Direction::E;
    case Direction::E:
      return Direction::S;
    case Direction::S:
      return Direction::W;
    default:
      return Direction::N;
  }
}

}  // namespace

SnakeObject::SnakeObject(AbstractBoard& board, GameObjectType type) : GameObject(board, type) {
  redraw();
}

void SnakeObject::onMade(const ObjectRecord&) {
  board().events.on<&SnakeObject::onMoveDone>(BoardEventType::VALID_MOVE_COMPLETE_SNAKE, *this);
}

rt::Ref<GameObject> SnakeObject::clone() const {
  rt::Ref<GameObject> copy = GameObject::clone();
  auto& snake = static_cast<SnakeObject&>(*copy);
  snake._state = _state;
  snake._direction = _direction;
  snake._id = _id;
  return copy;
}

// Points each link that is set to the piece on the same cell of this snake's own board. The cast
// relies on a snake standing there.
void SnakeObject::linkCopy() {
  for (rt::Weak<SnakeObject>* next : {&_toHead, &_toTail})
    if (*next) *next = static_cast<SnakeObject*>(board().getObject((*next)->xGrid(), (*next)->yGrid()));
}

// ---- Growth

void SnakeObject::onMoveDone() {
  // A head that was cut or hit sits this move out, and may grow again after the next.
  if (_state != State::HEAD || !_mayGrow || _isHit) {
    _mayGrow = true;
    return;
  }
  const auto place = GameObjectUtil::findAdjacentMovePlace(
      *this, {.canMoveOnObstacles = {GameObjectType::MILK},
              .avoidedTag = TAG_SNAKE_EGG,
              .piecesToAvoid = {GameObjectType::DIAGONAL_COLOR_SPLASHER}});
  // With no place to go the snake stays as it is and tries again after the next move.
  if (place) grow(place->x, place->y, place->direction);
}

// The new piece takes over as head. This one becomes a body if something is behind it, otherwise
// the tail.
void SnakeObject::grow(int x, int y, Direction way) {
  const rt::Ref<GameObject> made = GameObjectFactory::createModel(type(), x, y, board());
  auto& head = static_cast<SnakeObject&>(*made);
  head._direction = way;
  head._toTail = rt::Weak<SnakeObject>(this);
  head.redraw();
  _toHead = rt::Weak<SnakeObject>(&head);
  if (_toTail) {
    // The cell behind tells which way the snake came in. Came N and going E is a right turn, 1;
    // came N and going W is a left turn, -1.
    const Direction came = _toTail->_direction;
    _turn = came == way ? 0 : toTheRight(came) == way ? 1 : -1;
    _state = State::BODY;
  } else {
    _state = State::TAIL;
  }
  _direction = way;
  if (const rt::Ref<GameObject> eaten = board().getObject(x, y)) {
    // The eaten piece leaves the board without exploding, so its spawn count is lowered here.
    board().matchManager()->maxSpawnManager().minusMaxSpawnNumber(eaten->type());
    board().morphObject(*eaten, made);
  } else {
    board().addObject(made);
  }
  redraw();
}

// ---- Hits

void SnakeObject::explode(double offset) {
  if (isDisposed() || _isHit || has(EXPLODED)) return;
  board().presenter().playSound("sound_taffy");
  const MatchManager* rules = board().matchManager();
  // Under glass, a hit that isn't from a match beside it goes to the plain explode and leaves the
  // chain whole. EXPLODED is cleared again, or the check above would turn away later hits.
  if (rules && rules->UnderGlass(*this) && !has(ADJACENT_MATCH)) {
    GameObject::explode(offset);
    return unmark(EXPLODED);
  }
  _isHit = true;
  _hitOffset = offset;
  board().presenter().wait(0, *this, [snake = rt::Ref<SnakeObject>(this)] { snake->takeHits(); });
}

// Of all that were hit in the step: whoever belongs to a head that was hit goes with it.
void SnakeObject::takeHits() {
  if (!_isHit || isDisposed()) return;
  // Sorted before anything breaks, because findHead() needs links that die() and cut() clear. A
  // hit cell whose head was hit too goes into neither list, as die() takes it along.
  std::vector<rt::Ref<SnakeObject>> heads, others;
  for (GameObject* object : GameObjectUtil::findAll(type(), board())) {
    auto& snake = static_cast<SnakeObject&>(*object);
    if (!snake._isHit) continue;
    if (snake._state == State::HEAD) {
      heads.emplace_back(&snake);
    } else if (SnakeObject& head = snake.findHead(); !head._isHit) {
      // A snake that was hit behind its head doesn't grow after this move.
      head._mayGrow = false;
      others.emplace_back(&snake);
    }
  }
  for (const rt::Ref<SnakeObject>& head : heads) head->die(head->_hitOffset);
  for (const rt::Ref<SnakeObject>& snake : others) snake->cut(snake->_hitOffset);
}

SnakeObject& SnakeObject::findHead() {
  SnakeObject* head = this;
  while (head->_toHead) head = head->_toHead.get();
  return *head;
}

// The body is collected first, since the links are gone once a segment explodes. Segments follow
// the head at steps of 0.1: with an offset of 0.2 the head goes at 0.2, the next cells at 0.3 and
// 0.4.
void SnakeObject::die(double offset) {
  const rt::Ref<GameObject> keep(this);
  AbstractBoard& whole = board();
  std::vector<rt::Ref<SnakeObject>> body;
  for (SnakeObject* next = _toTail.get(); next; next = next->_toTail.get()) body.emplace_back(next);
  double later = std::max(offset, 0.0);
  for (const rt::Ref<SnakeObject>& segment : body) {
    segment->mark(SELF_EXPLODED);
    segment->directExplode(later += STEP);
  }
  whole.presenter().playSound("sound_squish");
  directExplode(offset);
  // One for the whole snake, however long. If a cage or bubble saved the head, becomeHead() has
  // just added one, and the count comes out even.
  whole.matchManager()->maxSpawnManager().minusMaxSpawnNumber(GameObjectType::SNAKE);
}

// With the third of five cells hit, the second becomes a tail and the fourth a head. Neighbours
// that were hit as well are left alone, since they get their own cut.
void SnakeObject::cut(double offset) {
  if (_toHead && !_toHead->_isHit) _toHead->becomeTail();
  if (_toTail && !_toTail->_isHit) _toTail->becomeHead();
  directExplode(offset);
}

void SnakeObject::directExplode(double offset) {
  _toHead = _toTail = {};
  GameObject::explode(offset);
  if (isDisposed() || explodeCount >= explodeNum) return;
  // A cage or a bubble took the hit, and what was in it goes on alone.
  _isHit = false;
  becomeHead();
}

// Makes this cell the front of a separate snake, which therefore adds one to the spawn count. It
// looks the way the cell behind it points, or N if it is alone.
void SnakeObject::becomeHead() {
  _toHead = {};
  _mayGrow = false;
  _state = State::HEAD;
  _direction = _toTail ? _toTail->_direction : Direction::N;
  _turn = 0;
  board().matchManager()->maxSpawnManager().addMaxSpawnNumber(type());
  redraw();
}

void SnakeObject::becomeTail() {
  _toTail = {};
  // A head that lost all behind it has nothing before it either. It stays a head, and redraw()
  // shows it as "head_single".
  if (_toHead) {
    _state = State::TAIL;
  } else {
    _direction = Direction::N;
  }
  _turn = 0;
  redraw();
}

double SnakeObject::butterflyScore(double score, const GameObject& butterfly) const {
  if (_state == State::HEAD) score += board().config().butterfly.of(type()).snakeHead;
  return GameObject::butterflyScore(score, butterfly);
}

void SnakeObject::onDispose() {
  _toHead = _toTail = {};
  GameObject::onDispose();
}

void SnakeObject::redraw() {
  if (_state == State::HEAD) {
    _id = _toTail ? "head" : "head_single";
  } else if (_state == State::TAIL) {
    _id = "tail";
  } else if (_turn == 0) {
    _id = isUpright(_direction) ? "body_verticle" : "body_horizontal";
  } else {
    // The corner between the cell behind it and the one before it.
    const Direction right = toTheRight(_direction), behind = _turn > 0 ? right : getOpposite(right);
    // Going N after a right turn, the snake came from the E side, so the corner is "top_right";
    // after a left turn it came from W, which gives "top_left".
    const bool isTop = _direction == Direction::N || behind == Direction::N;
    const bool isRight = _direction == Direction::E || behind == Direction::E;
    _id = std::string("body_link_") + (isTop ? "top_" : "bottom_") + (isRight ? "right" : "left");
  }
  board().presenter().changed(*this);
}

BOARD_PIECE(SnakeObject)

}  // namespace match
