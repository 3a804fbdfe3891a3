// What players see of the trial, on the map and after its levels.

#include "controller/GameController.h"
#include "features/Singleton.h"
#include "features/events/GeneralEventManager.h"
#include "features/events/views/EventBadge.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/map/FirstTryWinButtonLayout.h"
#include "features/summary/SummaryRoadElement.h"
#include "features/trial/FirstTryWinEventManager.h"
#include "features/trial/RavellsTrialEventPopup.h"
#include "features/trial/RavellsTrialEventRewardPopup.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

class FirstTryWinEventButton final : public EventBadge {
 public:
  FirstTryWinEventButton()
      : EventBadge(BadgeLayoutGroup::FIRS_TRY_WIN_EVENT_BADGE, FirstTryWinEventInstance::TYPE) {}
  static const rt::Class& type() {
    static const rt::Class& type =
        rt::Class::define<FirstTryWinEventButton>("match.FirstTryWinEventButton", EventBadge::type())
            .fields<&FirstTryWinEventButton::_eventTime>();
    return type;
  }
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override {
    EventBadge::onCreated();
    buildLayout("FirstTryWinEventButtonLayout");
    countDown(*_eventTime, [] { return FirstTryWinEventManager::current()->getTimeLeft(); });
  }
  rt::Ref<BaseGamePopup> makePopup() override {
    auto* trial = FirstTryWinEventManager::current()->currentEventInstance();
    if (!trial) return nullptr;
    trial->trackEvent(FirstTryWinEventInstance::TR_BADGE_CLICKED);
    return rt::make<RavellsTrialEventPopup>(*trial);
  }

 private:
  rt::Ref<rt::TextField> _eventTime;
};
RT_CLASS(FirstTryWinEventButton)
USES_LAYOUT(FirstTryWinEventButton, "FirstTryWinEventButtonLayout")

// What the golden stops on the map mean. Once, whichever way it's closed.
class FirstTryWinIntroPopup final : public EventPopup {
 public:
  FirstTryWinIntroPopup() : EventPopup("event_trial", {}) {}
  static const rt::Class& type() {
    static const rt::Class& type =
        rt::Class::define<FirstTryWinIntroPopup>("com.vessoria.match.ui.popup.FirstTryWinIntroPopup",
                                                 EventPopup::type())
            .fields<&FirstTryWinIntroPopup::_playBtn>();
    return type;
  }
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh) override {
    buildEvent("FirstTryWinIntroPopupLayout", {});
    _playBtn->on("triggered", *this, [this](rt::Event&) { closePopUp(); });
    EventPopup::init(refresh);
  }
  void onExitCallback() override { FirstTryWinEventManager::current()->setShownFTUE(); }

 private:
  rt::Ref<rt::Button> _playBtn;
};
RT_CLASS(FirstTryWinIntroPopup)
USES_LAYOUT(FirstTryWinIntroPopup, "FirstTryWinIntroPopupLayout")

}  // namespace

bool FirstTryWinEventManager::popupFlowShow(const rt::Value& row) {
  const std::string& type = row["params"]["type"].text();
  if (type == "animationStart") return startSword();
  if (type == "showFTUE") return showFTUEPopup();
  if (type == "showRewards") return showRewardsPopup();
  return type == "showPopup" && showPopup({});
}

bool FirstTryWinEventManager::showPopup(std::function<void()>) {
  if (!currentEventActive() || _currentEventInstance->shown["event_popup"].boolean()) return false;
  _currentEventInstance->shown.set("event_popup", true);
  rt::make<RavellsTrialEventPopup>(*currentEventInstance())->displayPopUp();
  return true;
}

bool FirstTryWinEventManager::showFTUEPopup() {
  if (_shownFTUE || !_showFTUEReady || GameConfig::SCORE_REMOVAL_ENABLED) return false;
  rt::make<FirstTryWinIntroPopup>()->displayPopUp();
  return true;
}

// One after the other, also of a trial that is over.
bool FirstTryWinEventManager::showRewardsPopup() {
  for (const rt::Ref<EventInstance>& each :
       GeneralEventManager::Instances(_generalEventManager.getEventInstances(_names.eventName))) {
    auto& trial = static_cast<Instance&>(*each);
    const int tier = trial.getUnclaimedTier();
    if (tier < 0) continue;
    const bool isGolden = tier + 1 == static_cast<int>(trial.getTiers().size());
    const std::vector<RewardDef> won = trial.claimRewards(tier);
    if (!trial.instanceStateRunning()) {
      updatePassedEventIndex(rt::toInt(trial.eventStartServerTime));
      EventBadge::remove(BadgeLayoutGroup::FIRS_TRY_WIN_EVENT_BADGE);
    }
    rt::make<RavellsTrialEventRewardPopup>(won, isGolden)->displayPopUp();
    return true;
  }
  return false;
}

void FirstTryWinEventManager::addBadge(BadgeLayoutGroup& column) {
  if (currentEventActive())
    column.addBadge(rt::make<FirstTryWinEventButton>(), BadgeLayoutGroup::FIRS_TRY_WIN_EVENT_BADGE);
}

// ---- After a win

bool FirstTryWinEventManager::hasReward() {
  return currentEventActive() && currentEventInstance()->getUnclaimedTier() >= 0;
}

// The levels that lead to the next chest: those that were won, those still to be played, and chances lost.
rt::Ref<BaseUiElement> FirstTryWinEventManager::summary() {
  using Button = FirstTryWinButtonLayout;
  if (!currentEventActive()) return nullptr;
  const Instance& trial = *currentEventInstance();
  const std::vector<int> tiers = trial.getTiers();
  const int won = trial.getLevelsWon(), count = static_cast<int>(trial.levels().size());
  const auto tier = std::find_if(tiers.begin(), tiers.end(), [won](int each) { return each >= won; });
  const int first = tier == tiers.begin() || tier == tiers.end() ? 0 : *std::prev(tier);
  const int last = tier == tiers.end() ? count : *tier;
  SummaryRoadElement::Road road{.layout = "RavellsTrialSummaryElement"};
  for (int i = first; i < last; ++i) {
    const Button::State state = i < won                             ? Button::EVENT_WON
                                : i < count - trial.getLevelsLost() ? Button::BULL
                                                                    : Button::EVENT_LOST;
    const auto button = rt::make<Button>(false, state);
    button->setState();
    road.stops.push_back(button);
  }
  road.to = static_cast<size_t>(won - first);
  road.from = road.to > 0 ? road.to - 1 : 0;
  road.prize = tier == tiers.end() || std::next(tier) == tiers.end() ? "map_chest_2" : "map_chest_1";
  road.levelsLeft = last - won;
  return rt::make<SummaryRoadElement>(std::move(road));
}

// In place of the usual word about a lost level; a second loss of the same one has nothing new to tell.
bool FirstTryWinEventManager::showFailure() {
  const LevelDef* level = Singleton::instance().gameController()->board().level();
  if (!level || level->event != 0 || !currentEventActive()) return false;
  if (!currentEventInstance()->hasLevel(level->numericId)) return false;
  currentEventInstance()->countLevel(level->numericId, false);
  return showPopup({});
}

}  // namespace match
