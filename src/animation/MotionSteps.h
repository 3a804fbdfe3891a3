#pragma once

#include <initializer_list>
#include <string_view>

#include "runtime/motion/Timeline.h"
#include "runtime/stage/Container.h"

namespace match {

// The quiet motions of buttons and texts that want to be noticed.
enum class IdlePulse : uint8_t {
  BUTTON_PULSE,
  BUTTON_DELAYED_PULSE,
  BUTTON_BOUNCE,  // only where buttons may shake
  TEXT_PULSE,
  TEXT_PULSE_FADE
};

// Writes ready-made steps into a timeline, one after the other. Each starts from what the object looks like
// while the steps are written, so that a loop always comes back to that. Angles are radians.
//
//   Ref<Timeline> breath = engine.plain.timeline(*body);
//   MotionSteps(*breath, *body).oscillate("scaleY", 0.02, 3).pause(1);
//   breath->repeat(-1).play();
class MotionSteps {
 public:
  using Ease = rt::Ease;
  struct Value {
    std::string_view property;
    double value;
  };
  using Values = std::initializer_list<Value>;

  MotionSteps(rt::Timeline& timeline, rt::DisplayObject& target) : _timeline(&timeline), _target(&target) {}

  rt::Timeline& timeline() const { return *_timeline; }
  // From here on another object moves.
  MotionSteps& of(rt::DisplayObject& target);

  MotionSteps& pause(double seconds);
  MotionSteps& to(Values ends, double seconds, Ease ease = Ease::linear);
  MotionSteps& to(std::string_view property, double end, double seconds, Ease ease = Ease::linear);
  MotionSteps& by(std::string_view property, double change, double seconds, Ease ease = Ease::linear);
  // Both scales to a multiple of what they are.
  MotionSteps& times(double factor, double seconds, Ease ease = Ease::linear);

  // Up by the amount, back, down by it, and back.
  MotionSteps& oscillate(std::string_view property, double amount = 0.5, double seconds = 1);
  // There and back. Power 1 to 4 is quad to quint, 0 even, 5 soft at both ends.
  MotionSteps& curve(Values changes, double seconds = 1, int power = 1);
  MotionSteps& curve(std::string_view property, double change, double seconds = 1, int power = 1);
  // Glows up and fades again. It is as faint as `low` from now on.
  MotionSteps& pulse(double high = 1, double low = 0, double seconds = 1);
  // Turns over like a card, so many times.
  MotionSteps& flip(int count = 1, double seconds = 0.5);
  MotionSteps& idle(IdlePulse pulse);

  // Hops; up when the height is below 0.
  MotionSteps& bounce(int count, double height, double seconds);
  MotionSteps& twitch(int count, double angle, double seconds);
  // Gone after a time, and back 0.2 s later.
  MotionSteps& hideTimed(double seconds);
  // Seen at once, and gone after a time.
  MotionSteps& showTimed(double seconds);
  // Hides the pictures, and shows them one at a time.
  MotionSteps& frames(rt::Container& pictures, double seconds);
  // A while of open eyes that close now and then.
  MotionSteps& blinks();
  // The same for ears that twitch.
  MotionSteps& scaleYTwitches();

  // When the timeline is over; a function that holds none is fine.
  MotionSteps& then(const rt::Timeline::Call& call);

 private:
  rt::Timeline* _timeline;
  rt::DisplayObject* _target;
};

}  // namespace match
