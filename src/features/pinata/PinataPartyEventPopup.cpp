#include "features/pinata/PinataPartyEventPopup.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "app/display/DisplayUtils.h"
#include "assets/ParticleName.h"
#include "assets/Sounds.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/pinata/PinataPartyEventManager.h"
#include "features/pinata/SpecialPinataPopup.h"
#include "features/profile/User.h"
#include "model/types/BoosterType.h"
#include "runtime/core/Log.h"
#include "runtime/stage/Image.h"
#include "ui/layout/LayoutUse.h"
#include "ui/widgets/Countdown.h"
#include "view/ViewServices.h"

namespace match {
namespace {

constexpr size_t MAX_BOOSTERS_TO_SHOW = 3;
// In seconds.
constexpr double FILLS = 1.75, BEFORE_FILLING = 0.75, BREATH = 1, BREATH_HELD = 0.2;

}  // namespace

const rt::Class& PinataPartyEventPopup::type() {
  using Me = PinataPartyEventPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.PinataPartyEventPopup", EventPopup::type())
          .fields<&Me::_exitBtn, &Me::_goBtn, &Me::_timerTxt, &Me::_amountTxt, &Me::_useText,
                  &Me::_rewardContainer, &Me::_meterContainer, &Me::_boosterContainer, &Me::_glowContainer>();
  return type;
}
RT_CLASS(PinataPartyEventPopup)
USES_LAYOUT(PinataPartyEventPopup, "PinataPartyEventPopupLayout", "generic", "heart", "fill", "marks",
            "goText", "any", "item1", "item3")

PinataPartyEventPopup::PinataPartyEventPopup(Callback exitCallback)
    : EventPopup("event_pinata", std::move(exitCallback)),
      _event(PinataPartyEventManager::current()->currentEventInstance()),
      _isWon(_event && _event->isGoalReached()) {}

void PinataPartyEventPopup::onCreated() {
  EventPopup::onCreated();
  if (!_event) dispose();
}

void PinataPartyEventPopup::init(bool refresh) {
  buildEvent("PinataPartyEventPopupLayout", _isWon ? "claim_rewards" : "event_on");
  DisplayUtils::showOnly(*_rewardContainer, _event->pinataType);
  _exitBtn->setVisible(!_isWon);
  _exitBtn->on<&PinataPartyEventPopup::onExit>("triggered", *this);
  if (_isWon) {
    _goBtn->find<rt::TextField>("goText")->setText(TextManager().getText("claim"));
    _goBtn->on<&PinataPartyEventPopup::onClaim>("triggered", *this);
  } else {
    _goBtn->on<&PinataPartyEventPopup::onGo>("triggered", *this);
  }
  Countdown::show(
      *_timerTxt, [event = _event] { return event->timeLeft(); }, [this] { onExit(); });
  showBoosters();
  showMeter();
  EventPopup::init(refresh);
}

void PinataPartyEventPopup::showBoosters() {
  const std::vector<std::string>& boosters = _event->boostersToUse;
  _useText->setText(TextManager().getText(boosters.size() > 1 ? "pinata_party_popup_use_these"
                                                              : "pinata_party_popup_use_this"));
  const bool isAny = boosters.size() > MAX_BOOSTERS_TO_SHOW;
  const std::string name = isAny ? "any" : std::to_string(boosters.size());
  DisplayUtils::showOnly(*_boosterContainer, name);
  const auto* group = _boosterContainer->child<rt::Container>(name);
  for (size_t i = 0; group && !isAny && i < boosters.size(); ++i) {
    auto* item = group->find<rt::Image>(rt::join("item", i + 1));
    const auto picture = _assetManager.getTexture(BoosterType::getStoreItemTextureName(boosters[i]));
    if (item && picture) DisplayUtils::showInBox(item->width(), *item, picture);
  }
}

// ---- The meter

void PinataPartyEventPopup::showMeter() {
  const int goal = _event->amountToUse, used = _event->amountUsed, fresh = _event->amountChange;
  const auto share = [&](int count) { return goal > 0 ? double(count) / goal : 0; };
  _amountTxt->setText(rt::join(used, '/', goal));
  _meterContainer->child("marks")->setVisible(goal > 1);
  const auto meter = addMeter(*_meterContainer->child<rt::Container>("fill"), "pinata", share(used - fresh));
  if (fresh == 0) return;
  for (const auto& button : {_exitBtn, _goBtn}) button->setEnabled(false);
  UiKit::tweens()
      .tween(*meter, FILLS)
      .to("progress", share(used))
      .delay(BEFORE_FILLING)
      .ease(rt::Ease::quadInOut)
      .then([this] { onFilled(); });
}

void PinataPartyEventPopup::onFilled() {
  for (const auto& button : {_exitBtn, _goBtn}) button->setEnabled(true);
  _event->amountChange = 0;
  if (!_isWon) return;
  Sounds::playSound(Sounds::SOUND_PINATA_GRANDE_HIT);
  throwConfetti(globalToLocal(_glowContainer->localToGlobal({0, 0})), true);
  Singleton::instance().viewServices()->toolkit->addSpriteParticleFlow(
      AnimationToolkit::animId(), *_glowContainer,
      {.emitter = ParticleName::logoShine, .texture = "pinWheel", .scale = 3, .alpha = 0.5});
  rt::DisplayObject* pinata = _rewardContainer->child(_event->pinataType);
  if (!pinata) return;
  const rt::Ref<rt::Timeline> breath = UiKit::tweens().timeline(*pinata);
  const double scale = pinata->scale();
  for (const double size : {1.2 * scale, scale}) {
    breath->wait(BREATH_HELD);
    breath->tween(*pinata, BREATH).to("scale", size).ease(rt::Ease::quadInOut);
  }
  breath->repeat(-1).play();
}

// ---- Its button

void PinataPartyEventPopup::onGo() {
  trackClick("exit");
  closePopUp([] {
    const PinataPartyEventManager* manager = PinataPartyEventManager::current();
    Singleton::instance().user()->setCurrentLevel(manager->levelWithBooster());
    UiKit::instance().bus.dispatchEventWith(NotificationType::REQUEST_START_GAME);
  });
}

void PinataPartyEventPopup::onClaim() {
  closePopUp([event = _event, closed = _exitCallback] {
    // It may have ended in this very moment. Where the server has only switched it off, it's still there.
    if (event->instanceStateRunning()) rt::make<SpecialPinataPopup>(*event, closed)->displayPopUp();
  });
}

}  // namespace match
