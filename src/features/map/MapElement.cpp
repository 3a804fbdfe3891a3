#include "features/map/MapElement.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "app/StringUtil.h"
#include "assets/Layouts.h"
#include "config/GameConfig.h"
#include "features/Singleton.h"
#include "features/map/LevelFriendsDisplay.h"
#include "features/map/MapAnimLayer.h"
#include "runtime/core/Json.h"
#include "runtime/core/Numbers.h"
#include "runtime/render/TextureAtlas.h"
#include "runtime/stage/MovieClip.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

constexpr double PASSIVE_RATE = 14;

// How high the pieces are, up to an episode; those behind the last row are like it.
constexpr struct { int lastEpisode, height; } HEIGHTS[] = {{22, 1136}, {26, 568}, {159, 758}, {900, 378}};
constexpr int HEIGHT_BEYOND = 758;

rt::Ref<Layout> layoutOf(const std::string& name) {
  Layouts::loadLayouts(name);
  return Layouts::getOrientationLayouts(name, LayoutUtils::PORTRAIT);
}

std::string layoutNameOf(int episode) {
  return rt::join("Episode", episode, "Layout");
}

int originalOf(int episode) {
  constexpr int REPEATED = MapElement::LAST_REPEATABLE_EPISODE - MapElement::FIRST_REPEATABLE_EPISODE + 1;
  while (episode > GameConfig::LAST_EPISODE_BUILDED) episode -= REPEATED;
  return episode;
}

void disposeAll(MapElement::Objects& objects) {
  for (const rt::Ref<rt::DisplayObject>& object : objects) object->removeFromParent(true);
  objects.clear();
}

void showAll(const MapElement::Objects& objects, bool areShown) {
  for (const rt::Ref<rt::DisplayObject>& object : objects) object->setVisible(areShown);
}

}  // namespace

const rt::Class& MapElement::type() {
  static const rt::Class& type = rt::Class::define<MapElement>("match.MapElement", BaseUiElement::type());
  return type;
}
RT_CLASS(MapElement)

MapElement::MapElement(int episode, bool fakeLoad, std::string eventName)
    : _episode(episode),
      _originalEpisode(originalOf(episode)),
      _eventName(std::move(eventName)),
      _isHollow(fakeLoad),
      _mapSceneName(getMapSceneName()) {
  setName(isEvent() ? "EpisodeEvent" : rt::join("Episode", episode));
  _layoutName = isEvent() ? Singleton::instance().questions().eventMap(_eventName)["layout"].text()
                          : layoutNameOf(_originalEpisode);
  _layout = layoutOf(_layoutName);
  if (!_isHollow) loadLevels();
}

MapElement::~MapElement() = default;

// ---- Measures

int MapElement::mapHeight(int episode) {
  if (episode < 0) return HEIGHT_BEYOND;
  for (const auto& row : HEIGHTS) {
    if (episode <= row.lastEpisode) return row.height;
  }
  return HEIGHT_BEYOND;
}

int MapElement::negativeMapHeight(int episode, bool includeOffset, bool forEvent) {
  int sum = 0;
  if (forEvent) return sum;
  for (int above = std::max(episode, 0) + 1; above <= GameConfig::MAX_EPISODES; ++above)
    sum += mapHeight(above) - (includeOffset ? 1 : 0);
  return sum;
}

bool MapElement::isVisible(double mapPreHeight, double currOffset, double scaleFactor) const {
  const double top = mapPreHeight + negativeMapHeight(_episode, true, isEvent()) * scaleFactor;
  return top <= currOffset && currOffset < top + mapHeight(_episode) * scaleFactor;
}

// ---- Setting up

std::string MapElement::getMapSceneNameForEpisode(int episode) {
  const int original = originalOf(episode);
  rt::Ref<Layout> layout = layoutOf(layoutNameOf(original));
  if (!layout) layout = layoutOf(layoutNameOf(original - 1));
  constexpr size_t PREFIX = std::string_view("map_").size();
  int scene = 0;
  if (layout && !layout->children.empty() && layout->children.front()->name.size() > PREFIX)
    scene = rt::toInt(rt::leadingNumber(layout->children.front()->name.substr(PREFIX)).value_or(0));
  char name[32];
  std::snprintf(name, sizeof name, "map_scene_%03d", scene);
  return name;
}

std::string MapElement::getMapSceneName() const {
  return isEvent() ? Singleton::instance().questions().eventMap(_eventName)["scene"].text()
                   : getMapSceneNameForEpisode(_episode);
}

std::string MapElement::getMapAsset() const {
  if (isEvent()) return "eventAsset";
  return _layout && !_layout->children.empty() ? _layout->children.front()->name : std::string();
}

void MapElement::createDefaultLayout() {
  const int height = mapHeight(_episode);
  _layout = rt::make<Layout>();
  _layout->width = MAP_PIECE_WIDTH;
  _layout->height = height;
  const auto add = [this](const std::string& name, double x, double y, int entryWidth, int entryHeight) {
    auto entry = rt::make<SubObject>();
    entry->name = entry->textureName = name;
    entry->x = x;
    entry->y = y;
    entry->width = entryWidth;
    entry->height = entryHeight;
    _layout->children.push_back(entry);
  };
  add(rt::join("map_", _originalEpisode), 0.5, 0.5, MAP_PIECE_WIDTH, height);
  constexpr int ROW = 5;
  const int count = levelCount();
  for (int i = 0; i < count; ++i) {
    const double fromBottom = (1.0 + i / ROW * ROW) / (count + 1);
    add(rt::join("level_button_instance_", i), 0.5 + 0.1 * (i % ROW), 1 - fromBottom, LEVEL_BUTTON_WIDTH,
        LEVEL_BUTTON_HEIGHT);
  }
}

void MapElement::init() {
  _isInited = true;
  setPosition(0, negativeMapHeight(_episode, true, isEvent()));
  if (_layout) readLayout();
  if (!_isHollow) {
    if (_layout) loadBackground();
    createLevelButtons();
  }
  if (isEvent()) fitToStage();
  updateFastDimensions();
  tellOfLand();
}

void MapElement::readLayout() {
  using Read = void (MapElement::*)(const SubObject&);
  constexpr std::pair<std::string_view, Read> kinds[] = {
      {"level_dot_", &MapElement::readDot},          {"passive", &MapElement::readPassive},
      {"parallaxObject", &MapElement::readParallax}, {"sceneObject_", &MapElement::readSceneObject},
      {"dragonBone", &MapElement::readFigure},       {"mapAnimLayer", &MapElement::readAnimLayer}};
  for (const rt::Ref<SubObject>& entry : _layout->children) {
    for (const auto& [prefix, read] : kinds) {
      if (entry->name.starts_with(prefix)) (this->*read)(*entry);
    }
  }
}

void MapElement::readDot(const SubObject& entry) {
  const std::string_view number = std::string_view(entry.name).substr(std::string_view("level_dot_").size());
  _levelDots.push_back({rt::toInt(rt::leadingNumber(number).value_or(-1)), _layout->width * entry.x,
                        _layout->height * entry.y});
}

void MapElement::readPassive(const SubObject& entry) {
  const std::vector<std::string_view> name = StringUtil::split(entry.name, '_');
  const rt::Ref<rt::TextureAtlas> atlas = name.size() > 1 ? _assetManager.getTextureAtlas(name[1]) : nullptr;
  if (!atlas) return;
  const auto clip = rt::make<rt::MovieClip>(atlas->textures("slice_"), PASSIVE_RATE);
  clip->setTouchable(false);
  LayoutUtils::initAssetWithRaw(&entry, _layout.get(), *this, clip);
  UiKit::instance().engine.frames.add(*clip);
  _passiveAnimations.push_back(clip);
}

void MapElement::readParallax(const SubObject& entry) {
  const size_t flip = entry.name.find("_flip");
  _parallaxObjects.push_back({.asset = entry.name.substr(0, flip),
                              .x = _layout->width * entry.x,
                              .y = _layout->height * entry.y,
                              .width = double(entry.width),
                              .height = double(entry.height),
                              .isFlipped = flip != std::string::npos,
                              .rotation = rt::parseJson(entry.data)["rotation"].number()});
}

void MapElement::readSceneObject(const SubObject& entry) {
  _sceneObjects.push_back(MapSceneObject::read(entry));
}

// Counted from the land's corner, and not from a button as all others.
void MapElement::readFigure(const SubObject& entry) {
  const SubObject* first = _layout->getChildByName("level_button_instance_0");
  if (!first) return;
  MapSceneObject figure = MapSceneObject::readFigure(entry);
  figure.level = 1;
  figure.x -= _layout->width * first->x;
  figure.y -= _layout->height * first->y;
  _sceneObjects.push_back(std::move(figure));
}

void MapElement::readAnimLayer(const SubObject& entry) {
  if (_animLayerName.empty()) _animLayerName = rt::parseJson(entry.data)["layoutName"].text();
}

// The map of an event fills the stage from top to bottom.
void MapElement::fitToStage() {
  setHeight(LayoutUtils::stageHeight());
  setScaleX(scaleY());
  setPosition(LayoutUtils::stageWidth() / 2, 0);
}

// ---- The land

void MapElement::bgInit(bool force) {
  loadLevels();
  if (!_background || _defaultBG || force) {
    if (needLoadScene(force))
      loadScene();
    else
      loadBackground();
  }
  createLevelButtons();
  tellOfLand();
}

bool MapElement::needLoadScene(bool force) const {
  const FolderAssetLoader* loader = UiKit::instance().loader;
  return (!_background || _defaultBG || force) && !_assetManager.getTexture(landTexture()) && loader &&
         loader->hasScene(_mapSceneName);
}

void MapElement::loadScene() {
  if (std::exchange(_isLoading, true)) return;
  FolderAssetLoader& loader = *UiKit::instance().loader;
  loader.enqueueTemporaryScenes({_mapSceneName}, true, "");
  if (_mapScreen) _mapScreen->addLoadingScene(_mapSceneName);
  loader.loadScenes(*this, [this, load = ++_loads] {
    // The player may have gone past meanwhile, and come back.
    if (_isLoading && load == _loads) {
      _isLoading = false;
      loadBackground();
      tellOfLand();
    }
    if (_mapScreen) _mapScreen->removeLoadingScene(_mapSceneName);
  });
}

std::string MapElement::landTexture() const {
  return isEvent() ? Singleton::instance().questions().eventMap(_eventName)["background"].text()
                   : getMapAsset();
}

const SubObject* MapElement::placeOfLand() const {
  if (!_layout) return nullptr;
  return _layout->getChildByName(!isEvent()                   ? getMapAsset()
                                 : _eventName == GRULOK_EVENT ? "map_grulok"
                                                              : "map_event");
}

void MapElement::loadBackground() {
  const SubObject* place = placeOfLand();
  _isLoadPending = place && !(_mapScreen && _mapScreen->isMapShown());
  if (!place || _isLoadPending) return updateVisibleElements();

  rt::Ref<rt::Texture> texture = _assetManager.getTexture(landTexture());
  _defaultBG = !texture;
  // Another piece with the same land may still be loading it.
  const FolderAssetLoader* loader = UiKit::instance().loader;
  _isLoadPending = _defaultBG && loader && loader->sceneExists(_mapSceneName);
  if (!texture) texture = _assetManager.getTexture(DEFAULT_MAP_BACKGROUND);

  if (_background) _background->removeFromParent(true);
  if (texture)
    _background = rt::make<rt::Image>(texture);
  else
    _background = rt::make<rt::Quad>(1.0, 1.0, GameConfig::MAP_BACKGROUND_COLOR);
  // The companion of the land below reaches up to here.
  _background->setTouchable(false);
  LayoutUtils::initAssetWithRaw(place, _layout.get(), *this, _background);
  _background->setHeight(mapHeight(_episode));
  _background->setY(mapHeight(_episode) / 2.0);
  _bgVisible = true;
  updateFastDimensions();
  sortDisplayListFromLayout();
  attachAnimLayer();
  updateVisibleElements();
}

void MapElement::attachAnimLayer() {
  if (_animLayer) std::exchange(_animLayer, nullptr)->removeFromParent(true);
  if (_animLayerName.empty() || _defaultBG) return;
  _animLayer = rt::make<MapAnimLayer>(_animLayerName);
  _animLayer->setTouchable(false);
  addChildAt(_animLayer, childIndex(*_background) + 1);
  if (isEvent()) _animLayer->setX(-MAP_PIECE_WIDTH / 2.0);
}

void MapElement::tellOfLand() {
  if (!_mapScreen || !_bgVisible || _defaultBG || !_areButtonsCreated) return;
  if (!std::exchange(_isLandTold, true)) _mapScreen->onLandShown(*this);
}

void MapElement::bgDump(const std::vector<int>& visibleElements) {
  const bool isShared = std::any_of(visibleElements.begin(), visibleElements.end(), [this](int episode) {
    return episode != _episode && getMapSceneNameForEpisode(episode) == _mapSceneName;
  });
  _isLoadPending = false;
  if (!isShared) releaseBackground();
  disposeButtons();
  updateVisibleElements();
}

void MapElement::releaseBackground() {
  if (!_background && !_isLoading) return;
  _isLoading = _bgVisible = _isLandTold = false;
  if (_background) std::exchange(_background, nullptr)->removeFromParent(true);
  if (_animLayer) std::exchange(_animLayer, nullptr)->removeFromParent(true);
  disposeAll(_parallaxObjectsOnMap);
  disposeAll(_sceneObjectsInstances);
  if (FolderAssetLoader* loader = UiKit::instance().loader) loader->unloadTemporaryScene(_mapSceneName);
}

void MapElement::reloadMap() {
  if (!_isLoadPending) return;
  loadBackground();
  tellOfLand();
}

void MapElement::updateVisibleElements() {
  for (const auto& friends : _friends) friends->setVisible(_bgVisible);
  const bool isAlive = _bgVisible && !_defaultBG;
  showAll(_passiveAnimations, isAlive);
  showAll(_sceneObjectsInstances, isAlive);
  showAll(_parallaxObjectsOnMap, isAlive && !LayoutUtils::isLandscape());
  if (_animLayer) _animLayer->setVisible(isAlive);
}

void MapElement::setParallaxObjectsOnMap(Objects objects) {
  disposeAll(_parallaxObjectsOnMap);
  _parallaxObjectsOnMap = std::move(objects);
  updateVisibleElements();
}

void MapElement::setSceneObjectsInstances(Objects objects) {
  disposeAll(_sceneObjectsInstances);
  _sceneObjectsInstances = std::move(objects);
  updateVisibleElements();
}

// Of a hundred pieces a few are near the screen.
bool MapElement::beforeDraw() {
  const double top = localToGlobal({pivotX(), pivotY()}).y;
  return top >= -2 * _fastHeight && top <= 2 * LayoutUtils::stageHeight();
}

void MapElement::onDispose() {
  disposeButtons();
  disposeAll(_parallaxObjectsOnMap);
  disposeAll(_sceneObjectsInstances);
  for (const auto& friends : _friends) friends->removeFromParent(true);
  for (const rt::Ref<rt::Container>& marker : {_bandMarker, _banditMarker}) {
    if (marker) marker->removeFromParent(true);
  }
  _isInited = false;
  BaseUiElement::onDispose();
}

}  // namespace match
