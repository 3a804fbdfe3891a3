/*
 * Collects the timelines of one motion while their steps are written, and plays them only after
 * the toolkit has taken them under the motion's name.
 */
#include "animation/AnimationBuilder.h"

namespace match {

MotionSteps AnimationBuilder::add(rt::DisplayObject& target, bool repeats, bool plays) {
  const rt::Ref<rt::Timeline> timeline = toolkit.engine().plain.timeline(target);
  if (repeats) timeline->repeat(-1);
  _timelines.push_back(timeline);
  if (plays) _playing.push_back(timeline);
  return {*timeline, target};
}

AnimationToolkit::TimeLines AnimationBuilder::start() {
  // With no timelines, whatever the toolkit holds under that name stays.
  if (!_timelines.empty()) toolkit.addTimeLines(name, _timelines);
  for (const auto& timeline : _playing) timeline->play();
  return _timelines;
}

}  // namespace match
