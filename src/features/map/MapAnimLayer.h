#pragma once

#include "features/map/MapAnimation.h"

namespace match {

// All that moves on the land of an episode, drawn as one layout. Each group "animObject" within "_base" has a
// motion of its own; its group "params" says which, by the names of what lies in it: "animName_flicker". For
// streams of particles there are "emitter_…", "texture_…", "scale_…" and "variance", whose scales count.
// "offset_position" and "offset_rotation" shift or turn the object by their own place or angle.
class MapAnimLayer : public MapAnimation {
 public:
  // The layout goes by its constant, as maps have it; what there is no layout for stays empty.
  explicit MapAnimLayer(std::string layoutName) : _constant(std::move(layoutName)) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override;
  double startDelay() const override { return randomDelay(0.5, 3.8); }

 private:
  AnimationToolkit::TimeLines prepare(rt::Container& object);

  const std::string _constant;
  rt::Ref<rt::Container> _base;
};

}  // namespace match
