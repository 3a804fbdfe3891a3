#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "animation/AnimationNodes.h"
#include "animation/AnimationToolkit.h"
#include "animation/MotionSteps.h"

namespace match {

// What a ready-made motion has become: the name under which the toolkit keeps it, and its timelines. One that
// lacked a part was left undone and has neither.
struct AnimationRecord {
  std::string name;
  AnimationToolkit::TimeLines timelines;
};

// Ready-made motions. A screen or a board sprite hands over the parts of its picture that are to move; it
// gets the name under which the toolkit keeps the timelines, and may end them by that name. They end with
// the picture in any case, and then call nobody back.
//
//   _animations.push_back(factory.candyButterflySpawn({.base = _base, .wings = _wings}).name);
class AnimationFactory : public rt::Object {
 public:
  explicit AnimationFactory(AnimationToolkit& toolkit);

  // One operation for each row of AnimationPresets.def.
#define PRESET(name, needs) AnimationRecord name(const AnimationNodes& nodes);
#include "animation/AnimationPresets.def"

  // The same by name, as layouts have it. An unknown name does nothing.
  AnimationRecord play(std::string_view preset, const AnimationNodes& nodes);
  static bool has(std::string_view preset);

  // ## For any picture. Each moves the part that is named with it; times in seconds, angles in radians.
  AnimationRecord translateTo(const AnimationNodes& t, rt::Point end, double time);
  AnimationRecord rotateTo(const AnimationNodes& rot, double angle, double time);
  // Again and again when `loop` is set.
  AnimationRecord timedScale(const AnimationNodes& s, double scale, double time);
  AnimationRecord scaleBounce(const AnimationNodes& s, double amplitude, double time);
  AnimationRecord fadeIn(const AnimationNodes& fade, double time);
  AnimationRecord fadeOut(const AnimationNodes& fade, double time);
  AnimationRecord fadeInOut(const AnimationNodes& fade, double time);
  // Gone after a time, and soon back; there at once, and gone after a time.
  AnimationRecord hide(const AnimationNodes& hide, double time);
  AnimationRecord show(const AnimationNodes& hide, double time);
  AnimationRecord doTwitches(const AnimationNodes& rot, int count, double angle, double time);
  // These go on until they are ended.
  AnimationRecord alphaBlink(const AnimationNodes& fade, double time);
  AnimationRecord alphaPulse(const AnimationNodes& fade, double time, double high = 1, double low = 0);
  AnimationRecord scalePulse(const AnimationNodes& s, double change, double time);
  AnimationRecord spin(const AnimationNodes& rot, double time, int direction = 1);

  // Flies a copy of an image, or of the first one in a container, to a target, both seen from `container`;
  // points of that space may stand in for where they are. A second flight to a target of the same name takes
  // the place of the first.
  void moveImageTo(rt::Container& container, rt::DisplayObject& source, rt::DisplayObject& target,
                   double time, std::optional<rt::Point> from = {}, std::optional<rt::Point> to = {});

 private:
  using Call = std::function<void()>;
  using Steps = std::function<void(MotionSteps)>;

  AnimationRecord once(const AnimationNodes::Part& part, const Call& callback, const Steps& steps);
  AnimationRecord loop(const AnimationNodes::Part& part, const Steps& steps);

  AnimationToolkit& _toolkit;
};

}  // namespace match
