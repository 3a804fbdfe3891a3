/*
 * Moves a content container inside a clipped window, by finger and by its own momentum. onTouch
 * follows one finger: touchBegan notes where it starts, touchMoved decides when it becomes a drag,
 * drag places the content and measures its speed, and touchEnded chooses between rest and a glide.
 * The glide runs in onEnterFrame, which waits while a finger is down, and ends in stopScrolling.
 * Drag and glide both take their limits from range and place the content through the virtual
 * setContentOffset. A glide starts from _reached, so that must be set before startTimer.
 */
#include "ui/scroll/ScrollView.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <utility>

#include "runtime/core/Numbers.h"
#include "runtime/motion/Tweens.h"

namespace match {
namespace {

// A finger that moves less presses what lies under it.
constexpr double DRAG_DISTANCE = 10;
// What is left of the speed after a millisecond, and of the way back from beyond an edge.
constexpr double DECELERATION = 0.998, DECELERATION_LOG = -0.0020020026706730793, BOUNCE_LOG = -0.01005;
// In points a millisecond; by wayUntil a glide that starts with it covers at most 5 * 499 = 2495
// points.
constexpr double MAX_VERTICAL_VELOCITY = 5;
// Squared speeds: what throws the content, what throws a page, and what counts as rest.
constexpr double THROW = 0.0625, THROW_PAGE = 0.01, REST = 0.001;
// Beyond this speed everybody sees that it moves: a finger that stops it presses nothing.
constexpr double VISIBLE = 0.01;
// A finger that has been still for so many seconds throws nothing.
constexpr double MEMORY = 0.1;

double& along(int axis, rt::Point& point) {
  return axis == 0 ? point.x : point.y;
}
double along(int axis, const rt::Point& point) {
  return axis == 0 ? point.x : point.y;
}

// Good enough for the steps of a frame.
double exponential(double value) {
  // The start of the series, 1 + v + v * v / 2. It drifts as v sinks: at -0.5 it gives 0.625 where
  // the true value is 0.607, so std::exp takes over from there.
  return value >= -0.5 ? (value * 0.5 + 1) * value + 1 : std::exp(value);
}

double capped(int axis, double velocity) {
  return axis == 0 ? velocity : std::clamp(velocity, -MAX_VERTICAL_VELOCITY, MAX_VERTICAL_VELOCITY);
}

// How far it glides while its speed sinks to that part.
double wayUntil(double part, double velocity) {
  // The sum of the steps of single milliseconds, v * (0.998 + 0.998^2 + ...). At speed 1, 16 ms
  // leave a part of about 0.968 and give some 15.7 points; with part 0 the way is 499 points.
  return (1 - part) / (1 - DECELERATION) * DECELERATION * velocity;
}

}  // namespace

ScrollView::ScrollView(const rt::Rect& frame) {
  rt::Container::addChildAt(_content, 0);
  setPosition(frame.x, frame.y);
  _size = {frame.width, frame.height};
  setClip({0, 0, frame.width, frame.height});
  on<&ScrollView::onTouch>("touch", *this);
  // Also bubbles up from what is taken away inside, which must not stop a glide.
  on("removed", *this, [this](rt::Event& event) {
    if (event.target() != this) return;
    _trackedTouch = -1;
    _tracking = false;
    stopScrolling(false, true);
  });
}

void ScrollView::onDispose() {
  // Without pinning, so that a view on its way out doesn't move its content and send SCROLLED once
  // more.
  stopScrolling(false, false);
  rt::Container::onDispose();
}

void ScrollView::setFrame(const rt::Rect& frame) {
  if (frame == getFrame()) return;
  setPosition(frame.x, frame.y);
  _size = {frame.width, frame.height};
  setClip({0, 0, frame.width, frame.height});
  adjustContentOffsetIfNecessary();
}

rt::Rect ScrollView::getBounds_() const {
  const rt::Point offset = getContentOffset();
  return {offset.x, offset.y, _size.width, _size.height};
}

void ScrollView::setBounds_(const rt::Rect& bounds) {
  _content->setPosition(-bounds.x, -bounds.y);
  _size = {bounds.width, bounds.height};
  setClip({0, 0, bounds.width, bounds.height});
}

void ScrollView::setContentOffset(rt::Point offset) {
  if (offset == getContentOffset()) return;
  // Fractions are lost here, which is why a glide counts on in _reached: steps of 0.4 read back
  // from 10 would round to 10 each time and get nowhere.
  _content->setPosition(rt::rounded(-offset.x), rt::rounded(-offset.y));
  dispatchEventWith(ScrollViewEvent::SCROLLED);
}

void ScrollView::setContentOffsetAnimated(rt::Point offset, bool animated) {
  if (_decelerating) stopScrolling(true, true);
  if (offset == getContentOffset()) return;
  if (animated) throw std::logic_error("Unimplemented");
  setContentOffset(offset);
}

void ScrollView::setContentSize(Size size) {
  if (size == _contentSize) return;
  _contentSize = size;
  adjustContentOffsetIfNecessary();
}

void ScrollView::setContentInset(const EdgeInsets& inset) {
  if (inset == _inset) return;
  _inset = inset;
  adjustContentOffsetIfNecessary();
}

void ScrollView::setArtificialBoundsX(bool enabled, double bottom, double top) {
  // Only stored: content that lies outside the new limits stays there until something next applies
  // range.
  _axes[0].isLimited = enabled, _axes[0].bottom = bottom, _axes[0].top = top;
}

void ScrollView::setArtificialBoundsY(bool enabled, double bottom, double top) {
  _axes[1].isLimited = enabled, _axes[1].bottom = bottom, _axes[1].top = top;
}

// Where the offset may be. Content that is smaller than the view has one place only.
ScrollView::Range ScrollView::range(int axis) const {
  const bool isAcross = axis == 0;
  const double before = isAcross ? _inset.left : _inset.top, after = isAcross ? _inset.right : _inset.bottom;
  const double content = isAcross ? _contentSize.width : _contentSize.height;
  // Content of 1000 in a view of 300 without insets may go from 0 to 700; content of 200 gives 0
  // to -100, which the last step turns into 0 to 0.
  Range range{rt::rounded(-before), rt::rounded(content + after) - (isAcross ? _size.width : _size.height)};
  if (_axes[axis].isLimited) {
    range.min = std::max(range.min, _axes[axis].bottom);
    range.max = std::min(range.max, _axes[axis].top);
  }
  // Must follow the limits, which can also cross over; std::clamp in nearest needs min <= max.
  range.max = std::max(range.min, range.max);
  return range;
}

bool ScrollView::canScroll(int axis) const {
  if (bounces && (axis == 0 ? alwaysBounceHorizontal : alwaysBounceVertical)) return true;
  return axis == 0 ? _inset.left + _contentSize.width + _inset.right > _size.width
                   : _inset.top + _contentSize.height + _inset.bottom > _size.height;
}

bool ScrollView::isInside(rt::Point offset, double tolerance) const {
  return std::abs(range(0).nearest(offset.x) - offset.x) <= tolerance &&
         std::abs(range(1).nearest(offset.y) - offset.y) <= tolerance;
}

// Squared like the thresholds it is compared with: THROW 0.0625 means 0.25 points a millisecond,
// VISIBLE 0.01 means 0.1.
double ScrollView::speedSquared() const {
  return _axes[0].velocity * _axes[0].velocity + _axes[1].velocity * _axes[1].velocity;
}

void ScrollView::stand() {
  for (Axis& axis : _axes) axis.velocity = axis.previous = 0;
}

void ScrollView::adjustContentOffsetIfNecessary() {
  rt::Point offset = getContentOffset();
  for (int i = 0; i < 2; ++i) along(i, offset) = range(i).nearest(along(i, offset));
  setContentOffset(offset);
}

void ScrollView::onTouch(rt::Event& event) {
  const rt::Touch* touch = rt::Touch::on(event, *this);
  if (!touch) return;
  if (touch->phase() == rt::TouchPhase::began) {
    // A finger that comes down later takes over, and the moves of the earlier one are then
    // ignored.
    _trackedTouch = touch->id();
    touchBegan(*touch);
  } else if (touch->id() != _trackedTouch) {
    return;
  } else if (touch->phase() == rt::TouchPhase::moved) {
    touchMoved(*touch);
  } else if (touch->phase() == rt::TouchPhase::ended) {
    _trackedTouch = -1;
    touchEnded(*touch);
  }
}

void ScrollView::touchBegan(const rt::Touch& touch) {
  // Kept for the whole touch: a finger that came down while nothing could scroll stays without
  // effect, even if scrolling is switched on before it lifts.
  _wasOff = !_scrollEnabled || !(canScroll(0) || canScroll(1));
  _dragging = false;
  if (_wasOff) {
    _triggered = false;
  } else {
    const double speed = speedSquared();
    if (_decelerating && speed > VISIBLE) rt::takeTouch(touch, *this);
    // The velocity is left alone. A glide is only held while _tracking is set, and may go on when
    // the finger leaves.
    for (Axis& axis : _axes) axis.previous = 0, axis.isLocked = false;
    _tracking = true;
    _keepsLock = false;
    _farthest = 0;
    if (speed == 0) _triggered = false;
    // Pins the content to its edge, so it must come before _startOffset is read below.
    if (_decelerating && !isInside(getContentOffset())) stopScrolling(true, true);
  }
  _startOffset = getContentOffset();
  _start = _last = touch.position();
  _lastTime = touch.time();
}

void ScrollView::touchMoved(const rt::Touch& touch) {
  if (!_scrollEnabled || _wasOff) return;
  const double seconds = touch.time() - _lastTime;
  const rt::Point way = globalToLocal(touch.position()) - globalToLocal(_start);
  const bool isDrag =
      (canScroll(0) && std::abs(way.x) > DRAG_DISTANCE) || (canScroll(1) && std::abs(way.y) > DRAG_DISTANCE);
  // Two moves at once have no speed: the next one brings both. But the finger may be gone by then, and what
  // it began on mustn't take that for a tap.
  if (seconds < 0.001) {
    if (isDrag) rt::takeTouch(touch, *this);
    return;
  }
  _last = touch.position();
  _lastTime = touch.time();
  // Before the drag begins each move may choose the lock anew; afterwards only one that follows a
  // pause of 0.6 seconds.
  if (directionalLockEnabled && (!_triggered || seconds >= 0.6)) lockDirection();
  if (!_triggered && isDrag) {
    _triggered = true;
    // The way that proved the drag isn't applied, or the content would jump: from 100 to 112 the
    // finger starts it, and at 120 the content has moved by 8, not by 20.
    _start = _last;
    rt::takeTouch(touch, *this);
    dispatchEventWith(ScrollViewEvent::WILL_BEGIN_DRAGGING);
  }
  if (!_triggered) return;
  _dragging = true;
  drag(seconds * 1000);
}

void ScrollView::lockDirection() {
  constexpr double FLAT = 25, STEEP = 70;
  const rt::Point way = _last - _start;
  if (!canScroll(0) || !canScroll(1) || way == rt::Point()) return;
  // Between 0 and 90 degrees whatever the direction. A way of (10, 2) is 11 degrees and locks the
  // vertical axis, (3, 10) is 73 and locks the horizontal one, (10, 10) leaves the locks as they
  // are.
  const double angle = std::atan2(std::abs(way.y), std::abs(way.x)) * 180 / M_PI;
  const bool isFlat = angle <= FLAT, isSteep = angle >= STEEP;
  if (!isFlat && !isSteep) return;
  if (_triggered && (_axes[0].isLocked != isSteep || _axes[1].isLocked != isFlat)) _start = _last;
  _axes[0].isLocked = isSteep;
  _axes[1].isLocked = isFlat;
}

void ScrollView::drag(double milliseconds) {
  rt::Point way = globalToLocal(_last) - globalToLocal(_start);
  if (_axes[0].isLocked && !_keepsLock) {
    releaseLock(way);
    // releaseLock may have moved _start.x, so the old way no longer holds.
    way = globalToLocal(_last) - globalToLocal(_start);
  }
  const rt::Point offset = getContentOffset();
  // Reckoned from the start of the touch and not from the last step, so that rounding doesn't add
  // up.
  rt::Point target = _startOffset - way;
  for (int i = 0; i < 2; ++i) {
    double& place = along(i, target);
    if (_axes[i].isLocked || !canScroll(i)) {
      place = along(i, offset);
    } else {
      const Range limits = range(i);
      const double inside = limits.nearest(place);
      // Beyond an edge the content follows at half the way: with an edge at 0, a finger that asks
      // for -40 gets -20.
      place = rt::rounded(bounces ? (place + inside) / 2 : inside);
    }
    _axes[i].previous = _axes[i].velocity;
    // Needs the offset from before setContentOffset. The divisor is at least about 1, as
    // touchMoved holds back shorter steps.
    _axes[i].velocity = capped(i, (place - along(i, offset)) / milliseconds);
  }
  setContentOffset(target);
  if (analyzeCurrentOffset) analyzeCurrentOffset(target.y);
}

// A drag that was straight and turns aside takes the content along, unless it has gone back before.
void ScrollView::releaseLock(rt::Point way) {
  const double distance = way.x * way.x + way.y * way.y;
  // Both are squared distances. After 50 points (2500), going back to 49 (2401) is enough to keep
  // the lock until the next touch.
  if (distance < _farthest - 20) {
    _keepsLock = true;
    return;
  }
  _farthest = distance;
  // 20 across and 30 down is 56 degrees and frees the axis; 10 across and 30 down is 72 and
  // doesn't. The first test also keeps the divisor from being zero.
  if (std::abs(way.x) < DRAG_DISTANCE || std::abs(std::atan(way.y / way.x)) * 180 / M_PI >= 65) return;
  _axes[0].isLocked = false;
  // What the finger went across while locked is dropped, or the content would leap by it.
  _start.x = _last.x;
}

// A frame that takes long brings a whole swipe at once, of which no move had a speed.
void ScrollView::catchUp(const rt::Touch& touch) {
  if (_dragging || touch.isCancelled() || touch.time() - _lastTime >= 0.001) return;
  const rt::Point way = globalToLocal(touch.position()) - globalToLocal(_start);
  if (!canScroll(1) || std::abs(way.y) <= DRAG_DISTANCE) return;
  _last = touch.position();
  if (!std::exchange(_triggered, true)) dispatchEventWith(ScrollViewEvent::WILL_BEGIN_DRAGGING);
  _dragging = true;
  // No time was measured, so the way counts as made in the longest step, which gives a finite
  // speed to throw with.
  drag(rt::longestStep * 1000);
}

void ScrollView::touchEnded(const rt::Touch& touch) {
  _tracking = false;
  if (!_scrollEnabled || _wasOff) return;
  catchUp(touch);
  // Set even when no drag came of the touch, since a held glide goes on from here.
  _reached = getContentOffset();
  if (!_triggered) return;
  if (touch.isCancelled() || touch.time() - _lastTime > MEMORY) stand();
  const bool isOut = !isInside(_reached);
  // Without _dragging, speed left over from a glide that was merely held would count as a throw. A
  // last step of 4 points in 16 ms is 0.25 and just enough without paging.
  const bool isThrown = _dragging && speedSquared() >= (pagingEnabled ? THROW_PAGE : THROW);
  const bool willDecelerate = isOut || isThrown;
  // Stays set during a throw, so a finger that catches the moving content drags at once, without
  // DRAG_DISTANCE.
  _triggered = isThrown && !isOut;
  if (!willDecelerate) stand();
  dispatchEventWith(ScrollViewEvent::ENDED_DRAGGING, false,
                    rt::Value::object({{"willDecelerate", willDecelerate}}));
  if (willDecelerate) startTimer(true);
}

// Something inside has taken the finger.
void ScrollView::losePress() {
  if (_trackedTouch < 0) return;
  _trackedTouch = -1;
  _tracking = _dragging = _triggered = false;
  // With no speed left, the timer below does nothing but bring the content back from beyond its
  // edge.
  stand();
  _reached = getContentOffset();
  if (!isInside(_reached)) startTimer(true);
}

void ScrollView::resumeScrolling() {
  _reached = getContentOffset();
  Axis& down = _axes[1];
  down.velocity = std::clamp(down.velocity, -SCROLL_RESUME_VELOCITY, SCROLL_RESUME_VELOCITY);
  // Equal values pass unchanged through the mixing in startTimer: 0.25 * v + 0.75 * v = v.
  down.previous = down.velocity;
  startTimer(true);
}

void ScrollView::startTimer(bool notify) {
  _decelerating = true;
  on<&ScrollView::onEnterFrame>("enterFrame", *this);
  // The last step of a finger counts for a quarter: speeds of 2 and then 0 still give 1.5. With no
  // earlier speed the last one stays whole, or a swipe measured only once would lose three
  // quarters.
  if (_axes[0].previous != 0 || _axes[1].previous != 0) {
    for (int i = 0; i < 2; ++i)
      _axes[i].velocity = capped(i, 0.25 * _axes[i].velocity + 0.75 * _axes[i].previous);
  }
  if (notify) dispatchEventWith(ScrollViewEvent::WILL_BEGIN_DECELERATING);
}

void ScrollView::onEnterFrame(rt::Event& event) {
  if (!_tracking) smoothScroll(std::min(event.data().number(), rt::longestStep));
}

void ScrollView::smoothScroll(double seconds) {
  const double milliseconds = seconds * 1000;
  if (milliseconds >= 1) {
    rt::Point place = _reached;
    for (int i = 0; i < 2; ++i) {
      along(i, place) =
          bounces ? smoothBounce(i, along(i, place), milliseconds) : glide(i, along(i, place), milliseconds);
      _axes[i].velocity = capped(i, _axes[i].velocity);
    }
    if (!std::isnan(place.y)) {
      setContentOffset(place);
      _reached = place;
      if (analyzeCurrentOffset) analyzeCurrentOffset(place.y);
    }
  }
  // The way back only nears the edge and never quite gets there, so half a point is close enough
  // and stopScrolling sets the rest. The flags are asked again because a listener may have ended
  // the glide during this step.
  if (_decelerating && !_tracking && isInside(_reached, 0.5) && speedSquared() < REST)
    stopScrolling(true, true);
}

// Stops dead at an edge.
double ScrollView::glide(int axis, double place, double milliseconds) {
  double& velocity = _axes[axis].velocity;
  const double part = exponential(milliseconds * DECELERATION_LOG);
  const double next = place + wayUntil(part, velocity);
  const Range limits = range(axis);
  // From 690 with the edge at 700, speed 1 and 16 ms, next is 705.7: the result is 700 and the
  // speed 0.
  velocity = limits.nearest(next) == next ? velocity * part : 0;
  return limits.nearest(next);
}

// Glides to an edge, and spends what is left of the time beyond it, on the way back.
double ScrollView::smoothBounce(int axis, double place, double milliseconds) {
  double& velocity = _axes[axis].velocity;
  const Range limits = range(axis);
  double outside = milliseconds, edge = limits.nearest(place);
  if (edge == place) {
    const double next = place + wayUntil(exponential(milliseconds * DECELERATION_LOG), velocity);
    edge = limits.nearest(next);
    // In the same case about 10 of the 16 ms are spent before the edge and 6 beyond it. The
    // division is reached only when next lies outside, so it can't equal place.
    const double inside = next == edge ? milliseconds : milliseconds * (edge - place) / (next - place);
    const double part = exponential(inside * DECELERATION_LOG);
    place += wayUntil(part, velocity);
    velocity *= part;
    outside = milliseconds - inside;
  }
  if (outside <= 0) return place;
  const double glides = exponential(outside * DECELERATION_LOG), returns = exponential(outside * BOUNCE_LOG);
  // The distance beyond the edge shrinks by about a hundredth each millisecond: 20 points out and
  // without speed, 16 ms leave about 17.
  place = edge + returns * (place - edge + wayUntil(glides, velocity));
  velocity *= glides * returns;
  return place;
}

void ScrollView::stopScrolling(bool notify, bool pin) {
  _triggered = false;
  stand();
  if (pin) adjustContentOffsetIfNecessary();
  // Everything above also happens without a glide; the rest, and so the event, comes once for each
  // glide.
  if (!std::exchange(_decelerating, false)) return;
  off<&ScrollView::onEnterFrame>("enterFrame", *this);
  // Last, so that a listener that starts a new glide in reply doesn't have its frame handler taken
  // off again.
  if (notify) dispatchEventWith(ScrollViewEvent::ENDED_DECELERATING);
}

}  // namespace match
