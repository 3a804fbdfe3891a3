#include "features/season/SeasonPassBadge.h"

#include "app/NotificationType.h"
#include "config/TimeFormat.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/season/SeasonPassVisualManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& SeasonPassBadge::type() {
  static const rt::Class& type =
      rt::Class::define<SeasonPassBadge>("match.SeasonPassBadge", EventBadge::type())
          .fields<&SeasonPassBadge::_meterContainer, &SeasonPassBadge::_meterCurrentLevel,
                  &SeasonPassBadge::_eventTitle, &SeasonPassBadge::_eventTime>();
  return type;
}
RT_CLASS(SeasonPassBadge)
USES_LAYOUT(SeasonPassBadge, "SeasonPassBadge")

SeasonPassBadge::SeasonPassBadge() : EventBadge(BadgeLayoutGroup::SEASON_PASS_BADGE) {}

void SeasonPassBadge::onCreated() {
  EventBadge::onCreated();
  buildLayout("SeasonPassBadge");
  const SeasonPassManager& season = SeasonPassVisualManager::current()->season();
  countDown(
      *_eventTime, [&season] { return season.seasonRemainingTime(); },
      TimeFormat::formatTimeDaysAndHoursMinAndSeconds);
  showLevel();
  rt::EventDispatcher& bus = UiKit::instance().bus;
  for (const auto change : {NotificationType::SEASON_PASS_NEW_LEVEL, NotificationType::SEASON_PASS_ACTIVATE})
    bus.on<&SeasonPassBadge::showLevel>(change, *this);
}

void SeasonPassBadge::showLevel() {
  _meterCurrentLevel->setText(std::to_string(SeasonPassVisualManager::current()->season().currentLevel()));
}

void SeasonPassBadge::onPressed() {
  SeasonPassVisualManager& manager = *SeasonPassVisualManager::current();
  manager.season().remember(&SeasonState::alreadyShown, false);
  manager.showSeasonPassMainPopup();
}

}  // namespace match
