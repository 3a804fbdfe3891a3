/*
 * Winds up the flight of the pieces to the badge. It ends the flight with the manager, brings the
 * badge up to date, has the progress checked, and then either leaves the screen to the prize or
 * sends RESUME_POMO.
 */
#include "features/collection/CollectionEventCollectSuccessPopup.h"

#include "app/NotificationType.h"
#include "features/Singleton.h"
#include "features/collection/CollectionEventButton.h"
#include "features/collection/CollectionEventManager.h"
#include "features/map/popups/PopupFlowManagerV2.h"

namespace match {

const rt::Class& CollectionEventCollectSuccessPopup::type() {
  static const rt::Class& type = rt::Class::define<CollectionEventCollectSuccessPopup>(
      "com.vessoria.match.ui.popup.CollectionEventCollectSuccessPopup", FlightPopup::type());
  return type;
}
RT_CLASS(CollectionEventCollectSuccessPopup)

CollectionEventCollectSuccessPopup::CollectionEventCollectSuccessPopup(int count, std::string picture,
                                                                       rt::Point start,
                                                                       CollectionEventButton* badge)
    : FlightPopup(count, std::move(picture), start, badge), _badge(badge) {}

void CollectionEventCollectSuccessPopup::onLanded() {
  CollectionEventManager& manager = *CollectionEventManager::current();
  manager.endFlight();
  // The reference is weak, as the badge may have gone during the flight, and is tested before each
  // use.
  if (_badge) _badge->showAll();
  if (_badge) _badge->tryRemoveBadgeAfterSuccessAnimation();
  // Comes before the questions below, so that they see the event as this check has left it.
  manager.checkCurrentLevelProgress();
  const bool isOnMap = Singleton::instance().popupFlowManager()->screenState() == PopupFlowManagerV2::MAP;
  // showPopup() is reached on the map alone, and when the collection doesn't go on. If it opens
  // nothing, RESUME_POMO is still sent, so the flow isn't left waiting.
  const bool goesOn = manager.currentEventActive() && !manager.currentEventComplete();
  // Whoever shows the prize goes on afterwards.
  if (goesOn || !isOnMap || !manager.showPopup({}))
    _notificationDispatcher.dispatchEventWith(NotificationType::RESUME_POMO);
  manager.updateManager();
}

}  // namespace match
