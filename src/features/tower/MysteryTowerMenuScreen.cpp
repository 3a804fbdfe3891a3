/*
 * Shows the number of keys, or the time until the next one, and leads into the climb. init()
 * builds the layout and ties the buttons and the bus to it; each key that arrives runs through
 * onKeyUpdate(). The play button resumes an open climb, starts a new one, or offers keys.
 */
#include "features/tower/MysteryTowerMenuScreen.h"

#include "app/NotificationType.h"
#include "features/Singleton.h"
#include "features/events/LiveFeatures.h"
#include "features/store/StoreManager.h"
#include "features/tower/MysteryTowerMenuTimer.h"
#include "features/tower/MysteryTowerPopups.h"
#include "features/tower/MysteryTowerSounds.h"
#include "ui/layout/LayoutUse.h"
#include "ui/widgets/Countdown.h"

namespace match {

const rt::Class& MysteryTowerMenuScreen::type() {
  using Me = MysteryTowerMenuScreen;
  // The fields are listed by member, so a new part of the layout needs its entry here as well.
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.screen.MysteryTowerMenuScreen", MysteryTowerPopup::type())
          .fields<&Me::_playButton, &Me::_helpButton, &Me::_plusKeysButton, &Me::_pomoPosition,
                  &Me::_freeEnterTimer, &Me::_amountOfKeysText, &Me::_freeEnterTimerText,
                  &Me::_freeEnterAvailableText>();
  return type;
}
RT_CLASS(MysteryTowerMenuScreen)
USES_LAYOUT(MysteryTowerMenuScreen, "MysteryTowerMenuScreen")

void MysteryTowerMenuScreen::init(bool refresh) {
  buildEvent("MysteryTowerMenuScreen", {});
  showSky();
  dressPomo(*_pomoPosition);
  onKeyUpdate();
  _notificationDispatcher.on<&MysteryTowerMenuScreen::onKeyAcquired>(
      NotificationType::MYSTERY_TOWER_KEY_ACQUIRED, *this);
  // Purchases of other things are told here too, hence the check. The count isn't touched, as
  // MYSTERY_TOWER_KEY_ACQUIRED takes care of it.
  _notificationDispatcher.on(NotificationType::PMV2_PURCHASE_COMPLETED, *this, [](rt::Event& event) {
    if (event.data()["type"].text() == StoreManager::MYSTERY_TOWER_KEY) MysteryTowerSounds::playIntro();
  });
  const auto* timer = Singleton::instance().features().find<MysteryTowerMenuTimer>();
  // The countdown holds the bare pointer and asks it again, so the timer has to outlive the text.
  Countdown::show(*_freeEnterTimerText, [timer] { return timer->getTimeLeft(); }, {});
  _playButton->on("triggered", *this, [this](rt::Event&) { onPlayButtonPressed(); });
  _plusKeysButton->on("triggered", *this, [](rt::Event&) { MysteryTowerPopups::showKeys(); });
  _helpButton->on("triggered", *this, [](rt::Event&) { MysteryTowerPopups::showHelp(); });
  if (!refresh) MysteryTowerSounds::playIntro();
  MysteryTowerPopup::init(refresh);
}

void MysteryTowerMenuScreen::onKeyAcquired() {
  Sounds::playSound(Sounds::SOUND_KEY);
  onKeyUpdate();
}

void MysteryTowerMenuScreen::onKeyUpdate() {
  const int keys = _tower.currentKeys();
  _amountOfKeysText->setText(rt::join("x ", keys));
  // Exactly one of the two is seen: with 2 keys the note that entry is free, with 0 the timer.
  _freeEnterAvailableText->setVisible(keys > 0);
  _freeEnterTimer->setVisible(keys == 0);
}

void MysteryTowerMenuScreen::onPlayButtonPressed() {
  // A second press while the screen closes must not close it again.
  if (isClosing()) return;
  // An open climb is asked for first, so it costs no key. After that startGame() can fail only for
  // want of a key, which is why the keys are offered.
  if (!_tower.gameStarted() && !_tower.startGame()) return MysteryTowerPopups::showKeys();
  closePopUp(&MysteryTowerPopups::showGame);
}

void MysteryTowerMenuScreen::onExit() {
  MysteryTowerPopup::onExit();
  _notificationDispatcher.dispatchEventWith(NotificationType::CONTINUED);
}

}  // namespace match
