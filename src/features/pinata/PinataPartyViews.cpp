// What players see of the pinata on the map.

#include "config/GameConfig.h"
#include "features/Singleton.h"
#include "features/events/views/EventBadge.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/pinata/PinataPartyEventManager.h"
#include "features/pinata/PinataPartyEventPopup.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

class PinataPartyEventButton final : public EventBadge {
 public:
  PinataPartyEventButton()
      : EventBadge(BadgeLayoutGroup::PINATA_PARTY_EVENT_BADGE, PinataPartyInstance::TYPE) {}
  static const rt::Class& type() {
    static const rt::Class& type =
        rt::Class::define<PinataPartyEventButton>("match.PinataPartyEventButton", EventBadge::type())
            .fields<&PinataPartyEventButton::_timerTxt>();
    return type;
  }
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override {
    EventBadge::onCreated();
    buildLayout("PinataPartyBadgeLayout");
    countDown(*_timerTxt, [] { return PinataPartyEventManager::current()->getTimeLeft(); });
  }
  rt::Ref<BaseGamePopup> makePopup() override {
    if (!PinataPartyEventManager::current()->currentEventInstance()) return nullptr;
    return rt::make<PinataPartyEventPopup>();
  }

 private:
  rt::Ref<rt::TextField> _timerTxt;
};
RT_CLASS(PinataPartyEventButton)
USES_LAYOUT(PinataPartyEventButton, "PinataPartyBadgeLayout")

}  // namespace

// For the row "prize" only with a prize.
bool PinataPartyEventManager::popupFlowShow(const rt::Value& row) {
  const PinataPartyInstance* event = currentEventInstance();
  const bool isForPrize = row["params"]["type"].text() == "prize";
  return event && (!isForPrize || event->isGoalReached()) && showPopup({});
}

// Once in each run, and again when a booster has counted.
bool PinataPartyEventManager::showPopup(std::function<void()> closed) {
  PinataPartyInstance* event = currentEventInstance();
  if (!event || !event->instanceStateRunning() || event->shown["event_on"].boolean()) return false;
  event->shown.set("event_on", true);
  rt::make<PinataPartyEventPopup>(std::move(closed))->displayPopUp();
  return true;
}

void PinataPartyEventManager::addBadge(BadgeLayoutGroup& column) {
  if (currentEventActive())
    column.addBadge(rt::make<PinataPartyEventButton>(), BadgeLayoutGroup::PINATA_PARTY_EVENT_BADGE);
}

}  // namespace match
