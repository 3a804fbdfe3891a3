// What players see of the band on the map.

#include "config/GameConfig.h"
#include "features/Singleton.h"
#include "features/band/MariachiEventManager.h"
#include "features/band/MariachisEventPopup.h"
#include "features/events/views/EventBadge.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/map/MapScreen.h"
#include "features/profile/User.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

// The band's badge on the map, with the seconds that its offer still has.
class MariachisButton final : public EventBadge {
 public:
  MariachisButton() : EventBadge(BadgeLayoutGroup::MARIACHIS_BADGE) {}
  static const rt::Class& type() {
    static const rt::Class& type =
        rt::Class::define<MariachisButton>("match.MariachisButton", EventBadge::type())
            .fields<&MariachisButton::_timerText>();
    return type;
  }
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override {
    EventBadge::onCreated();
    // The layout has to be built before the countdown starts, because nothing else here sets
    // _timerText.
    buildLayout("MariachisBadgeLayout");
    // Asks for the manager on each call instead of keeping a pointer to it. There must be a game
    // as long as the countdown runs.
    countDown(*_timerText, [] { return MariachiEventManager::current()->getTimeLeft(); });
  }
  rt::Ref<BaseGamePopup> makePopup() override { return rt::make<MariachisEventPopup>(); }

 private:
  rt::Ref<rt::TextField> _timerText;
};
RT_CLASS(MariachisButton)
USES_LAYOUT(MariachisButton, "MariachisBadgeLayout")

}  // namespace

// What the band is for, once the player stands before it.
bool MariachiEventManager::showPopup(std::function<void()>) {
  // With the band at level 30 this holds for a player at 30, but not at 29 or 31. Time left also
  // proves that there is an event instance, which the next line dereferences.
  const bool isThere = _services.user.unlockedLevelIdPure() == _band.level && getTimeLeft() > 0;
  if (!isThere || _currentEventInstance->shown["event_on"].boolean() || wasIntroShown()) return false;
  rememberIntro();
  rt::make<MariachisEventPopup>()->displayPopUp();
  return true;
}

// Only now does the band know that the player has come.
void MariachiEventManager::onMapShown(MapScreen& map) {
  // The time left is 0 until the offer is on, so a band that is merely visible ahead gets no
  // badge.
  if (getTimeLeft() > 0)
    map.badgesLayoutGroup().addBadge(rt::make<MariachisButton>(), BadgeLayoutGroup::MARIACHIS_BADGE);
}

}  // namespace match
