#include "features/fiesta/EpicFiestaButton.h"

#include "app/NotificationType.h"
#include "features/Singleton.h"
#include "features/events/views/EventBadge.h"
#include "features/fiesta/EpicFiestaManager.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/profile/GSUser.h"
#include "features/profile/User.h"
#include "features/tracking/TrackingManager.h"
#include "ui/layout/LayoutUse.h"
#include "ui/widgets/Countdown.h"

namespace match {

const rt::Class& EpicFiestaButton::type() {
  using Me = EpicFiestaButton;
  static const rt::Class& type =
      rt::Class::define<Me>("match.EpicFiestaButton", BaseMapBadgeButton::type())
          .fields<&Me::_way, &Me::_exit, &Me::_eventTime, &Me::_eventTitle, &Me::_exitText>();
  return type;
}
RT_CLASS(EpicFiestaButton)
USES_LAYOUT(EpicFiestaButton, "EpicFiestaButtonLayout")

void EpicFiestaButton::onCreated() {
  BaseMapBadgeButton::onCreated();
  buildLayout("EpicFiestaButtonLayout");
  const EpicFiestaManager& manager = *EpicFiestaManager::current();
  // The way back promises no costume.
  if (!manager.inEpicFiestaMap()) _eventType = EpicFiestaEventInstance::TYPE;
  _way->setVisible(!manager.inEpicFiestaMap());
  _exit->setVisible(manager.inEpicFiestaMap());
  _eventTitle->setVisible(!manager.inEpicFiestaMap());
  _eventTime->setVisible(!manager.inEpicFiestaMap());
  _exitText->setVisible(manager.inEpicFiestaMap());
  if (!manager.inEpicFiestaMap())
    Countdown::show(
        *_eventTime, [&manager] { return manager.getTimeLeft(); },
        [] { EventBadge::remove(BadgeLayoutGroup::EPIC_FIESTA_EVENT_BADGE); });
}

void EpicFiestaButton::onPressed() {
  EpicFiestaManager& manager = *EpicFiestaManager::current();
  const User& user = *Singleton::instance().user();
  Singleton::instance().questions().trackEvent(
      TrackingManager::APP_ITEM_CLICKED,
      rt::Value::object({{"item_id", "FIESTA_TOGGLE_TO_" + manager.getCurrentLevelId()},
                         {"level_cd", Singleton::instance().gsUser()->currentLevel()},
                         {"room_id", user.currentLevelId()},
                         {"elevel_cd", manager.currentEpisode()}}));
  UiKit::instance().bus.dispatchEventWith(manager.inEpicFiestaMap()
                                              ? NotificationType::EXIT_EPIC_FIESTA_MAP
                                              : NotificationType::ENTER_EPIC_FIESTA_MAP);
  manager.eventOnClicked();
}

}  // namespace match
