#include "features/collection/CollectionEventPopup.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "app/StringUtil.h"
#include "app/display/DisplayUtils.h"
#include "assets/Sounds.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/collection/CollectionEventManager.h"
#include "features/events/views/EyeCatcher.h"
#include "ui/layout/LayoutUse.h"
#include "ui/widgets/Countdown.h"
#include "view/ViewServices.h"

namespace match {
const rt::Class& CollectionEventPopup::type() {
  using Me = CollectionEventPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.CollectionEventPopup", EventPopup::type())
          .fields<&Me::_greenButton, &Me::_goButtonText, &Me::_eventHeader, &Me::_eventBody, &Me::_eventTimer,
                  &Me::_eventTimerText, &Me::_progressBarText, &Me::_progressBarContainer, &Me::_rewards,
                  &Me::_claimFx>();
  return type;
}
RT_CLASS(CollectionEventPopup)
USES_LAYOUT(CollectionEventPopup, "CollectionEventPopupLayout", "states", "event_on", "claim_rewards", "item",
            "heap", "rewards_1", "rewards_6", "rew_0", "partAgain")

CollectionEventPopup::CollectionEventPopup(State state, CollectionEventInstance& event,
                                           Callback greenCallback, Callback exitCallback,
                                           std::string_view greenKey)
    : EventPopup("event_collection", std::move(exitCallback)),
      _state(state),
      _event(&event),
      _greenCallback(std::move(greenCallback)),
      _greenKey(state == CLAIM_REWARDS ? "claim" : greenKey),
      _promised(state == CLAIM_REWARDS ? event.drawRewards() : event.getRewardsArray()) {}

void CollectionEventPopup::init(bool refresh) {
  const TextManager texts;
  buildEvent("CollectionEventPopupLayout", _state);
  _eventHeader->setText(texts.getText(isWon() ? "dynamic_title_success" : _event->eventTitleKey()));
  _eventBody->setText(bodyText());
  _goButtonText->setText(texts.getText(_greenKey));
  const std::string piece = CollectionEventManager::getTextureName(_event->objectTexture());
  const std::string heap = "collect_" + _event->gameObjectType;
  showPictures("item", piece);
  showPictures("heap", _assetManager.getTexture(heap) ? heap : piece);

  const int goal = _event->amountToCollect, collected = _event->amountCollected;
  addMeter(*_progressBarContainer, "collection_event", goal > 0 ? double(collected) / goal : 0);
  _progressBarText->setText(rt::join(collected, '/', goal));
  _prizes = rt::make<RewardSpots>(*_rewards, _promised,
                                  isWon() ? RewardSpots::Look::WON : RewardSpots::Look::PROMISED);
  tellKnownPart(isWon() ? _promised : std::vector<RewardDef>(), _isClaimed);
  _eventTimer->setVisible(!isWon());
  _exitButton->setVisible(!isWon());
  if (!isWon())
    Countdown::show(
        *_eventTimerText, [event = _event] { return event->timeLeft(); },
        [this] { _eventTimer->setVisible(false); });

  _greenButton->on<&CollectionEventPopup::onGreen>("triggered", *this);
  _greenButton->setEnabled(!_isClaimed);
  EyeCatcher::move(*_greenButton);
  EventPopup::init(refresh);
  if (!std::exchange(_isConfettiPlayed, true)) throwConfetti(SCENE_MIDDLE);
}

void CollectionEventPopup::showPictures(std::string_view name, const std::string& texture) const {
  const rt::Ref<rt::Texture> picture = _assetManager.getTexture(texture);
  for (rt::DisplayObject* object : _layoutSprite->findAll(name)) {
    auto& image = dynamic_cast<rt::Image&>(*object);
    if (picture) DisplayUtils::showInBox(std::max(image.width(), image.height()), image, picture);
  }
}

std::string CollectionEventPopup::bodyText() const {
  const TextManager texts;
  return StringUtil::replace(
      texts.getText(isWon() ? "collection_event_success_body" : "collection_event_body_alt"),
      {texts.getText(_event->objectiveTextKeyPlural())});
}

void CollectionEventPopup::openSound() {
  EventPopup::openSound();
  if (isWon()) return Sounds::playVO(Sounds::SOUND_VOICE_TIER3);
  Sounds::playVO(Sounds::SOUND_VOICE_TIER2);
  Sounds::playSound(Sounds::SOUND_MAP_LEVEL_UNLOCKED);
}

// Nobody misses a prize by a touch beside it.
void CollectionEventPopup::onOverlay(rt::Event& event) {
  if (!isWon()) EventPopup::onOverlay(event);
}

void CollectionEventPopup::onGreen() {
  if (!isWon()) {
    trackClick("green");
    return closePopUp(_greenCallback);
  }
  // It's the player's from here on, however this ends.
  if (std::exchange(_isClaimed, true)) return;
  _greenButton->setEnabled(false);
  _greenCallback();
  celebrate(*_prizes, *_claimFx);
}

// What was held back on the map may go on.
void CollectionEventPopup::onClosed() {
  EventPopup::onClosed();
  if (isWon()) _notificationDispatcher.dispatchEventWith(NotificationType::RESUME_POMO);
}

}  // namespace match
