/*
 * Places the companion on the map, walks it to a newly won level and gets the next game started.
 * An unlock normally runs from unlockLevel through movePomoTo to unlockAndPlayCallback, which
 * frees the map and sends BALLOON_STOPPED. nextLevel wraps this in a transition, which a start
 * request ends. The user's `levelUpLevel` marks a level still to be opened, `_offersLevel` one
 * still to be offered, and the flag ANIMATING_UNLOCK holds offers back meanwhile.
 */
#include "features/map/MapAvatar.h"

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "features/Singleton.h"
#include "features/events/LiveFeatures.h"
#include "features/forgotten/EndOfContentManager.h"
#include "features/map/MapElement.h"
#include "features/map/MapScreen.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/profile/User.h"
#include "features/social/PassedFriendManager.h"

namespace match {
namespace {

using Type = NotificationType;
using Flow = PopupFlowManagerV2;

constexpr double APPLAUSE = 2;

rt::EventDispatcher& bus() {
  return UiKit::instance().bus;
}

}  // namespace

// Screen, user and flow are held as references: they must exist by now and outlive the avatar.
MapAvatar::MapAvatar(MapScreen& screen)
    : _screen(screen),
      _user(*Singleton::instance().user()),
      _flow(*Singleton::instance().popupFlowManager()) {}

MapAvatar::~MapAvatar() = default;

void MapAvatar::onCreated() {
  bus().on<&MapAvatar::resumePomo>(Type::RESUME_POMO, *this);
  bus().on<&MapAvatar::unlockAndPlayCallback>(Type::FIESTA_COMPLETED, *this);
  bus().on<&MapAvatar::onEpisodeUnlocked>(Type::EPISODE_UNLOCKED, *this);
  bus().on<&MapAvatar::onSyncJump>(Type::SYNC_JUMP, *this);
  bus().on<&MapAvatar::onRequestStartGame>(Type::REQUEST_START_GAME, *this);
  bus().on(Type::BALLOON_STOPPED, *this,
           [this](rt::Event& event) { onPomoStopped(event.data()["andPlay"].boolean()); });
  // An offer that a popup held back is tried again when one closes.
  bus().on(Type::CLOSE_POPUP, *this, [this](rt::Event&) { offerLevel(); });
}

// ---- Standing

bool MapAvatar::hasUnlock() const {
  return !_user.levelUpLevel.empty() && _screen.levelButton(_user.levelUpLevel);
}

void MapAvatar::addPomoToMap() {
  if (LandAbove* land = _screen.landAbove())
    return stand(*land, land->companionPlace(), Pomo::POMO_SCALE_FACTOR);
  const std::string level =
      hasUnlock() ? MapScreen::levelBefore(_user.levelUpLevel) : _user.unlockedLevelPure();
  const LevelButton* button = _screen.levelButton(level);
  // The level before may have no button here; then the unlocked level serves, and without that one
  // nothing is placed.
  if (!button) button = _screen.levelButton(_user.unlockedLevelPure());
  if (!button) return;
  // A button's y counts within its map element: 300 in an element at 1200 makes 1500.
  stand(_screen.scroll().fbContainer(), {button->x(), button->y() + button->parentElem->y()},
        Pomo::POMO_SCALE_FACTOR);
}

// ---- Walking

void MapAvatar::movePomoTo(LevelButton* levelButton, std::function<void()> callback) {
  if (!levelButton || !_pomo) return giveUp();
  if (pomoWait) {
    // Holds one walk, so a later call replaces it. If the button has gone by the time it resumes,
    // the weak reference gives null and the walk ends in giveUp, without the callback.
    _waiting = [this, button = rt::Weak<LevelButton>(levelButton), callback] {
      movePomoTo(button.get(), callback);
    };
    return;
  }
  if (levelButton->level() == "1_1") return openWhereItStands(*levelButton, std::move(callback));
  const std::vector<rt::Point> path = pathTo(*levelButton);
  carry(path, *levelButton, std::move(callback));
  _screen.showStop(path.back(), WALK);
}

// From dot to dot, those that the level before it has left.
std::vector<rt::Point> MapAvatar::pathTo(const LevelButton& levelButton) const {
  const MapElement& element = *levelButton.parentElem;
  std::vector<rt::Point> path;
  for (const LevelDot& dot : element.levelDots()) {
    // For game 15 these are the dots of level 14, in the order in which the element lists them.
    if (dot.level == levelButton.levelDef().game - 1) path.push_back({dot.x, dot.y + element.y()});
  }
  // The button ends the path, so it is never empty and movePomoTo may take its back().
  path.push_back({levelButton.x(), levelButton.y() + element.y()});
  return path;
}

void MapAvatar::openWhereItStands(LevelButton& levelButton, std::function<void()> callback) {
  _pomo->stop();
  showMapOverlay();
  if (levelButton.state() == LevelButton::LOCKED) levelButton.setState(LevelButton::AVAILABLE, 0);
  levelButton.animateUnlock();
  _pomo->animate();
  // With a callback the overlay stays on, and the callback has to take it off, as
  // unlockAndPlayCallback does.
  if (!callback) return hideMapOverlay();
  UiKit::tweens().after(APPLAUSE, *this, std::move(callback));
}

void MapAvatar::giveUp() {
  hideMapOverlay();
  _screen.turnOnMapButtonTriggers();
  // offerLevel counts this flag as busy, so it has to be off first.
  _flow.setFlag(Flow::ANIMATING_UNLOCK, false);
  // Later: a popup that has just closed is still to say so, and what comes up now would pass for it.
  UiKit::instance().engine.timers.after(0, *this, [this] { _flow.popupFlow(); });
  offerLevel();
}

void MapAvatar::resumePomo() {
  // Must come first: the waiting walk calls movePomoTo again, which would otherwise put it back on
  // hold.
  pomoWait = false;
  if (const auto walk = std::exchange(_waiting, nullptr)) return walk();
  if (!_pomo || !_pomo->isMoving) giveUp();
}

// ---- Opening a level

void MapAvatar::unlockLevel() {
  // It is on its way already.
  if (_pomo && _pomo->isMoving) return;
  if (tellOfPassedFriend()) return;
  // The first level of an episode: "12_1" ends like this, "12_11" doesn't.
  if (_user.levelUpLevel.ends_with("_1")) openEpisode();
  // Turned on again by unlockAndPlayCallback, giveUp or onSyncJump.
  _screen.turnOffMapButtonTriggers();
  movePomoTo(_screen.levelButton(_user.levelUpLevel), [this] { unlockAndPlayCallback(); });
}

// Somebody stood just where the player has won. The level is opened afterwards.
bool MapAvatar::tellOfPassedFriend() {
  Singleton& game = Singleton::instance();
  const GameQuestions& questions = game.questions();
  const PassedFriendManager* manager = game.passedFriendManager();
  // One who was passed by points, and couldn't be shown after the win, is told of here.
  const bool counts = manager && (manager->currentMode() == PassedFriendManager::PASSED_MAP ||
                                  !GameConfig::SCORE_REMOVAL_ENABLED);
  // Without a manager `counts` is false, and the rest, which uses the manager, isn't evaluated.
  const bool isDue = counts && manager->friendWasPassed() && _user.isAdult() && game.networkAvailable() &&
                     !questions.isTutorialRunning() && !questions.isPlayingEndOfContent();
  if (!isDue || !questions.showPassedFriend()) return false;
  _flow.setFlag(Flow::ANIMATING_UNLOCK, true);
  bus().once(Type::COMPLETE_FRIEND_PASS, *this, [this](rt::Event&) {
    // Goes through unlockLevel afresh, unless the pending level was dropped meanwhile.
    if (hasUnlock()) unlockLevel();
  });
  return true;
}

void MapAvatar::unlockAndPlayCallback() {
  hideMapOverlay();
  _screen.turnOnMapButtonTriggers();
  // Emptied before the event goes out: onPomoStopped may run onSyncJump, which would otherwise
  // place the companion anew.
  _user.levelUpLevel.clear();
  bus().dispatchEventWith(Type::BALLOON_STOPPED, false, rt::Value::object({{"andPlay", true}}));
  introduceNext();
}

// What begins at this level tells of itself, and then the level offers itself. One thing at a time.
bool MapAvatar::introduceNext() {
  if (!UiKit::instance().popups->isEmpty()) return false;
  return Singleton::instance().features().introduceNext([self = rt::Weak<MapAvatar>(this)] {
    if (!self) return;
    self->_offersLevel = true;
    self->offerLevel();
  });
}

// On a later turn: whoever else has something to tell has begun by then, and the level waits.
void MapAvatar::offerLevel() {
  if (!_offersLevel) return;
  UiKit::instance().engine.timers.after(0, *this, [this] {
    const bool isBusy = !UiKit::instance().popups->isEmpty() || _flow.getFlag(Flow::ANIMATING_UNLOCK) ||
                        _flow.getFlag(Flow::SHOWING_POPUP) || _flow.screenState() != Flow::MAP ||
                        Singleton::instance().questions().isTutorialRunning();
    // `_offersLevel` is asked again, since a start request may have come in between. When
    // something is busy it stays set, and the next popup to close tries once more.
    if (!_offersLevel || isBusy) return;
    if (_screen.landAbove()) _user.setCurrentLevel(EndOfContentManager::newestLevel(_user));
    bus().dispatchEventWith(Type::REQUEST_START_GAME);
  });
}

void MapAvatar::offerNewest() {
  _offersLevel = true;
  offerLevel();
}

// ---- Going on to the next level

void MapAvatar::nextLevel() {
  beginTransition();
  const bool isNewest = _user.currentLevel() == _user.unlockedLevel();
  // Nothing has to be opened here; the request itself ends the transition, through
  // onRequestStartGame.
  if (!isNewest || !hasUnlock()) return bus().dispatchEventWith(Type::REQUEST_START_GAME);
  unlockLevel();
}

void MapAvatar::beginTransition() {
  _nextLevelTransitioning = true;
  // Compared in onPomoStopped: another current level by then is handled like a jump by sync.
  _nextLevelTransitionPoint = _user.currentLevelId();
  _flow.setFlag(Flow::ANIMATING_UNLOCK, true);
}

void MapAvatar::endTransition() {
  _nextLevelTransitioning = false;
  _flow.setFlag(Flow::ANIMATING_UNLOCK, false);
}

void MapAvatar::onRequestStartGame() {
  _offersLevel = false;
  if (_nextLevelTransitioning) endTransition();
}

void MapAvatar::onPomoStopped(bool andPlay) {
  if (!_nextLevelTransitioning) return;
  if (_user.currentLevelId() != _nextLevelTransitionPoint) return onSyncJump();
  if (VSPopUpManager::isShowingPriorityPopup()) return;
  if (!andPlay) return endTransition();
  if (introduceNext()) return;
  if (!UiKit::instance().popups->isEmpty()) return;
  _flow.setFlag("triggerDailyRewardsPopup", true);
  _flow.setScreenState(Flow::MAP);
  _flow.popupFlow();
}

// The player has got somewhere else meanwhile, by progress from another device.
void MapAvatar::onSyncJump() {
  endTransition();
  // If no level was waiting to be opened, the companion stays where it is. Otherwise the mark is
  // now gone, so addPomoToMap no longer picks the level before.
  if (std::exchange(_user.levelUpLevel, {}).empty()) return;
  hideMapOverlay();
  _screen.turnOnMapButtonTriggers();
  addPomoToMap();
}

void MapAvatar::onEpisodeUnlocked() {
  beginTransition();
  openEpisode();
}

// For good, if the server had locked it.
void MapAvatar::openEpisode() {
  // A second call finds no lock and sends nothing.
  if (!_user.episodeLock()) return;
  _user.setEpisodeLock(false);
  _user.clearUnlockEpisodeHelpers();
  GSUser::syncOp("UnlockNextEpisodeOp");
}

}  // namespace match
