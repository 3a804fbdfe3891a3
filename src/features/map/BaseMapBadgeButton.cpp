#include "features/map/BaseMapBadgeButton.h"

#include "app/NotificationType.h"
#include "assets/Layouts.h"
#include "features/Singleton.h"

namespace match {

const rt::Class& BaseMapBadgeButton::type() {
  static const rt::Class& type =
      rt::Class::define<BaseMapBadgeButton>("match.BaseMapBadgeButton", BaseUiElement::type());
  return type;
}
RT_CLASS(BaseMapBadgeButton)

BaseMapBadgeButton::BaseMapBadgeButton() {
  on<&BaseMapBadgeButton::onAdded>("addedToStage", *this);
  on<&BaseMapBadgeButton::onTrigger>("triggered", *this);
}

void BaseMapBadgeButton::onTrigger() {
  const bool isOneOfMany = _isCyclingBadge && _inBadgeLayoutGroup;
  UiKit::instance().bus.dispatchEventWith(isOneOfMany ? NotificationType::SHOW_BADGE_SCROLL
                                                      : NotificationType::HIDE_BADGE_SCROLL);
  if (!isOneOfMany) onPressed();
}

// The column brings it back each time that it is laid out: by then the event may give something else.
void BaseMapBadgeButton::onAdded() {
  const GameQuestions& questions = Singleton::instance().questions();
  if (!questions.areCostumesOpen()) return;
  if (!_costumeMessage) {
    _costumeMessage = UiKit::instance().create(Layouts::MESSAGE_COSTUME_LAYOUT, this);
    _costumeMessage->setX(0.65 * width());
    addChild(_costumeMessage);
  }
  _costumeMessage->setVisible(!_eventType.empty() && questions.hasCostumeReward(_eventType));
}

}  // namespace match
