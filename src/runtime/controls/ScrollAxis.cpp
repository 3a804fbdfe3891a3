#include "runtime/controls/ScrollAxis.h"

#include <algorithm>
#include <cmath>

#include "runtime/motion/Ease.h"

namespace rt {
namespace {

// A finger that pulls beyond an end moves the content this much less.
constexpr double give = 0.4;
// How fast rubber comes back: half of the way takes about 1.7 / stiffness seconds.
constexpr double stiffness = 14;
// In units a second and in units: nobody sees less.
constexpr double slow = 12, close = 0.4;

}  // namespace

void ScrollAxis::setDeceleration(double rate) {
  _friction = -std::log(std::clamp(rate, 0.001, 0.9999)) * 1000;
}

void ScrollAxis::rest(double place) {
  _place = place;
  _speed = 0;
  _motion = Motion::rest;
}

void ScrollAxis::put(double place) {
  _target = place;
  rest(place);
}

void ScrollAxis::shift(double by) {
  _place += by;
  _start += by;
  _target += by;
}

void ScrollAxis::settle() {
  if (_motion == Motion::rest) _place = std::clamp(_place, 0.0, _limit);
}

void ScrollAxis::hold() {
  _speed = 0;
  _motion = Motion::held;
  // What is already stretched must not jump when it is taken hold of again.
  _start = isBeyond() ? end() + (_place - end()) / give : _place;
}

void ScrollAxis::drag(double by) {
  _place = _start + by;
  if (isBeyond()) _place = _isElastic ? end() + (_place - end()) * give : end();
}

void ScrollAxis::let(double speed) {
  _speed = speed;
  _target = end();
  _motion = isBeyond() ? Motion::spring : Motion::glide;
  if (_motion == Motion::glide && std::abs(speed) < slow) rest(_place);
}

double ScrollAxis::reach(double speed) const {
  return _place + speed / _friction;
}

void ScrollAxis::send(double target, double seconds) {
  _start = _place;
  _target = target;
  _time = 0;
  _seconds = seconds;
  _speed = 0;
  _motion = Motion::sent;
}

void ScrollAxis::correct(double target) {
  if (_motion == Motion::sent) _target = target;
}

void ScrollAxis::advance(double seconds) {
  if (_motion == Motion::sent) {
    _time += seconds;
    if (_time >= _seconds - 1e-9) {
      rest(_target);
    } else {
      _place = _start + (_target - _start) * eased(Ease::cubicOut, _time / _seconds);
    }
    return;
  }
  if (_motion == Motion::glide) {
    // The part of its speed that it loses on the way to the end tells when it gets there.
    const double end = _speed < 0 ? 0 : _limit, lost = _friction * (end - _place) / _speed;
    const double arrival = lost < 1 ? -std::log(1 - lost) / _friction : INFINITY;
    const double time = std::min(seconds, arrival), left = std::exp(-_friction * time);
    _place += _speed * (1 - left) / _friction;
    _speed *= left;
    if (arrival > seconds) {
      if (std::abs(_speed) < slow) rest(_place);
      return;
    }
    _place = end;
    if (!_isElastic) {
      rest(end);
      return;
    }
    _motion = Motion::spring;
    _target = end;
    seconds -= time;
  }
  if (_motion == Motion::spring) {
    // Critically damped: it comes back once, without swinging.
    const double end = _target > 0 ? _limit : 0;
    const double away = _place - end, push = _speed + stiffness * away;
    const double crossing = push != 0 ? -away / push : 0;
    const bool flies = crossing > 0 && crossing <= seconds;  // back over the end, thrown by the finger
    const double time = flies ? crossing : seconds, fade = std::exp(-stiffness * time);
    _speed = (_speed - stiffness * push * time) * fade;
    _place = flies ? end : end + (away + push * time) * fade;
    if (flies) {
      _motion = Motion::glide;
      advance(seconds - time);
    } else if (std::abs(_place - end) < close && std::abs(_speed) < slow * 2) {
      rest(end);
    }
  }
}

}  // namespace rt
