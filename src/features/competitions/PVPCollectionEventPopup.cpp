#include "features/competitions/PVPCollectionEventPopup.h"

#include "app/StringUtil.h"
#include "app/display/DisplayUtils.h"
#include "config/TextManager.h"
#include "features/competitions/PVPEventManager.h"
#include "features/competitions/PVPFigures.h"
#include "features/events/views/EyeCatcher.h"
#include "ui/layout/LayoutUse.h"
#include "ui/widgets/Countdown.h"

namespace match {

const rt::Class& PVPCollectionEventPopup::type() {
  using Me = PVPCollectionEventPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.PVPCollectionEventPopup", EventPopup::type())
          .fields<&Me::_phaseOneStyle, &Me::_phaseTwoStyle, &Me::_collectObjectImage,
                  &Me::_progressBarContainer, &Me::_rewards, &Me::_progressBarText, &Me::_phaseOneEventText,
                  &Me::_phaseTwoEventText, &Me::_timerText, &Me::_greenButton>();
  return type;
}
RT_CLASS(PVPCollectionEventPopup)
USES_LAYOUT(PVPCollectionEventPopup, "PVPCollectionEventPopupLayout", "rankBadgesScrollContainer")

PVPCollectionEventPopup::PVPCollectionEventPopup(PVPCollectionEventInstance& instance)
    : EventPopup("event_competition", {}), _instance(&instance) {}

void PVPCollectionEventPopup::init(bool refresh) {
  buildLayout("PVPCollectionEventPopupLayout");
  const bool isQualifying = _instance->localPhase() == 1;
  _phaseOneStyle->setVisible(isQualifying);
  _phaseTwoStyle->setVisible(!isQualifying);
  const std::string item = TextManager().getText(_instance->collectionItemLocalizationKey());
  for (const rt::Ref<rt::TextField>& text : {_phaseOneEventText, _phaseTwoEventText})
    text->setText(StringUtil::replace(text->text(), {item}));
  if (isQualifying)
    showGoal();
  else
    PVPFigures::fillRanks(
        dynamic_cast<rt::ScrollContainer&>(*_layoutSprite->find("rankBadgesScrollContainer")),
        _instance->band());
  Countdown::show(
      *_timerText, [event = _instance] { return event->timeLeftInSecond(); }, [this] { closePopUp(); });
  _greenButton->on<&PVPCollectionEventPopup::onGreen>("triggered", *this);
  EventPopup::init(refresh);
}

void PVPCollectionEventPopup::showGoal() {
  if (const auto piece = _assetManager.getTexture(_instance->collectionItemTextureName()))
    DisplayUtils::showInBox(_collectObjectImage->height(), *_collectObjectImage, piece);
  EyeCatcher::glitter(_collectObjectImage.get(), 5, {});
  const int goal = _instance->collectionItemGoal(), count = _instance->progress();
  addMeter(*_progressBarContainer, "event_icon", goal > 0 ? double(count) / goal : 0);
  _progressBarText->setText(rt::join(count, '/', goal));
  _prizes = rt::make<RewardSpots>(*_rewards, PVPEventManager::promisedOnTheWay(*_instance),
                                  RewardSpots::Look::PROMISED);
}

void PVPCollectionEventPopup::onGreen() {
  trackClick("green");
  closePopUp([] { PVPEventManager::playNext(); });
}

}  // namespace match
