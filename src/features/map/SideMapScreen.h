#pragma once

#include "features/map/MapElement.h"
#include "features/screens/BaseUiScreen.h"
#include "features/screens/RootScreen.h"

namespace match {

class BadgeLayoutGroup;
class MapDecorations;
class PomoWalk;
class User;

// A map that an event brings: one land as high as the stage, with a short road of levels, the companion, and
// a badge that leads back. There are no counters and no panel.
//
// Its land comes from content/map, where a file named like its style makes it; the levels are those that the
// event answers for. What else is its own, a subclass says.
class SideMapScreen : public BaseUiScreen, public IMapScreen, public MapElementHost {
 public:
  ~SideMapScreen() override;
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void nextLevel() override;
  int mapEpisode() const override { return 0; }
  void queuePomoBack() override;

  rt::Container& mapContainer() override { return *_mapContainer; }
  bool isMapShown() const override { return stage(); }
  void addLoadingScene(std::string_view) override {}
  void removeLoadingScene(std::string_view) override;
  void onLandShown(MapElement& land) override;

 protected:
  // By MapElement's names.
  explicit SideMapScreen(std::string_view event);

  // ## What a side map says of itself
  // The time of its event's start, by which its levels are known; 0 once that is over.
  virtual int event() const = 0;
  // The level that is next, from 1 on.
  virtual int level() const = 0;
  // From which one the player has fallen back to it, 0 without a fall; and that the companion walks back now.
  virtual int fall() const { return 0; }
  virtual void endFall() {}
  virtual void addBadge(BadgeLayoutGroup& column) = 0;
  // The land lies where it belongs; again whenever the stage has got another size. What a subclass puts on it
  // goes into `mapContainer`.
  virtual void onLaidOut(const MapElement& /*land*/) {}
  // Everything stands.
  virtual void onShown() {}
  // The main map takes its place.
  virtual void leave() = 0;

  Scenes getLoadingScenes() const override;
  Scenes getSoundLoadingScenes() const override { return {"map_sounds", "voice_sounds"}; }
  void draw() override;
  void onCreated() override;
  void onDispose() override;

 private:
  void layOut();
  void showSides();
  void onResizing();
  void arrive();
  void walk(int from, int to);
  void onArrived();
  void onPomoStopped();
  std::vector<rt::Point> pathBetween(int from, int to) const;
  LevelButton* standAt(int level);

  const std::string _event;
  User& _user;
  const rt::Ref<rt::Container> _mapContainer = rt::make<rt::Container>();
  rt::Ref<rt::Quad> _background;
  rt::Ref<rt::Container> _sides;
  rt::Ref<MapElement> _land;
  rt::Ref<MapDecorations> _decorations;
  rt::Ref<PomoWalk> _walk;
  rt::Ref<BadgeLayoutGroup> _badgesLayoutGroup;
  rt::Tween _resizing;
  bool _areAssetsLoaded = false, _drawed = false, _goesOn = false;
};

}  // namespace match
