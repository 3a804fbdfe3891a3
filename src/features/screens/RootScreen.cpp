#include "features/screens/RootScreen.h"

#include <utility>

#include "app/NotificationType.h"
#include "assets/AssetManager.h"
#include "assets/RestingPictures.h"
#include "features/Singleton.h"
#include "features/level/GameMainScreen.h"
#include "features/level/popups/PlayLevelPopup.h"
#include "features/lives/popups/OutOfLivesPopUp.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/profile/User.h"
#include "features/title/SplashScreenBackground.h"
#include "ui/UiKit.h"

namespace match {
namespace {

// Which class shows a screen. Those that the game doesn't have yet are never shown.
constexpr struct {
  std::string_view id, className;
} screens[] = {
    {ScreenID::TAB_SCREEN, "TabScreen"},
    {ScreenID::GAME_MAIN_SCREEN, "GameMainScreen"},
    {ScreenID::MAP_TEST_SCREEN, "MapScreen"},
    {ScreenID::GRULOK_SCREEN, "GrulokMapScreen"},
    {ScreenID::EPIC_FIESTA_SCREEN, "EpicFiestaMapScreen"},
};

// Nobody sees END_SCENES in the middle of a level, or either on the map, but for a popup now and then. They
// come back when a level is offered.
const RestingPictures::Scenes LEVEL_SCENES = {"game"},
                              END_SCENES = {"title_screen", "game_banner", SplashScreenBackground::SCENE,
                                            "costumes"};
// What the popup that offers it shows.
const RestingPictures::Scenes OFFER_SCENES = {"title_screen", "game_banner", "game"};
// The sweets, which are on many a popup.
const RestingPictures::Scenes PIECES = {"game-1"};

RestingPictures& pictures() {
  return UiKit::instance().assets.restingPictures();
}

const rt::Class* classOf(std::string_view id) {
  for (const auto& screen : screens) {
    if (screen.id == id) return rt::Class::find(screen.className);
  }
  return nullptr;
}

}  // namespace

RootScreen::RootScreen(Singleton& singleton) : _singleton(singleton) {
  setName("screens");
}

void RootScreen::onCreated() {
  rt::Control::onCreated();
  for (const auto& screen : screens) {
    const rt::Class* shown = classOf(screen.id);
    if (!shown) continue;
    _navigator->addScreen(std::string(screen.id), [shown] {
      return rt::Ref<rt::Control>(dynamic_cast<rt::Control*>(shown->create().get()));
    });
  }
  _navigator->on("transitionComplete", *this, [this](rt::Event&) {
    _singleton.bus().dispatchEventWith(NotificationType::MAP_TRANSITION_COMPLETE);
  });
  addChild(_navigator);
  for (const NotificationType::Name end :
       {NotificationType::COMPLETE_GAME, NotificationType::BEFORE_FAIL_GAME})
    _singleton.bus().on(end, *this, [](rt::Event&) { pictures().keep(END_SCENES); });
  _singleton.bus().on(NotificationType::EXIT_GAME, *this, [this](rt::Event&) {
    pictures().letGo(END_SCENES);
    if (!gameScreen()) pictures().letGo(LEVEL_SCENES);
  });
  pictures().keep(PIECES);
  _playLevelPopup = rt::make<PlayLevelPopup>();
  showMapScreen();
}

void RootScreen::onDispose() {
  if (_playLevelPopup) _playLevelPopup->dispose();
  rt::Control::onDispose();
}

GameMainScreen* RootScreen::gameScreen() const {
  return dynamic_cast<GameMainScreen*>(activeScreen());
}

IMapScreen* RootScreen::mapScreen() const {
  return dynamic_cast<IMapScreen*>(activeScreen());
}

void RootScreen::show(std::string_view id) {
  if (!classOf(id)) return;
  _singleton.engine().timers.cancel(std::exchange(_offer, 0));
  pictures().letGo(END_SCENES);
  if (id == ScreenID::GAME_MAIN_SCREEN) {
    pictures().keep(LEVEL_SCENES);
  } else {
    pictures().letGo(LEVEL_SCENES);
  }
  _navigator->showScreen(std::string(id));
}

void RootScreen::beforeStartGame() {
  rt::EventDispatcher& bus = _singleton.bus();
  // It would leave for the map when it's told to close.
  if (_playLevelPopup->isOpen()) return _playLevelPopup->offerOther();
  bus.dispatchEventWith(NotificationType::CLOSE_POPUPS);
  for (const auto& scenes : {LEVEL_SCENES, END_SCENES}) pictures().keep(scenes);
  offerLevel();
}

// A few frames later when its pictures rest: to wait for them within one would hold that up.
void RootScreen::offerLevel() {
  rt::Timers& timers = _singleton.engine().timers;
  timers.cancel(std::exchange(_offer, 0));
  if (pictures().areComing(OFFER_SCENES)) {
    _offer = timers.after(0, *this, [this] { offerLevel(); });
    return;
  }
  _playLevelPopup->displayPopUp(
      [this] { _singleton.bus().dispatchEventWith(NotificationType::START_GAME_POPUP_SHOW); });
}

void RootScreen::startGame() {
  _singleton.questions().setPopupFlowState("level");
  // What the screen before has begun ends here.
  _singleton.engine().plain.killEverything();
  if (GameMainScreen* screen = gameScreen()) return screen->startAnew();
  show(ScreenID::GAME_MAIN_SCREEN);
}

// Instead of the level that was asked for.
void RootScreen::outOfLife() {
  rt::make<OutOfLivesPopUp>(OutOfLivesPopUp::Origin::GAME)->displayPopUp();
}

void RootScreen::showMapScreen() {
  if (activeScreenID() == ScreenID::MAP_TEST_SCREEN) return;
  if (gameScreen()) _singleton.questions().raisePopupFlowFlag("CrmBackToMap");
  show(ScreenID::MAP_TEST_SCREEN);
}

void RootScreen::renewMapScreen() {
  if (activeScreenID() != ScreenID::MAP_TEST_SCREEN) return;
  _singleton.questions().raisePopupFlowFlag(PopupFlowManagerV2::RENEWS_MAP);
  _navigator->clearScreen();
  show(ScreenID::MAP_TEST_SCREEN);
}

void RootScreen::showGrulokSideMap() {
  _singleton.questions().setPopupFlowState("event");
  show(ScreenID::GRULOK_SCREEN);
}

void RootScreen::showDevMapScreen() {
  if (!classOf(ScreenID::TAB_SCREEN)) return showMapScreen();
  _singleton.questions().setPopupFlowState("dev");
  show(ScreenID::TAB_SCREEN);
}

// The map leads there and offers it; elsewhere it is asked for at once.
void RootScreen::nextLevel() {
  if (IMapScreen* map = mapScreen()) return map->nextLevel();
  _singleton.bus().dispatchEventWith(NotificationType::REQUEST_START_GAME);
}

void RootScreen::dropPomo() {
  if (activeScreenID() != ScreenID::EPIC_FIESTA_SCREEN) return;
  if (IMapScreen* map = mapScreen()) map->queuePomoBack();
}

}  // namespace match
