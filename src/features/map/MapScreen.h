#pragma once

#include <set>

#include "features/map/MapElement.h"
#include "features/map/MapScroll.h"
#include "features/screens/BaseUiScreen.h"
#include "features/screens/RootScreen.h"

namespace match {

class BadgeLayoutGroup;
class MapAvatar;
class MapBadges;
class MapDecorations;
class MapHUD;
class MapLoadingOverlay;
class MapParallax;
class MapSocialPanel;
class MapWindow;
class User;

// The map: a road through the lands of all episodes, from the first at the bottom to the last. It is built
// anew each time it is shown, around the level that the player has come to.
//
// The screen only brings its parts together: MapScroll moves the map, MapWindow says which lands have
// pictures, MapAvatar lets the companion walk and opens levels.
class MapScreen : public BaseUiScreen, public IMapScreen, public MapElementHost {
 public:
  MapScreen();
  ~MapScreen() override;
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  // "3_1" comes after the last level of the second episode; "" before the first.
  static std::string levelBefore(std::string_view level);

  void nextLevel() override;
  int mapEpisode() const override;
  bool goBack() override;

  rt::Container& mapContainer() override { return _scroll->mapContainer(); }
  bool isMapShown() const override { return stage(); }
  void addLoadingScene(std::string_view sceneName) override;
  void removeLoadingScene(std::string_view sceneName) override;
  void onLandShown(MapElement& element) override;

  MapScroll& scroll() const { return *_scroll; }
  // None but for those who have won everything.
  LandAbove* landAbove() const { return _scroll->landAbove(); }
  MapHUD& hud() const { return *_hud; }
  MapSocialPanel& socialPanel() const { return *_socialPanel; }
  BadgeLayoutGroup& badgesLayoutGroup() const;
  MapElement* getEpisodeMapElement(int episode) const;
  // Makes the buttons of its episode if need be; none where the map has no such level.
  LevelButton* levelButton(std::string_view level) const;
  // Brings a place of the road into sight, and the companion who stands there.
  void showStop(rt::Point place, double seconds = 0);
  // On the stage, where the player has just won; prizes fly from there.
  std::optional<rt::Point> getCurrentLevelButton() const;
  void turnOffMapButtonTriggers();
  void turnOnMapButtonTriggers();

 protected:
  Scenes getLoadingScenes() const override;
  Scenes getSoundLoadingScenes() const override { return {"map_sounds", "voice_sounds"}; }
  void draw() override;
  void onCreated() override;
  void onDispose() override;

 private:
  void createIsland();
  void onMapReady();
  void showFriends();
  void showNewLand();
  void trackArrival();
  void createDevScreenPanel();
  void onResizing();
  void layOut();
  void onScrolled();
  void onEnterFrame();
  bool isLandMissing() const;

  User& _user;
  rt::Ref<rt::Container> _undercloudContainer = rt::make<rt::Container>();
  rt::Ref<rt::Quad> _background;
  rt::Ref<MapScroll> _scroll;
  std::vector<rt::Ref<MapElement>> _islands;
  rt::Ref<MapWindow> _window;
  rt::Ref<MapParallax> _parallax;
  rt::Ref<MapDecorations> _decorations;
  rt::Ref<MapLoadingOverlay> _loadingOverlay;
  rt::Ref<MapAvatar> _avatar;
  rt::Ref<MapHUD> _hud;
  rt::Ref<MapBadges> _badges;
  rt::Ref<MapSocialPanel> _socialPanel;
  rt::Ref<rt::DisplayObject> _devScreenPanel;
  std::multiset<std::string, std::less<>> _loadingScenes;
  rt::Tween _resizing;
  bool _areAssetsLoaded = false, _drawed = false, _goesOn = false, _areButtonsOff = false;
};

}  // namespace match
