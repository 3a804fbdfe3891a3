// What players see of competitions, on the map and in a level.

#include <algorithm>

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "controller/GameController.h"
#include "features/Singleton.h"
#include "features/collection/CollectionEventManager.h"
#include "features/collection/CollectionEventQuitGamePopup.h"
#include "features/competitions/PVPCollectionEventCountBadge.h"
#include "features/competitions/PVPCollectionEventPopup.h"
#include "features/competitions/PVPCollectionEventRankChangePopup.h"
#include "features/competitions/PVPCollectionEventRankPopup.h"
#include "features/competitions/PVPEventButton.h"
#include "features/competitions/PVPEventRewardPopup.h"
#include "features/competitions/PVPRaceEventPopUp.h"
#include "features/competitions/PVPRaceEventTrackPopup.h"
#include "features/events/LiveFeatures.h"
#include "features/level/GameMainScreen.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/screens/RootScreen.h"
#include "features/screens/UIManager.h"

namespace match {
namespace {

using Topic = PVPEventManager::Topic;

// A row without a type is there for all of them.
std::vector<Topic> topicsOf(const rt::Value& row) {
  // "prizes" and "news" choose their own topic, and any other non-empty type means the rankings.
  // For an empty type the order of the list is the order in which the topics are tried.
  const std::string& type = row["params"]["type"].text();
  if (type.empty()) return {Topic::PRIZES, Topic::NEWS, Topic::RANKINGS};
  return {type == "prizes" ? Topic::PRIZES : type == "news" ? Topic::NEWS : Topic::RANKINGS};
}

}  // namespace

// ---- On the map

void PVPEventManager::joinMap() {
  // The event that runs now is chosen before the map is refreshed, because both the badge and the
  // popups depend on it. Updates are ignored while the feature is disabled.
  _services.bus.on(NotificationType::PVP_EVENT_UPDATE, *this, [this](rt::Event&) {
    if (!_enabled) return;
    updateEventManager();
    refreshMap();
  });
}

// The badge takes the place of the one that was there.
void PVPEventManager::refreshMap() {
  PopupFlowManagerV2* flow = Singleton::instance().popupFlowManager();
  const bool isOnSideMap = _services.questions.inEpicFiestaMap() || LevelDef::inGrulok();
  // Only the main map is refreshed. A level, a side map or a missing popup flow ends it here, and
  // neither badge nor popups are touched.
  if (!flow || flow->screenState() != PopupFlowManagerV2::MAP || isOnSideMap) return;
  if (currentEventActive())
    _services.bus.dispatchEventWith(
        NotificationType::ADD_BADGE_REQUEST, false,
        rt::Value::object({{"badgeInstance", makeBadge()}, {"badgeType", badgeType()}}));
  // Runs even without a current event, as prizes of one that has ended may still be waiting.
  flow->popupFlow();
}

void PVPEventManager::addBadge(BadgeLayoutGroup& column) {
  if (currentEventActive()) column.addBadge(makeBadge(), badgeType());
}

// Null when nothing runs. In phase 1 the player gets the introduction, in any other phase the
// group's ranking with its clock.
rt::Ref<BaseGamePopup> PVPEventManager::makePopup() {
  PVPEventInstance* event = currentEventInstance();
  if (!event) return nullptr;
  return event->localPhase() == 1 ? makeIntro() : makeRanking(*event, false);
}

bool PVPEventManager::show(Topic topic) {
  if (!_enabled) return false;
  return topic == Topic::PRIZES ? showNotice() : topic == Topic::NEWS ? showNews() : showRanking();
}

bool PVPEventManager::showNotice() {
  // Taking the notice also pays it, so this must only be called when a popup can be shown at once.
  // One notice is taken per call; further ones wait for the next call.
  const std::optional<PVPNotice> notice = takeNotice();
  // The final ranking gets its turn only when no notice is left, which keeps it behind the prizes.
  if (!notice) return showFinalRanking();
  // A new rank has a popup of its own; prizes on the way and final prizes share the other one.
  if (notice->kind == PVPNotice::Kind::RANK_UP)
    rt::make<PVPCollectionEventRankChangePopup>(notice->rank)->displayPopUp();
  else
    rt::make<PVPEventRewardPopup>(*notice, _names.type == PVPDataManager::RACE)->displayPopUp();
  return true;
}

// Who still has to qualify hears of it in each run of the game, and once when they are in.
bool PVPEventManager::showNews() {
  const PVPEventInstance* event = currentEventInstance();
  if (!event || event->isExpired()) return false;
  // The first access creates an entry with all flags false, so each competition starts unseen in
  // every run of the game.
  Shown& shown = _shown[_currentId];
  const bool isQualifying = event->localPhase() == 1;
  // Marks the phase as seen and leaves if it already was. The two phases have separate flags, so a
  // player who qualifies during this run can still get the second introduction.
  if (std::exchange(isQualifying ? shown.phaseOne : shown.phaseTwo, true)) return false;
  if (!isQualifying) {
    // The flags above last for one run only, whereas this id is stored. After a restart phaseTwo
    // is false again, but the matching id keeps the introduction from coming twice.
    if (_lastEventId == _currentId) return false;
    _lastEventId = _currentId;
    // The introduction stands in for the ranking, so showRanking stays silent about this
    // competition for the rest of the run.
    shown.leaderboard = true;
    store();
  }
  makeIntro()->displayPopUp();
  return true;
}

// How everybody stood at the end belongs to the prizes, and follows them.
bool PVPEventManager::showFinalRanking() {
  if (_finalRankings.empty()) return false;
  // A copy, because erasing the entry would leave a reference dangling. The id is removed before
  // the popup opens, so each final ranking is shown once.
  const std::string id = *_finalRankings.begin();
  _finalRankings.erase(id);
  makeRanking(*find(id), true)->displayPopUp();
  return true;
}

bool PVPEventManager::showRanking() {
  PVPEventInstance* event = currentEventInstance();
  // Only a group that has come in during this run counts as news; one restored from the last run
  // doesn't bring up the ranking by itself.
  const bool isDue = event && !event->isExpired() && event->localPhase() == 2 && _fresh.contains(_currentId);
  if (!isDue) return false;
  // Reached only when the ranking is due, so calls made too early don't use up the one showing per
  // run.
  if (std::exchange(_shown[_currentId].leaderboard, true)) return false;
  makeRanking(*event, false)->displayPopUp();
  return true;
}

RewardsManager::Rewards PVPEventManager::promisedOnTheWay(const PVPEventInstance& instance) {
  return Singleton::instance().rewardManager()->generateRewardsArray(
      sumByType(instance.eventIntermediateRewards()));
}

void PVPEventManager::playNext() {
  CollectionEventManager::current()->eventOnClicked();
}

// ---- Collecting

// For both competitions, of which one speaks at a time.
bool PVPCollectionEventManager::popupFlowShow(const rt::Value& row) {
  const std::vector<Topic> topics = topicsOf(row);
  const auto showFirst = [&](PVPEventManager& manager) {
    // any_of stops at the first topic that shows something, so a row opens one popup at most. A
    // "news" row, for example, asks collecting for news and turns to the race only if collecting
    // had none.
    return std::any_of(topics.begin(), topics.end(), [&](Topic topic) { return manager.show(topic); });
  };
  return showFirst(*this) || showFirst(*PVPRaceEventManager::current());
}

PVPCollectionEventManager* PVPCollectionEventManager::current() {
  return Singleton::instance().features().find<PVPCollectionEventManager>();
}

rt::Ref<BaseGamePopup> PVPCollectionEventManager::makeIntro() {
  return rt::make<PVPCollectionEventPopup>(*currentEventInstance());
}

rt::Ref<BaseGamePopup> PVPCollectionEventManager::makeRanking(PVPEventInstance& instance, bool isOver) {
  // The cast is unchecked: it relies on this manager's models all being
  // PVPCollectionEventInstance.
  return rt::make<PVPCollectionEventRankPopup>(static_cast<PVPCollectionEventInstance&>(instance), isOver);
}

rt::Ref<BaseMapBadgeButton> PVPCollectionEventManager::makeBadge() {
  return rt::make<PVPCollectionEventButton>(*this);
}

std::string_view PVPCollectionEventManager::badgeType() const {
  return BadgeLayoutGroup::PVP_COLLECTION_EVENT_BADGE;
}

void PVPCollectionEventManager::joinLevels() {
  _services.questions.showLevelBadges.answer(*this, [this] { addCounter(); });
  _services.questions.askToQuit.answer(*this,
                                       [this](const GameQuestions::Then& leave) { return askToQuit(leave); });
}

// Whenever the screen has been laid out, at its right edge and as high as the board begins.
void PVPCollectionEventManager::addCounter() {
  // The screen can be laid out more than once, so the earlier counter goes first. This also clears
  // it when the checks below find that no new one is due.
  if (_counter) _counter->removeFromParent(true);
  const Singleton& game = Singleton::instance();
  GameMainScreen* screen = game.uiManager()->rootScreen()->gameScreen();
  if (!screen || !currentEventActive() || _services.questions.inEpicFiestaMap()) return;
  const auto counter = rt::make<PVPCollectionEventCountBadge>();
  // The board's top left corner goes through global coordinates into those of the screen, since
  // the counter becomes a child of the screen. Only its height is used; the x comes from the stage
  // width, so a counter 100 wide on a stage of 760 sits at 660.
  const rt::Point board = game.gameController()->view().container().localToGlobal({0, 0});
  counter->setPosition(LayoutUtils::stageWidth() - counter->width(), screen->globalToLocal(board).y);
  counter->lockPosition();
  counter->hideBadge(true);
  screen->addChild(counter);
  _counter = counter.get();
  BoardEvents& events = game.gameController()->board().events;
  // Removing the handler before adding it keeps a repeated layout from registering it twice on the
  // same board.
  events.off<&PVPCollectionEventManager::showCount>(BoardEventType::PVP_COLLECTION_COUNT_CHANGE, *this);
  events.on<&PVPCollectionEventManager::showCount>(BoardEventType::PVP_COLLECTION_COUNT_CHANGE, *this);
}

void PVPCollectionEventManager::showCount() {
  if (_counter) _counter->updateCount(_levelCount);
}

std::vector<LosableItem> PVPCollectionEventManager::atStake() {
  // Without a running event or collected items nothing can be lost, and the list is empty.
  if (!currentEventActive() || _levelCount == 0) return {};
  return {{.eventType = "pvpcollection",
           .text = std::to_string(_levelCount),
           .extraIcon = currentEventInstance()->collectionItemTextureName()}};
}

std::optional<LastChance> PVPCollectionEventManager::lastChance(bool) {
  if (!currentEventActive() || _levelCount == 0) return {};
  return LastChance{.picture = "collection_event_last_chance",
                    .itemName = currentEventInstance()->collectionItemTextureName(),
                    .bodyKey = "areyousure_body_collection"};
}

bool PVPCollectionEventManager::askToQuit(const GameQuestions::Then& leave) const {
  const bool isElsewhere = LevelDef::inGrulok() || _services.questions.inEpicFiestaMap();
  // False means that no question was asked and leaving is up to the caller. With true the popup
  // has been shown and holds `leave`, so the caller must not go on by itself.
  if (GameConfig::SCORE_REMOVAL_ENABLED || isElsewhere || !currentEventActive() || _levelCount == 0)
    return false;
  const PVPCollectionEventInstance& event = *currentEventInstance();
  rt::make<CollectionEventQuitGamePopup>(event.collectionItemTextureName(),
                                         event.collectionItemLocalizationKey(), leave)
      ->displayPopUp();
  return true;
}

// ---- The race

PVPRaceEventManager* PVPRaceEventManager::current() {
  return Singleton::instance().features().find<PVPRaceEventManager>();
}

rt::Ref<BaseGamePopup> PVPRaceEventManager::makeIntro() {
  return rt::make<PVPRaceEventPopUp>(*currentEventInstance());
}

// The second argument is ignored: the track looks the same during the race and after it.
rt::Ref<BaseGamePopup> PVPRaceEventManager::makeRanking(PVPEventInstance& instance, bool) {
  return rt::make<PVPRaceEventTrackPopup>(static_cast<PVPRaceEventInstance&>(instance));
}

rt::Ref<BaseMapBadgeButton> PVPRaceEventManager::makeBadge() {
  return rt::make<PVPRaceEventButton>(*this);
}

std::string_view PVPRaceEventManager::badgeType() const {
  return BadgeLayoutGroup::PVP_RACE_EVENT_BADGE;
}

}  // namespace match
