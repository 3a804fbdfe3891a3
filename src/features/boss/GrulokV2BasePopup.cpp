#include "features/boss/GrulokV2BasePopup.h"

#include <algorithm>

#include "features/boss/GrulokV2DamageTracker.h"
#include "features/rewards/RewardsManager.h"
#include "ui/widgets/Countdown.h"

namespace match {
namespace {

rt::Ref<GrulokV2DamageTracker> addHearts(rt::Container& spot, GrulokV2DamageTracker::Side side, int lives) {
  constexpr double SIZE = 0.9;
  const auto hearts = rt::make<GrulokV2DamageTracker>(side, lives);
  hearts->setScale(SIZE);
  spot.addChild(hearts);
  return hearts;
}

}  // namespace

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

// The last one ends the duel, so nobody has seen it break on his map: it does so here, once.
void GrulokV2BasePopup::showHearts(bool refresh) const {
  constexpr double BREAKS = 1;
  using Tracker = GrulokV2DamageTracker;
  const auto place = [&](std::string_view name, Tracker::Side side, int lives) {
    auto* spot = _layoutSprite->child<rt::Container>(name);
    if (!spot) return;
    const auto hearts = addHearts(*spot, side, refresh ? lives : std::max(lives, 1));
    if (refresh || lives > 0) return;
    UiKit::tweens().after(BREAKS, *spot, [spot, side, hearts] {
      hearts->removeFromParent(true);
      addHearts(*spot, side, 0)->breakHeart();
    });
  };
  place("pomoLifeLeft", Tracker::Side::POMO, _pomoLives);
  place("grulokLifeLeft", Tracker::Side::GRULOK, _grulokLives);
}

std::vector<RewardDef> GrulokV2BasePopup::promised(const rt::Value& reward) const {
  return _boss.services().rewards.generateRewardsArray(
      rt::Value::object({{reward["rewardName"].text(), reward["rewardAmount"]}}));
}

}  // namespace match
