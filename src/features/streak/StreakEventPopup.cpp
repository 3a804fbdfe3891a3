#include "features/streak/StreakEventPopup.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "app/display/DisplayUtils.h"
#include "assets/ParticleName.h"
#include "assets/Sounds.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/costumes/CostumeManager.h"
#include "features/costumes/Perk.h"
#include "features/events/views/EventBadge.h"
#include "features/events/views/EyeCatcher.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/profile/User.h"
#include "features/streak/StreakManager.h"
#include "runtime/core/Log.h"
#include "runtime/stage/Image.h"
#include "ui/layout/LayoutUse.h"
#include "ui/widgets/Countdown.h"
#include "view/ViewServices.h"

namespace match {
namespace {

using Type = NotificationType;

// In seconds.
constexpr double FILLS = 1.75, BEFORE_FILLING = 0.75, FLIGHT = 2, BEFORE_FLIGHT = 0.1, BEFORE_RETURN = 2;
// Of the bar's inside, as it's drawn.
constexpr double LENGTH = 406;
constexpr int HATS = 3, LAST_FILL_SOUND = 4;

}  // namespace

const rt::Class& StreakEventPopup::type() {
  using Me = StreakEventPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.StreakEventPopup", EventPopup::type())
          .fields<&Me::_greenButton, &Me::_greenButtonText, &Me::_eventTime, &Me::_bodyText, &Me::_meter,
                  &Me::_meterFill, &Me::_marks, &Me::_hats, &Me::_prizes, &Me::_confettiSprite,
                  &Me::_animateTarget, &Me::_overlay>();
  return type;
}
RT_CLASS(StreakEventPopup)
USES_LAYOUT(StreakEventPopup, "StreakEventPopupLayout", "states", "happy", "sad", "prize1Container", "sign",
            "winText1", "prize3Container", "winText3")

StreakEventPopup::StreakEventPopup(Occasion occasion, Callback greenCallback, Callback exitCallback)
    : EventPopup("event_streak", std::move(exitCallback)),
      _manager(*StreakManager::current()),
      _greenCallback(std::move(greenCallback)),
      _occasion(occasion),
      _before(_manager.previousStreak()),
      _streak(Singleton::instance().user()->currentStreak()) {}

bool StreakEventPopup::isNewTier() const {
  const std::vector<int> steps = _manager.thresholds();
  return _occasion == Occasion::GROWN && std::find(steps.begin(), steps.end(), _streak) != steps.end();
}

void StreakEventPopup::init(bool refresh) {
  buildEvent("StreakEventPopupLayout", _occasion == Occasion::LOST ? "sad" : "happy");
  Countdown::show(
      *_eventTime, [this] { return _manager.getTimeLeft(); },
      [] { EventBadge::remove(BadgeLayoutGroup::STREAK_EVENT_BADGE); });
  _bodyText->setText(TextManager().getText("sombrero_bonus_badge_info"));
  if (_greenCallback) _greenButtonText->setText(TextManager().getText("play"));
  _greenButton->on<&StreakEventPopup::onGreen>("triggered", *this);
  _overlay->setAlpha(0);
  showMeter();
  EventPopup::init(refresh);
}

void StreakEventPopup::openSound() {
  EventPopup::openSound();
  Sounds::playSound(_occasion == Occasion::LOST ? Sounds::STREAK_POPUP_FAIL : Sounds::STREAK_INTRO);
}

// ---- The meter

void StreakEventPopup::showMeter() {
  const std::vector<int> steps = _manager.thresholds();
  const int top = steps.empty() ? 0 : steps.back();
  const auto mark = _assetManager.getTexture("sombrero_bonus_meter_tic");
  for (int i = 1; mark && i < top; ++i) {
    const auto tick = rt::make<rt::Image>(mark);
    DisplayUtils::movePivotToCenter(*tick);
    tick->setX(LENGTH * i / top);
    tick->setScaleY(std::find(steps.begin(), steps.end(), i) == steps.end() ? 0.6 : 1);
    _marks->addChild(tick);
  }
  showPrizes(top);
  const bool isChange = _occasion != Occasion::LOOK && !_isTold;
  // Until the player has seen the new hat the companion wears the one before.
  const int worn = _manager.tierOf(isChange && _occasion == Occasion::GROWN ? _before : _streak);
  DisplayUtils::showOnly(*_hats, std::to_string(std::min(worn, HATS)));
  if (isChange) return fill(_before, _streak, top);
  addMeter(*_meterFill, "streak", top > 0 ? double(_streak) / top : 0);
  if (isNewTier()) showCollect();
}

// Beside its step each.
void StreakEventPopup::showPrizes(int top) {
  const std::vector<int> steps = _manager.thresholds();
  for (size_t i = 0; i < HATS; ++i) {
    auto* prize = _prizes->child<rt::Container>(rt::join("prize", i + 1, "Container"));
    prize->setVisible(i < steps.size());
    if (i >= steps.size() || top <= 0) continue;
    prize->setY(-LENGTH * _meter->scaleX() * steps[i] / top);
    prize->find<rt::TextField>(rt::join("winText", i + 1))->setText(std::to_string(steps[i]));
    const double size = 20 + 5.0 * static_cast<double>(i), spread = 25 + 10.0 * static_cast<double>(i);
    EyeCatcher::glitter(prize, 5, {.size = size, .xVar = spread, .yVar = spread});
  }
}

void StreakEventPopup::fill(int from, int to, int top) {
  const auto share = [top](int streak) { return top > 0 ? std::min(double(streak) / top, 1.0) : 0; };
  const auto meter = addMeter(*_meterFill, "streak", share(from));
  setButtonsEnabled(false);
  const auto sound = [this, to] {
    if (_occasion == Occasion::LOST)
      Sounds::playSound(Sounds::STREAK_METER_EMPTY);
    else if (to > 0)
      Sounds::playSound(rt::join(Sounds::STREAK_METER_FILL, std::min(to, LAST_FILL_SOUND)));
  };
  UiKit::tweens()
      .tween(*meter, FILLS)
      .to("progress", share(to))
      .delay(BEFORE_FILLING)
      .ease(rt::Ease::quadInOut)
      .onStart(sound)
      .then([this] { onFilled(); });
}

void StreakEventPopup::onFilled() {
  _isTold = true;
  if (!isNewTier()) return setButtonsEnabled(true);
  const int tier = std::min(_manager.getStreakTier(), HATS);
  if (auto* prize = _prizes->child<rt::Container>(rt::join("prize", tier, "Container")))
    return celebrate(*prize);
  setButtonsEnabled(true);
}

void StreakEventPopup::celebrate(rt::Container& prize) {
  Sounds::playSound(Sounds::SOUND_LIVES_PURCHASED);
  Sounds::playSound(Sounds::SOUND_EXPLOSION);
  throwConfetti(globalToLocal(_confettiSprite->localToGlobal({0, 0})), true);
  // Gone rather than hidden, so that the light shines from behind the hat alone.
  if (auto* sign = prize.child("sign")) sign->removeFromParent();
  _prizes->setChildIndex(prize, _prizes->childCount() - 1);
  if (!std::exchange(_isShining, true))
    Singleton::instance().viewServices()->toolkit->addSpriteParticleFlow(AnimationToolkit::animId(), prize,
                                                                         {.emitter = ParticleName::logoShine,
                                                                          .texture = "pinWheel",
                                                                          .scale = 2,
                                                                          .childIndex = 0,
                                                                          .alpha = 0.5});
  _return.kill();
  _shade = UiKit::tweens()
               .tween(*_overlay, 0.5)
               .to("alpha", 0.35)
               .delay(BEFORE_FLIGHT)
               .ease(rt::Ease::quadIn)
               .keep();
  const rt::Point aim = _prizes->globalToLocal(_animateTarget->localToGlobal({0, 0}));
  _flight = UiKit::tweens()
                .tween(prize, FLIGHT)
                .to("x", aim.x)
                .to("y", aim.y)
                .to("scale", 3)
                .delay(BEFORE_FLIGHT)
                .ease(rt::Ease::quadOut)
                .keep()
                .then([this, &prize] { onCelebrated(prize); });
}

void StreakEventPopup::onCelebrated(rt::Container& prize) {
  if (showPerk(prize)) return;
  setButtonsEnabled(true);
  showCollect();
}

// At the end of the row a costume may have added something. While that is shown the prize goes back, and then
// comes forward once more.
bool StreakEventPopup::showPerk(rt::Container& prize) {
  const CostumeManager* costumes = CostumeManager::current();
  Perk* perk = costumes ? costumes->wornPerk() : nullptr;
  if (!perk || perk->type() != "SombreroStreakReward" || _streak != _manager.thresholds().back())
    return false;
  const auto again = [me = rt::Weak<StreakEventPopup>(this), prize = rt::Weak<rt::Container>(&prize)] {
    if (me && prize && !me->isClosing()) me->celebrate(*prize);
  };
  if (!costumes->showPerk(*perk, again)) return false;
  _return = UiKit::tweens().after(BEFORE_RETURN, *this, [this] {
    _shade.reverse();
    _flight.reverse();
  });
  return true;
}

void StreakEventPopup::showCollect() {
  _greenButtonText->setText(TextManager().getText("collect_text") + "!");
  EyeCatcher::move(*_greenButton, IdlePulse::BUTTON_BOUNCE);
}

void StreakEventPopup::setButtonsEnabled(bool isEnabled) {
  for (const auto& button : {_greenButton, _exitButton}) button->setEnabled(isEnabled);
}

// ---- Its end

void StreakEventPopup::onGreen() {
  trackClick("green");
  closePopUp(_greenCallback);
  tellMap();
}

void StreakEventPopup::onExit() {
  trackClick("exit");
  closePopUp(_exitCallback);
  tellMap();
}

void StreakEventPopup::onOverlay(rt::Event& event) {
  const bool wasOpen = !isClosing();
  EventPopup::onOverlay(event);
  if (wasOpen && isClosing()) tellMap();
}

// There the companion puts on its new hat, and nothing else comes up until it has.
void StreakEventPopup::tellMap() const {
  PopupFlowManagerV2& flow = *Singleton::instance().popupFlowManager();
  if (_occasion == Occasion::LOOK || flow.screenState() != PopupFlowManagerV2::MAP) return;
  if (isNewTier()) flow.setFlag(PopupFlowManagerV2::ANIMATING_UNLOCK, true);
  _notificationDispatcher.dispatchEventWith(isNewTier() ? Type::SOMBRERO_UP_CLOSED : Type::RESUME_POMO);
}

// However it was closed, the player has been told.
void StreakEventPopup::onClosed() {
  if (_occasion != Occasion::LOOK) _manager.setPreviousStreak(_streak);
  EventPopup::onClosed();
}

}  // namespace match
