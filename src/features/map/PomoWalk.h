#pragma once

#include <functional>
#include <string>
#include <vector>

#include "features/map/Pomo.h"
#include "runtime/stage/Quad.h"

namespace match {

// The companion on a map: it stands at the player's level, and is carried along the road to another one,
// which opens then. Nothing can be touched meanwhile.
class PomoWalk : public rt::Object {
 public:
  // In seconds.
  static constexpr double WALK = 3;

  ~PomoWalk() override;

  // At a place of that layer, and no longer where it was.
  void stand(rt::Container& layer, rt::Point place, double scale, std::string eventPomo = {});
  // Through all these points of its layer.
  void carry(const std::vector<rt::Point>& path, LevelButton& target, std::function<void()> arrived);

  // Takes every touch on the stage.
  void showMapOverlay();
  void hideMapOverlay();
  // The map belongs to it, until the level is open.
  bool isBusy() const { return _mapOverlay != nullptr; }

 protected:
  void onDispose() override;

  rt::Ref<Pomo> _pomo;

 private:
  rt::Ref<rt::Quad> _mapOverlay;
};

}  // namespace match
