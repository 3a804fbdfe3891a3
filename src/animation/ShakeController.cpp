/*
 * Shakes a target by placing it at random offsets around its home while a tween runs from 0 to 1.
 * `shaking` holds the controllers at work, at most one per target, and `stop()` is the one way out
 * of it: the tween's end, a later shake and disposal all go through there.
 */
#include "animation/ShakeController.h"

#include <algorithm>
#include <vector>

#include "animation/AnimationToolkit.h"

namespace match {
namespace {

std::vector<ShakeController*> shaking;

}  // namespace

ShakeController::ShakeController(rt::Tweens& tweens, rt::DisplayObject& target, rt::Ease ease)
    : _tweens(tweens), _target(&target), _ease(ease) {
  storeState();
}

void ShakeController::onDispose() {
  stop();
  rt::EventDispatcher::onDispose();
}

ShakeController& ShakeController::storeState() {
  if (_target) _home = _placed = place();
  return *this;
}

ShakeController& ShakeController::shake(double time, double ratioX, double ratioY, bool cleanAfterComplete) {
  auto other = std::find_if(shaking.begin(), shaking.end(), [this](const ShakeController* one) {
    return one->_target && one->_target == _target.get();
  });
  if (other != shaking.end()) {
    // This may be the controller itself. If that shake was to clean up, its target is gone now and
    // the next line returns.
    rt::Ref<ShakeController>(*other)->stop();
    storeState();
  }
  if (!_target) return *this;
  shaking.push_back(this);
  _cleansUp = cleanAfterComplete;
  auto progress = std::make_shared<double>(0);
  _tween = _tweens.tween(*_target, time / 2)
               .to(
                   "shake", [progress] { return *progress; },
                   [=, this](double value) { jitter(*progress = value, ratioX, ratioY); }, 1)
               .ease(_ease)
               .then([self = rt::Ref<ShakeController>(this)] { self->stop(); });
  return *this;
}

void ShakeController::jitter(double progress, double ratioX, double ratioY) {
  // A window that changes its size lays the board out anew in the middle of it.
  if (place() != _placed) _home = place();
  rt::Random& chance = AnimationToolkit::chance();
  // Measured from home, so offsets never add up: at progress 0.5 and ratio 16, at most 8 to either
  // side.
  _placed =
      _home + rt::Point{progress * ratioX * chance.between(-1, 1), progress * ratioY * chance.between(-1, 1)};
  _target->setPosition(_placed.x, _placed.y);
}

void ShakeController::stop() {
  if (std::erase(shaking, this) == 0) return;
  // Killing the tween may drop the last reference to this controller.
  const rt::Ref<ShakeController> keep(this);
  _tween.kill();
  // If something else has moved the target since the last jitter, the new place stands.
  if (_target && place() == _placed) _target->setPosition(_home.x, _home.y);
  if (_cleansUp) _target = nullptr;
  dispatchEventWith(COMPLETE);
}

}  // namespace match
