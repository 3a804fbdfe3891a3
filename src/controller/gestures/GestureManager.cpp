/*
 * Passes each phase of a touch to the recognizers in the order they were added. As soon as one has
 * recognized its gesture, all are stopped and the rest of the touch is ignored until a new one
 * begins.
 */
#include "controller/gestures/GestureManager.h"

namespace match {

GestureManager::GestureManager(rt::Container& container) : _container(container) {
  _container.on<&GestureManager::onTouch>("touch", *this);
}

void GestureManager::addGestureRecognizer(rt::Ref<GestureRecognizer> recognizer) {
  recognizer->setEventDispatcher(this);
  _recognizers.push_back(std::move(recognizer));
}

void GestureManager::onTouch(rt::Event& event) {
  const rt::Touch* touch = rt::Touch::on(event, _container);
  auto* target = dynamic_cast<rt::DisplayObject*>(event.target());
  if (!touch || !target) return;
  if (touch->phase() == rt::TouchPhase::began) {
    _isRecognized = false;
    for (const auto& recognizer : _recognizers) recognizer->start();
  }
  if (_isRecognized) return;
  // Whoever hears of a gesture may bring other recognizers.
  const std::vector<rt::Ref<GestureRecognizer>> asked = _recognizers;
  for (const auto& recognizer : asked) {
    recognizer->process(*touch, *target);
    if (!recognizer->isRecognized()) continue;
    _isRecognized = true;
    // Goes over the current list, not the copy: recognizers that a listener has just brought sit
    // out this touch too.
    for (const auto& each : _recognizers) each->stop();
    return;
  }
}

}  // namespace match
