/*
 * Shows a small popup over whatever is open and closes it at the next touch. A button given to
 * openBy makes a new one each time it's triggered.
 */
#include "features/stars/ScoreRemovalShortReminderPopup.h"

#include "runtime/stage/Touch.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& ScoreRemovalShortReminderPopup::type() {
  static const rt::Class& type = rt::Class::define<ScoreRemovalShortReminderPopup>(
      "com.vessoria.match.ui.popup.ScoreRemovalShortReminderPopup", BaseGamePopup::type());
  return type;
}
RT_CLASS(ScoreRemovalShortReminderPopup)
USES_LAYOUT(ScoreRemovalShortReminderPopup, "ScoreRemovalShortReminder")

void ScoreRemovalShortReminderPopup::openBy(rt::Button& button) {
  button.on("triggered", button,
            [](rt::Event&) { rt::make<ScoreRemovalShortReminderPopup>()->displayPopUp(); });
}

void ScoreRemovalShortReminderPopup::init(bool refresh) {
  buildLayout("ScoreRemovalShortReminder");
  // Listens on the stage and not on the popup itself, so touches beside it count too.
  stage()->on<&ScoreRemovalShortReminderPopup::onTouched>("touch", *this);
  BaseGamePopup::init(refresh);
}

void ScoreRemovalShortReminderPopup::onTouched(rt::Event& event) {
  const rt::Touch* touch = stage() ? rt::Touch::on(event, *stage()) : nullptr;
  // Only the start of a touch closes it; lifting a finger that was already down doesn't.
  if (touch && touch->phase() == rt::TouchPhase::began) closePopUp();
}

}  // namespace match
