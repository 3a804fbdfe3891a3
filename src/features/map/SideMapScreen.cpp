#include "features/map/SideMapScreen.h"

#include <algorithm>
#include <cmath>

#include "app/NotificationType.h"
#include "app/NotificationsManager.h"
#include "app/display/DisplayUtils.h"
#include "assets/Layouts.h"
#include "assets/Sounds.h"
#include "config/GameConfig.h"
#include "features/Singleton.h"
#include "features/events/LiveFeatures.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/map/MapBadges.h"
#include "features/map/MapDecorations.h"
#include "features/map/PomoWalk.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/profile/User.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

using Type = NotificationType;
using Flow = PopupFlowManagerV2;

// Its land is larger on the stage than one of the main map.
constexpr double POMO_SCALE = 0.5;

rt::EventDispatcher& bus() {
  return UiKit::instance().bus;
}

Flow& flow() {
  return *Singleton::instance().popupFlowManager();
}

}  // namespace

const rt::Class& SideMapScreen::type() {
  static const rt::Class& type =
      rt::Class::define<SideMapScreen>("match.SideMapScreen", BaseUiScreen::type());
  return type;
}
RT_CLASS(SideMapScreen)

SideMapScreen::SideMapScreen(std::string_view event) : _event(event), _user(*Singleton::instance().user()) {}
SideMapScreen::~SideMapScreen() = default;

// ---- Setting up

void SideMapScreen::onCreated() {
  BaseUiScreen::onCreated();
  flow().setScreenState(Flow::LOADING_MAP);
  Layouts::loadLayouts(MapBadges::MAP_LAYOUT);
  _background = rt::make<rt::Quad>(1, 1, GameConfig::MAP_BACKGROUND_COLOR);
  _background->setBlendMode(rt::BlendMode::none);
  _walk = rt::make<PomoWalk>();
  _decorations = rt::make<MapDecorations>([this](int, int level) { return _land->levelButton(level); });
  _badgesLayoutGroup = rt::make<BadgeLayoutGroup>();
  addChild(_background);
  addChild(_mapContainer);
  addChild(_badgesLayoutGroup);

  bus().on<&SideMapScreen::onPomoStopped>(Type::BALLOON_STOPPED, *this);
  NotificationsManager::instance().on("resize", *this, [this](rt::Event&) {
    _resizing.kill();
    _resizing = UiKit::tweens().after(0.1, *this, [this] { onResizing(); });
  });
  loadAssets([this] {
    _areAssetsLoaded = true;
    Sounds::init();
    invalidate();
  });
  addLoadingScreen();
}

// Those of the main map stay, since the way leads back there.
BaseUiScreen::Scenes SideMapScreen::getLoadingScenes() const {
  UiKit::instance().assets.resetStopCurrentQueue();
  const rt::Value map = Singleton::instance().questions().eventMap(_event);
  return {"map_default", "map_elements", "social_panel", map["scene"].text()};
}

void SideMapScreen::draw() {
  if (!_areAssetsLoaded || std::exchange(_drawed, true)) return;
  Singleton::instance().features().updateManagers();
  if (event() == 0) return leave();
  layOut();
  addBadge(*_badgesLayoutGroup);
  bus().dispatchEventWith(Type::MAP_ACTIVATED);
  bus().dispatchEventWith(Type::SCREEN_INVALIDATED);
  flow().setScreenState(Flow::MAP);
  arrive();
  bus().dispatchEventWith(Type::MAP_READY);
  onShown();
}

// The land fits the stage that it was made for.
void SideMapScreen::layOut() {
  _background->setOwnSize(LayoutUtils::stageWidth(), LayoutUtils::stageHeight());
  if (_land) _land->removeFromParent(true);
  _land = rt::make<MapElement>(-1, false, _event);
  _land->setMapScreen(this);
  _mapContainer->addChild(_land);
  _decorations->createMapFX(*_mapContainer);
  _land->init();
  showSides();
  MapBadges::place(*_badgesLayoutGroup,
                   *Layouts::getOrientationLayouts(MapBadges::MAP_LAYOUT, LayoutUtils::screenOrientation));
  onLaidOut(*_land);
}

// Where the stage is wider than the land, it goes on into the dark.
void SideMapScreen::showSides() {
  constexpr uint32_t DARK = 0x1E1030;
  constexpr int STRIPS = 24;
  constexpr double LIGHT_LEFT = 0.96, DUSK = 0.4;
  if (_sides) std::exchange(_sides, nullptr)->removeFromParent(true);
  const double width = MapElement::mapWidth() * _land->scaleX();
  const rt::Ref<rt::Texture> ground = UiKit::instance().assets.getTexture(
      Singleton::instance().questions().eventMap(_event)["background"].text());
  if (!ground || width >= LayoutUtils::stageWidth()) return;
  _sides = rt::make<rt::Container>();
  _mapContainer->addChildAt(_sides, 0);
  for (const int side : {-1, 1}) {
    const auto more = rt::make<rt::Image>(ground);
    more->setOwnSize(width, LayoutUtils::stageHeight());
    DisplayUtils::movePivotToCenter(*more);
    more->setScaleX(-1);
    more->setPosition(_land->x() + side * width, LayoutUtils::stageHeight() / 2);
    _sides->addChild(more);
    // Strip after strip it's darker, and the last one reaches to the end.
    const double start = _land->x() + side * width / 2, strip = width * DUSK / STRIPS;
    for (int i = 0; i < STRIPS; ++i) {
      const double span = i == STRIPS - 1 ? width : strip;
      const auto veil = rt::make<rt::Quad>(span, LayoutUtils::stageHeight(), DARK);
      veil->setAlpha(1 - std::pow(LIGHT_LEFT, i + 1));
      veil->setX(start + side * i * strip - (side < 0 ? span : 0));
      _sides->addChild(veil);
    }
  }
}

// A companion on its way has arrived, since the level that it goes to is made anew.
void SideMapScreen::onResizing() {
  if (!_land) return;
  const bool wasWalking = _walk->isBusy();
  if (wasWalking) _user.levelUpLevel.clear();
  layOut();
  if (LevelButton* button = standAt(level())) button->pulseButtonStart();
  if (wasWalking && _walk->isBusy()) onArrived();
}

void SideMapScreen::removeLoadingScene(std::string_view) {
  if (_land) _land->reloadMap();
}

void SideMapScreen::onLandShown(MapElement& land) {
  land.setSceneObjectsInstances(_decorations->createSceneElements(land.episode(), land.sceneObjects()));
}

void SideMapScreen::onDispose() {
  for (rt::Object* part :
       {static_cast<rt::Object*>(_walk.get()), static_cast<rt::Object*>(_decorations.get())})
    if (part) part->dispose();
  Sounds::soundManager().stopAll();
  Sounds::voManager().stopAll();
  BaseUiScreen::onDispose();
}

// ---- The companion's way

LevelButton* SideMapScreen::standAt(int level) {
  LevelButton* button = _land->levelButton(level);
  if (button) _walk->stand(*_land, {button->x(), button->y()}, POMO_SCALE, _event);
  return button;
}

void SideMapScreen::arrive() {
  const int next = level();
  const bool hasUnlock = next > 1 && _user.levelUpLevel == LevelDef::id(event(), next);
  const int from = hasUnlock ? next - 1 : std::max(fall(), next);
  LevelButton* button = standAt(from);
  if (from != next) return walk(from, next);
  if (button) button->pulseButtonStart();
  if (std::exchange(_goesOn, false)) bus().dispatchEventWith(Type::REQUEST_START_GAME);
}

void SideMapScreen::queuePomoBack() {
  if (!_land) return;
  const int from = fall();
  if (from > level() && standAt(from)) walk(from, level());
}

void SideMapScreen::walk(int from, int to) {
  if (to < from) endFall();
  LevelButton* target = _land->levelButton(to);
  if (!target || !_land->levelButton(from)) return onArrived();
  if (to < from) Sounds::playSound(Sounds::SOUND_POPUP_OUT_OF_LIVES);
  _walk->carry(pathBetween(from, to), *target, [this] { onArrived(); });
}

// From dot to dot; what leads to a level is numbered by the one before it.
std::vector<rt::Point> SideMapScreen::pathBetween(int from, int to) const {
  const int first = std::min(from, to), last = std::max(from, to);
  std::vector<rt::Point> path;
  for (int level = first; level <= last; ++level) {
    for (const LevelDot& dot : _land->levelDots())
      if (level > first && dot.level == level - 1) path.push_back({dot.x, dot.y});
    if (const LevelButton* button = _land->levelButton(level)) path.push_back({button->x(), button->y()});
  }
  if (to < from) std::reverse(path.begin(), path.end());
  path.erase(path.begin());
  return path;
}

void SideMapScreen::onArrived() {
  _walk->hideMapOverlay();
  _user.levelUpLevel.clear();
  flow().setFlag(Flow::SHOWING_POPUP, false);
  bus().dispatchEventWith(Type::BALLOON_STOPPED, false, rt::Value::object({{"andPlay", true}}));
  if (std::exchange(_goesOn, false) && UiKit::instance().popups->isEmpty())
    bus().dispatchEventWith(Type::REQUEST_START_GAME);
}

void SideMapScreen::onPomoStopped() {
  flow().setScreenState(Flow::MAP);
  flow().popupFlow();
}

// The level offers itself once the companion stands before it.
void SideMapScreen::nextLevel() {
  if (!_land || _walk->isBusy())
    _goesOn = true;
  else
    bus().dispatchEventWith(Type::REQUEST_START_GAME);
}

}  // namespace match
