// What players see of the collection, on the map and in a level.

#include "config/GameConfig.h"
#include "controller/GameController.h"
#include "features/Singleton.h"
#include "features/collection/CollectionEventButton.h"
#include "features/collection/CollectionEventCollectSuccessPopup.h"
#include "features/collection/CollectionEventManager.h"
#include "features/collection/CollectionEventPopup.h"
#include "features/collection/CollectionEventQuitGamePopup.h"
#include "features/collection/CollectionSummaryElement.h"
#include "features/costumes/CostumeManager.h"
#include "features/costumes/Perk.h"
#include "features/events/GeneralEventManager.h"
#include "features/forgotten/EndOfContentManager.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/map/MapBadges.h"
#include "features/map/MapScreen.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/profile/User.h"
#include "model/MatchManager.h"
#include "runtime/core/Json.h"

namespace match {

std::string CollectionEventManager::getTextureName(const std::string& base) {
  const AssetManager& assets = Singleton::instance().assets();
  for (const std::string& name : {base, base + "_1", "collect_" + base})
    if (assets.getTexture(name)) return name;
  return "collect_" + base + "_1";
}

// ---- On the map

// What is collected now, or the prize of a collection that is complete.
bool CollectionEventManager::showPopup(std::function<void()> closed) {
  using Popup = CollectionEventPopup;
  if (_services.questions.inEpicFiestaMap()) return false;
  // Between two levels nothing flies.
  if (Singleton::instance().popupFlowManager()->screenState() != PopupFlowManagerV2::MAP)
    checkCurrentLevelProgress();
  CollectionEventInstance* event = currentEventInstance();
  if (event && event->instanceStateRunning() && !event->shown["event_on"].boolean()) {
    rememberIntro();
    const auto choose = [this] {
      _services.user.setCurrentLevel(EndOfContentManager::newestLevel(_services.user));
    };
    rt::make<Popup>(Popup::EVENT_ON, *event, choose, closed, "ok")->displayPopUp();
    return true;
  }
  auto* won = static_cast<CollectionEventInstance*>(takeCompleted());
  if (!won) return false;
  rt::make<Popup>(
      Popup::CLAIM_REWARDS, *won, [this, won] { claim(*won); }, closed)
      ->displayPopUp();
  return true;
}

void CollectionEventManager::addBadge(BadgeLayoutGroup& column) {
  if (currentEventActive())
    column.addBadge(rt::make<CollectionEventButton>(), BadgeLayoutGroup::COLLECTION_EVENT_BADGE);
}

void CollectionEventManager::onMapShown(MapScreen& map) {
  const CollectionEventInstance* event = currentEventInstance();
  if (!event || !event->animatingCollection) return;
  auto* badge = dynamic_cast<CollectionEventButton*>(
      map.badgesLayoutGroup().getBadge(BadgeLayoutGroup::COLLECTION_EVENT_BADGE));
  const std::optional<rt::Point> start = map.getCurrentLevelButton();
  const auto fly = [count = event->lastAmountCollected - event->amountOver,
                    picture = getTextureName(event->objectTexture()), start, map = rt::Weak<MapScreen>(&map),
                    badge = rt::Weak<CollectionEventButton>(start ? badge : nullptr)] {
    if (!map) return;
    rt::make<CollectionEventCollectSuccessPopup>(count, picture, start.value_or(rt::Point()), badge.get())
        ->displayPopUp();
  };
  // Those that a costume has found are among them, and it says so first.
  CostumeManager* costumes = CostumeManager::current();
  Perk* perk = costumes ? costumes->wornPerk() : nullptr;
  if (!perk || perk->type() != "ExtraPiecesCollectionEvent" || !costumes->showPerk(*perk, fly)) fly();
}

std::optional<EventRow> CollectionEventManager::getSocialPanelEventRowData() {
  const CollectionEventInstance* event = currentEventInstance();
  if (!event) return {};
  std::optional<EventRow> row =
      rowOf("collection_event", "EventSmall_Collection", event->eventTitleKey(), [this] {
        rt::make<CollectionEventPopup>(CollectionEventPopup::EVENT_ON, *currentEventInstance(), [this] {
          eventOnClicked();
        })->displayPopUp();
      });
  if (row) row->iconName = getTextureName(event->objectTexture());
  return row;
}

// The event goes on until its last pieces have flown.
bool CollectionEventManager::hasReward() {
  return currentEventComplete() || (currentEventInstance() && currentEventInstance()->isGoalReached());
}

rt::Ref<BaseUiElement> CollectionEventManager::summary() {
  if (!counts()) return nullptr;
  return rt::make<CollectionSummaryElement>();
}

// ---- In a level

bool CollectionEventManager::isCollectionLevel() const {
  const LevelDef* level = Singleton::instance().gameController()->board().level();
  if (!counts() || !level || LevelDef::inGrulok() || _services.questions.inEpicFiestaMap()) return false;
  const std::string wanted = '"' + currentEventInstance()->gameObjectType + '"';
  return rt::writeJson(level->toJSONObject()).find(wanted) != std::string::npos;
}

bool CollectionEventManager::askToQuit(const GameQuestions::Then& leave) const {
  if (GameConfig::SCORE_REMOVAL_ENABLED || !isCollectionLevel()) return false;
  const CollectionEventInstance& event = *currentEventInstance();
  rt::make<CollectionEventQuitGamePopup>(event.objectTexture(), event.objectiveTextKeyPlural(), leave)
      ->displayPopUp();
  return true;
}

std::vector<LosableItem> CollectionEventManager::atStake() {
  const int collected =
      Singleton::instance().gameController()->board().rules().collectionEventObjectiveCollectAmount;
  if (!counts() || collected == 0) return {};
  return {{.eventType = "collection",
           .text = std::to_string(collected),
           .extraIcon = getTextureName(currentEventInstance()->objectTexture())}};
}

std::optional<LastChance> CollectionEventManager::lastChance(bool moved) {
  if (!moved || !isCollectionLevel()) return {};
  return LastChance{.picture = "collection_event_last_chance",
                    .itemName = getTextureName(currentEventInstance()->objectTexture()),
                    .bodyKey = "areyousure_body_collection"};
}

}  // namespace match
