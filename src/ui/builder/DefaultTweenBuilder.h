#pragma once

#include "runtime/core/Class.h"
#include "runtime/motion/Tweens.h"
#include "ui/builder/Interfaces.h"

namespace match {

// Plays the motions of layouts: hearts that beat, wheels that turn. Stopped, everything is as it was before;
// what is disposed takes its motions with it.
class DefaultTweenBuilder : public ITweenBuilder {
 public:
  explicit DefaultTweenBuilder(rt::Tweens& tweens) : _tweens(tweens) {}

  void start(rt::DisplayObject& root, const LayoutNodes& nodes, const Names& names = {}) override;
  void stop(rt::DisplayObject& root, const Names& names = {}) override;

 private:
  struct Playing {
    rt::Weak<rt::DisplayObject> object;
    rt::Tween tween;
    std::vector<std::pair<const rt::Class::Property*, rt::Value>> before;
  };

  void play(rt::DisplayObject& object, const rt::Value& motion);
  template <class Test>
  void stopAll(const Test& isMeant);

  rt::Tweens& _tweens;
  std::vector<Playing> _playing;
};

}  // namespace match
