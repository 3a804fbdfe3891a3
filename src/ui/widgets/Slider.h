#pragma once

#include "runtime/stage/Container.h"

namespace match {

// Lets a finger choose a number: it moves the "thumb" of a sprite along its "background". Sends "change"
// whenever the thumb was dragged. The number runs from 0 to the distance between the smallest and the largest
// value.
class Slider : public rt::EventDispatcher {
 public:
  explicit Slider(rt::Ref<rt::Container> sprite) : _sprite(std::move(sprite)) {}
  // Once the sprite has its children. Without them there is nothing to drag.
  void init();

  double value() const;
  void setValue(double value);
  double minValue = 0, maxValue = 100;

  // The part of the track, from 0 to 1, that the thumb doesn't go below or above.
  double minPosition() const { return _lower; }
  void setMinPosition(double part);
  void setMaxPosition(double part);

 private:
  void onTouch(rt::Event& event);
  double place(double part) const { return _start + part * _length; }

  rt::Ref<rt::Container> _sprite;
  rt::Ref<rt::DisplayObject> _thumb;
  double _start = 0, _length = 1;
  double _lower = 0, _upper = 1;
};

}  // namespace match
