/*
 * Builds the popup that explains a race, in one of two forms. In local phase 1 it shows the
 * promised prizes, otherwise the ranks with the player's band among them. Both share the runner
 * and the countdown, which closes the popup when it ends, and each has its own play button. Play
 * closes the popup too, and calls playNext from the close callback.
 */
#include "features/competitions/PVPRaceEventPopUp.h"

#include "app/display/DisplayUtils.h"
#include "features/competitions/PVPEventManager.h"
#include "features/competitions/PVPFigures.h"
#include "ui/layout/LayoutUse.h"
#include "ui/widgets/Countdown.h"

namespace match {

const rt::Class& PVPRaceEventPopUp::type() {
  using Me = PVPRaceEventPopUp;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.PVPRaceEventPopUp", EventPopup::type())
          .fields<&Me::_phase1, &Me::_phase2, &Me::_runner, &Me::_timerText>();
  return type;
}
RT_CLASS(PVPRaceEventPopUp)
USES_LAYOUT(PVPRaceEventPopUp, "PVPRaceEventLayout", "playBtn", "rewardsContainer",
            "rankBadgesScrollContainer")

PVPRaceEventPopUp::PVPRaceEventPopUp(PVPRaceEventInstance& instance)
    : EventPopup("event_competition", {}), _instance(&instance) {}

void PVPRaceEventPopUp::init(bool refresh) {
  // Nothing else here sets the fields listed in type(), so the layout must be built before their
  // first use.
  buildLayout("PVPRaceEventLayout");
  const bool isQualifying = _instance->localPhase() == 1;
  _phase1->setVisible(isQualifying);
  _phase2->setVisible(!isQualifying);
  if (isQualifying)
    showPrizes(*_phase1->child<rt::Container>("rewardsContainer"));
  else
    PVPFigures::fillRanks(dynamic_cast<rt::ScrollContainer&>(*_phase2->find("rankBadgesScrollContainer")),
                          _instance->band());
  PVPFigures::run(*_runner, "race_pomo");
  // The first lambda keeps its own reference to the race; the second needs the popup itself.
  Countdown::show(
      *_timerText, [event = _instance] { return event->timeLeftInSecond(); }, [this] { closePopUp(); });
  (isQualifying ? _phase1 : _phase2)->find("playBtn")->on<&PVPRaceEventPopUp::onPlay>("triggered", *this);
  EventPopup::init(refresh);
}

// Each before a wheel of light.
void PVPRaceEventPopUp::showPrizes(const rt::Container& places) {
  constexpr double TURN = 3, SECONDS = 4;
  const RewardsManager::Rewards promised = PVPEventManager::promisedOnTheWay(*_instance);
  _prizes = rt::make<RewardSpots>(places, promised, RewardSpots::Look::PROMISED);
  // The row is named after the number of prizes, so three of them look for "rewards_3". Without
  // such a row the loop is skipped and no wheels are added.
  const auto* row = places.child<rt::Container>(rt::join("rewards_", promised.size()));
  for (int i = 0; row && i < row->childCount(); ++i) {
    const auto wheel = rt::make<rt::Image>(_assetManager.getTexture("race_pinWheel"));
    DisplayUtils::movePivotToCenter(*wheel);
    wheel->setPosition(0, 0);
    // Index 0 is drawn first, so the wheel stays behind the prize.
    dynamic_cast<rt::Container&>(*row->childAt(i)).addChildAt(wheel, 0);
    UiKit::tweens().tween(*wheel, SECONDS).by("rotation", TURN).ease(rt::Ease::linear).repeat(-1);
  }
}

void PVPRaceEventPopUp::onPlay() {
  trackClick("green");
  closePopUp([] { PVPEventManager::playNext(); });
}

}  // namespace match
