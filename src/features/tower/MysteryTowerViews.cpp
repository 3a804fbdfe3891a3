// What leads players to the tower, and who makes it.

#include <algorithm>

#include "config/TimeFormat.h"
#include "features/Singleton.h"
#include "features/events/FeatureServices.h"
#include "features/events/LiveFeatures.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/map/BaseMapBadgeButton.h"
#include "features/profile/User.h"
#include "features/reminders/LocalNotificationsManager.h"
#include "features/tower/MysteryTowerManager.h"
#include "features/tower/MysteryTowerMenuTimer.h"
#include "features/tower/MysteryTowerPopups.h"
#include "features/tower/MysteryTowerPurchaseAssistant.h"
#include "features/tower/MysteryTowerSounds.h"
#include "features/tracking/TrackingManager.h"
#include "runtime/sound/SoundSystem.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

// The tower on the map.
class MysteryTowerBadge final : public BaseMapBadgeButton {
 public:
  static const rt::Class& type() {
    static const rt::Class& type =
        rt::Class::define<MysteryTowerBadge>("match.MysteryTowerBadge", BaseMapBadgeButton::type())
            .fields<&MysteryTowerBadge::_eventTitle, &MysteryTowerBadge::_eventTime,
                    &MysteryTowerBadge::_available>();
    return type;
  }
  const rt::Class& classInfo() const override { return type(); }
  // The same way in as the popup flow takes, so a tap also counts as having entered.
  void onPressed() override { MysteryTowerManager::current()->enter(); }

 protected:
  void onCreated() override {
    BaseMapBadgeButton::onCreated();
    buildLayout("MysteryTowerBadge");
    // Shown at once, as the timer's first call comes only later.
    showTime();
    UiKit::instance().engine.timers.every(1, *this, [this] { showTime(); });
  }

 private:
  // Shows one of two things: that a key is there to play with, or else the time left until the
  // menu timer runs out. Both are looked up anew each time, so the badge follows a key that is won
  // or spent.
  void showTime() {
    const LiveFeatures& features = Singleton::instance().features();
    const bool hasKey = features.find<MysteryTowerManager>()->currentKeys() > 0;
    _available->setVisible(hasKey);
    _eventTime->setVisible(!hasKey);
    if (hasKey) return;
    const double left = features.find<MysteryTowerMenuTimer>()->getTimeLeft();
    // Time that has run out shows as zero, not as a negative number.
    _eventTime->setText(TimeFormat::formatTime(std::max(left, 0.0), TimeFormat::HOURS, false, true));
  }

  rt::Ref<rt::TextField> _eventTitle, _eventTime, _available;
};
RT_CLASS(MysteryTowerBadge)
USES_LAYOUT(MysteryTowerBadge, "MysteryTowerBadge")

}  // namespace

MysteryTowerManager* MysteryTowerManager::current() {
  return Singleton::instance().features().find<MysteryTowerManager>();
}

// Opens the menu unasked, at most once for this manager and only with a key in hand. The result
// tells the flow whether something was opened.
bool MysteryTowerManager::popupFlowShow(const rt::Value&) {
  if (!enabled() || currentKeys() == 0 || _wasEntered) return false;
  enter();
  return true;
}

void MysteryTowerManager::enter() {
  // Set here and not in the flow, so that players who came by the badge aren't led to the menu
  // again.
  _wasEntered = true;
  _services.questions.trackEvent(
      TrackingManager::APP_ITEM_CLICKED,
      rt::Value::object({{"event_id", EVENT_TYPE}, {"item_id", "Mystery_Tower_Badge"}}));
  MysteryTowerPopups::showMenu();
}

void MysteryTowerManager::addBadge(BadgeLayoutGroup& column) {
  if (!enabled()) return;
  // Comes before the badge is made, because the badge reads the number of keys as soon as it is
  // created.
  verifyFirstTime();
  column.addBadge(rt::make<MysteryTowerBadge>(), BadgeLayoutGroup::MYSTERY_TOWER_BADGE);
}

namespace live {

// Creates the tower's features and joins them together. The manager comes first, because the
// timer, the shop and the sounds each hold a reference to it.
void tower(Singleton& game) {
  const FeatureServices services(game);
  LiveFeatures& features = game.features();
  // Holds the game by reference and looks up tracking only when an event is pushed.
  const auto push = [&game](std::string_view event, const rt::Value& record) {
    game.tracking().push(event, record);
  };
  MysteryTowerManager& tower = features.add(rt::make<MysteryTowerManager>(
      MysteryTowerManager::Services{services.bus, services.questions, services.user, services.ledger,
                                    services.rewards, [] { return MathUtil::random(); }, push}));
  MysteryTowerMenuTimer& timer = features.add(rt::make<MysteryTowerMenuTimer>(
      MysteryTowerMenuTimer::Services{services.bus, services.timers, services.questions, tower}));
  services.keep(tower);
  services.keep(timer);
  features.add(rt::make<MysteryTowerPurchaseAssistant>(
      MysteryTowerPurchaseAssistant::Services{services.bus, services.questions, tower}));
  features.add(rt::make<MysteryTowerSounds>(MysteryTowerSounds::Services{
      *game.engine().sounds, DynamicEmbeddedAssets(game.engine().system.content), tower}));
  // The reminder's delay is worked out when it is asked for. An empty one is returned while the
  // tower is off or the player still has a key, as there is nothing to wait for then.
  game.localNotificationsManager()->join(
      "mystery_tower", [&tower, &timer](const LocalNotificationDef&) -> LocalNotificationsManager::Delay {
        if (!tower.enabled() || tower.currentKeys() > 0) return {};
        // The timer counts in seconds and the delay is in milliseconds: 90 seconds left become
        // 90000.
        return timer.getTimeLeft() * TimeFormat::MILLI_IN_SECOND;
      });
}

}  // namespace live

}  // namespace match
