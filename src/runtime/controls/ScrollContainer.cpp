/*
 * Turns fingers and calls into the motion of two `ScrollAxis` objects, and shows their places by
 * moving the content the other way. `onTouch` follows a finger, `drag` takes hold of an axis once
 * the finger has gone far enough, and `let` throws it or sends it to a page. `onFrame` then
 * advances the axes until `finishIfStill` finds both at rest. `_isTouched` says whether a finger
 * counts, `_isDragged` which axes it holds, and `_isScrolling` whether a scroll is under way. The
 * limits come from `onValidate`.
 */
#include "runtime/controls/ScrollContainer.h"

#include <algorithm>
#include <cmath>

#include "runtime/controls/LayoutGroup.h"
#include "runtime/core/Numbers.h"
#include "runtime/motion/Tweens.h"

namespace rt {
namespace {

// A finger that moves less presses what lies under it.
constexpr double dragDistance = 10;
// How long the memory of a finger's speed is.
constexpr double memory = 0.1;
// No finger swipes in less time.
constexpr double shortestSwipe = 0.03;
// Seconds that the way to a page takes after the finger has gone.
constexpr double pageTime = 0.3;

// Indexed by the value of the policy, so the order must match that of `ScrollPolicy`.
constexpr const char* policyNames[] = {"auto", "on", "off"};

// A name that isn't known counts as automatic.
ScrollPolicy policyFrom(const std::string& name) {
  return name == "on" ? ScrollPolicy::on : name == "off" ? ScrollPolicy::off : ScrollPolicy::automatic;
}

double along(int axis, Point point) {
  return axis == 0 ? point.x : point.y;
}

}  // namespace

const Class& ScrollContainer::type() {
  static const Class& type =
      Class::define<ScrollContainer>("rt.ScrollContainer", Control::type())
          .property<&ScrollContainer::layout, &ScrollContainer::setLayout>("layout")
          .property<&ScrollContainer::scrollX, &ScrollContainer::setScrollX>("scrollX")
          .property<&ScrollContainer::scrollY, &ScrollContainer::setScrollY>("scrollY")
          .property<&ScrollContainer::horizontalPolicyName, &ScrollContainer::setHorizontalPolicyName>(
              "horizontalScrollPolicy")
          .property<&ScrollContainer::verticalPolicyName, &ScrollContainer::setVerticalPolicyName>(
              "verticalScrollPolicy");
  return type;
}
RT_CLASS(ScrollContainer)

ScrollContainer::ScrollContainer(Ref<Layout> layout) {
  setLayout(std::move(layout));
  EventDispatcher::on<&ScrollContainer::onTouch>("touch", *this);
}

void ScrollContainer::setLayout(Ref<Layout> layout) {
  // A layout that was replaced must not go on invalidating this container.
  if (_layout) _layout->off<&ScrollContainer::onContentResized>("change", *this);
  _layout = std::move(layout);
  if (_layout) _layout->on<&ScrollContainer::onContentResized>("change", *this);
  invalidate("layout");
}

void ScrollContainer::setDeceleration(double rate) {
  for (ScrollAxis& axis : _axes) axis.setDeceleration(rate);
}

void ScrollContainer::setElastic(bool elastic) {
  for (ScrollAxis& axis : _axes) axis.setElastic(elastic);
}

std::string ScrollContainer::horizontalPolicyName() const {
  return policyNames[static_cast<int>(_policies[0])];
}
std::string ScrollContainer::verticalPolicyName() const {
  return policyNames[static_cast<int>(_policies[1])];
}
void ScrollContainer::setHorizontalPolicyName(const std::string& name) {
  _policies[0] = policyFrom(name);
}
void ScrollContainer::setVerticalPolicyName(const std::string& name) {
  _policies[1] = policyFrom(name);
}

Layout::Result ScrollContainer::arrangeContent(Point room) {
  return arrange(_layout.get(), inside(), room);
}

void ScrollContainer::onValidate() {
  if (isInvalid("layout") || isInvalid("size") || isInvalid("data")) {
    const Layout::Result result = arrangeContent(written());
    // Measured before the limits are set, as they need the final width and height. Content 1000
    // wide in a view of 300 gives a limit of 700; content that is smaller gives 0.
    setMeasured(result.view.x, result.view.y);
    setClip({0, 0, width(), height()});
    _axes[0].setLimit(result.content.x - width());
    _axes[1].setLimit(result.content.y - height());
  }
  for (ScrollAxis& axis : _axes) axis.settle();
  show();
}

double ScrollContainer::placeOn(int axis) const {
  // Only the answer is rounded. The axis keeps its fractions, or slow motion would get stuck.
  return _snapsToPixels ? rounded(_axes[axis].place()) : _axes[axis].place();
}

void ScrollContainer::show() {
  const Point place{scrollX(), scrollY()};
  inside().setPosition(-place.x, -place.y);
  if (place == _shown) return;
  // Noted before anybody is told, so that a handler that scrolls again is compared with the new
  // place.
  _shown = place;
  onScrolled();
  dispatchEventWith("scroll");
}

void ScrollContainer::put(int axis, double place) {
  if (!std::isfinite(place)) return;
  _axes[axis].put(place);
  if (_isDragged[axis]) {
    // The finger goes on from here.
    _axes[axis].hold();
    (axis == 0 ? _dragStart.x : _dragStart.y) = along(axis, _finger);
  }
  // Ends the scroll without "scrollComplete". An axis that a finger holds counts as moving and
  // keeps it going.
  if (!_axes[0].isMoving() && !_axes[1].isMoving()) _isScrolling = false;
  invalidate("scroll");
  show();
}

void ScrollContainer::scrollTo(double x, double y, double seconds) {
  validate();
  const double target[] = {std::clamp(x, 0.0, maxScrollX()), std::clamp(y, 0.0, maxScrollY())};
  if (seconds <= 0) {
    put(0, target[0]);
    put(1, target[1]);
    return;
  }
  bool goes = false;
  for (int i = 0; i < 2; ++i) {
    _isDragged[i] = false;
    // Too near for a motion, so it is simply put there.
    if (std::abs(target[i] - _axes[i].place()) < 0.01) {
      _axes[i].put(target[i]);
    } else {
      _axes[i].send(target[i], seconds);
      goes = true;
    }
  }
  // The finger has lost its hold: its further moves and its end are ignored.
  _isTouched = false;
  if (goes) {
    begin();
    goOn();
  } else {
    finishIfStill();
  }
}

void ScrollContainer::stopScrolling() {
  _isTouched = _isDragged[0] = _isDragged[1] = false;
  // Stops where it is, even beyond an end; the validation asked for below brings it back between
  // them. No "scrollComplete" is sent.
  for (ScrollAxis& axis : _axes) axis.put(axis.place());
  _isScrolling = false;
  invalidate("scroll");
}

double ScrollContainer::pageOn(int axis) const {
  return _pages[axis] > 0 ? _pages[axis] : axis == 0 ? width() : height();
}

int ScrollContainer::pageAt(int axis, double place) const {
  const double page = pageOn(axis);
  // With pages of 300, a place of 460 is 1.53 pages and gives page 2. Before there is a size, it
  // is page 0 rather than a division by zero.
  return page > 0 ? static_cast<int>(rounded(place / page)) : 0;
}

void ScrollContainer::scrollToPage(int x, int y, double seconds) {
  validate();
  // A page that doesn't exist leads to the nearer end, since `scrollTo` clamps.
  scrollTo(x * pageWidth(), y * pageHeight(), seconds);
}

bool ScrollContainer::canDrag(int axis) const {
  // With "on" it can be dragged even when everything fits, and then gives way if it is elastic.
  return _policies[axis] == ScrollPolicy::on ||
         (_policies[axis] == ScrollPolicy::automatic && _axes[axis].limit() > 0);
}

void ScrollContainer::onTouch(Event& event) {
  const Touch* touch = Touch::on(event, *this);
  if (!touch || !isEnabled()) return;
  if (touch->phase() == TouchPhase::began) {
    _isTouched = true;
    _isTap = !_isScrolling;
    _touchStart = _finger = touch->positionIn(*this);
    _samples.clear();
    _samples.push_back({touch->time(), _finger});
    _isDragged[0] = _isDragged[1] = false;
    if (!_isScrolling) return;
    // A finger that stops it presses nothing.
    takeTouch(*touch, *this);
    _dragStart = _finger;
    for (int i = 0; i < 2; ++i) {
      // An axis at rest isn't held yet; the finger must first go the drag distance along it.
      if (!_axes[i].isMoving()) continue;
      _isDragged[i] = true;
      _startPages[i] = pageAt(i, _axes[i].place());
      _axes[i].hold();
    }
  } else if (touch->phase() == TouchPhase::moved && _isTouched) {
    drag(*touch);
  } else if (touch->phase() == TouchPhase::ended && _isTouched) {
    Ref<ScrollContainer> keep(this);
    _isTouched = false;
    // Read before `let`, whose events may run code that changes it.
    const bool isTap = _isTap && !touch->isCancelled();
    let(touch->isCancelled() ? Point() : speedAt(touch->time()));
    if (isTap) onTap(*touch);
  }
}

void ScrollContainer::drag(const Touch& touch) {
  _finger = touch.positionIn(*this);
  _samples.push_back({touch.time(), _finger});
  if ((_finger - _touchStart).length() > dragDistance) _isTap = false;
  for (int i = 0; i < 2; ++i) {
    const double way = along(i, _finger - _touchStart);
    // The start is moved by the drag distance, so that the content doesn't jump: a finger that
    // went from 100 to 115 starts at 110 and drags by -5, not -15.
    if (!_isDragged[i] && canDrag(i) && std::abs(way) > dragDistance) {
      _isDragged[i] = true;
      _startPages[i] = pageAt(i, _axes[i].place());
      (i == 0 ? _dragStart.x : _dragStart.y) = along(i, _touchStart) + std::copysign(dragDistance, way);
      _axes[i].hold();
      // Buttons under the finger and scroll containers around this one give up the touch.
      takeTouch(touch, *this);
      begin();
    }
    if (_isDragged[i]) _axes[i].drag(along(i, _dragStart - _finger));
  }
  if (_isDragged[0] || _isDragged[1]) show();
}

Point ScrollContainer::speedAt(double time) {
  std::erase_if(_samples, [&](const Sample& each) { return each.time < time - memory; });
  // A finger that rested before it left has no recent samples and throws nothing.
  if (_samples.size() < 2) return {};
  // After a frame that took long, a whole swipe may come at once: it was no faster than a finger is.
  const double passed = std::max(_samples.back().time - _samples.front().time, shortestSwipe);
  // First minus last, as the place grows when the finger goes back: from 200 to 140 in 0.05
  // seconds is 1200 units a second. The same way in 0.01 seconds counts as 0.03 and gives 2000.
  return (_samples.front().place - _samples.back().place) * (1 / passed);
}

// The finger has gone.
void ScrollContainer::let(Point speed) {
  for (int i = 0; i < 2; ++i) {
    if (!std::exchange(_isDragged[i], false)) continue;
    ScrollAxis& axis = _axes[i];
    if (!_snapsToPages) {
      axis.let(along(i, speed));
      continue;
    }
    // At most one page from where the drag began: with pages of 300 and a start on page 1, a throw
    // that would reach 1000 asks for page 3, gets page 2 and goes to 600.
    const int page =
        std::clamp(pageAt(i, axis.reach(along(i, speed))), _startPages[i] - 1, _startPages[i] + 1);
    axis.send(std::clamp(page * pageOn(i), 0.0, axis.limit()), pageTime);
  }
  finishIfStill();
  // A plain tap never began a scroll and needs no frames.
  if (_isScrolling) goOn();
}

void ScrollContainer::losePress() {
  // Without a finger there is nothing to lose, and a throw under way goes on.
  if (!std::exchange(_isTouched, false)) return;
  // No speed: it rests where it is, springs back from beyond an end, or goes to a page.
  let({});
}

void ScrollContainer::begin() {
  // Catching content that still moves continues the same scroll, so no second "scrollStart" is
  // sent.
  if (std::exchange(_isScrolling, true)) return;
  dispatchEventWith("scrollStart");
}

void ScrollContainer::goOn() {
  EventDispatcher::on<&ScrollContainer::onFrame>("enterFrame", *this);
}

void ScrollContainer::onFrame(Event& event) {
  for (int i = 0; i < 2; ++i) {
    // An axis under the finger moves by `drag` alone. A long frame counts for no more than
    // `longestStep`.
    if (!_isDragged[i]) _axes[i].advance(std::min(event.data().number(), longestStep));
  }
  // Shown first, so that the last "scroll" comes before "scrollComplete".
  show();
  finishIfStill();
}

void ScrollContainer::finishIfStill() {
  // A held axis isn't at rest, so a finger that pauses doesn't end the scroll.
  if (_axes[0].isMoving() || _axes[1].isMoving()) return;
  off<&ScrollContainer::onFrame>("enterFrame", *this);
  if (std::exchange(_isScrolling, false)) dispatchEventWith("scrollComplete");
}

}  // namespace rt
