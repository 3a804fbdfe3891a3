// What players see of the fiesta on the main map and in its levels, and the doors between them.

#include "app/NotificationType.h"
#include "assets/FolderAssetLoader.h"
#include "controller/GameController.h"
#include "features/Singleton.h"
#include "features/events/GeneralEventManager.h"
#include "features/events/views/EventBadge.h"
#include "features/fiesta/EpicFiestaButton.h"
#include "features/fiesta/EpicFiestaManager.h"
#include "features/fiesta/EpicFiestaPopup.h"
#include "features/fiesta/EpicFiestaProgress.h"
#include "features/fiesta/EventDoors.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/profile/User.h"
#include "features/rescue/DesperateBuyManager.h"
#include "features/screens/UIManager.h"
#include "features/summary/SummaryRoadElement.h"
#include "features/tracking/TrackingManager.h"
#include "features/tutorial/TutorialStage.h"
#include "model/MatchManager.h"

namespace match {
namespace {

using Type = NotificationType;

// In seconds, from the moment when the doors are shut.
constexpr double BEHIND_DOORS = 0.5;
constexpr const char* DOORS_OVERLAY = "animateDoors";

const UIManager& screens() {
  return *Singleton::instance().uiManager();
}

}  // namespace

// ---- There and back

void EpicFiestaManager::eventOnClicked() {
  if (_isOnTheWay || (!_inEpicFiestaMap && !isRunning())) return;
  if (_inEpicFiestaMap) {
    leave();
    _wasInEpicFiesta = true;
  } else {
    enter();
  }
  closeDoors();
}

void EpicFiestaManager::enter() {
  // Its doors and what is shown in its levels come with the next screen at the latest.
  UiKit::instance().loader->enqueuePermanentScenes({"epic_fiesta_elements"});
  _inEpicFiestaMap = true;
  _services.user.setCurrentLevel(getCurrentLevelId());
}

void EpicFiestaManager::closeDoors() {
  _isOnTheWay = true;
  // What the map has to say waits until they stand open.
  _services.questions.raisePopupFlowFlag(PopupFlowManagerV2::DOORS_SHUT);
  _services.questions.startTimespanTrack(_inEpicFiestaMap ? TrackingManager::FIRSTSENE_SIDECONTENT
                                                          : TrackingManager::SIDECONTENT_FIRSTSCENE);
  Singleton::instance().tutorialStage()->overlay().addGeneralOverlay(DOORS_OVERLAY);
  _services.bus.dispatchEventWith(Type::CLOSE_DOORS);
  UiKit::instance().loader->loadScenes(*this, [this] {
    _doors = rt::make<EventDoors>();
    UiKit::instance().engine.stage->addChild(_doors);
    _doors->shut([this] { _services.timers.after(BEHIND_DOORS, *this, [this] { changeMaps(); }); });
  });
}

void EpicFiestaManager::changeMaps() {
  // Time may have run out on the way.
  if (!isRunning()) leave();
  const std::string_view before = screens().activeScreenID();
  _services.bus.dispatchEventWith(_inEpicFiestaMap ? Type::ENTER_EVENT : Type::LEAVE_EVENT);
  if (screens().activeScreenID() == before) openDoors();
}

void EpicFiestaManager::openDoors() {
  if (!_doors) return;
  _doors->open([this] {
    _isOnTheWay = false;
    _services.questions.lowerPopupFlowFlag(PopupFlowManagerV2::DOORS_SHUT);
    Singleton::instance().tutorialStage()->overlay().removeGeneralOverlay(DOORS_OVERLAY);
    _services.questions.trackTimespan(_inEpicFiestaMap ? TrackingManager::FIRSTSENE_SIDECONTENT
                                                       : TrackingManager::SIDECONTENT_FIRSTSCENE);
    std::exchange(_doors, nullptr)->removeFromParent(true);
    // Time may have run out while they opened.
    if (_inEpicFiestaMap && !isRunning()) return goHome();
    _services.bus.dispatchEventWith(Type::CLOSE_POPUP);
  });
}

void EpicFiestaManager::onDispose() {
  if (_doors) std::exchange(_doors, nullptr)->removeFromParent(true);
  BaseEventManager::onDispose();
}

// Without the doors.
void EpicFiestaManager::goHome() {
  leave();
  _services.bus.dispatchEventWith(Type::CLOSE_POPUPS);
  _services.bus.dispatchEventWith(Type::LEAVE_EVENT);
}

// A level in play goes on to its end, and leads back to the main map then.
void EpicFiestaManager::onExpire() {
  if (_inEpicFiestaMap && screens().activeScreenID() == ScreenID::EPIC_FIESTA_SCREEN && !_isOnTheWay)
    goHome();
  _services.bus.dispatchEventWith(Type::UPDATE_SOCIAL_PANEL);
  EventBadge::remove(BadgeLayoutGroup::EPIC_FIESTA_EVENT_BADGE);
  _services.bus.dispatchEventWith(Type::EVENT_EXPIRED, false, EpicFiestaEventInstance::TYPE);
}

// ---- On the main map

bool EpicFiestaManager::showPopup(std::function<void()> closed) {
  if (_inEpicFiestaMap) return false;
  if (isRunning() && !_currentEventInstance->shown["event_on"].boolean() && !wasIntroShown()) {
    rememberIntro();
    rt::make<EpicFiestaPopup>(
        EpicFiestaPopup::EVENT_ON, *currentEventInstance(), [this] { eventOnClicked(); },
        EpicFiestaPopup::Callback(), closed)
        ->displayPopUp();
    return true;
  }
  auto* won = static_cast<EpicFiestaEventInstance*>(takeCompleted());
  if (!won) return false;
  const int start = rt::toInt(won->eventStartServerTime);
  rt::make<EpicFiestaPopup>(EpicFiestaPopup::CLAIM_REWARDS, *won, [this, start] {
    finishClaim(start);
  })->displayPopUp();
  return true;
}

void EpicFiestaManager::finishClaim(int start) {
  _services.user.eventProgress(start).set("claimed_reward", 1);
  updatePassedEventIndex(start);
  store();
  _services.bus.dispatchEventWith(Type::EVENT_COMPLETE, false, EpicFiestaEventInstance::TYPE);
  _services.bus.dispatchEventWith(Type::FIESTA_COMPLETED);
}

void EpicFiestaManager::addBadge(BadgeLayoutGroup& column) {
  if (currentEventActive())
    column.addBadge(rt::make<EpicFiestaButton>(), BadgeLayoutGroup::EPIC_FIESTA_EVENT_BADGE);
}

void EpicFiestaManager::onMapShown(MapScreen&) {
  openDoors();
  _wasInEpicFiesta = false;
}

std::optional<EventRow> EpicFiestaManager::getSocialPanelEventRowData() {
  return rowOf("epic_fiesta", "EventSmall_EpicFiesta", "epic_fiesta_title", [this] {
    if (_isOnTheWay) return;
    enter();
    _services.bus.dispatchEventWith(Type::ENTER_EVENT);
  });
}

// ---- In its levels

bool EpicFiestaManager::askToQuit(const GameQuestions::Then& leave) {
  if (!_inEpicFiestaMap || !isRunning()) return false;
  rt::make<EpicFiestaPopup>(EpicFiestaPopup::QUIT, *currentEventInstance(), EpicFiestaPopup::Callback(),
                            leave)
      ->displayPopUp();
  return true;
}

std::optional<LastChance> EpicFiestaManager::lastChance(bool) {
  if (!_inEpicFiestaMap || !isRunning()) return {};
  const EpicFiestaEventInstance& event = *currentEventInstance();
  return LastChance{.picture = "epic_fiesta_last_chance",
                    .bodyKey = "areyousure_body_epicfiesta",
                    .makeProgress = [levels = event.levelCount(), level = event.currentLevel()] {
                      return rt::make<EpicFiestaProgress>(levels, level, false);
                    }};
}

void EpicFiestaManager::tellFailure() const {
  const GameQuestions& questions = _services.questions;
  const User& user = _services.user;
  const int fails = user.getLevelFails(user.currentEpisode(), user.currentGame(), currentEpisode());
  questions.registerCrmTrigger("failed_level_" + std::to_string(fails));
  questions.startTimespanTrack("GameScene_FirstScene");
}

void EpicFiestaManager::exitLevel() {
  tellFailure();
  _services.bus.dispatchEventWith(Type::EXIT_GAME);
}

bool EpicFiestaManager::showFailure(bool wasLeft) {
  if (!_inEpicFiestaMap) return false;
  if (wasLeft || !isRunning()) {
    resetEventProgress();
    exitLevel();
    return true;
  }
  const auto popup = rt::make<EpicFiestaPopup>(
      EpicFiestaPopup::FAIL, *currentEventInstance(),
      [this] {
        if (!isRunning()) return exitLevel();
        tellFailure();
        _services.bus.dispatchEventWith(Type::REQUEST_START_GAME);
      },
      EpicFiestaPopup::Callback(),
      [this] {
        const bool hasMoved = Singleton::instance().gameController()->board().rules().moved();
        DesperateBuyManager* rescue = DesperateBuyManager::current();
        if (!hasMoved || !rescue || !rescue->offerInLevel(true, [this] { exitLevel(); })) exitLevel();
      });
  resetEventProgress();
  const double wait = _services.questions.showLifePerk();
  UiKit::tweens().after(wait, *popup, [popup] { popup->displayPopUp(); });
  return true;
}

// The whole row, up to the prize.
rt::Ref<BaseUiElement> EpicFiestaManager::summary() {
  const EpicFiestaEventInstance* event = currentEventInstance();
  if (!_inEpicFiestaMap || !event) return nullptr;
  const int count = event->levelCount(), next = event->unclaimed ? count : event->currentLevel() - 1;
  SummaryRoadElement::Road road{.layout = "EpicFiestaSummaryElement"};
  for (int i = 0; i < count; ++i)
    road.stops.push_back(rt::make<rt::Image>(
        UiKit::instance().assets.getTexture(i <= next ? "fiesta_stop_available" : "fiesta_stop_locked")));
  road.to = static_cast<size_t>(std::max(next, 0));
  road.from = road.to > 0 ? road.to - 1 : 0;
  road.prize = "map_chest_2";
  road.levelsLeft = count - next;
  return rt::make<SummaryRoadElement>(std::move(road));
}

}  // namespace match
