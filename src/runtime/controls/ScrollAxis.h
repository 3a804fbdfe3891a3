#pragma once

namespace rt {

// One direction of a scroll container, as numbers only: a place between 0 and a limit that can be dragged,
// thrown and sent somewhere. Beyond its ends it gives way like rubber and comes back. The steps may be of any
// length, the way is the same.
class ScrollAxis {
 public:
  ScrollAxis() { setDeceleration(0.998); }

  double place() const { return _place; }
  double limit() const { return _limit; }
  double speed() const { return _speed; }
  bool isMoving() const { return _motion != Motion::rest; }

  void setLimit(double limit) { _limit = limit > 0 ? limit : 0; }
  // What is left of the speed after a millisecond.
  void setDeceleration(double rate);
  void setElastic(bool elastic) { _isElastic = elastic; }

  // Puts it anywhere, and ends its motion.
  void put(double place);
  // The content has grown by so much before the place that is seen.
  void shift(double by);
  // Back between the ends, unless it moves.
  void settle();

  void hold();
  // So far from where it was held.
  void drag(double by);
  // Goes on with that speed, in units a second.
  void let(double speed);
  // Where it would come to rest by itself with that speed.
  double reach(double speed) const;
  void send(double target, double seconds);
  // It turned out that the target lies elsewhere.
  void correct(double target);
  bool isSent() const { return _motion == Motion::sent; }
  double target() const { return _target; }
  bool hasArrived() const { return _motion == Motion::rest && _place == _target; }
  void advance(double seconds);

 private:
  enum class Motion { rest, held, glide, spring, sent };

  double end() const { return _place < 0 ? 0 : _limit; }
  bool isBeyond() const { return _place < 0 || _place > _limit; }
  void rest(double place);

  Motion _motion = Motion::rest;
  bool _isElastic = true;
  double _place = 0, _limit = 0, _speed = 0;
  double _friction;  // how much of the speed a second takes
  double _start = 0, _target = 0, _time = 0, _seconds = 0;
};

}  // namespace rt
