#pragma once

#include "features/map/MapAnimation.h"

namespace match {

// Breathes, blinks, grazes and twitches, each goat in its own rhythm.
class MapGoat : public MapAnimation {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override;

 private:
  AnimationToolkit::TimeLines createIdle();

  rt::Ref<rt::DisplayObject> _goat, _goatEar, _goatTail;
  rt::Ref<rt::Container> _goatHead;
};

}  // namespace match
