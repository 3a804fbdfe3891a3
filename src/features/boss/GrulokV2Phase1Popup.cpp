#include "features/boss/GrulokV2Phase1Popup.h"

#include <algorithm>
#include <cmath>

#include "app/display/DisplayUtils.h"
#include "assets/Sounds.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/screens/ScreenID.h"
#include "features/screens/UIManager.h"
#include "ui/layout/LayoutUse.h"
#include "ui/widgets/BaseRewardElement.h"

namespace match {
namespace {

constexpr std::string_view NAMES[] = {"GrulokV2Phase1IntroPopup", "GrulokV2Phase1InProgressPopup",
                                      "GrulokV2Phase1CompletePopup", "GrulokV2Phase1FailedPopup"};
constexpr double PICTURE = 78;

}  // namespace

const rt::Class& GrulokV2Phase1Popup::type() {
  using Me = GrulokV2Phase1Popup;
  static const rt::Class& type =
      rt::Class::define<Me>("match.GrulokV2Phase1Popup", GrulokV2BasePopup::type())
          .fields<&Me::_claimFirstReward, &Me::_claimBtn, &Me::_claimText, &Me::_outcome, &Me::_amountToReach,
                  &Me::_meterContainer, &Me::_tiers, &Me::_rewardsContainer, &Me::_claimFx>();
  return type;
}
RT_CLASS(GrulokV2Phase1Popup)
USES_LAYOUT(GrulokV2Phase1Popup, "GrulokV2Phase1IntroPopup", "fillBar", "rewards_3", "2", "stars", "check",
            "gift", "giftAmount")
USES_LAYOUT(GrulokV2Phase1Popup, "GrulokV2Phase1InProgressPopup", "fillBar", "rewards_3", "2", "stars",
            "check")
USES_LAYOUT(GrulokV2Phase1Popup, "GrulokV2Phase1CompletePopup", "fillBar", "rewards_3", "2", "stars", "check")
USES_LAYOUT(GrulokV2Phase1Popup, "GrulokV2Phase1FailedPopup", "fillBar", "rewards_3", "2", "stars", "check")

// Gift and prizes are the player's before they see them: the visit may end, or be withdrawn, under the popup.
GrulokV2Phase1Popup::GrulokV2Phase1Popup(Kind kind)
    : GrulokV2BasePopup(NAMES[static_cast<size_t>(kind)]),
      _kind(kind),
      _stars(_boss.stateMachine().phaseOne.stars()),
      _goal(_boss.stateMachine().phaseOne.starsToFinish()),
      _gift(promised(_boss.rewards()["eventStartReward"])) {
  for (const auto& [name, tier] : _boss.rewards()["phase1"].members())
    for (const RewardDef& reward : promised(tier))
      _rewards.push_back({reward, static_cast<int>(std::ceil(tier["percentage"].number() * _goal / 100)),
                          _boss.stateMachine().phaseOne.isReached(tier)});
  if (isIntro())
    _boss.claimArrival();
  else if (_kind != Kind::PHASE_ONE_IN_PROGRESS)
    _boss.claimPhaseOne();
}

bool GrulokV2Phase1Popup::hasPrize() const {
  return std::any_of(_rewards.begin(), _rewards.end(), [](const Tier& each) { return each.isReached; });
}

void GrulokV2Phase1Popup::init(bool refresh) {
  buildBoss();
  showStars(refresh);
  showTiers();
  if (isIntro()) showGift();
  if (_claimBtn) {
    if (!hasPrize()) _claimText->setText(TextManager().getText("ok_alt"));
    if (!hasPrize() && _outcome) _outcome->setText(TextManager().getText("grulok_phase1_nothing"));
    _claimBtn->setEnabled(!_isTaken);
    _claimBtn->on<&GrulokV2Phase1Popup::takePrizes>("triggered", *this);
  }
  EventPopup::init(refresh);
}

// The bar fills when the popup has come in.
void GrulokV2Phase1Popup::showStars(bool refresh) const {
  constexpr double LATER = 0.75, FILLS = 1.75;
  _amountToReach->setText(rt::join(_stars, '/', _goal));
  rt::DisplayObject& bar = *_meterContainer->find("fillBar");
  const double share = _goal > 0 ? std::min(double(_stars) / _goal, 1.0) : 0, full = bar.width();
  const double left = bar.x() - full / 2;
  bar.setPivot(0, bar.pivotY());
  bar.setX(left);
  bar.setVisible(share > 0);
  if (refresh) return bar.setWidth(share * full);
  bar.setWidth(0);
  UiKit::tweens().tween(bar, FILLS).to("width", share * full).delay(LATER).ease(rt::Ease::quadInOut);
}

void GrulokV2Phase1Popup::showTiers() {
  std::vector<RewardDef> prizes;
  for (const Tier& each : _rewards) prizes.push_back(each.reward);
  _prizes = rt::make<RewardSpots>(*_rewardsContainer, prizes, RewardSpots::Look::PROMISED,
                                  RewardSpots::Amounts{"x ", true});
  const auto* row = _rewardsContainer->child<rt::Container>(rt::join("rewards_", prizes.size()));
  for (int i = 0; i < _tiers->childCount(); ++i) {
    auto& sign = *_tiers->child<rt::Container>(std::to_string(i));
    sign.setVisible(size_t(i) < _rewards.size());
    if (!sign.isVisible()) continue;
    const Tier& tier = _rewards[size_t(i)];
    if (row) sign.setX(row->child(rt::join("rew_", i))->x() * row->scaleX());
    sign.child<rt::TextField>("stars")->setText(std::to_string(tier.stars));
    sign.child("check")->setVisible(tier.isReached);
  }
}

// ---- The gift of his arrival

void GrulokV2Phase1Popup::showGift() {
  _claimFirstReward->setVisible(!_isTaken);
  _goBtn->setVisible(_isTaken);
  _claimFirstReward->on<&GrulokV2Phase1Popup::takeGift>("triggered", *this);
  _goBtn->on("triggered", *this, [this](rt::Event&) {
    trackClick("green");
    _boss.track("onPhaseOneGoPopup");
    closePopUp();
  });
  if (_gift.empty()) return;
  const RewardDef& gift = _gift.front();
  DisplayUtils::showInBox(PICTURE, dynamic_cast<rt::Image&>(*_claimFirstReward->find("gift")),
                          _assetManager.getTexture(gift.imageName));
  dynamic_cast<rt::TextField&>(*_claimFirstReward->find("giftAmount"))
      .setText(gift.time.count() != 0 ? BaseRewardElement::duration(static_cast<int>(gift.quantity()))
                                      : rt::join('+', gift.amount));
}

void GrulokV2Phase1Popup::takeGift() {
  if (std::exchange(_isTaken, true)) return;
  trackClick("claim");
  Sounds::playSound(Sounds::SOUND_BOOSTER_RECEIVE);
  throwConfetti({_goBtn->x(), _goBtn->y()}, true);
  _claimFirstReward->setVisible(false);
  _goBtn->setVisible(true);
}

// ---- What the group has reached

void GrulokV2Phase1Popup::takePrizes() {
  if (std::exchange(_isTaken, true)) return;
  _claimBtn->setEnabled(false);
  if (hasPrize() && _kind == Kind::PHASE_ONE_COMPLETE) {
    UiKit::tweens().tween(*_tiers, 0.2).to("alpha", 0);
    return celebrate(*_prizes, *_claimFx, 0.6);
  }
  if (hasPrize()) Sounds::playSound(Sounds::SOUND_BOOSTER_RECEIVE);
  trackClick("green");
  closePopUp();
}

// Nobody misses the applause by a touch beside it.
void GrulokV2Phase1Popup::onOverlay(rt::Event& event) {
  if (_kind == Kind::PHASE_ONE_IN_PROGRESS) GrulokV2BasePopup::onOverlay(event);
}

void GrulokV2Phase1Popup::openSound() {
  GrulokV2BasePopup::openSound();
  if (_kind == Kind::PHASE_ONE_COMPLETE) return Sounds::playVO(Sounds::VOICE_GRULOK_COMPLETE_POPUP_PHASE_1);
  if (_kind != Kind::PHASE_ONE_FAILED) Sounds::playSound(Sounds::SOUND_GRULOK_INTRO_MUSIC);
}

// After the intro comes the level whose stars count first, after the group's prizes the duel. Where the game
// has gone on meanwhile, nothing does.
void GrulokV2Phase1Popup::onExitCallback() {
  const bool isOnMap = Singleton::instance().uiManager()->activeScreenID() == ScreenID::MAP_TEST_SCREEN;
  if (!isOnMap || !UiKit::instance().popups->isEmpty()) return;
  if (isIntro()) return _boss.eventOnClicked();
  if (_isTaken) _boss.view().showPopup(GrulokV2View::GRULOK_V2_INTRO);
}

}  // namespace match
