#include "features/boss/GrulokV2BasePopup.h"

#include "features/boss/GrulokV2DamageTracker.h"
#include "features/rewards/RewardsManager.h"
#include "ui/widgets/Countdown.h"

namespace match {

const rt::Class& GrulokV2BasePopup::type() {
  using Me = GrulokV2BasePopup;
  static const rt::Class& type = rt::Class::define<Me>("match.GrulokV2BasePopup", EventPopup::type())
                                     .fields<&Me::_goBtn, &Me::_timerTxt>();
  return type;
}
RT_CLASS(GrulokV2BasePopup)

GrulokV2BasePopup::GrulokV2BasePopup(std::string_view popup)
    : EventPopup("event_boss", {}),
      _boss(*GrulokV2Context::current()),
      _popup(popup),
      _grulokLives(_boss.stateMachine().phaseTwo.grulokLives()),
      _pomoLives(_boss.stateMachine().phaseTwo.pomoLives()) {
  _androidBackButtonEnabled = false;
}

void GrulokV2BasePopup::buildBoss(Callback ended) {
  buildEvent(_popup, {});
  if (!_timerTxt) return;
  _timerTxt->setText("0:00:00");
  Countdown::show(
      *_timerTxt, [this] { return _boss.getTimeLeft(); },
      [this, ended = std::move(ended)] {
        _timerTxt->setText("0:00:00");
        if (ended) ended();
      });
}

void GrulokV2BasePopup::showHearts() const {
  constexpr double SIZE = 0.9;
  using Tracker = GrulokV2DamageTracker;
  const auto place = [this](std::string_view name, Tracker::Side side, int lives) {
    auto* spot = _layoutSprite->child<rt::Container>(name);
    if (!spot) return;
    const auto hearts = rt::make<Tracker>(side, lives);
    hearts->setScale(SIZE);
    spot->addChild(hearts);
  };
  place("pomoLifeLeft", Tracker::Side::POMO, _pomoLives);
  place("grulokLifeLeft", Tracker::Side::GRULOK, _grulokLives);
}

std::vector<RewardDef> GrulokV2BasePopup::promised(const rt::Value& reward) const {
  return _boss.services().rewards.generateRewardsArray(
      rt::Value::object({{reward["rewardName"].text(), reward["rewardAmount"]}}));
}

}  // namespace match
