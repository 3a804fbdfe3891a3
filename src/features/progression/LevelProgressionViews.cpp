// What players see of the chests on the road.

#include "app/NotificationType.h"
#include "features/Singleton.h"
#include "features/events/GeneralEventManager.h"
#include "features/events/views/EventBadge.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/map/MapScreen.h"
#include "features/progression/LevelProgressionEventManager.h"
#include "features/progression/LevelProgressionEventPopUp.h"
#include "features/summary/SummaryRoadElement.h"
#include "ui/layout/LayoutUse.h"
#include "view/ViewServices.h"

namespace match {
namespace {

using Popup = LevelProgressionEventPopUp;

class EventElement final : public EventBadge {
 public:
  EventElement()
      : EventBadge(BadgeLayoutGroup::LEVEL_PROGRESSION_EVENT_BADGE, LevelProgressionEventInstance::TYPE) {}
  static const rt::Class& type() {
    static const rt::Class& type =
        rt::Class::define<EventElement>("match.EventElement", EventBadge::type())
            .fields<&EventElement::_eventElement_time, &EventElement::_particleRef>();
    return type;
  }
  const rt::Class& classInfo() const override { return type(); }

  // One level nearer.
  void doProgressionAnim() {
    constexpr rt::ParticleSettings::Color COLOURS[] = {
        {1, 0, 1, 0.8}, {1, 0, 0, 0.8}, {1, 1, 0, 0.8}, {0, 1, 0, 0.8}, {0, 0, 1, 0.8}};
    AnimationToolkit::Confetti scraps{.spread = {30, 30}, .startSize = 15, .endSize = 7, .speed = 240};
    for (const auto& colour : COLOURS) {
      scraps.color = colour;
      Singleton::instance().viewServices()->toolkit->addParticleEffect(*_particleRef, scraps);
    }
    constexpr double GROWTH = 0.7;
    UiKit::tweens().tween(*_layoutSprite, GROWTH).to("scale", 1.2).repeat(1).yoyo();
  }

 protected:
  void onCreated() override {
    EventBadge::onCreated();
    buildLayout("PomosChargeBadgeLayout");
    countDown(*_eventElement_time, [] { return LevelProgressionEventManager::current()->getTimeLeft(); });
  }
  rt::Ref<BaseGamePopup> makePopup() override {
    if (!LevelProgressionEventManager::current()->currentEventActive()) return nullptr;
    return rt::make<Popup>(Popup::EVENT_ON, 2, std::vector<RewardDef>());
  }

 private:
  rt::Ref<rt::TextField> _eventElement_time;
  rt::Ref<rt::Container> _particleRef;
};
RT_CLASS(EventElement)
USES_LAYOUT(EventElement, "PomosChargeBadgeLayout")

}  // namespace

bool LevelProgressionEventManager::showPopup(std::function<void()> closed) {
  const LevelProgressionEventInstance* event = currentEventInstance();
  if (!event || !event->instanceStateRunning() || event->shown["event_on"].boolean())
    return showChest(closed);
  rememberIntro();
  rt::make<Popup>(Popup::EVENT_ON, 2, std::vector<RewardDef>(), closed)->displayPopUp();
  return true;
}

// What lay in it is the player's already.
bool LevelProgressionEventManager::showChest(std::function<void()> closed) {
  for (const rt::Ref<EventInstance>& each :
       GeneralEventManager::Instances(_generalEventManager.getEventInstances(_names.eventName))) {
    auto& event = static_cast<LevelProgressionEventInstance&>(*each);
    const int tier = event.tierCount;
    const std::string mark = rt::join("complete_rewards", tier);
    if (tier < 0 || !event.aboutToAward() || event.shown[mark].boolean()) continue;
    event.shown.set(mark, true);
    const auto popup =
        rt::make<Popup>(Popup::CLAIM_REWARDS, event.lookOf(tier), event.getRewardsArray(tier), closed);
    if (event.isLastTier(tier)) updatePassedEventIndex(event.eventStartServerTime);
    event.changeEventState();
    popup->displayPopUp();
    return true;
  }
  return false;
}

bool LevelProgressionEventManager::showRewardPopup(int tier) {
  LevelProgressionEventInstance* event = currentEventInstance();
  if (!event || !event->instanceStateRunning()) return false;
  rt::make<Popup>(Popup::SHOW_REWARDS, event->lookOf(tier), event->getRewardsArray(tier))->displayPopUp();
  return true;
}

void LevelProgressionEventManager::addBadge(BadgeLayoutGroup& column) {
  if (currentEventActive())
    column.addBadge(rt::make<EventElement>(), BadgeLayoutGroup::LEVEL_PROGRESSION_EVENT_BADGE);
}

void LevelProgressionEventManager::onMapShown(MapScreen& map) {
  LevelProgressionEventInstance* event = currentEventInstance();
  if (!event || !std::exchange(event->elementDoAnim, false)) return;
  auto* badge = dynamic_cast<EventElement*>(
      map.badgesLayoutGroup().getBadge(BadgeLayoutGroup::LEVEL_PROGRESSION_EVENT_BADGE));
  if (badge) badge->doProgressionAnim();
}

std::optional<EventRow> LevelProgressionEventManager::getSocialPanelEventRowData() {
  return rowOf("progression_event", "EventSmall_PomosCharge", "progression_event_announcement_title",
               [] { rt::make<Popup>(Popup::EVENT_ON, 2, std::vector<RewardDef>())->displayPopUp(); });
}

bool LevelProgressionEventManager::hasReward() {
  return currentEventActive() && currentEventInstance()->aboutToAward();
}

rt::Ref<BaseUiElement> LevelProgressionEventManager::summary() {
  const LevelProgressionEventInstance* event = currentEventInstance();
  if (!currentEventActive()) return nullptr;
  const bool isThere = event->aboutToAward();
  const int tier = isThere ? event->tierCount : event->tierCount + 1;
  return rt::make<SummaryRoadElement>(SummaryRoadElement::onMap(
      "PomoChargeSummaryElement", isThere ? 0 : event->nextTier() - event->levelCount,
      rt::join("map_chest_", event->lookOf(tier))));
}

}  // namespace match
