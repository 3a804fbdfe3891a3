/*
 * Shows a group of badges in one place and swaps them with tweens. The order of _badges is the
 * order of turns, and its front is the badge in view: turn rotates the list and starts the
 * motions, start repeats that by a timer, and showFirst moves a chosen badge up and turns at once.
 * settle ends running tweens and puts the badges back to rest, so that a new set, a new turn or a
 * handover begins from a known state.
 */
#include "features/map/BadgeCycle.h"

#include <algorithm>

#include "ui/UiKit.h"

namespace match {
namespace {

void move(rt::DisplayObject& badge, double seconds, rt::Point place, double scale, rt::Ease ease,
          std::function<void()> then = {}) {
  UiKit::tweens()
      .tween(badge, seconds)
      .to("x", place.x)
      .to("y", place.y)
      .to("scale", scale)
      .ease(ease)
      .then(std::move(then));
}

}  // namespace

void BadgeCycle::setBadges(Badges badges) {
  stop();
  // The old badges come to rest before they are let go, because the callbacks of their tweens hold
  // plain references to them.
  settle();
  _stack->removeChildren();
  _badges = std::move(badges);
  // Adding at the bottom reverses the layers: of A, B, C, A ends up on top.
  for (const auto& badge : _badges) _stack->addChildAt(badge, 0);
  settle();
  invalidate("size");
}

// The largest width and height count, so the place fits whichever badge is in view.
void BadgeCycle::onValidate() {
  double width = 0, height = 0;
  for (const auto& badge : _badges) {
    width = std::max(width, badge->width());
    height = std::max(height, badge->height());
  }
  setMeasured(width, height);
}

void BadgeCycle::settle() {
  for (const auto& badge : _badges) {
    UiKit::tweens().killTweensOf(*badge);
    badge->setPosition(0, 0);
    badge->setScale(1);
    badge->setAlpha(1);
    badge->setVisible(badge == _badges.front());
  }
}

void BadgeCycle::start(double secondsEach) {
  stop();
  if (_badges.size() > 1 && secondsEach > 0)
    _turns = UiKit::tweens().every(secondsEach, *this, [this] { turn(); });
}

void BadgeCycle::showFirst(const BaseMapBadgeButton& badge) {
  const auto found = std::find(_badges.begin(), _badges.end(), &badge);
  if (_badges.size() < 2 || found == _badges.end()) return;
  // turn brings the second badge to the front. With A B C D, asking for D gives A D C B here and D
  // C B A after the rotation.
  std::iter_swap(found, _badges.begin() + 1);
  turn();
}

// The next one grows out of the middle, passes beside the one in view, and lands in its place. That one is
// gone by then, so that nobody reads two names at once.
void BadgeCycle::turn() {
  settle();
  std::rotate(_badges.begin(), _badges.begin() + 1, _badges.end());
  BaseMapBadgeButton &next = *_badges.front(), &last = *_badges.back();
  constexpr double seconds = 0.35;
  next.setVisible(true);
  next.setScale(0.1);
  next.setPosition(next.width() / 2, next.height() / 2);
  // The first leg passes beneath the old badge; halfway, after 0.35 s, the new one is raised to
  // the top and travels back.
  move(next, seconds, {125, 0}, 0.75, rt::Ease::cubicInOut, [this, &next] {
    _stack->setChildIndex(next, _stack->childCount() - 1);
    move(next, seconds, {0, 0}, 1, rt::Ease::cubicInOut);
  });
  last.setVisible(true);
  move(last, 2 * seconds, {0.3 * last.width(), 0.3 * last.height()}, 0.45, rt::Ease::quintIn,
       [&last] { last.setVisible(false); });
  // The fade runs from 0.2 s to 0.4 s, well before the old badge's own motion ends at 0.7 s.
  UiKit::tweens().tween(last, 0.2).to("alpha", 0).delay(0.2);
}

void BadgeCycle::slideOut(double x, std::function<void()> then) {
  stop();
  UiKit::tweens().tween(*_stack, 0.2).to("x", x).ease(rt::Ease::quadOut).then([this, then = std::move(then)] {
    // Settling comes before the callback, which may move the badges to another parent.
    settle();
    then();
  });
}

void BadgeCycle::slideIn(double x) {
  _stack->setX(x);
  UiKit::tweens().tween(*_stack, 0.3).to("x", 0).ease(rt::Ease::cubicOut);
}

}  // namespace match
