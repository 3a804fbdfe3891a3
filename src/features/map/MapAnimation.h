#pragma once

#include <map>
#include <string>
#include <string_view>

#include "animation/AnimationToolkit.h"
#include "ui/BaseUiElement.h"

namespace match {

// A drawing on the map whose parts move, for ever, by motions that have names. It stands still until
// `animate`, and takes no touches.
class MapAnimation : public BaseUiElement {
 public:
  using Motions = std::map<std::string, AnimationToolkit::TimeLines, std::less<>>;

  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // Begins every motion; nothing happens the second time.
  void animate();
  const Motions& timelines() const { return _timelines; }
  void play(std::string_view name);
  void pause(std::string_view name);
  void resume(std::string_view name);
  void stop(std::string_view name);

 protected:
  MapAnimation() { setTouchable(false); }
  // Some seconds later, so that neighbours don't move in step. `most` is a whole number more than `least`.
  void animateLater(double least, double most);
  static double randomDelay(double least, double most);
  // How long a motion waits once the others have begun.
  virtual double startDelay() const { return 0; }

  Motions _timelines;

 private:
  void each(std::string_view name, void (rt::Timeline::*what)());

  bool _isAnimating = false;
};

}  // namespace match
