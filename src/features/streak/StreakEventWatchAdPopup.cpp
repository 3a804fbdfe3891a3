#include "features/streak/StreakEventWatchAdPopup.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "app/display/DisplayUtils.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/ads/AdFeatureManager.h"
#include "features/ads/VideoGift.h"
#include "features/events/views/EyeCatcher.h"
#include "features/streak/StreakManager.h"
#include "runtime/core/Log.h"
#include "ui/layout/LayoutUse.h"
#include "ui/popup/DynamicPopUp.h"
#include "ui/popup/NetworkUnavailablePopup.h"

namespace match {

const rt::Class& StreakEventWatchAdPopup::type() {
  using Me = StreakEventWatchAdPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.StreakEventWatchAdPopup", EventPopup::type())
          .fields<&Me::_adButton, &Me::_rewardSolo>();
  return type;
}
RT_CLASS(StreakEventWatchAdPopup)
USES_LAYOUT(StreakEventWatchAdPopup, "StreakEventWatchAdLayout", "prizes", "1", "3")

StreakEventWatchAdPopup::StreakEventWatchAdPopup()
    : EventPopup("event_streak", {}), _manager(*StreakManager::current()) {}

void StreakEventWatchAdPopup::init(bool refresh) {
  buildEvent("StreakEventWatchAdLayout", {});
  // With a row that hasn't reached a step yet there is no hat to lose, and none to save.
  const int tier = std::min(_manager.getStreakTier(), 3);
  _rewardSolo->setVisible(tier > 0);
  if (tier > 0)
    EyeCatcher::glitter(_rewardSolo.get(), 5, {.size = 25});
  else
    _layoutSprite->child("companion")->setX(_adButton->x());
  DisplayUtils::showOnly(*_rewardSolo->child<rt::Container>("prizes"), std::to_string(tier));
  _present = rt::make<VideoGift>(tier > 0 ? rt::join("sombrero_bonus_prizes_", tier) : "generic_check_green",
                                 TextManager().getText("sombrero_streak_scratch_loss_watch"));
  _present->setName("_watchButton");
  _present->on<&StreakEventWatchAdPopup::onWatchAdStreak>("triggered", *this);
  _present->holdBack({_exitButton});
  _adButton->addChild(_present);
  if (!refresh) Singleton::instance().adFeatureManager()->trackOffer(AdFeatureManager::SCRATCH_A_LOSS_ZONE);
  EventPopup::init(refresh);
}

void StreakEventWatchAdPopup::onWatchAdStreak() {
  const Singleton& game = Singleton::instance();
  if (!game.networkAvailable()) {
    _present->settle(true);
    return rt::make<NetworkUnavailablePopup>()->displayPopUp();
  }
  game.adVideoManager()->playV4VC(
      [popup = rt::Weak<StreakEventWatchAdPopup>(this)](bool isSeen) {
        if (!popup || !popup->isOpen() || popup->isClosing()) return;
        if (isSeen) return popup->onVideoSeen();
        popup->_present->fail();
      },
      "scratchaloss", AdFeatureManager::SCRATCH_A_LOSS_ZONE);
}

void StreakEventWatchAdPopup::onVideoSeen() {
  _isSaved = true;
  _manager.saveStreak();
  trackClick("exit");
  closePopUp([] {
    const TextManager texts;
    rt::make<DynamicPopUp>(
        DynamicPopUp::Message{.title = texts.getText("sombrero_streak_scratch_loss_success_title"),
                              .body = texts.getText("sombrero_streak_scratch_loss_success_body"),
                              .buttons = {{texts.getText("ok")}}})
        ->displayPopUp();
  });
}

void StreakEventWatchAdPopup::onExit() {
  closePopUp();
}

void StreakEventWatchAdPopup::closePopUp(Callback actionCallback, TweenMotion tweenMotion,
                                         Callback closedCallback) {
  _isAnswered = true;
  EventPopup::closePopUp(std::move(actionCallback), std::move(tweenMotion), std::move(closedCallback));
}

// Whoever goes on without an answer has given one. The end of the game is none: the next start tells of the
// loss.
void StreakEventWatchAdPopup::onClosed() {
  if (_isAnswered && !_isSaved) {
    _manager.giveUpStreak();
    _notificationDispatcher.dispatchEventWith(NotificationType::SOMBRERO_UP_CLOSED);
  }
  EventPopup::onClosed();
}

}  // namespace match
