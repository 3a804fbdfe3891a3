/*
 * Draws a track and a thumb beside a list and lets a touch on them set the list's scroll position.
 * The list reports nothing: show reads its place, size and scroll position on each frame, and
 * onTouch relies on the thumb length that show left in _length.
 */
#include "ui/scroll/ScrollBar.h"

#include <algorithm>

#include "ui/UiKit.h"

namespace match {
namespace {

constexpr double THICK = 12, GAP = 3, SHORTEST = 60;
constexpr uint32_t COLOR = 0x84253F;

}  // namespace

void ScrollBar::join(rt::ScrollContainer& list) {
  if (!UiKit::instance().build.MOBILE_BUILD) list.parent()->addChild(rt::make<ScrollBar>(list));
}

void ScrollBar::onCreated() {
  rt::Container::onCreated();
  setName("scroll_bar");
  for (const auto& [part, alpha] : {std::pair(&_track, 0.2), {&_thumb, 0.75}}) {
    *part = rt::make<rt::Shape>(THICK, SHORTEST, THICK / 2);
    (*part)->setFill(COLOR, alpha);
    addChild(*part);
  }
  show();
  on<&ScrollBar::show>("enterFrame", *this);
  on<&ScrollBar::onTouch>("touch", *this);
}

void ScrollBar::show() {
  // The list is held weakly, so the bar takes itself away once it is gone.
  if (!_list) return removeFromParent(true);
  setPosition(_list->x() + _list->width() + GAP, _list->y());
  const double height = _list->height(), most = _list->maxScrollY();
  // A list 300 high with 900 more to scroll gets 300 * 300 / 1200 = 75; one lower than 60 gets a
  // thumb of its own height.
  _length = std::min(height, std::max(SHORTEST, height * height / (height + most)));
  const double part = most > 0 ? std::clamp(_list->scrollY() / most, 0.0, 1.0) : 0;
  _thumb->setVisible(most > 0);
  _track->setFrame({0, 0, THICK, height}, THICK / 2);
  _thumb->setFrame({0, (height - _length) * part, THICK, _length}, THICK / 2);
}

// Its middle goes where the mouse is.
void ScrollBar::onTouch(rt::Event& event) {
  const rt::Touch* touch = rt::Touch::on(event, *this);
  const bool isHeld =
      touch && (touch->phase() == rt::TouchPhase::began || touch->phase() == rt::TouchPhase::moved);
  if (!isHeld || !_list || _list->height() <= _length) return;
  // With that thumb a touch at 150 gives (150 - 37.5) / 225 = 0.5, so scrollY becomes 450.
  const double part = (touch->positionIn(*this).y - _length / 2) / (_list->height() - _length);
  _list->setScrollY(std::clamp(part, 0.0, 1.0) * _list->maxScrollY());
}

}  // namespace match
