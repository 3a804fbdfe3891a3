/*
 * Shows the race as a scrolling list of lanes, one for each rank that the instance gives. init
 * builds the layout, fills in the lanes and connects the countdown and the about button. About
 * closes this popup and then opens the one that explains the race; the end of the countdown closes
 * it and calls expireNotice on the manager.
 */
#include "features/competitions/PVPRaceEventTrackPopup.h"

#include <algorithm>

#include "features/competitions/PVPRaceEventManager.h"
#include "features/competitions/PVPRaceEventPopUp.h"
#include "features/competitions/PVPRaceTrackRow.h"
#include "ui/layout/LayoutUse.h"
#include "ui/widgets/Countdown.h"

namespace match {

const rt::Class& PVPRaceEventTrackPopup::type() {
  using Me = PVPRaceEventTrackPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.PVPRaceEventTrackPopup", PVPRankingPopup::type())
          .fields<&Me::_rows, &Me::_aboutBtn>();
  return type;
}
RT_CLASS(PVPRaceEventTrackPopup)
USES_LAYOUT(PVPRaceEventTrackPopup, "PVPRaceEventTrackLayout")

void PVPRaceEventTrackPopup::init(bool refresh) {
  buildLayout("PVPRaceEventTrackLayout");
  addLanes();
  Countdown::show(
      *_timerText, [event = _instance] { return event->timeLeftInSecond(); }, [this] { onOver(); });
  _aboutBtn->on<&PVPRaceEventTrackPopup::onAbout>("triggered", *this);
  EventPopup::init(refresh);
}

// In the group's order, so that everybody keeps theirs; the player's own comes into sight.
void PVPRaceEventTrackPopup::addLanes() {
  constexpr double LANE = 112;
  _rows->setHorizontalPolicy(rt::ScrollPolicy::off);
  const std::vector<PVPEventInstance::Rank> ranks = _instance->rankArray();
  int most = 0;
  // The highest score must be known before the first lane is made, since each runner is measured
  // by it.
  for (const PVPEventInstance::Rank& rank : ranks) most = std::max(most, rank.progress);
  rt::Ref<PVPRaceTrackRow> own;
  double y = 0, ownY = 0;
  for (const PVPEventInstance::Rank& rank : ranks) {
    const auto lane = rt::make<PVPRaceTrackRow>(rank, _instance->band(), most);
    // A lane's pivot is its centre, hence the half: the first lies at 56, the second at 168.
    lane->setPosition(_rows->width() / 2, y + LANE / 2);
    _rows->addChild(lane);
    if (rank.currentUser) own = lane, ownY = y;
    y += LANE;
  }
  // Added again to be drawn after its neighbours, which it overlaps while it pulses.
  if (own) _rows->addChild(own);
  // This changes the list's height, so it comes before the scroll position is worked out.
  fit(*_rows, y);
  // Centres the own lane as far as the list's ends allow. With ten lanes, a height of 500 and the
  // own lane sixth, ownY is 560 and the result 560 + 56 - 250 = 366, within the limit of 1120 -
  // 500 = 620.
  _rows->setScrollY(
      std::clamp(ownY + LANE / 2 - _rows->height() / 2, 0.0, std::max(0.0, y - _rows->height())));
}

void PVPRaceEventTrackPopup::onAbout() {
  // The callback holds the race rather than this popup, which is closed by then.
  closePopUp([event = _instance] { rt::make<PVPRaceEventPopUp>(*event)->displayPopUp(); });
}

void PVPRaceEventTrackPopup::onOver() {
  closePopUp();
  PVPRaceEventManager::current()->expireNotice();
}

}  // namespace match
