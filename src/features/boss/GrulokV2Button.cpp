#include "features/boss/GrulokV2Button.h"

#include <algorithm>

#include "animation/MotionSteps.h"
#include "app/NotificationType.h"
#include "config/TimeFormat.h"
#include "features/boss/GrulokV2Context.h"
#include "features/map/BadgeLayoutGroup.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& GrulokV2Button::type() {
  using Me = GrulokV2Button;
  static const rt::Class& type =
      rt::Class::define<Me>("match.GrulokV2Button", EventBadge::type())
          .fields<&Me::_buttonGlow, &Me::_phase1, &Me::_phase2, &Me::_way, &Me::_exit, &Me::_collectionObject,
                  &Me::_text, &Me::_timerTxt>();
  return type;
}
RT_CLASS(GrulokV2Button)
USES_LAYOUT(GrulokV2Button, "GrulokBadgeLayout", "fill", "fill_ribbon_left", "fill_ribbon_right")

GrulokV2Button::GrulokV2Button()
    : EventBadge(BadgeLayoutGroup::GRULOK_BADGE, GrulokV2EventInstance::TYPE),
      _boss(*GrulokV2Context::current()),
      _flying(_boss.stateMachine().phaseOne.lastStarsAdded()) {}

void GrulokV2Button::onCreated() {
  EventBadge::onCreated();
  buildLayout("GrulokBadgeLayout");
  _way->setVisible(!_boss.inGrulokMap());
  _exit->setVisible(_boss.inGrulokMap());
  if (_boss.inGrulokMap()) return;
  setPhaseBadge();
  tick();
  using Type = NotificationType;
  rt::EventDispatcher& bus = UiKit::instance().bus;
  for (const Type::Name change :
       {Type::GRULOK_V2_PVP_UPDATE_BUTTON, Type::GRULOK_V2_SWAP_BADGE_PHASE, Type::GRULOK_V2_TRY_AGAIN})
    bus.on<&GrulokV2Button::setPhaseBadge>(change, *this);
  bus.on<&GrulokV2Button::tick>(Type::GRULOK_TIMER_UPDATE_BADGE, *this);
  bus.on<&GrulokV2Button::askToBeRemoved>(Type::GRULOK_V2_HIDE_BADGE, *this);
}

void GrulokV2Button::setPhaseBadge() {
  const GrulokV2StateMachine& machine = _boss.stateMachine();
  _phase1->setVisible(!machine.isInDuel());
  _phase2->setVisible(machine.isInDuel());
  if (machine.isInDuel()) return showCount(machine.phaseTwo.grulokLives(), GrulokV2Phase2::GRULOK_MAX_LIFE);
  const GrulokV2Phase1& group = machine.phaseOne;
  showCount(std::max(group.stars() - _flying, 0), group.starsToFinish());
}

void GrulokV2Button::showCount(int count, int goal) {
  _text->setText(rt::join(count, '/', goal));
  const double share = goal > 0 ? std::clamp(double(count) / goal, 0.0, 1.0) : 0;
  _layoutSprite->find("fill")->setScaleX(share);
  _layoutSprite->find("fill_ribbon_left")->setVisible(share > 0);
  _layoutSprite->find("fill_ribbon_right")->setVisible(share == 1);
}

// The map is the player's only while nothing else is open; then they hear how the group's time has ended.
void GrulokV2Button::tick() {
  const int left = _boss.getTimeLeft();
  if (left >= 0) _timerTxt->setText(TimeFormat::formatTime(left, TimeFormat::HOURS, false, true));
  if (left <= 0 && _boss.stateMachine().isInDuel()) return askToBeRemoved();
  if (stage() && UiKit::instance().popups->isEmpty()) _boss.view().showTimeUp();
}

void GrulokV2Button::onPressed() {
  _boss.view().onBadgePressed();
}

// ---- Stars that fly to it

rt::Point GrulokV2Button::landingPlace() const {
  return _collectionObject->localToGlobal({0, 0});
}

void GrulokV2Button::land(double part) {
  const GrulokV2Phase1& group = _boss.stateMachine().phaseOne;
  showCount(std::max(group.stars() - static_cast<int>((1 - part) * _flying), 0), group.starsToFinish());
  rt::Tweens& tweens = UiKit::tweens();
  const rt::Ref<rt::Timeline> hop = tweens.timeline(*_phase1);
  _phase1->setScale(1);
  MotionSteps(*hop, *_phase1).curve("scale", 0.5, 0.16);
  hop->play();
  _buttonGlow->setAlpha(0.9);
  tweens.tween(*_buttonGlow, 0.6).to("alpha", 0);
}

void GrulokV2Button::updateProgressAfterAnimation() {
  _flying = 0;
  setPhaseBadge();
}

}  // namespace match
