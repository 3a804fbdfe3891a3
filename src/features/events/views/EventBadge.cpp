#include "features/events/views/EventBadge.h"

#include "app/NotificationType.h"

namespace match {

const rt::Class& EventBadge::type() {
  static const rt::Class& type =
      rt::Class::define<EventBadge>("match.EventBadge", BaseMapBadgeButton::type());
  return type;
}
RT_CLASS(EventBadge)

EventBadge::EventBadge(std::string_view badgeType, std::string_view eventType) : _badgeType(badgeType) {
  _eventType = eventType;
}

void EventBadge::countDown(rt::TextField& text, std::function<double()> secondsLeft,
                           Countdown::Format format) {
  Countdown::show(
      text, std::move(secondsLeft), [this] { askToBeRemoved(); }, format);
}

void EventBadge::remove(std::string_view badgeType) {
  UiKit::instance().bus.dispatchEventWith(NotificationType::REMOVE_BADGE_REQUEST, false,
                                          rt::Value::object({{"badgeType", badgeType}}));
}

void EventBadge::onPressed() {
  if (_popup && _popup->isOpen()) return;
  const rt::Ref<BaseGamePopup> popup = makePopup();
  _popup = popup.get();
  if (popup) popup->displayPopUp();
}

}  // namespace match
