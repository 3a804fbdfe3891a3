/*
 * Shows the medal with its countdown and sends the player into the newest level with it. init()
 * ties the buttons, then update() runs at once and on each SECOND_PASSED, so text and buttons
 * follow the medal's state. The medal is looked up at each use without a check for null, so a game
 * must exist while the popup is open.
 */
#include "features/medal/MOELPopup.h"

#include "app/NotificationType.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/forgotten/EndOfContentManager.h"
#include "features/medal/MOELManager.h"
#include "features/profile/User.h"
#include "ui/layout/LayoutUse.h"
#include "ui/widgets/Countdown.h"

namespace match {

const rt::Class& MOELPopup::type() {
  using Me = MOELPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.MOELPopup", EventPopup::type())
          .fields<&Me::_greenButton, &Me::_tutorialButton, &Me::_timerText, &Me::_bodyText>();
  return type;
}
RT_CLASS(MOELPopup)
USES_LAYOUT(MOELPopup, "MOELPopupLayout")

void MOELPopup::displayPopUp(Callback, TweenMotion tweenMotion, Overlay overlay, bool pause) {
  // Takes the place of the caller's callback, which is ignored.
  const auto explained = [this] {
    if (MOELManager::current()->inTutorial()) explain();
  };
  EventPopup::displayPopUp(explained, std::move(tweenMotion), std::move(overlay), pause);
}

void MOELPopup::init(bool refresh) {
  buildEvent("MOELPopupLayout", {});
  _greenButton->on<&MOELPopup::onUse>("triggered", *this);
  _tutorialButton->on<&MOELPopup::explain>("triggered", *this);
  Countdown::show(
      *_timerText, [] { return MOELManager::current()->remainingTime(); }, [this] { closePopUp(); });
  _notificationDispatcher.on<&MOELPopup::update>(NotificationType::SECOND_PASSED, *this);
  update();
  EventPopup::init(refresh);
}

// It may have rested enough meanwhile.
void MOELPopup::update() {
  MOELManager& medal = *MOELManager::current();
  const bool isResting = medal.isOnCooldown(), isHeldBack = medal.isHeldBack();
  // A level with its own tutorial goes before the cooldown when both hold, and either one disables
  // both buttons.
  _bodyText->setText(TextManager().getText(isHeldBack  ? "medal_ever_current_level_active_tutorial"
                                           : isResting ? "medal_ever_ftue_unavailable"
                                                       : "medal_ever_intro_text"));
  for (const auto& button : {_greenButton, _tutorialButton}) button->setEnabled(!isResting && !isHeldBack);
}

// While it's being explained, the player puts it on in the row of boosters.
void MOELPopup::onUse() {
  // The rest waits for the popup to close. It captures nothing, so it doesn't depend on the popup
  // still being there.
  closePopUp([] {
    MOELManager& medal = *MOELManager::current();
    if (!medal.inTutorial()) medal.setWorn(true);
    User& user = *Singleton::instance().user();
    // Set before the request, which names no level itself.
    user.setCurrentLevel(EndOfContentManager::newestLevel(user));
    UiKit::instance().bus.dispatchEventWith(NotificationType::REQUEST_START_GAME);
  });
}

void MOELPopup::explain() const {
  _notificationDispatcher.dispatchEventWith(NotificationType::TUTORIAL_EVENT, false, MOELManager::TUTORIAL);
}

}  // namespace match
