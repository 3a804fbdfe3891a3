#include "features/boss/GrulokV2Phase2Popup.h"

#include "app/NotificationType.h"
#include "assets/Sounds.h"
#include "features/store/StoreManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

std::string_view nameOf(GrulokV2View::Popup kind) {
  if (kind == GrulokV2View::Popup::PHASE_TWO_INTRO) return "GrulokV2Phase2IntroPopup";
  return kind == GrulokV2View::Popup::PHASE_TWO_COMPLETE ? "GrulokV2Phase2CompletePopup"
                                                         : "GrulokV2Phase2FailedPopup";
}

}  // namespace

const rt::Class& GrulokV2Phase2Popup::type() {
  using Me = GrulokV2Phase2Popup;
  static const rt::Class& type = rt::Class::define<Me>("match.GrulokV2Phase2Popup", GrulokV2BasePopup::type())
                                     .fields<&Me::_tryAgainCost, &Me::_rewardsContainer, &Me::_claimFx>();
  return type;
}
RT_CLASS(GrulokV2Phase2Popup)
USES_LAYOUT(GrulokV2Phase2Popup, "GrulokV2Phase2IntroPopup", "rewards_3")
USES_LAYOUT(GrulokV2Phase2Popup, "GrulokV2Phase2CompletePopup", "rewards_3")
USES_LAYOUT(GrulokV2Phase2Popup, "GrulokV2Phase2FailedPopup", "rewards_3")

// The prize of a won duel is the player's before they see it.
GrulokV2Phase2Popup::GrulokV2Phase2Popup(Kind kind) : GrulokV2BasePopup(nameOf(kind)), _kind(kind) {
  for (const auto& [name, reward] : _boss.rewards()["phase2"].members())
    for (const RewardDef& each : promised(reward)) _rewards.push_back(each);
  if (_kind == Kind::PHASE_TWO_COMPLETE) _boss.claimPhaseTwo();
}

void GrulokV2Phase2Popup::init(bool refresh) {
  buildBoss([this] {
    if (_kind == Kind::PHASE_TWO_FAILED) _goBtn->setEnabled(false);
  });
  showHearts(refresh);
  _prizes = rt::make<RewardSpots>(
      *_rewardsContainer, _rewards,
      _kind == Kind::PHASE_TWO_COMPLETE ? RewardSpots::Look::WON : RewardSpots::Look::PROMISED,
      RewardSpots::Amounts{"x ", true});
  _goBtn->on<&GrulokV2Phase2Popup::onGo>("triggered", *this);
  _goBtn->setEnabled(!_isTaken);
  if (_kind == Kind::PHASE_TWO_FAILED) showPrice();
  GrulokV2BasePopup::init(refresh);
}

void GrulokV2Phase2Popup::showPrice() {
  const rt::Value duel = _boss.services().questions.itemForSale(StoreManager::GRULOK_KEEP_PLAYING, "");
  const auto* item = duel.instance<AbstractStoreObject>();
  _goBtn->setEnabled(item && _boss.stateMachine().phaseTwo.canTryAgain());
  if (item) _tryAgainCost->setText(std::to_string(item->cost()));
  _notificationDispatcher.on<&GrulokV2Phase2Popup::fightAgain>(NotificationType::GRULOK_V2_TRY_AGAIN, *this);
}

void GrulokV2Phase2Popup::onGo() {
  trackClick("green");
  if (_kind == Kind::PHASE_TWO_INTRO) return closePopUp([&boss = _boss] { boss.enterMap(); });
  if (_kind == Kind::PHASE_TWO_COMPLETE) {
    if (std::exchange(_isTaken, true)) return;
    _goBtn->setEnabled(false);
    return celebrate(*_prizes, *_claimFx);
  }
  // Whoever is short of coins gets to the store first.
  const std::string_view duel = StoreManager::GRULOK_KEEP_PLAYING;
  _notificationDispatcher.dispatchEventWith(
      NotificationType::PMV2_REQUEST_PURCHASE, false,
      rt::Value::object({{"storeItemType", duel}, {"storeItemID", duel}, {"amount", 1}}));
}

void GrulokV2Phase2Popup::fightAgain() {
  closePopUp([&boss = _boss] { boss.view().showPopup(GrulokV2View::GRULOK_V2_INTRO); });
}

// Nobody misses the applause by a touch beside it.
void GrulokV2Phase2Popup::onOverlay(rt::Event& event) {
  if (_kind != Kind::PHASE_TWO_COMPLETE) GrulokV2BasePopup::onOverlay(event);
}

void GrulokV2Phase2Popup::openSound() {
  constexpr struct {
    Sounds::Key stinger, voice;
  } SOUNDS[] = {{Sounds::SOUND_GRULOK_GRULOK_IS_HERE, Sounds::VOICE_GRULOK_KID_IS_HERE},
                {Sounds::SOUND_GRULOK_DEFEATED_POPUP, Sounds::VOICE_GRULOK_DEFEATED},
                {Sounds::SOUND_GRULOK_FAIL_POPUP, Sounds::VOICE_GRULOK_VICTORIOUS}};
  GrulokV2BasePopup::openSound();
  const auto& sounds = SOUNDS[static_cast<size_t>(_kind) - static_cast<size_t>(Kind::PHASE_TWO_INTRO)];
  Sounds::playSound(sounds.stinger);
  Sounds::playVO(sounds.voice, 1);
}

}  // namespace match
