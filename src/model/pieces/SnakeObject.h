#pragma once

#include "model/GameObject.h"

namespace match {

// One cell of a snake. After each move its head goes on by a cell and eats what is there. A hit on the head
// ends the whole snake; anywhere else it cuts the snake in two.
class SnakeObject : public GameObject {
 public:
  enum class State : uint8_t { HEAD, BODY, TAIL };

  SnakeObject(AbstractBoard& board, GameObjectType type);

  void onMade(const ObjectRecord&) override;
  void onMatchBeside(GameObject& matched) override { explodeBeside(matched); }
  // Hits are gathered, and taken together at the end of their step.
  void explode(double offset = 0) override;
  double butterflyScore(double score, const GameObject& butterfly) const override;
  std::string_view id() const override { return _id; }
  rt::Ref<GameObject> clone() const override;
  void linkCopy() override;

  State state() const { return _state; }
  Direction direction() const { return _direction; }
  bool isAlone() const { return !_toHead && !_toTail; }

 protected:
  void onDispose() override;

 private:
  struct Hits;

  void onMoveDone();
  void grow(int x, int y, Direction way);
  void takeHits();
  SnakeObject& findHead();
  void die(double offset);
  void cut(double offset);
  void directExplode(double offset);
  void becomeHead();
  void becomeTail();
  void redraw();

  State _state = State::HEAD;
  // Of the head: where it looks. Of the others: the way to the next one towards it.
  Direction _direction = Direction::N;
  // How a body bends: 1 to the right, -1 to the left.
  int _turn = 0;
  rt::Weak<SnakeObject> _toHead, _toTail;
  // A head that was cut stays for one move.
  bool _mayGrow = true;
  bool _isHit = false;
  double _hitOffset = 0;
  std::string _id;
};

}  // namespace match
