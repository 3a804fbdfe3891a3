// What players see of their row of wins, on the map and in a level.

#include "config/GameConfig.h"
#include "features/events/AddEvent.h"
#include "features/events/views/EventBadge.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/profile/User.h"
#include "features/reminders/LocalNotificationsManager.h"
#include "features/streak/SombreroStreakSummaryElement.h"
#include "features/streak/StreakEventPopup.h"
#include "features/streak/StreakEventWatchAdPopup.h"
#include "features/streak/StreakManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

using StreakOccasion = StreakEventPopup::Occasion;

// Tier 2 gives "sombrero_bonus_prizes_2". For tier 0 the name is empty, so a row without a step
// yet has no hat.
std::string hatOf(int tier) {
  return tier > 0 ? rt::join("sombrero_bonus_prizes_", tier) : "";
}

// The event's badge on the map. It keeps no pointer to the manager but looks it up through
// current() whenever the countdown or the popup needs it.
class StreakEventButton final : public EventBadge {
 public:
  StreakEventButton() : EventBadge(BadgeLayoutGroup::STREAK_EVENT_BADGE, StreakManager::TYPE) {}
  static const rt::Class& type() {
    static const rt::Class& type =
        rt::Class::define<StreakEventButton>("match.StreakEventButton", EventBadge::type())
            .fields<&StreakEventButton::_eventTime>();
    return type;
  }
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override {
    EventBadge::onCreated();
    buildLayout("StreakEventButtonLayout");
    // `_eventTime` is assigned nowhere in this class, so buildLayout has to come before this line
    // dereferences it.
    countDown(*_eventTime, [] { return StreakManager::current()->getTimeLeft(); });
  }
  rt::Ref<BaseGamePopup> makePopup() override {
    StreakManager* manager = StreakManager::current();
    // The event may have ended while the badge still stands on the map; then there is nothing to
    // open.
    if (!manager->currentEventActive()) return nullptr;
    return rt::make<StreakEventPopup>(StreakOccasion::LOOK, [manager] { manager->eventOnClicked(); });
  }

 private:
  rt::Ref<rt::TextField> _eventTime;
};
RT_CLASS(StreakEventButton)
USES_LAYOUT(StreakEventButton, "StreakEventButtonLayout")

}  // namespace

StreakManager* StreakManager::current() {
  return Singleton::instance().features().find<StreakManager>();
}

bool StreakManager::isOnline() const {
  return Singleton::instance().networkAvailable();
}

// ---- On the map

// What was lost comes first, since it may still be saved.
bool StreakManager::popupFlowShow(const rt::Value&) {
  // Leaves before any flag is touched, so a waiting loss or success is kept for a later call
  // outside the fiesta.
  if (_services.questions.inEpicFiestaMap()) return false;
  return showAdPopup() || showSuccessPopup() || showPopup({});
}

bool StreakManager::showAdPopup() {
  // The flag isn't cleared when the offer opens, so the loss goes on waiting until something else
  // settles it.
  if (!_isLossWaiting) return false;
  if (streakActive() && canWatchAd()) {
    rt::make<StreakEventWatchAdPopup>()->displayPopUp();
    return true;
  }
  // The video can't be offered, so the row ends here for good. Returning false lets popupFlowShow
  // try the next popup in the same pass.
  loseStreak();
  return false;
}

bool StreakManager::showSuccessPopup() {
  // Both flags are cleared before the check below. So news is told once at most, and is dropped
  // rather than kept if the event no longer runs. If both were set, the loss is what gets told.
  const bool isLost = std::exchange(_showFailure, false), hasGrown = std::exchange(_showSuccess, false);
  if (!isRunning() || (!isLost && !hasGrown)) return false;
  rt::make<StreakEventPopup>(isLost ? StreakOccasion::LOST : StreakOccasion::GROWN)->displayPopUp();
  return true;
}

bool StreakManager::showPopup(std::function<void()> closed) {
  if (!isRunning() || _currentEventInstance->shown["event_on"].boolean() || wasIntroShown()) return false;
  // Noted before the popup opens, so that wasIntroShown() can hold back a second one.
  rememberIntro();
  // Whoever has just opened a level may go there right away.
  const StreakEventPopup::Callback play = [this] { eventOnClicked(); };
  // Both callbacks depend on `closed`. popupFlowShow passes an empty one, so the popup gets
  // neither; a caller that passes one gets `play` first and its own as the second.
  rt::make<StreakEventPopup>(StreakOccasion::LOOK, closed ? play : closed, closed)->displayPopUp();
  return true;
}

void StreakManager::addBadge(BadgeLayoutGroup& column) {
  if (currentEventActive())
    column.addBadge(rt::make<StreakEventButton>(), BadgeLayoutGroup::STREAK_EVENT_BADGE);
}

std::optional<EventRow> StreakManager::getSocialPanelEventRowData() {
  return rowOf("streak", "EventSmall_SombreroBonus", "sombrero_bonus_event_ftue_title", [this] {
    rt::make<StreakEventPopup>(StreakOccasion::LOOK, [this] { eventOnClicked(); })->displayPopUp();
  });
}

// ---- In a level

rt::Ref<BaseUiElement> StreakManager::summary() {
  if (!streakActive() || _services.questions.inEpicFiestaMap()) return nullptr;
  return rt::make<SombreroStreakSummaryElement>();
}

std::vector<LosableItem> StreakManager::atStake() {
  if (!streakActive()) return {};
  // Steps above 3 share the third hat: step 5 gives "sombrero" with "sombrero_bonus_prizes_3". A
  // row that has reached no step yet is at stake as "wins", without an icon.
  const int hat = std::min(getStreakTier(), 3);
  return {{.eventType = hat > 0 ? "sombrero" : "wins", .text = "", .extraIcon = hatOf(hat)}};
}

// Warns only when the row would really be lost: the level has had a move, and no video could save
// the row afterwards. Where canWatchAd() holds, showAdPopup() makes its offer on the map instead.
std::optional<LastChance> StreakManager::lastChance(bool moved) {
  // A level of the fiesta doesn't end the row.
  if (!moved || !streakActive() || canWatchAd() || _services.questions.inEpicFiestaMap()) return {};
  return LastChance{.picture = "sombrero_bonus_fail",
                    .itemName = hatOf(std::min(getStreakTier(), 3)),
                    .bodyKey = "sombrero_bonus_prefail_sombrero_only"};
}

namespace live {

// The reminder callback keeps a reference to the manager, so the manager has to live as long as
// the callback may be called.
void streak(Singleton& game) {
  auto& streak = addEvent<StreakManager>(game);
  game.localNotificationsManager()->join(
      "streak_event", [&streak](const LocalNotificationDef& reminder) -> LocalNotificationsManager::Delay {
        if (!GameConfig::STREAKS_ENABLED) return {};
        // While the event runs, the manager works out the time; otherwise the reminder's own
        // schedule_time counts. A negative result means no reminder, whereas 0 is still a valid
        // delay.
        const int64_t wait =
            streak.currentEventActive() ? streak.getScheduleTime(reminder.type) : reminder.schedule_time;
        if (wait < 0) return {};
        return double(wait);
      });
}

}  // namespace live

}  // namespace match
