/*
 * Draws the map badges of the collecting and the race competition. Each subclass hands its layout
 * and its manager's group event to construct(), which fills the badge once, starts the countdown
 * and redraws on news of the group. All figures are read from the manager's current instance at
 * that moment; the collecting badge keeps only the full width of its bar.
 */
#include "features/competitions/PVPEventButton.h"

#include <algorithm>

#include "app/StringUtil.h"
#include "config/TextManager.h"
#include "features/map/BadgeLayoutGroup.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& PVPEventButton::type() {
  using Me = PVPEventButton;
  static const rt::Class& type = rt::Class::define<Me>("match.PVPEventButton", EventBadge::type())
                                     .fields<&Me::_eventTime, &Me::_eventText>();
  return type;
}
RT_CLASS(PVPEventButton)

void PVPEventButton::construct(std::string_view layout, std::string_view groupUpdated) {
  // The layout has to be built first: updateLayout() and the countdown use its text fields without
  // a null check.
  buildLayout(layout);
  updateLayout();
  Countdown::show(
      *_eventTime, [this] { return _manager.currentEventTimeLeft(); },
      [this] {
        _manager.expireNotice();
        askToBeRemoved();
      });
  UiKit::instance().bus.on(std::string(groupUpdated), *this, [this](rt::Event& event) {
    // The event carries the id of the competition it is about, and news of another one of the same
    // type must not redraw this badge.
    if (event.data() == _manager.currentEventId()) updateLayout();
  });
}

// ---- Collecting

const rt::Class& PVPCollectionEventButton::type() {
  using Me = PVPCollectionEventButton;
  static const rt::Class& type =
      rt::Class::define<Me>("match.PVPCollectionEventButton", PVPEventButton::type())
          .fields<&Me::_progressBarContainer, &Me::_progressText>();
  return type;
}
RT_CLASS(PVPCollectionEventButton)
USES_LAYOUT(PVPCollectionEventButton, "PVPCollectionEventButtonLayout", "bar")

PVPCollectionEventButton::PVPCollectionEventButton(PVPCollectionEventManager& manager)
    : PVPEventButton(BadgeLayoutGroup::PVP_COLLECTION_EVENT_BADGE, manager) {}

void PVPCollectionEventButton::onCreated() {
  PVPEventButton::onCreated();
  // Called from here and not from a constructor, since construct() calls updateLayout(), which is
  // still pure virtual while the base is being built.
  construct("PVPCollectionEventButtonLayout", PVPCollectionEventManager::GROUP_UPDATED);
}

void PVPCollectionEventButton::updateLayout() {
  const auto* event = static_cast<PVPCollectionEventInstance*>(_manager.currentEventInstance());
  if (!event) return;
  const bool isQualifying = event->localPhase() == 1;
  _progressBarContainer->setVisible(isQualifying);
  _progressText->setVisible(isQualifying);
  _eventText->setVisible(!isQualifying);
  if (!isQualifying) return;
  const int count = event->progress(), goal = event->collectionItemGoal();
  _progressText->setText(rt::join(count, '/', goal));
  rt::DisplayObject& bar = *_progressBarContainer->find("bar");
  // Read once, before the first setWidth(). With a full width of 200, a count of 5/20 leaves 50;
  // measured again, the next share would be taken of 50.
  if (_fullWidth == 0) _fullWidth = bar.width();
  // A count of 30/20 stays at a full bar, and a goal of 0 gives an empty one without dividing.
  const double share = goal > 0 ? std::clamp(double(count) / goal, 0.0, 1.0) : 0;
  bar.setVisible(share > 0);
  if (share > 0) bar.setWidth(_fullWidth * share);
}

// ---- The race

const rt::Class& PVPRaceEventButton::type() {
  static const rt::Class& type =
      rt::Class::define<PVPRaceEventButton>("match.PVPRaceEventButton", PVPEventButton::type());
  return type;
}
RT_CLASS(PVPRaceEventButton)
USES_LAYOUT(PVPRaceEventButton, "PVPRaceEventButtonLayout")

PVPRaceEventButton::PVPRaceEventButton(PVPRaceEventManager& manager)
    : PVPEventButton(BadgeLayoutGroup::PVP_RACE_EVENT_BADGE, manager), _race(manager) {}

void PVPRaceEventButton::onCreated() {
  PVPEventButton::onCreated();
  construct("PVPRaceEventButtonLayout", PVPRaceEventManager::GROUP_UPDATED);
}

void PVPRaceEventButton::updateLayout() {
  const PVPEventInstance* event = _manager.currentEventInstance();
  const TextManager texts;
  const bool isRacing = event && event->localPhase() == 2;
  // Positions count from 0, so the leader reads 1. Without a current event the text of phase one
  // stands.
  _eventText->setText(isRacing ? StringUtil::replace(texts.getText("pvp_race_badge_phase_2"),
                                                     {_race.currentEventRacePosition() + 1})
                               : texts.getText("pvp_race_badge_phase_1"));
}

}  // namespace match
