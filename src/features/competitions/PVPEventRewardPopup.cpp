/*
 * Shows one PVPNotice, whose prize the player already has, in the layout of the race or of the
 * collecting competition. init builds the layout, then fills in words and prizes and starts the
 * effects; the green button only plays the celebration of the prizes made there. _isRace and the
 * kind of notice, both fixed at construction, choose layout, texts and popup name.
 */
#include "features/competitions/PVPEventRewardPopup.h"

#include "animation/MotionSteps.h"
#include "app/StringUtil.h"
#include "config/TextManager.h"
#include "features/competitions/PVPFigures.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& PVPEventRewardPopup::type() {
  using Me = PVPEventRewardPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.PVPEventRewardPopup", EventPopup::type())
          .fields<&Me::_bannerText, &Me::_contentText, &Me::_rewardsContainer, &Me::_effectContainer,
                  &Me::_claimFx, &Me::_runner, &Me::_greenButton>();
  return type;
}
RT_CLASS(PVPEventRewardPopup)
USES_LAYOUT(PVPEventRewardPopup, "PVPCollectionEventRewardPopupLayout")
USES_LAYOUT(PVPEventRewardPopup, "PVPRaceEventRewardPopupLayout", "greenButtonText", "place", "crown")

PVPEventRewardPopup::PVPEventRewardPopup(PVPNotice notice, bool isRace)
    : EventPopup("event_competition", {}), _notice(std::move(notice)), _isRace(isRace) {}

std::string PVPEventRewardPopup::getPopupName() const {
  return _isRace ? "PVPRaceEventRewardPopup" : "PVPCollectionEventRewardPopup";
}

void PVPEventRewardPopup::init(bool refresh) {
  // Has to come first, since the steps below dereference the parts of the layout. Only FINAL takes
  // the "finish" variant; any other kind takes "way".
  buildEvent(_isRace ? "PVPRaceEventRewardPopupLayout" : "PVPCollectionEventRewardPopupLayout",
             _notice.kind == PVPNotice::Kind::FINAL ? "finish" : "way");
  showWords();
  _prizes = rt::make<RewardSpots>(*_rewardsContainer, _notice.rewards, RewardSpots::Look::WON);
  // The runner and the effect container are optional and are checked; the other parts are used
  // unchecked, so both layouts need them.
  if (_runner) PVPFigures::run(*_runner, "race_pomo");
  if (_effectContainer) {
    const rt::Ref<rt::Timeline> pulse = UiKit::tweens().timeline(*_effectContainer);
    MotionSteps(*pulse, *_effectContainer).oscillate("scale", 0.2, 2);
    pulse->repeat(-1).play();
  }
  // If init runs again after the tap, the button stays disabled.
  _greenButton->setEnabled(!_isTaken);
  _greenButton->on<&PVPEventRewardPopup::onGreen>("triggered", *this);
  EventPopup::init(refresh);
}

void PVPEventRewardPopup::showWords() {
  const TextManager texts;
  const bool isFinal = _notice.kind == PVPNotice::Kind::FINAL;
  // Positions count from 0 and places from 1, so position 0 reads as place 1 and, in the race,
  // shows the crown.
  const int place = _notice.position + 1;
  if (!_isRace) {
    // A collecting prize won on the way keeps the texts that its layout came with.
    if (!isFinal) return;
    _bannerText->setText(texts.getText("pvp_collection_reward2_popup_title"));
    _contentText->setText(
        StringUtil::replace(texts.getText("pvp_collection_reward2_popup_content"), {place}));
    return;
  }
  _bannerText->setText(texts.getText(isFinal ? "pvp_race_reward_popup_title" : "pvp_race_intro_title"));
  dynamic_cast<rt::TextField&>(*_layoutSprite->find("place")).setText(std::to_string(place));
  _layoutSprite->find("crown")->setVisible(place == 1);
  if (isFinal)
    dynamic_cast<rt::TextField&>(*_greenButton->find("greenButtonText"))
        .setText(texts.getText("collect_text"));
  _contentText->setText(isFinal ? StringUtil::replace(texts.getText("pvp_race_reward_popup_content_end"),
                                                      {rt::join(place, '#')})
                                : texts.getText("pvp_race_reward_popup_content"));
}

void PVPEventRewardPopup::onGreen() {
  // The exchange sets the flag and returns its old value, so a second tap ends here and the
  // celebration runs once.
  if (std::exchange(_isTaken, true)) return;
  _greenButton->setEnabled(false);
  celebrate(*_prizes, *_claimFx);
}

}  // namespace match
