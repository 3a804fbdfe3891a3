// What players see of the hunt, on the map and in the bandit's level.

#include "app/NotificationType.h"
#include "app/StringUtil.h"
#include "app/display/DisplayUtils.h"
#include "config/TextManager.h"
#include "controller/GameController.h"
#include "features/Singleton.h"
#include "features/events/GeneralEventManager.h"
#include "features/events/views/EventBadge.h"
#include "features/hunt/BanditoPopup.h"
#include "features/hunt/WantedBanditosEventManager.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/summary/SummaryRoadElement.h"
#include "model/MatchManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

class WantedBanditosBadgeButton final : public EventBadge {
 public:
  WantedBanditosBadgeButton() : EventBadge(BadgeLayoutGroup::WANTED_BANDITOS_BADGE) {}
  static const rt::Class& type() {
    using Me = WantedBanditosBadgeButton;
    static const rt::Class& type =
        rt::Class::define<Me>("match.WantedBanditosBadgeButton", EventBadge::type())
            .fields<&Me::_timer, &Me::_bandits, &Me::_banditosText>();
    return type;
  }
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override {
    EventBadge::onCreated();
    buildLayout("WantedBanditosBadgeLayout");
    const auto* hunt = WantedBanditosEventManager::current()->currentEventInstance();
    const std::string who = hunt ? hunt->currentBandito() : std::string();
    DisplayUtils::showOnly(*_bandits, who);
    _banditosText->setText(StringUtil::toUpperCase(TextManager().getText("bandit_" + who)));
    countDown(*_timer, [] { return WantedBanditosEventManager::current()->getTimeLeft(); });
  }
  // Whoever has read it wants to go.
  rt::Ref<BaseGamePopup> makePopup() override {
    auto* hunt = WantedBanditosEventManager::current()->currentEventInstance();
    const auto go = [] { WantedBanditosEventManager::current()->eventOnClicked(); };
    return hunt ? rt::make<BanditoPopup>(BanditoPopup::WANTED, *hunt, go, go) : nullptr;
  }

 private:
  rt::Ref<rt::TextField> _timer, _banditosText;
  rt::Ref<rt::Container> _bandits;
};
RT_CLASS(WantedBanditosBadgeButton)
USES_LAYOUT(WantedBanditosBadgeButton, "WantedBanditosBadgeLayout", "chato", "cuchillo", "plomo")

}  // namespace

bool WantedBanditosEventManager::popupFlowShow(const rt::Value& row) {
  const std::string& type = row["params"]["type"].text();
  if (type == "showClaimPopup") return showClaimPopup();
  if (type == "showEscapedPopup") return showEscapedPopup({});
  return type == "showPopup" && showPopup({});
}

bool WantedBanditosEventManager::showPopup(std::function<void()>) {
  if (!showBanditoInMap() || _currentEventInstance->shown["event_on"].boolean()) return false;
  _currentEventInstance->shown.set("event_on", true);
  rt::make<BanditoPopup>(BanditoPopup::WANTED, *currentEventInstance(), BanditoPopup::Callback(),
                         BanditoPopup::Callback())
      ->displayPopUp();
  return true;
}

// However long ago he was caught.
bool WantedBanditosEventManager::showClaimPopup() {
  if (!Instance::isEnabled()) return false;
  for (const rt::Ref<EventInstance>& each : _generalEventManager.getEventInstances(_names.eventName)) {
    auto& hunt = static_cast<Instance&>(*each);
    if (hunt.currentState() != Instance::WON || hunt.shown["event_claim"].boolean()) continue;
    hunt.shown.set("event_claim", true);
    const auto claim = [this, hunt = rt::Ref<Instance>(&hunt)] {
      hunt->claimRewards();
      updatePassedEventIndex(rt::toInt(hunt->eventStartServerTime));
    };
    rt::make<BanditoPopup>(BanditoPopup::CAUGHT, hunt, claim, claim)->displayPopUp();
    return true;
  }
  return false;
}

bool WantedBanditosEventManager::showEscapedPopup(std::function<void()> leave) {
  Instance* hunt = currentEventInstance();
  if (!hunt || (hunt->currentState() != Instance::LOST && hunt->currentState() != Instance::PLAYING_LEVEL))
    return false;
  const auto end = [hunt = rt::Ref<Instance>(hunt), leave = std::move(leave)] {
    hunt->setCurrentState(Instance::ENDED);
    if (leave) leave();
  };
  EventBadge::remove(BadgeLayoutGroup::WANTED_BANDITOS_BADGE);
  rt::make<BanditoPopup>(BanditoPopup::ESCAPED, *hunt, end, end)->displayPopUp();
  return true;
}

void WantedBanditosEventManager::addBadge(BadgeLayoutGroup& column) {
  if (showBanditoInMap())
    column.addBadge(rt::make<WantedBanditosBadgeButton>(), BadgeLayoutGroup::WANTED_BANDITOS_BADGE);
}

// ---- After a win

bool WantedBanditosEventManager::hasReward() {
  const auto& hunts = _generalEventManager.getEventInstances(_names.eventName);
  return Instance::isEnabled() && std::any_of(hunts.begin(), hunts.end(), [](const auto& each) {
           return static_cast<const Instance&>(*each).currentState() == Instance::WON;
         });
}

rt::Ref<BaseUiElement> WantedBanditosEventManager::summary() {
  const LevelDef* level = Singleton::instance().gameController()->board().level();
  const Instance* hunt = currentEventInstance();
  if (!hunt || !level || level->event != 0 || hunt->currentState() == Instance::ENDED ||
      hunt->currentState() == Instance::LOST)
    return nullptr;
  const int left = hunt->currentState() == Instance::WON ? 0 : hunt->banditosLevelToWin() - level->numericId;
  return rt::make<SummaryRoadElement>(SummaryRoadElement::onMap("WantedBanditosSummaryElement", left,
                                                                "map_bandit_" + hunt->currentBandito()));
}

// ---- In his level

bool WantedBanditosEventManager::askToQuit(const GameQuestions::Then& leave) {
  if (!isPlayingBanditoLevel()) return false;
  const auto escape = [this, leave] {
    if (!letEscape(leave)) leave();
  };
  rt::make<BanditoPopup>(BanditoPopup::ARE_YOU_SURE, *currentEventInstance(), BanditoPopup::Callback(),
                         escape)
      ->displayPopUp();
  return true;
}

std::vector<LosableItem> WantedBanditosEventManager::atStake() {
  if (!isPlayingBanditoLevel()) return {};
  std::vector<std::string> loot;
  for (const RewardDef& taken : currentEventInstance()->getRewardsArray()) loot.push_back(taken.imageName);
  return {{.eventType = currentEventInstance()->currentBandito(), .text = {}, .extraIcon = {}, .loot = loot}};
}

// With a move made, there is no way back to him.
bool WantedBanditosEventManager::showLoss(const std::function<void()>& leave) {
  const bool hasMoved = Singleton::instance().gameController()->board().rules().moved();
  return hasMoved && letEscape(leave);
}

bool WantedBanditosEventManager::letEscape(const std::function<void()>& leave) {
  if (!isPlayingBanditoLevel()) return false;
  currentEventInstance()->isPlayingBanditoLevel = false;
  return showEscapedPopup(leave);
}

}  // namespace match
