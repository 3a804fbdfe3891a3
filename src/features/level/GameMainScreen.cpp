/*
 * Takes a level from choice to play and arranges the board, panel, boosters and background around
 * it. Choosing a level starts the loading of its assets; once they are there, `handOver` fills the
 * board and builds what belongs to that level, and a level that can't be had leads to the exit
 * instead. Drawing shows the loading screen until then. The board itself starts only after the
 * start slider has ended. `layOut` runs for each level and on each resize, so it has to give the
 * same result however often it's called.
 */
#include "features/level/GameMainScreen.h"

#include <algorithm>
#include <cmath>

#include "app/NotificationType.h"
#include "app/NotificationsManager.h"
#include "app/device/PlatformUtil.h"
#include "assets/Layouts.h"
#include "assets/Sounds.h"
#include "features/Singleton.h"
#include "features/level/AiRun.h"
#include "features/level/GoalFlights.h"
#include "features/level/LevelEnd.h"
#include "features/level/LevelFeedback.h"
#include "features/level/popups/LevelStartSlider.h"
#include "features/profile/User.h"
#include "features/screens/DevTools.h"
#include "features/title/LoadingGameScreen.h"
#include "features/tracking/TrackingManager.h"
#include "model/MatchManager.h"
#include "model/level/LevelDictionary.h"
#include "model/level/LevelLoader.h"
#include "runtime/core/Log.h"
#include "view/LevelBackground.h"

namespace match {
namespace {

constexpr Layouts::Name LAYOUT = "GameMainScreenLayout";

// The boosters that a level brings along, if it does.
std::optional<BoostElement::Budget> budgetOf(const LevelDef& level) {
  // The first entry of that type decides, and later ones aren't looked at. Without one the result
  // is empty, which differs from a budget that has no boosters in it.
  for (const rt::Value& entry : level.data.items()) {
    if (entry["type"].text() != "unlimited_booster") continue;
    BoostElement::Budget budget{rt::Value::object(), entry["move_interval"].integer(),
                                entry["uses_per_move"].integer()};
    for (const rt::Value& booster : entry["boosters"].items())
      budget.boosters.set(booster["type"].text(), booster["amount"]);
    return budget;
  }
  return {};
}

}  // namespace

const rt::Class& GameMainScreen::type() {
  static const rt::Class& type =
      rt::Class::define<GameMainScreen>("com.vessoria.match.ui.GameMainScreen", BaseUiScreen::type());
  return type;
}
RT_CLASS(GameMainScreen)

GameMainScreen::GameMainScreen()
    : _singleton(Singleton::instance()),
      _engine(_singleton.engine()),
      _bus(_singleton.bus()),
      _gameController(*_singleton.gameController()) {}

// Defined here, where the helper classes that the header only declares are complete.
GameMainScreen::~GameMainScreen() = default;

rt::Ref<LevelDef> GameMainScreen::chosenLevel(Singleton& singleton) {
  // A level of a side map goes first and is returned as it is; the player's own progress is read
  // only without one.
  if (const rt::Value level = singleton.questions().sideMapLevel()) return level.instance<LevelDef>();
  User& user = *singleton.user();
  const std::string id = user.currentLevel();
  // The scores of the stars stand in the episode's own file.
  LevelLoader::loadDefaultByEpisode(user.currentEpisode());
  // The lookup comes after both loads. It may still find nothing, and `startLevel` checks for
  // that.
  LevelLoader::loadLevel(user.currentEpisode(), user.currentGame());
  return LevelDictionary::find(id);
}

std::string GameMainScreen::getCharacterName(const LevelDef* level) {
  constexpr std::string_view FIGURE = "ani_";
  const bool inFiesta = Singleton::instance().questions().inEpicFiestaMap();
  // Cuts off as many characters as the prefix has, without comparing them: "ani_cook" becomes
  // "game_cook". A name shorter than the prefix would make `substr` throw.
  return "game_" + Board::getCharacter(level, inFiesta).substr(FIGURE.size());
}

BaseUiScreen::Scenes GameMainScreen::getLoadingScenes() const {
  return {getCharacterName(_level.get()), LevelBackground::getBackgroundName(_level.get(), true),
          std::string(GameConfig::DEFAULT_GAME_BACKGROUND)};
}

void GameMainScreen::onCreated() {
  BaseUiScreen::onCreated();
  Layouts::loadLayouts(LAYOUT);
  _layout = Layouts::getOrientationLayouts(LAYOUT, LayoutUtils::screenOrientation);
  _background->setTouchable(false);
  // Nothing shines through it. Mixing the whole screen would cost more than all the rest.
  _background->setBlendMode(rt::BlendMode::none);
  addChild(_background);
  _container->setName("board");
  addChild(_container);
  _gameController.setContainer(_container.get());
  // The board holds a plain pointer to this screen, so `onDispose` has to take it back.
  board().gms = this;

  _end = rt::make<LevelEnd>(*this, _singleton);
  _feedback = rt::make<LevelFeedback>(board(), *_singleton.viewServices());
  _flights = rt::make<GoalFlights>(*this, *_singleton.viewServices());
  _bus.on<&GameMainScreen::onStartGameSliderEnd>(NotificationType::START_GAME_SLIDER_END, *this);
  // Both changes refresh the panel. The listeners are added once, here, and serve all levels that
  // are played on this screen.
  for (BoardEventType change : {BoardEventType::SCORE_CHANGE, BoardEventType::MOVE})
    board().events.on<&GameMainScreen::updateUI>(change, *this);
  // Popups that are open lie where the screen has put things.
  NotificationsManager::instance().on<&GameMainScreen::layOut>("resize", *this);
  startLevel();
}

void GameMainScreen::onDispose() {
  // The overlay hangs on the stage and not on this screen, so it wouldn't go away along with the
  // screen's children.
  removeOverlay();
  if (_settingsMenu) _settingsMenu->dispose();
  for (rt::Object* helper : {static_cast<rt::Object*>(_end.get()), static_cast<rt::Object*>(_feedback.get()),
                             static_cast<rt::Object*>(_flights.get())}) {
    // A helper is null if the screen goes before `onCreated` has made it.
    if (helper) helper->dispose();
  }
  // Another screen may have put itself in this one's place already. Then the pointer and the
  // container are no longer this one's to clear.
  if (board().gms == this) {
    board().gms = nullptr;
    _gameController.setContainer(nullptr);
  }
  if (_boostElement) _boostElement->dispose();
  LevelPanel::reset();
  BaseUiScreen::onDispose();
}

// ---- The level

void GameMainScreen::startLevel() {
  _level = chosenLevel(_singleton);
  if (!_level) return leave();
  _singleton.questions().prepareInterstitial();
  // Asked for twice, it begins once.
  const auto loaded = [this] {
    // While something is still loading, the call is dropped, and the one that comes when all is
    // there hands over.
    if (!isLoading()) handOver();
  };
  // The exchange sets the flag and tells its former value: the first level loads all of the
  // screen's assets, each further one asks for its background.
  if (!std::exchange(_assetsLoaded, true)) {
    loadAssets(loaded);
  } else {
    loadAsset(LevelBackground::getBackgroundName(_level.get(), true), loaded, true, getLoadingScenes());
  }
  // Leads to `draw`, which shows the loading screen as long as the assets are on their way.
  invalidate();
}

void GameMainScreen::startAnew() {
  // While a run of the computer is alive, it decides which level comes; else the chosen one
  // starts.
  _aiRun && !_aiRun->isDisposed() ? _aiRun->requestLevel() : startLevel();
}

void GameMainScreen::handOver() {
  Sounds::init();
  AiRun::prepare(_singleton.sessionFlags());
  // The controller and the three helpers are made ready before the board is filled.
  _gameController.prepareLevel();
  _feedback->begin();
  _end->begin();
  _flights->begin();
  // If the board refuses the level, nothing has been built around it yet, and the screen is left.
  if (!board().loadLevel(*_level)) return leave();
  // Has to come before `createLayout`: the buttons are only made here, and `layOut` places and
  // adds them.
  addDevButtons();
  createLayout();
  for (TrackingManager::Name way :
       {TrackingManager::HITPLAY_GAMESCENE, TrackingManager::FIRSTSCENE_GAMESCENE})
    _singleton.tracking().trackTimespan(way);
  if (_singleton.sessionFlags().aiMode) letComputerPlay();
}

// There is nothing to play. Whoever shows this screen may still be about to.
void GameMainScreen::leave() {
  rt::logError("the level ", _singleton.user()->currentLevel(), " can't be played");
  _engine.timers.after(0, *this, [this] { _bus.dispatchEventWith(NotificationType::EXIT_GAME); });
}

// A swipe before the level has begun would be a move for nothing.
void GameMainScreen::showLevelStart() {
  _container->setTouchable(false);
  rt::make<LevelStartSlider>()->displayPopUp();
}

void GameMainScreen::onStartGameSliderEnd() {
  _container->setTouchable(true);
  // The counterpart of `showLevelStart`: the board takes touches again and begins its play only
  // now.
  board().start();
  _singleton.questions().showPregamePerk();
}

void GameMainScreen::letComputerPlay() {
  // One run serves level after level. A disposed one can't be started again, so another takes its
  // place.
  if (!_aiRun || _aiRun->isDisposed()) {
    _aiRun = rt::make<AiRun>(*this, _singleton);
    addChild(_aiRun);
  }
  _aiRun->start();
}

// For each level anew. Testers play on phones and get larger ones.
void GameMainScreen::addDevButtons() {
  // The field is emptied before the old buttons are disposed, so it stays null for those who are
  // no developers.
  if (_gameScreenDevHUD) std::exchange(_gameScreenDevHUD, nullptr)->removeFromParent(true);
  if (!LevelPanel::isDeveloper()) return;
  _gameScreenDevHUD = DevTools::create(DevTools::LEVEL_MENU);
  if (_gameScreenDevHUD) _gameScreenDevHUD->setScale(_singleton.user()->showDevTool() ? 0.7 : 1.1);
}

void GameMainScreen::draw() {
  // Nothing is announced while loading; SCREEN_INVALIDATED goes out only for a screen that has its
  // assets.
  if (isLoading()) return addLoadingScreen();
  updateUI();
  _bus.dispatchEventWith(NotificationType::SCREEN_INVALIDATED);
}

void GameMainScreen::updateUI() {
  if (_scoreElement) _scoreElement->update();
}

// ---- Where everything lies

// For each level anew.
void GameMainScreen::createLayout() {
  _background->setTexture(LevelBackground::getBG(*_singleton.viewServices(), board().level()));
  // The boosters are made before the panel. `layOut` asks only whether there is a panel and then
  // uses both, so a panel must not exist without them.
  createBoostElement();
  createScoreElement();
  layOut();
  GameView& view = _gameController.view();
  view.initClipRect();
  view.container().setVisible(true);
  invalidate();
}

void GameMainScreen::createScoreElement() {
  if (_scoreElement) _scoreElement->removeFromParent(true);
  _scoreElement = LevelPanel::create(board());
  // Taking the board's own index puts the panel right below the board and above the background.
  addChildAt(_scoreElement, childIndex(*_container));
}

void GameMainScreen::createBoostElement() {
  if (_boostElement) _boostElement->dispose();
  const LevelDef& level = *board().level();
  std::vector<std::string> boosters;
  for (const rt::Value& booster : level.boosters.items()) boosters.push_back(booster.text());
  _boostElement = rt::make<BoostElement>(board(), boosters, budgetOf(level));
  for (rt::Container* part :
       {&_boostElement->boostersContainer(), static_cast<rt::Container*>(&_boostElement->settingsButton())})
    addChildAt(part, childIndex(*_container));
  rt::Button& button = _boostElement->settingsButton();
  button.on<&GameMainScreen::onSettingsTrigger>("triggered", *this);
  // The menu outlives the level, while the button is made anew with the boosters. So the menu only
  // gets the new button, and its own listener isn't added twice.
  if (_settingsMenu) return _settingsMenu->setSettingsButton(&button);
  _settingsMenu = rt::make<SettingsMenu>(SettingsMenu::Corner::bottomRight, &button);
  _settingsMenu->setShowSettingsButton(false);
  _settingsMenu->on<&GameMainScreen::onSettingsMenuTrigger>("triggered", *this);
}

void GameMainScreen::layOut() {
  const double width = LayoutUtils::stageWidth(), height = LayoutUtils::stageHeight();
  LevelBackground::fit(*_background, width, height);
  // A resize can come before the first level is there. Then only the background is fitted.
  if (!_scoreElement) return;
  // The board goes first, as the panel and the boosters are placed by its position and scale.
  layoutGameContainer(width, height);
  const double size = LayoutUtils::lowStageScale();
  // Without going back to 1, a layout that sets no scale would let `size` be multiplied in again
  // with each resize.
  _scoreElement->setScale(1);
  LayoutUtils::setAssetProperties(*_scoreElement, *_layout->getChildByName("score_element_instance"));
  _scoreElement->setScaleX(size * _scoreElement->scaleX());
  _scoreElement->setScaleY(size * _scoreElement->scaleY());
  // Clear of a notch, and of the board where the stage is low.
  const double notch = PlatformUtil::safeAreaInset.top / LayoutUtils::contentScaleFactor();
  const double half = size * _scoreElement->height() / 2, rim = TilesBuilder::RIM * _container->scale();
  // `y` is the panel's middle. With 100 from the layout, the board at 150, a rim of 10 and a half
  // of 50, it's min(100, 90) = 90.
  const double y = std::min(_scoreElement->y(), _container->y() - rim - half);
  // The notch has the last word: at 44 it pushes those 90 down to 94, even if the panel then
  // reaches over the rim.
  _scoreElement->setY(std::max(y, notch + half));
  _boostElement->placeAt(_container->x(), width, height, size);
  _singleton.questions().showLevelBadges();
  if (!_gameScreenDevHUD) return;
  _gameScreenDevHUD->setY(0.1 * height);
  addChild(_gameScreenDevHUD);
}

// The larger side of every board takes the room of nine cells.
// Baskets hang below the lowest row, and clear of the boosters.
void GameMainScreen::layoutGameContainer(double width, double height) {
  constexpr double BASKET = 45;
  const SubObject& place = *_layout->getChildByName("gameboard_holder");
  // The 1 keeps the division below from failing on a board without cells.
  const double side = std::max({board().width(), board().height(), 1});
  const auto& baskets = board().collectors;
  const bool isHung =
      std::any_of(baskets.begin(), baskets.end(), [](const auto& each) { return each->yGrid() == 0; });
  const double hanging = isHung ? BASKET : 0;
  const double size = LayoutUtils::lowStageScale();
  // A stage that lacks 100 units of the needed height, with a place 500 high, leaves 1 - 100 / 500
  // = 0.8 of `size`. One with height to spare gets `size` and no more.
  const double room =
      size * std::min(1 - (LayoutUtils::ROOMY_HEIGHT + hanging - height / size) / place.height, 1.0);
  // A board of 6 by 8 has 8 as its larger side, so with nine cells' room it grows by 9 / 8.
  const double scale = room * (GameConfig::SCALE_BOARDS ? GameConfig::BOARD_BASE_SIZE / side : 1);
  // Some tablets show it a little smaller.
  const double shown = scale * _gameController.view().container().scale();
  const double across = std::trunc(board().width() * GameConfig::BLOCK_SIZE * shown);
  const double down = std::trunc(board().height() * GameConfig::BLOCK_SIZE * shown);
  _container->setScale(scale);
  // `place` holds fractions of the stage: at 0.5 of 800, a board 600 across begins at 100. Half
  // the baskets' height is taken off above, so that board and baskets are centred together. Whole
  // numbers keep the board off fractions of a unit.
  _container->setPosition(std::trunc(width * place.x - across / 2),
                          std::trunc(height * place.y - (down + hanging * shown) / 2));
}

RecipeObjective* GameMainScreen::getObjectiveByTarget(std::string_view target) const {
  return _scoreElement ? _scoreElement->getObjectiveByTarget(target) : nullptr;
}

std::optional<rt::Point> GameMainScreen::getBoosterLocation(std::string_view booster) const {
  return _boostElement ? _boostElement->getBoosterLocation(booster) : std::nullopt;
}

void GameMainScreen::addOverlay() {
  // Only one overlay is kept; a second call starts the darkening afresh instead of adding to it.
  removeOverlay();
  _overlay = rt::make<rt::Quad>(LayoutUtils::stageWidth(), LayoutUtils::stageHeight(), 0);
  _overlay->setAlpha(0);
  _engine.stage->addChild(_overlay);
  _engine.plain.tween(*_overlay, 0.5).to("alpha", 0.5).ease(rt::Ease::expoOut);
}

void GameMainScreen::removeOverlay() {
  if (const rt::Ref<rt::Quad> overlay = std::exchange(_overlay, nullptr)) overlay->removeFromParent(true);
}

// ---- The settings' fan

void GameMainScreen::onSettingsTrigger() {
  // While the board is busy, the tap does nothing.
  if (board().interactable()) _settingsMenu->togglePopUp();
}

void GameMainScreen::onSettingsMenuTrigger(rt::Event& event) {
  const auto* button = dynamic_cast<const rt::DisplayObject*>(event.target());
  // Other buttons of the menu send the same event up to here, and only the exit one is answered.
  if (!button || button->name() != SettingsMenu::EXIT) return;
  // The question about quitting comes once the menu reports that it has closed.
  _settingsMenu->closePopUp([this] { _bus.dispatchEventWith(NotificationType::CONFIRM_QUIT); });
}

}  // namespace match
