/*
 * Turns a preset's name, or a simple motion with the caller's numbers, into timelines that the
 * toolkit keeps and plays. Both ways check first that the parts are there, then write the steps
 * through an AnimationBuilder and start it, so a missing part gives an empty record and registers
 * nothing. Their names end in a number from a shared counter, so two runs of one motion don't end
 * each other. Flights of images are different: their name comes from the target, and a new flight
 * replaces the one before.
 */
#include "animation/AnimationFactory.h"

#include <algorithm>
#include <numbers>

#include "animation/AnimationPresets.h"
#include "runtime/stage/Image.h"

namespace match {
namespace {

using rt::Ease;

// With all parts at hand the rows can name them plainly.
struct Needs : AnimationNodes {
// The needs of a row are an expression over the inherited parts, and become a check with the name
// of the row.
#define PRESET(name, needs)          \
  bool name() const {                \
    return static_cast<bool>(needs); \
  }
#include "animation/AnimationPresets.def"
};

// Ties a preset's name to its check and its steps. All three come from the same row, so they can't
// drift apart.
struct Preset {
  std::string_view name;
  bool (Needs::*hasAll)() const;
  void (*steps)(AnimationBuilder& motion, const AnimationNodes& nodes);
};

constexpr Preset presetRows[] = {
#define PRESET(name, needs) {#name, &Needs::name, presets::name},
#include "animation/AnimationPresets.def"
};

const Preset* find(std::string_view name) {
  const auto* found = std::find_if(std::begin(presetRows), std::end(presetRows),
                                   [&](const Preset& each) { return each.name == name; });
  return found == std::end(presetRows) ? nullptr : found;
}

// Looks at the source itself, then at its direct children in order, and no deeper. Null when
// neither gives an image.
const rt::Image* imageOf(const rt::DisplayObject& source) {
  if (const auto* image = dynamic_cast<const rt::Image*>(&source)) return image;
  const auto* container = dynamic_cast<const rt::Container*>(&source);
  for (int i = 0; container && i < container->childCount(); ++i) {
    if (const auto* image = dynamic_cast<const rt::Image*>(container->childAt(i))) return image;
  }
  return nullptr;
}

}  // namespace

bool AnimationFactory::has(std::string_view preset) {
  return find(preset) != nullptr;
}

AnimationFactory::AnimationFactory(AnimationToolkit& toolkit) : _toolkit(toolkit) {}

#define PRESET(name, needs)                                             \
  AnimationRecord AnimationFactory::name(const AnimationNodes& nodes) { \
    return play(#name, nodes);                                          \
  }
#include "animation/AnimationPresets.def"

AnimationRecord AnimationFactory::play(std::string_view name, const AnimationNodes& nodes) {
  const Preset* preset = find(name);
  // The row must be found before its check can be called. The check works on a copy of the nodes,
  // made only to give the row's expression its names.
  if (!preset || !(Needs{nodes}.*preset->hasAll)()) return {};
  AnimationBuilder motion(_toolkit, std::string(name) + AnimationToolkit::animId());
  preset->steps(motion, nodes);
  return {motion.name, motion.start()};
}

// The steps are written during this call, before the timeline plays. That is why the operations
// below may capture their arguments by reference.
AnimationRecord AnimationFactory::once(const AnimationNodes::Part& part, const Call& callback,
                                       const Steps& steps) {
  if (!part) return {};
  AnimationBuilder motion(_toolkit, "once" + AnimationToolkit::animId());
  steps(motion.once(*part).then(callback));
  return {motion.name, motion.start()};
}

// Takes no callback, since a loop doesn't come to an end by itself.
AnimationRecord AnimationFactory::loop(const AnimationNodes::Part& part, const Steps& steps) {
  if (!part) return {};
  AnimationBuilder motion(_toolkit, "loop" + AnimationToolkit::animId());
  steps(motion.loop(*part));
  return {motion.name, motion.start()};
}

AnimationRecord AnimationFactory::translateTo(const AnimationNodes& nodes, rt::Point end, double time) {
  return once(nodes.t, nodes.callback, [&](MotionSteps t) { t.to({{"x", end.x}, {"y", end.y}}, time); });
}

AnimationRecord AnimationFactory::rotateTo(const AnimationNodes& nodes, double angle, double time) {
  return once(nodes.rot, nodes.callback,
              [&](MotionSteps rot) { rot.to("rotation", angle, time, Ease::quadInOut); });
}

AnimationRecord AnimationFactory::timedScale(const AnimationNodes& nodes, double scale, double time) {
  const Steps steps = [&](MotionSteps s) { s.to("scale", scale, time); };
  // A loop leaves the callback of the nodes unused.
  return nodes.loop ? loop(nodes.s, steps) : once(nodes.s, nodes.callback, steps);
}

AnimationRecord AnimationFactory::scaleBounce(const AnimationNodes& nodes, double amplitude, double time) {
  return once(nodes.s, nodes.callback, [&](MotionSteps s) { s.oscillate("scale", amplitude, time); });
}

AnimationRecord AnimationFactory::fadeIn(const AnimationNodes& nodes, double time) {
  return once(nodes.fade, nodes.callback, [&](MotionSteps fade) { fade.to("alpha", 1, time); });
}

AnimationRecord AnimationFactory::fadeOut(const AnimationNodes& nodes, double time) {
  return once(nodes.fade, nodes.callback, [&](MotionSteps fade) { fade.to("alpha", 0, time); });
}

AnimationRecord AnimationFactory::fadeInOut(const AnimationNodes& nodes, double time) {
  return once(nodes.fade, nodes.callback, [&](MotionSteps fade) {
    // With a time of 2 it fades in for 0.5, stays for 1 and fades out for 0.5.
    fade.to("alpha", 1, time / 4).pause(time / 2).to("alpha", 0, time / 4);
  });
}

AnimationRecord AnimationFactory::hide(const AnimationNodes& nodes, double time) {
  return once(nodes.hide, nodes.callback, [&](MotionSteps hide) { hide.hideTimed(time); });
}

AnimationRecord AnimationFactory::show(const AnimationNodes& nodes, double time) {
  return once(nodes.hide, nodes.callback, [&](MotionSteps hide) { hide.showTimed(time); });
}

AnimationRecord AnimationFactory::doTwitches(const AnimationNodes& nodes, int count, double angle,
                                             double time) {
  return once(nodes.rot, nodes.callback, [&](MotionSteps rot) { rot.twitch(count, angle, time); });
}

AnimationRecord AnimationFactory::alphaBlink(const AnimationNodes& nodes, double time) {
  // Each half takes half the time, so one whole blink lasts as long as the caller asked.
  return loop(nodes.fade, [&](MotionSteps fade) { fade.to("alpha", 0, time / 2).to("alpha", 1, time / 2); });
}

AnimationRecord AnimationFactory::alphaPulse(const AnimationNodes& nodes, double time, double high,
                                             double low) {
  return loop(nodes.fade, [&](MotionSteps fade) { fade.pulse(high, low, time); });
}

AnimationRecord AnimationFactory::scalePulse(const AnimationNodes& nodes, double change, double time) {
  return loop(nodes.s, [&](MotionSteps s) { s.curve("scale", change, time, 5); });
}

AnimationRecord AnimationFactory::spin(const AnimationNodes& nodes, double time, int direction) {
  // One round goes from minus half a turn to plus half a turn. Both ends look the same, so the
  // jump back at each repeat can't be seen. A direction of -1 swaps the ends and turns the other
  // way.
  const double half = std::numbers::pi * direction;
  return loop(nodes.rot, [&](MotionSteps rot) {
    // Set here and not before the call, because the part is known to exist only once the steps are
    // asked for.
    nodes.rot->setRotation(-half);
    rot.to("rotation", half, time);
  });
}

void AnimationFactory::moveImageTo(rt::Container& container, rt::DisplayObject& source,
                                   rt::DisplayObject& target, double time, std::optional<rt::Point> from,
                                   std::optional<rt::Point> to) {
  const rt::Image* original = imageOf(source);
  if (!original || !original->texture()) return;
  const std::string name = "moveToAnimation" + target.name();
  // The flyer carries this name as a child, which is how a flight still under way is found.
  if (rt::DisplayObject* former = container.child(name)) former->dispose();

  const auto flyer = rt::make<rt::Image>(original->texture());
  flyer->setName(name);
  // With the pivot in the middle, the position below is the centre of the picture, and it grows
  // and shrinks around that point.
  flyer->setPivot(flyer->width() / 2, flyer->height() / 2);
  // Both points are in the space of the container, since the flyer becomes its child.
  const rt::Point start = from.value_or(source.bounds(&container).centre());
  const rt::Point end = to.value_or(target.bounds(&container).centre());
  flyer->setPosition(start.x, start.y);
  container.addChild(flyer);

  AnimationBuilder motion(_toolkit, name);
  // Three timelines run side by side on the flyer: size, path and fading. With a time of 1 it
  // arrives after 0.8, begins to fade at that moment, and is disposed at 1.1.
  motion.once(*flyer)
      .oscillate("scale", 0.15, 0.25)
      .oscillate("scale", 0.01, 0.05)
      .to({{"scaleX", 1.5}, {"scaleY", 1.3}}, 0.6 * time)
      .to("scale", 0.5, 0.4 * time);
  motion.once(*flyer).to({{"x", end.x}, {"y", end.y}}, 0.8 * time, Ease::quadInOut);
  // The callback holds a plain pointer: this timeline was made for the flyer and ends with it.
  motion.once(*flyer).pause(0.8 * time).to("alpha", 0, 0.3 * time).then([image = flyer.get()] {
    image->dispose();
  });
  motion.start();
}

}  // namespace match
