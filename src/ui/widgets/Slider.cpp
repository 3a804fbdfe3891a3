/*
 * Turns the thumb's place on the track into a number and back. `init` finds the parts and measures
 * the track; until then, or if a part is missing, `_thumb` is null and the other methods change no
 * position. Only dragging sends "change", `setValue` doesn't.
 */
#include "ui/widgets/Slider.h"

#include <algorithm>

#include "runtime/stage/Touch.h"

namespace match {

void Slider::init() {
  _thumb = _sprite->child("thumb");
  const rt::DisplayObject* track = _sprite->child("background");
  if (!_thumb || !track) {
    _thumb = nullptr;
    return;
  }
  _start = track->x();
  _length = track->width();
  _thumb->on<&Slider::onTouch>("touch", *this);
}

double Slider::value() const {
  if (!_thumb) return 0;
  // With a track from 20, 200 long, and the thumb at 70, the part is 0.25, or 25 of 100.
  return std::clamp((_thumb->x() - _start) / _length, _lower, _upper) * (maxValue - minValue);
}

void Slider::setValue(double value) {
  if (_thumb) _thumb->setX(place(value / (maxValue - minValue)));
}

void Slider::setMinPosition(double part) {
  _lower = std::clamp(part, 0.0, 1.0);
  if (_thumb) _thumb->setX(std::max(_thumb->x(), place(_lower)));
}

void Slider::setMaxPosition(double part) {
  _upper = std::clamp(part, 0.0, 1.0);
  if (_thumb) _thumb->setX(std::min(_thumb->x(), place(_upper)));
}

void Slider::onTouch(rt::Event& event) {
  const rt::Touch* touch = rt::Touch::on(event, *_thumb);
  if (!touch || touch->phase() != rt::TouchPhase::moved) return;
  // Measured in the sprite, since the thumb itself moves along with the finger.
  const double way = touch->positionIn(*_sprite).x - touch->previousIn(*_sprite).x;
  _thumb->setX(std::clamp(_thumb->x() + way, place(_lower), place(1)));
  if (way != 0) dispatchEventWith("change");
}

}  // namespace match
