#include "features/forgotten/EndOfContentLand.h"

#include "app/display/DisplayUtils.h"
#include "config/TimeFormat.h"
#include "features/Singleton.h"
#include "features/events/LiveFeatures.h"
#include "features/season/SeasonPassManager.h"
#include "ui/layout/LayoutUse.h"
#include "ui/widgets/Countdown.h"

namespace match {

const rt::Class& EndOfContentLand::type() {
  using Me = EndOfContentLand;
  static const rt::Class& type = rt::Class::define<Me>("match.EndOfContentLand", BaseUiElement::type())
                                     .constructor<>()
                                     .fields<&Me::_playLevelBtn, &Me::_disableLevelBtn, &Me::_timer,
                                             &Me::_stages, &Me::_stages_idle, &Me::_pomo_pos, &Me::_clouds>();
  return type;
}
RT_CLASS(EndOfContentLand)
USES_LAYOUT(EndOfContentLand, "EndOfContentEventLayout", "btn_txt", "sign", "time")

void EndOfContentLand::onCreated() {
  LandAbove::onCreated();
  EndOfContentManager& levels = *EndOfContentManager::current();
  _board = EOCLeaderboardEventManager::current()->currentEventInstance();
  buildLayout("EndOfContentEventLayout");
  _clouds->setTouchable(false);

  const EndOfContentManager::Stage stage = levels.showStage();
  _isNew = stage.isNew;
  // Not every stage has a picture at rest.
  const std::string resting = stage.name + "_idle";
  const bool isAtRest = stage.isAtRest && _stages_idle->child(resting);
  _stages->setVisible(!isAtRest);
  _stages_idle->setVisible(isAtRest);
  DisplayUtils::showOnly(*_stages, stage.name);
  DisplayUtils::showOnly(*_stages_idle, resting);

  dynamic_cast<rt::TextField&>(*_playLevelBtn->find("btn_txt")).setText(std::to_string(_board->score() + 1));
  _playLevelBtn->on("triggered", *this, [&levels](rt::Event&) { levels.playNextLevel(); });
  _disableLevelBtn->setVisible(false);
  Countdown::show(
      *_timer, [this] { return _board->timeLeft() / 1000; },
      [this] {
        _timer->setText(TimeFormat::formatTimeDays(0));
        _playLevelBtn->setVisible(false);
        _disableLevelBtn->setVisible(true);
      },
      &TimeFormat::formatTimeDays);
}

rt::Point EndOfContentLand::nextLevelOnStage() const {
  return _playLevelBtn->localToGlobal({_playLevelBtn->width() / 2, _playLevelBtn->height() / 2});
}

// Those who are shown around begin by themselves, and a new level of the season is looked at first.
bool EndOfContentLand::offersLevel() const {
  const auto* season = Singleton::instance().features().find<SeasonPassManager>();
  const bool isSeasonFirst =
      season && season->enabled() && season->canShowSeasonPass() && season->isNewLevel();
  return !isSeasonFirst && !EndOfContentManager::current()->canShowFTUEPopUp();
}

}  // namespace match
