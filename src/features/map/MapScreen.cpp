/*
 * Builds the map once its assets are there, then keeps its parts in step while it is scrolled,
 * resized or loading. onCreated makes the parts and starts the loading; when that ends, draw runs
 * createIsland and onMapReady a single time. After that, scrolling drives the parallax and the
 * window of lands, and each frame checks for lands still without a picture. Places on the road are
 * in map units, which the scroll's scale factor turns into stage units. Layout must come before
 * any scrolling, because it sets that factor and the scroll bounds.
 */
#include "features/map/MapScreen.h"

#include <algorithm>

#include "animation/DragonBoneAnimationManager.h"
#include "app/NotificationType.h"
#include "app/NotificationsManager.h"
#include "app/StringUtil.h"
#include "assets/Layouts.h"
#include "assets/Sounds.h"
#include "config/GameConfig.h"
#include "config/InitGameConfig.h"
#include "config/TimeFormat.h"
#include "features/Singleton.h"
#include "features/events/LiveFeatures.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/map/MapAvatar.h"
#include "features/map/MapBadges.h"
#include "features/map/MapClouds.h"
#include "features/map/MapDecorations.h"
#include "features/map/MapHUD.h"
#include "features/map/MapLoadingOverlay.h"
#include "features/map/MapParallax.h"
#include "features/map/MapSoak.h"
#include "features/map/MapWindow.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/panel/MapSocialPanel.h"
#include "features/profile/User.h"
#include "features/promotions/CRMManager.h"
#include "features/screens/DevTools.h"
#include "features/screens/UIManager.h"
#include "features/social/SocialDataManager.h"
#include "features/start/DeviceVitalsManager.h"
#include "features/tracking/TrackingManager.h"
#include "model/level/UserUtil.h"
#include "runtime/core/Numbers.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

using Type = NotificationType;

struct Place {
  int episode = 0, game = 0;
};

// "3_12" gives episode 3, game 12. Anything that isn't two parts gives zeros, and episode 0 leads
// getEpisodeMapElement to answer null.
Place placeOf(std::string_view level) {
  const std::vector<std::string_view> parts = StringUtil::split(level, '_');
  if (parts.size() != 2) return {};
  return {rt::toInt(rt::leadingNumber(parts[0]).value_or(0)),
          rt::toInt(rt::leadingNumber(parts[1]).value_or(0))};
}

// How far down the clouds lie over the lands when this one is the last that is open.
double cloudsEnd(int episode) {
  // In map units, from the upper edge of the last episode. With that edge at 2000 and an occlude
  // height of 500 the clouds reach down to 1700, so they end a little above the open land.
  return MapElement::negativeMapHeight(episode) - 0.6 * GameConfig::OCCLUDE_HEIGHT;
}

int today() {
  return TimeFormat::getTimeInDays(TimeFormat::timestamp(UiKit::instance().engine.clock));
}

// As if the player had just arrived. Whatever is open comes first.
void beginDay() {
  // Giving up here loses nothing: the screen keeps the day it was created on, so the next popup
  // closing or background event tries again.
  Singleton& game = Singleton::instance();
  const CRMManager* offers = game.features().find<CRMManager>();
  if (!UiKit::instance().popups->isEmpty() ||
      game.popupFlowManager()->screenState() != PopupFlowManagerV2::MAP || (offers && offers->hasPopup()) ||
      game.questions().isTutorialRunning() || UiKit::instance().isVideoAwaited())
    return;
  game.uiManager()->rootScreen()->renewMapScreen();
  game.questions().lowerPopupFlowFlag(PopupFlowManagerV2::RENEWS_MAP);
}

}  // namespace

const rt::Class& MapScreen::type() {
  static const rt::Class& type =
      rt::Class::define<MapScreen>("com.vessoria.match.ui.MapScreen", BaseUiScreen::type());
  return type;
}
RT_CLASS(MapScreen)

MapScreen::MapScreen() : _user(*Singleton::instance().user()) {}
// Defined here, where the part classes that the header only forward-declares are complete.
MapScreen::~MapScreen() = default;

// "3_5" gives "3_4". Text that can't be read as a level ends up below the first episode and gives
// "" too.
std::string MapScreen::levelBefore(std::string_view level) {
  const Place place = placeOf(level);
  if (place.game > 1) return LevelDef::id(place.episode, place.game - 1);
  const int episode = place.episode - 1;
  return episode > 0 ? LevelDef::id(episode, UserUtil::getMaxLevelForEpisode(episode)) : "";
}

// ---- Setting up

void MapScreen::onCreated() {
  BaseUiScreen::onCreated();
  UiKit& kit = UiKit::instance();
  Singleton::instance().popupFlowManager()->setScreenState(PopupFlowManagerV2::LOADING_MAP);
  Layouts::loadLayouts(MapBadges::MAP_LAYOUT);

  Singleton::instance().features().updateManagers();
  _background = rt::make<rt::Quad>(1, 1, GameConfig::MAP_BACKGROUND_COLOR);
  _background->setBlendMode(rt::BlendMode::none);
  _scroll = rt::make<MapScroll>();
  // The list of lands is still empty at this point; createIsland fills it.
  _window = rt::make<MapWindow>(_islands);
  _parallax = rt::make<MapParallax>();
  // The overlay needs the scroll's view and the social panel needs the badges' layout group, so
  // the scroll and the badges have to be made before them.
  _loadingOverlay = rt::make<MapLoadingOverlay>(_scroll->view());
  _avatar = rt::make<MapAvatar>(*this);
  _hud = rt::make<MapHUD>();
  _badges = rt::make<MapBadges>();
  _socialPanel = rt::make<MapSocialPanel>(_badges->badgesLayoutGroup());
  // The button is looked up when a decoration asks for it, not now. This goes past
  // MapScreen::levelButton, so asking never creates buttons; a land that isn't there gives null.
  _decorations = rt::make<MapDecorations>([this](int episode, int level) {
    const MapElement* element = getEpisodeMapElement(episode);
    return element ? element->levelButton(level) : nullptr;
  });
  // The order of adding is the order of drawing, from the background up to the social panel.
  addChild(_background);
  addChild(_undercloudContainer);
  addChild(_scroll);
  addChild(_hud);
  addChild(_badges);
  addChild(_socialPanel);

  kit.bus.on<&MapScreen::turnOffMapButtonTriggers>(Type::DISABLE_BUTTONS, *this);
  kit.bus.on<&MapScreen::turnOnMapButtonTriggers>(Type::ENABLE_BUTTONS, *this);
  kit.bus.on(Type::CHEAT_SCROLL, *this, [this](rt::Event&) { _scroll->scrollToEpisode(1); });
  kit.bus.on(Type::SCROLL_TO_EPISODE, *this, [this](rt::Event& event) {
    // Episode 0 is ignored, since lands count from 1.
    if (const int episode = event.data()["episode"].integer()) _scroll->scrollToEpisode(episode);
  });
  NotificationsManager::instance().on("resize", *this, [this](rt::Event&) {
    // Each new resize event restarts the wait, so a burst of them leads to one layout, 0.1 seconds
    // after the last.
    _resizing.kill();
    _resizing = UiKit::tweens().after(0.1, *this, [this] { onResizing(); });
  });

  // Some only ever put the game away. On another day they find the map that a start would bring.
  for (const Type::Name event : {Type::APP_BACKGROUND_STATUS, Type::CLOSE_POPUP})
    kit.bus.on(event, *this, [this, day = today()](rt::Event&) {
      // Renewing replaces this very screen, so it waits for a timer instead of happening inside
      // the screen's own listener.
      if (day != today()) UiKit::instance().engine.timers.after(0, *this, [] { beginDay(); });
    });

  // The server may open lands while they are looked at: then all of them are laid out anew.
  ConfigSetting::whenChanged("maxEpisodes", [screen = rt::Weak<MapScreen>(this)] {
    // The setting's callback isn't tied to the screen and may outlive it; the weak reference
    // tells. The timer below does have the screen as its owner.
    if (!screen) return;
    UiKit::instance().engine.timers.after(0, *screen, [&map = *screen] {
      // The server can name more lands than the package holds: 60 with 50 packaged counts as 50.
      GameConfig::MAX_EPISODES = std::min(GameConfig::MAX_EPISODES, GameConfig::MAX_EPISODES_PACKAGED);
      RootScreen* root = Singleton::instance().uiManager()->rootScreen();
      // Before the first draw no renewal is needed, because createIsland reads the new number
      // itself.
      if (map._drawed && int(map._islands.size()) != GameConfig::MAX_EPISODES && root) root->renewMapScreen();
    });
  });

  kit.loader->enqueuePermanentScenes({"map_scene_border"});
  loadAssets([this] {
    // Until this is set, draw returns without doing anything; invalidate then asks for the draw
    // that builds the map.
    _areAssetsLoaded = true;
    Sounds::init();
    invalidate();
  });
  addLoadingScreen();
}

// Those that are seen first; the others come when the map stands.
BaseUiScreen::Scenes MapScreen::getLoadingScenes() const {
  // The last level has stopped them.
  UiKit::instance().assets.resetStopCurrentQueue();
  const bool hasLandAbove = Singleton::instance().questions().isPlayingEndOfContent();
  Scenes scenes{hasLandAbove ? "map_eoc" : "map_post", "map_elements", "map_default"};
  if (GameConfig::SOCIAL_PANEL_ENABLED || GameConfig::QUICK_TRAVEL_MAP_ENABLED)
    scenes.push_back("social_panel");
  const int middle = mapEpisode();
  for (int episode = 1; episode <= GameConfig::MAX_EPISODES; ++episode) {
    // createIsland puts the same question to each land, so the scenes requested here match the
    // lands it makes as seen at first, as long as the player's episode hasn't changed in between.
    if (!MapWindow::isSeenAtFirst(episode, middle)) continue;
    const std::string scene = MapElement::getMapSceneNameForEpisode(episode);
    // A scene name that is already in the list, from another episode or the fixed ones, isn't
    // added twice.
    if (std::find(scenes.begin(), scenes.end(), scene) == scenes.end()) scenes.push_back(scene);
  }
  return scenes;
}

void MapScreen::draw() {
  // The order of the two tests matters: while assets are missing the exchange isn't reached, so
  // _drawed stays false and a later draw can still build the map.
  if (!_areAssetsLoaded || std::exchange(_drawed, true)) return;
  createIsland();
  onMapReady();
}

void MapScreen::createIsland() {
  // Has to come before mapEpisode and the loop below, as both go by this number.
  GameConfig::MAX_EPISODES = std::min(GameConfig::MAX_EPISODES, GameConfig::MAX_EPISODES_PACKAGED);
  // The player may have come further meanwhile, on another device.
  if (_user.levelUpLevel != _user.unlockedLevel()) _user.levelUpLevel.clear();
  // The board may have begun while the pictures came: then the next visit finds it.
  const rt::Class* land = rt::Class::find(LandAbove::CLASS_NAME);
  if (land && Singleton::instance().questions().isPlayingEndOfContent() &&
      UiKit::instance().assets.getTexture("eoc_island"))
    _scroll->setLandAbove(dynamic_cast<LandAbove*>(land->create({}).get()));
  const int middle = mapEpisode();
  for (int episode = 1; episode <= GameConfig::MAX_EPISODES; ++episode) {
    const auto element = rt::make<MapElement>(episode, !MapWindow::isSeenAtFirst(episode, middle));
    element->setMapScreen(this);
    // Lands are added in order, so episode n sits at index n - 1. getEpisodeMapElement and
    // isLandMissing count on that.
    _islands.push_back(element);
    mapContainer().addChild(element);
    // Host, list entry and parent are set first, so that init can already make use of them.
    element->init();
  }
  _decorations->createMapFX(mapContainer());
  // Raised last, since the lands and effects added before would otherwise cover it.
  _parallax->raise(mapContainer());
}

void MapScreen::onMapReady() {
  UiKit& kit = UiKit::instance();
  Singleton::instance().features().updateManagers();
  // Sets the scale and the scroll bounds, which the scrolling below is clamped to.
  layOut();
  _window->moveTo(mapEpisode());
  _avatar->addPomoToMap();

  const bool hasUnlock = _avatar->hasUnlock();
  // When a level is about to be unlocked, the map first shows the one before it, where the
  // companion sets out. For "3_1" that is the last level of episode 2.
  const std::string level = hasUnlock ? levelBefore(_user.levelUpLevel) : _user.unlockedLevelPure();
  if (landAbove()) {
    _scroll->scrollToEOC();
  } else if (LevelButton* button = levelButton(level)) {
    // A button's y counts from its own land, so the land's y is added to get a place on the map.
    showStop({button->x(), button->y() + button->parentElem->y()});
    if (!hasUnlock) button->pulseButtonStart();
  }
  // Only the first level of an episode opens a land: "4_1" matches, "4_11" doesn't.
  if (hasUnlock && _user.levelUpLevel.ends_with("_1")) showNewLand();
  _scroll->view().on<&MapScreen::onScrolled>(ScrollViewEvent::SCROLLED, *this);
  on<&MapScreen::onEnterFrame>("enterFrame", *this);
  // The listener was added after the first scroll, so parallax and window are brought up to date
  // by hand.
  onScrolled();
  showFriends();

  // Just one of these happens. A nextLevel call that came before the map stood goes ahead of an
  // unlock, and that goes ahead of the offer in the land above.
  if (_goesOn)
    _avatar->nextLevel();
  else if (hasUnlock)
    _avatar->unlockLevel();
  else if (landAbove() && landAbove()->offersLevel())
    _avatar->offerNewest();

  kit.bus.dispatchEventWith(Type::MAP_ACTIVATED);
  kit.bus.dispatchEventWith(Type::SCREEN_INVALIDATED);
  if (!hasUnlock) kit.bus.dispatchEventWith(Type::BALLOON_STOPPED);
  Singleton::instance().popupFlowManager()->setFlag(PopupFlowManagerV2::SHOWING_POPUP, false);
  kit.bus.dispatchEventWith(Type::MAP_READY);
  Singleton::instance().features().onMapShown(*this);
  kit.bus.dispatchEventWith(Type::MAP_READY_TWO);
  trackArrival();
  if (Singleton::instance().sessionFlags().soakingAllLevels) MapSoak::goOn(*this);
}

// Wherever they are now, and whenever they move on, come or go.
void MapScreen::showFriends() {
  SocialDataManager* data = SocialDataManager::current();
  if (!data) return;
  // Listening starts before the fetch, so that an answer can't arrive unheard.
  data->friends().on(Friends::LEVELS_CHANGED, *this, [this](rt::Event&) {
    for (const rt::Ref<MapElement>& element : _islands) element->populateFriends();
  });
  data->friends().FetchFriendsOnLevel();
}

void MapScreen::showNewLand() {
  const int episode = mapEpisode();
  // The cloud container starts at 0 with the same scale as the map, so the map's offset in map
  // units has to be added to places on the road.
  const double end = mapContainer().y() / _scroll->scaleFactor();
  // The clouds used to end above the previous episode and now end above the new one; the band
  // between is what parts. With upper edges at 5000 and 6000 and an occlude height of 500, it runs
  // from 4700 to 5700, plus the offset.
  MapClouds::part(_scroll->cloudContainer(), end + cloudsEnd(episode), end + cloudsEnd(episode - 1));
  // Its bells ring as it comes into view.
  constexpr double PARTING = 0.8;
  Sounds::playSound(Sounds::SFX_EVERLASTMEDAL_USED, PARTING, false, false, 0.5);
}

void MapScreen::trackArrival() {
  Singleton& singleton = Singleton::instance();
  TrackingManager& tracking = singleton.tracking();
  tracking.trackEvent(TrackingManager::APP_MAPSCREEN_START);
  // A new player's way through the map isn't to be compared with the others'.
  if (singleton.questions().isTutorialAvailable("FTUE_LEVEL_1")) {
    tracking.clearTimespanTrack(TrackingManager::HITPLAY_FIRSTSCENE);
  } else {
    tracking.trackTimespan(TrackingManager::HITPLAY_FIRSTSCENE);
    tracking.trackTimespan(TrackingManager::GAMESCENE_FIRSTSCENE);
  }
  tracking.flush();
  // How smoothly it runs decides how many lands are kept.
  singleton.deviceVitalsManager().beginFPSTracking();
}

// Everything that depends on the size of the stage.
void MapScreen::layOut() {
  // Runs at the start and after each resize, so every step here must bear being repeated.
  _background->setOwnSize(LayoutUtils::stageWidth(), LayoutUtils::stageHeight());
  _scroll->setupScrollView();
  // Read only after setupScrollView, which computes both the scale and the container's position.
  const double scale = _scroll->scaleFactor(), end = mapContainer().y() / scale;
  const int unlocked = _user.unlockedEpisodePure();
  const bool hidesLands = unlocked < GameConfig::MAX_EPISODES || GameConfig::OCCLUDE_FORCE;
  // When forced, the clouds lie as if only the first episode were open. An end of 0 is passed when
  // no land is to be hidden.
  const double firstOpen = cloudsEnd(GameConfig::OCCLUDE_FORCE ? 1 : unlocked);
  if (!landAbove()) MapClouds::finishClouds(_scroll->cloudContainer(), end, hidesLands ? end + firstOpen : 0);
  _undercloudContainer->setScale(scale);
  MapClouds::finishUnderclouds(*_undercloudContainer, _scroll->seenHeight());
  _hud->build();
  _badges->build(*Layouts::getOrientationLayouts(MapBadges::MAP_LAYOUT, LayoutUtils::screenOrientation));
  _socialPanel->createSocialPanel();
  if (_user.showDevTool()) createDevScreenPanel();
}

// In the lower left corner, over everything else.
void MapScreen::createDevScreenPanel() {
  // Kept once made. Adding it again on later layouts brings it back over the other children.
  if (!_devScreenPanel) _devScreenPanel = DevTools::create(DevTools::MAP_PANEL, {this});
  if (!_devScreenPanel) return;
  addChild(_devScreenPanel);
  _devScreenPanel->setY(LayoutUtils::stageHeight() - _devScreenPanel->height());
}

void MapScreen::onResizing() {
  if (!_drawed) return;
  Singleton::instance().features().updateManagers();
  // Taken in map units before layOut changes the scale, so the same piece of road can be found
  // again afterwards.
  const double middle = _scroll->top() + _scroll->seenHeight() / 2;
  layOut();
  // Whoever is being shown the way, or will be when a popup closes, goes on seeing it.
  const bool isLed = Singleton::instance().questions().isTutorialRunning() || !_user.ftue_completed();
  const LevelButton* next = isLed && !landAbove() ? levelButton(_user.unlockedLevelPure()) : nullptr;
  // centerOn puts a place 0.6 of the way down the screen, so the old middle needs another 0.1.
  // With 1000 units in sight and a middle of 3000, it is given 3100; the top comes to 2500 and
  // 3000 is in the middle again.
  if (next)
    showStop({next->x(), next->y() + next->parentElem->y()});
  else
    _scroll->centerOn(middle + 0.1 * _scroll->seenHeight());
  onScrolled();
  for (const Type::Name event : {Type::MAP_ACTIVATED, Type::SCREEN_INVALIDATED, Type::MAP_READY})
    UiKit::instance().bus.dispatchEventWith(event);
}

// ---- While it's shown

void MapScreen::onScrolled() {
  const double top = _scroll->top();
  _parallax->parallaxScroll(top);
  // The window follows the episode in the middle of the screen, not the one at its edge.
  _window->moveTo(_scroll->episodeAt(top + _scroll->seenHeight() / 2));
}

void MapScreen::onEnterFrame() {
  _window->showNext();
  // Checked on each frame, as scrolling can bring a land into sight whose scene is still loading.
  // The overlay goes away in removeLoadingScene.
  if (isLandMissing()) _loadingOverlay->addOverlay();
  // However the last popup was closed, the map goes on.
  if (_areButtonsOff && !_avatar->isBusy() && UiKit::instance().popups->isEmpty()) turnOnMapButtonTriggers();
}

bool MapScreen::isLandMissing() const {
  if (_loadingScenes.empty()) return false;
  const double top = _scroll->top();
  // Episodes count upwards from the bottom, so the upper edge of the screen has the highest
  // number. It is capped because MAX_EPISODES may have grown before the lands are laid out anew.
  const int last = std::min(_scroll->episodeAt(top), static_cast<int>(_islands.size()));
  for (int episode = _scroll->episodeAt(top + _scroll->seenHeight()); episode <= last; ++episode) {
    const MapElement& element = *_islands[episode - 1];
    const bool isLoading = _loadingScenes.contains(element.mapSceneName());
    // A land that still shows the default background counts as missing, but only while its own
    // scene is on the way.
    if (isLoading && (!element.bgVisible() || element.defaultBG())) return true;
  }
  return false;
}

void MapScreen::addLoadingScene(std::string_view sceneName) {
  // The same scene can be entered more than once, and each entry needs its own removal.
  _loadingScenes.emplace(sceneName);
}

void MapScreen::removeLoadingScene(std::string_view sceneName) {
  // Erasing by iterator takes out a single entry; erasing by name would drop the requests of other
  // lands for the same scene as well.
  if (const auto found = _loadingScenes.find(sceneName); found != _loadingScenes.end())
    _loadingScenes.erase(found);
  // The lands take up their pictures first, because isLandMissing looks at the backgrounds they
  // show.
  for (const rt::Ref<MapElement>& element : _islands) element->reloadMap();
  if (!isLandMissing()) _loadingOverlay->removeOverlay();
}

void MapScreen::onLandShown(MapElement& element) {
  element.populateFriends();
  _parallax->createParallaxElements(element);
  element.setSceneObjectsInstances(
      _decorations->createSceneElements(element.episode(), element.sceneObjects()));
}

// At the left edge of the map it would lie behind the badges. In a wide window they reach less far into it.
void MapScreen::showStop(rt::Point place, double seconds) {
  constexpr double BADGES = 160, COMPANION = 100;
  const bool isWide = LayoutUtils::stageWidth() > LayoutUtils::stageHeight();
  BadgeLayoutGroup& badges = badgesLayoutGroup();
  // Brings the layout up to date, so that the content height read next isn't an old one.
  badges.validate();
  const double end = badges.localToGlobal({0, badges.contentHeight()}).y;
  const bool isBehind = !isWide && place.x < BADGES;
  // With badges ending at 500 and a scale of 1.5, the place goes at least 650 down the screen. The
  // 0 in the other case leaves centerOn to its usual share.
  _scroll->centerOn(place.y, seconds, isBehind ? end + COMPANION * _scroll->scaleFactor() : 0);
}

void MapScreen::turnOffMapButtonTriggers() {
  // onEnterFrame watches this flag and turns the buttons on again once no popup is open and the
  // avatar isn't busy.
  _areButtonsOff = true;
  for (const rt::Ref<MapElement>& element : _islands) element->turnOffMapButtonTriggers();
}

void MapScreen::turnOnMapButtonTriggers() {
  _areButtonsOff = false;
  for (const rt::Ref<MapElement>& element : _islands) element->turnOnMapButtonTriggers();
}

// ---- Levels

void MapScreen::nextLevel() {
  if (!_drawed)
    _goesOn = true;
  else
    _avatar->nextLevel();
}

int MapScreen::mapEpisode() const {
  // A player at episode 51 on a map of 50 lands is placed in the 50th, and 0 becomes 1.
  return std::clamp(_user.unlockedEpisodePure(), 1, GameConfig::MAX_EPISODES);
}

bool MapScreen::goBack() {
  return _socialPanel->close();
}

BadgeLayoutGroup& MapScreen::badgesLayoutGroup() const {
  return _badges->badgesLayoutGroup();
}

MapElement* MapScreen::getEpisodeMapElement(int episode) const {
  return episode > 0 && episode <= int(_islands.size()) ? _islands[episode - 1].get() : nullptr;
}

LevelButton* MapScreen::levelButton(std::string_view level) const {
  const Place place = placeOf(level);
  MapElement* element = getEpisodeMapElement(place.episode);
  if (!element) return nullptr;
  // Buttons are made on first need, so this const method can still change the land. The levels
  // must be loaded before their buttons are created.
  if (element->levelButtons().empty()) {
    element->loadLevels();
    element->createLevelButtons();
  }
  return element->levelButton(place.game);
}

std::optional<rt::Point> MapScreen::getCurrentLevelButton() const {
  if (landAbove()) return landAbove()->nextLevelOnStage();
  // By the time prizes fly, the current level is already the next one, so the one before it is the
  // level just won.
  const LevelButton* button =
      levelButton(levelBefore(LevelDef::id(_user.currentEpisodePure(), _user.currentGamePure())));
  if (!button) return std::nullopt;
  // The pivot is the point that the button's position refers to, so scaling or turning it doesn't
  // move the result.
  return button->background()->localToGlobal(
      {button->background()->pivotX(), button->background()->pivotY()});
}

void MapScreen::onDispose() {
  // These five were never added as children of the screen, so they are disposed by hand. They are
  // null if onCreated hasn't run.
  for (rt::Object* part :
       {static_cast<rt::Object*>(_loadingOverlay.get()), static_cast<rt::Object*>(_avatar.get()),
        static_cast<rt::Object*>(_window.get()), static_cast<rt::Object*>(_parallax.get()),
        static_cast<rt::Object*>(_decorations.get())}) {
    if (part) part->dispose();
  }
  if (auto* figures = DragonBoneAnimationManager::current()) figures->unloadAll();
  Sounds::soundManager().stopAll();
  Sounds::voManager().stopAll();
  BaseUiScreen::onDispose();
}

}  // namespace match
