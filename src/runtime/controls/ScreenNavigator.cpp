/*
 * Swaps screens: the old one is disposed, a factory makes the new one, and validation gives it the
 * navigator's size. `_turn` rises with each change, so a `showScreen` that was overtaken by a
 * nested one notices it and steps back.
 */
#include "runtime/controls/ScreenNavigator.h"

#include <cmath>
#include <stdexcept>

#include "runtime/stage/Stage.h"

namespace rt {

const Class& ScreenNavigator::type() {
  static const Class& type = Class::define<ScreenNavigator>("rt.ScreenNavigator", Control::type());
  return type;
}
RT_CLASS(ScreenNavigator)

void ScreenNavigator::showScreen(const std::string& id) {
  const auto found = _factories.find(id);
  if (found == _factories.end()) throw std::invalid_argument("there is no screen named " + id);
  if (_id == id || isDisposed()) return;
  Ref<ScreenNavigator> keep(this);
  const Factory factory = found->second;
  clearScreen();
  const uint32_t turn = ++_turn;
  // Set before the factory runs, so that asking for the same screen from within it does nothing.
  _id = id;
  Ref<Control> screen;
  try {
    screen = factory();
  } catch (...) {
    // It can be asked for again.
    if (_turn == turn) _id.clear();
    throw;
  }
  // While it was made, somebody may have asked for yet another one.
  if (_turn != turn || isDisposed()) {
    // Never shown, so nobody else would dispose of it.
    if (screen) screen->dispose();
    return;
  }
  _screen = screen;
  invalidate("size");
  if (_screen) addChild(_screen);
  // If adding the screen led to another one, that one's call has sent the event already.
  if (_turn == turn) dispatchEventWith("transitionComplete");
}

void ScreenNavigator::clearScreen() {
  ++_turn;
  _id.clear();
  if (const Ref<Control> before = std::exchange(_screen, nullptr)) before->removeFromParent(true);
}

void ScreenNavigator::onValidate() {
  Stage* stage = this->stage();
  if (stage) stage->on<&ScreenNavigator::onStageResized>("resize", *this);
  setMeasured(stage ? stage->stageWidth() : 0, stage ? stage->stageHeight() : 0);
  if (!_screen) return;
  _screen->setWidth(width());
  _screen->setHeight(height());
}

}  // namespace rt
