#pragma once

#include <set>
#include <string>
#include <vector>

#include "features/map/MapElement.h"

namespace match {

// Which episodes have their pictures and buttons: those around the place in view. Near ones come before they
// are seen, one a frame, the nearest first; far ones leave.
class MapWindow : public rt::Object {
 public:
  using Islands = std::vector<rt::Ref<MapElement>>;

  static constexpr int MAX_MAP_BG_LOADED_DEFAULT = 9, MAX_MAP_BG_LOADED_BELOW_LOW = 7,
                       MAX_MAP_BG_LOADED_LOW = 9, MAX_MAP_BG_LOADED_MED = 11, MAX_MAP_BG_LOADED_HIGH = 13;
  // How many episodes that are, by the player's graphics setting.
  static int calculateLoadedMaxMapBg();
  // A piece around this episode is seen as soon as the map opens.
  static bool isSeenAtFirst(int episode, int middle) { return std::abs(episode - middle) <= 1; }

  explicit MapWindow(const Islands& islands) : _islands(islands) {}

  void moveTo(int episode);
  // The next one that is missing.
  void showNext();

 private:
  void keepPictures() const;

  const Islands& _islands;
  int _middle = 0;
  // Those with pictures, or with pictures on their way, and those that still have to ask for them.
  std::set<int> _shown;
  std::vector<int> _missing;
};

}  // namespace match
