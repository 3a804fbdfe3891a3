#include "features/map/MapWindow.h"

#include <algorithm>
#include <cstdlib>

#include "app/NotificationType.h"
#include "assets/AssetManager.h"
#include "assets/RestingPictures.h"
#include "config/GameConfig.h"
#include "ui/UiKit.h"

namespace match {

int MapWindow::calculateLoadedMaxMapBg() {
  constexpr int sizes[] = {MAX_MAP_BG_LOADED_BELOW_LOW, MAX_MAP_BG_LOADED_LOW, MAX_MAP_BG_LOADED_MED,
                           MAX_MAP_BG_LOADED_HIGH};
  const int setting = GameConfig::CURRENT_GRAPHICAL_SETTING_MAP;
  return setting >= 0 && setting < int(std::size(sizes)) ? sizes[setting] : MAX_MAP_BG_LOADED_DEFAULT;
}

void MapWindow::moveTo(int episode) {
  if (episode == _middle) return;
  _middle = episode;
  keepPictures();
  const int half = calculateLoadedMaxMapBg() / 2, last = static_cast<int>(_islands.size());
  std::vector<int> kept;
  for (int each = std::max(episode - half, 1); each <= std::min(episode + half, last); ++each)
    kept.push_back(each);
  for (const rt::Ref<MapElement>& island : _islands) {
    // The first ones got their pictures without being asked.
    if (island->bgVisible()) _shown.insert(island->episode());
  }
  for (auto each = _shown.begin(); each != _shown.end();) {
    if (std::find(kept.begin(), kept.end(), *each) != kept.end()) {
      ++each;
      continue;
    }
    _islands[*each - 1]->bgDump(kept);
    each = _shown.erase(each);
  }
  std::erase_if(kept, [this](int each) { return _shown.contains(each); });
  // The furthest one stands first.
  std::sort(kept.begin(), kept.end(),
            [episode](int a, int b) { return std::abs(a - episode) > std::abs(b - episode); });
  _missing = std::move(kept);
}

// A swipe shows the next land at once.
void MapWindow::keepPictures() const {
  RestingPictures::Scenes scenes;
  for (const rt::Ref<MapElement>& island : _islands) {
    if (std::abs(island->episode() - _middle) <= 1) scenes.push_back(island->mapSceneName());
  }
  UiKit::instance().assets.restingPictures().keepNear(scenes);
}

void MapWindow::showNext() {
  if (_missing.empty()) return;
  const int episode = _missing.back();
  _missing.pop_back();
  _shown.insert(episode);
  _islands[episode - 1]->bgInit();
  // The map stands already: what its buttons have to show begins now.
  UiKit::instance().bus.dispatchEventWith(NotificationType::MAP_RELOAD);
}

}  // namespace match
