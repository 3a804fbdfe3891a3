/*
 * Turns touches into button states and a "triggered" event. onTouch passes each new state to
 * setState, which has refreshFace scale and fade the inner container. _isPressed carries a press
 * from its beginning to its end; losePress and a change of enabled clear it, so that the press
 * ends without an event.
 */
#include "runtime/controls/Button.h"

#include <stdexcept>

#include "runtime/stage/Image.h"
#include "runtime/stage/Stage.h"

namespace rt {

const Class& Button::type() {
  static const Class& type =
      Class::define<Button>("rt.Button", Container::type())
          .constructor<Ref<Texture>>()
          .property<&Button::state, &Button::setState>("state")
          .property<&Button::isEnabled, &Button::setEnabled>("enabled")
          .property<&Button::useHandCursor, &Button::setUseHandCursor>("useHandCursor")
          .property<&Button::scaleWhenDown, &Button::setScaleWhenDown>("scaleWhenDown")
          .property<&Button::scaleWhenOver, &Button::setScaleWhenOver>("scaleWhenOver")
          .property<&Button::alphaWhenDown, &Button::setAlphaWhenDown>("alphaWhenDown")
          .property<&Button::alphaWhenDisabled, &Button::setAlphaWhenDisabled>("alphaWhenDisabled")
          .property<&Button::text, &Button::setText>("text")
          .property<&Button::fontName, &Button::setFontName>("fontName")
          .property<&Button::fontSize, &Button::setFontSize>("fontSize")
          .property<&Button::fontColor, &Button::setFontColor>("fontColor");
  return type;
}
RT_CLASS(Button)

Button::Button(Ref<Texture> texture) {
  if (texture) addChild(make<Image>(std::move(texture)));
  on<&Button::onTouch>("touch", *this);
}

void Button::onTouch(Event& event) {
  if (!_isEnabled) return;
  const Touch* touch = Touch::on(event, *this);
  if (touch && _useHandCursor && stage()) stage()->showHand();
  if (!touch) {
    setState("up");
    return;
  }
  const bool isNear = _reach.contains(touch->position());
  switch (touch->phase()) {
    case TouchPhase::hover:
      setState("over");
      break;
    case TouchPhase::began:
      // Taken before "down" scales the face, and kept for the whole press. For a button from x 100
      // to 200, a finger at 240 is still near, one at 260 is not.
      _reach = bounds(nullptr).grown(tolerance);
      _isPressed = true;
      setState("down");
      break;
    case TouchPhase::moved:
      // Acts only when the finger crosses the edge of the reach, so other moves don't set the face
      // again.
      if (_isPressed && isNear != (_state == "down")) setState(isNear ? "down" : "up");
      break;
    case TouchPhase::ended: {
      const bool counts = _isPressed && isNear && !touch->isCancelled();
      // The press is closed and the face is up before listeners run. If one of them disables the
      // button, "disabled" is then the last state set and stays.
      _isPressed = false;
      setState("up");
      if (counts) trigger();
      break;
    }
    case TouchPhase::stationary:
      break;
  }
}

void Button::trigger() {
  dispatchEventWith("triggered", true);
}

void Button::losePress() {
  if (!_isPressed) return;
  _isPressed = false;
  setState("up");
}

void Button::setState(const std::string& state) {
  _state = state;
  refreshFace();
}

void Button::setEnabled(bool enabled) {
  // Without this, enabling an enabled button would cancel the press under way.
  if (_isEnabled == enabled) return;
  _isEnabled = enabled;
  _isPressed = false;
  setState(enabled ? "up" : "disabled");
}

void Button::setLook(double& member, double value, const char* state) {
  member = value;
  // Only the look on show needs a refresh; the others are read when their state comes.
  if (_state == state) refreshFace();
}

void Button::refreshFace() {
  Container& face = inside();
  // Back to the plain look first, so that the middle below is measured at full size and scales
  // don't pile up.
  face.setPosition(0, 0);
  face.setScale(1);
  face.setAlpha(1);
  double scale = 1;
  if (_state == "down") {
    scale = _scaleWhenDown;
    face.setAlpha(_alphaWhenDown);
  } else if (_state == "over") {
    scale = _scaleWhenOver;
  } else if (_state == "disabled") {
    face.setAlpha(_alphaWhenDisabled);
  } else if (_state != "up") {
    throw std::invalid_argument("Invalid button state: " + _state);
  }
  if (scale == 1) return;
  const Point middle = face.bounds().centre();
  face.setScale(scale);
  // Scaling works from the face's origin, so the face is shifted to keep its middle in place. With
  // the middle at x 100 and a scale of 0.9 it would land on 90; the shift of 10 brings it back.
  face.setPosition((1 - scale) * middle.x, (1 - scale) * middle.y);
}

TextField& Button::label() {
  if (!_label || _label->isDisposed()) {
    // Measured in the face's own space, so a scale from the current state doesn't count, and
    // before the label itself becomes part of the face.
    const Rect face = inside().bounds(&inside());
    _label = make<TextField>(face.width, face.height, "", "", 28.0);
    _label->setPosition(face.x, face.y);
    _label->setAutoScale(true);
    _label->setTouchable(false);
    addChild(_label);
  }
  return *_label;
}

void Button::setText(std::string text) {
  label().setText(std::move(text));
}

}  // namespace rt
