#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "features/map/LevelButton.h"
#include "features/map/MapSceneObject.h"
#include "ui/BaseUiElement.h"

namespace match {

class LevelFriendsDisplay;
class MapElement;

// What a piece of the map wants of the screen that shows it.
class MapElementHost {
 public:
  virtual ~MapElementHost() = default;
  // Holds the pieces, by their names.
  virtual rt::Container& mapContainer() = 0;
  // Pictures of the land are made only while it is.
  virtual bool isMapShown() const = 0;
  // The pictures of a piece are on their way, and then there.
  virtual void addLoadingScene(std::string_view scene) = 0;
  virtual void removeLoadingScene(std::string_view scene) = 0;
  // Its land and its buttons are there, and nothing beside the road yet.
  virtual void onLandShown(MapElement&) {}
};

// A point of the companion's way, in the space of its piece, and the level behind which it lies: 0 for those
// before the first.
struct LevelDot {
  int level = 0;
  double x = 0, y = 0;
};

// A near thing that passes faster than the land: its texture, place and size.
struct MapParallaxObject {
  std::string asset;
  double x = 0, y = 0, width = 0, height = 0;
  bool isFlipped = false;
  double rotation = 0;
};

// One piece of the map: the land of an episode with its road, its levels and what lives beside it. The pieces
// lie one above the other, the first episode at the bottom, each 640 wide, and hide one unit of the next.
//
// A piece is hollow, a place and nothing else, until the player comes near: `bgInit` then brings pictures and
// buttons, `bgDump` takes them away again. The map of a timed event is a piece too, without a number.
class MapElement : public BaseUiElement {
 public:
  using Objects = std::vector<rt::Ref<rt::DisplayObject>>;
  // By the ids of their levels.
  using Buttons = std::map<std::string, rt::Ref<LevelButton>, std::less<>>;

  static constexpr int MAP_PIECE_WIDTH = 640;
  static constexpr std::string_view DEFAULT_MAP_BACKGROUND = "map_default";
  // There are more episodes than lands; the last lands come again.
  static constexpr int FIRST_REPEATABLE_EPISODE = 169, LAST_REPEATABLE_EPISODE = 225;
  static constexpr int LEVEL_BUTTON_WIDTH = 75, LEVEL_BUTTON_HEIGHT = 76;
  static constexpr std::string_view EPIC_FIESTA_EVENT = "epicFiestaEvent", GRULOK_EVENT = "grulokEvent";

  // For developers: friends where there are none, on every level or on a few, or so many on one level.
  static inline bool FakeFriends = false, FakeFriendsParedDown = false;
  static inline int FakeFriendsEpisode = 1, FakeFriendsGame = 1, FakeFriendsNum = 0;
  static bool shouldPlaceFakeFriends();

  // -1 is the map of the event of that name.
  explicit MapElement(int episode, bool fakeLoad = false, std::string eventName = {});
  ~MapElement() override;
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // ## Measures of the map
  static int mapWidth(int = -1) { return MAP_PIECE_WIDTH; }
  static int mapHeight(int episode = -1);
  // How far the piece lies below the top of the map; for -1, how high the whole map is.
  static int negativeMapHeight(int episode = -1, bool includeOffset = true, bool forEvent = false);
  // With the pictures of the episode.
  static std::string getMapSceneNameForEpisode(int episode);

  // ## The land
  // Once, when the piece lies in the map.
  void init();
  // For an episode that has no layout: its levels in rows of five.
  void createDefaultLayout();
  std::string getMapSceneName() const;
  std::string getMapAsset() const;
  // Brings the pictures, loading them first if need be, and then the buttons.
  void bgInit(bool force = false);
  bool needLoadScene(bool force = false) const;
  // Takes the pictures away, unless one of these episodes shows them too, and the buttons in any case.
  void bgDump(const std::vector<int>& visibleElements = {});
  // Makes up for pictures that weren't there yet.
  void reloadMap();
  void updateVisibleElements();
  bool isVisible(double mapPreHeight, double currOffset, double scaleFactor) const;
  using BaseUiElement::isVisible;
  void updateFastDimensions() { _fastHeight = height(); }

  int episode() const { return _episode; }
  // Whose land it is.
  int originalEpisode() const { return _originalEpisode; }
  bool isEvent() const { return _episode < 0; }
  bool getHollow() const { return _isHollow; }
  bool inited() const { return _isInited; }
  // Whether there is a picture, and whether it only stands in for the right one.
  bool bgVisible() const { return _bgVisible; }
  bool defaultBG() const { return _defaultBG; }
  double fastHeight() const { return _fastHeight; }
  const std::string& mapSceneName() const { return _mapSceneName; }
  void setMapSceneName(std::string name) { _mapSceneName = std::move(name); }
  MapElementHost* mapScreen() const { return _mapScreen; }
  void setMapScreen(MapElementHost* screen) { _mapScreen = screen; }

  // ## The road, and what stands beside it. Whoever makes objects of the records hands them back; they are
  // shown, hidden and ended together with the land, and have to be made anew when it comes back.
  const std::vector<LevelDot>& levelDots() const { return _levelDots; }
  const std::vector<MapParallaxObject>& parallaxObjects() const { return _parallaxObjects; }
  const Objects& parallaxObjectsOnMap() const { return _parallaxObjectsOnMap; }
  void setParallaxObjectsOnMap(Objects objects);
  const std::vector<MapSceneObject>& sceneObjects() const { return _sceneObjects; }
  const Objects& sceneObjectsInstances() const { return _sceneObjectsInstances; }
  void setSceneObjectsInstances(Objects objects);

  // ## Levels
  // Makes sure that the episode's levels are in memory.
  void loadLevels();
  // Once, until `bgDump` takes them away.
  void createLevelButtons();
  // After the player's progress has changed in another way than by playing.
  void resyncButtons();
  const Buttons& levelButtons() const { return _levelButtons; }
  // None when there is none.
  LevelButton* levelButton(int game) const;
  int levelCount() const { return static_cast<int>(_levels.size()); }
  // Taps on levels and chests count only while it is on.
  bool mapButtonTriggers() const { return _mapButtonTriggers; }
  void turnOffMapButtonTriggers() { _mapButtonTriggers = false; }
  void turnOnMapButtonTriggers() { _mapButtonTriggers = true; }
  // Puts the pictures of friends beside the levels where they are now.
  void populateFriends();

  bool beforeDraw() override;

 protected:
  void onDispose() override;

 private:
  struct Progress;

  void readLayout();
  void readDot(const SubObject& entry);
  void readPassive(const SubObject& entry);
  void readParallax(const SubObject& entry);
  void readSceneObject(const SubObject& entry);
  void readFigure(const SubObject& entry);
  void readAnimLayer(const SubObject& entry);
  void fitToStage();
  const SubObject* placeOfLand() const;
  std::string landTexture() const;
  void loadScene();
  void loadBackground();
  void releaseBackground();
  void attachAnimLayer();
  void tellOfLand();

  Progress progressOnEventMap(const LevelDef& level) const;
  Progress progressOf(const LevelDef& level) const;
  void addButton(int position);
  std::vector<int> chestLevels(const rt::Value& race) const;
  void addChests();
  void placeMarkers();
  void placeMarker(rt::Ref<rt::Container>& marker, std::string_view layout, int numericId, rt::Point offset);
  void onMapReady();
  void removeBanditMarker();
  void disposeButtons();
  static rt::Value fakeFriendsAt(const LevelDef& level);
  void placeFriends(int position, const rt::Value& friends);
  rt::Point placeBeside(const LevelButton& level, double size, bool areSeveral) const;

  const int _episode, _originalEpisode;
  const std::string _eventName;
  const bool _isHollow;
  std::string _mapSceneName;
  MapElementHost* _mapScreen = nullptr;
  bool _isInited = false, _areButtonsCreated = false, _mapButtonTriggers = true;
  bool _bgVisible = false, _defaultBG = false, _isLoading = false, _isLoadPending = false,
       _isLandTold = false;
  int _loads = 0;
  double _fastHeight = 0;

  rt::Ref<rt::DisplayObject> _background;
  std::string _animLayerName;
  rt::Ref<rt::DisplayObject> _animLayer;
  std::vector<LevelDot> _levelDots;
  std::vector<MapParallaxObject> _parallaxObjects;
  std::vector<MapSceneObject> _sceneObjects;
  Objects _passiveAnimations, _parallaxObjectsOnMap, _sceneObjectsInstances;

  std::vector<rt::Ref<LevelDef>> _levels;
  Buttons _levelButtons;
  std::vector<rt::Ref<LevelFriendsDisplay>> _friends;
  // They lie in the map, above their buttons.
  rt::Ref<rt::Container> _bandMarker, _banditMarker;
};

}  // namespace match
