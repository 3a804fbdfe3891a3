#include "features/dailyRewards/DailyRewardPopUp.h"

#include "app/NotificationType.h"
#include "assets/Sounds.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/dailyRewards/DailyRewardManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

// Its pictures stay once they were needed: it comes again each day.
constexpr const char* SCENE = "daily_rewards";
// Behind a chest that opens.
constexpr double DARK = 0.94;

// The whole stage, wherever it lies.
void cover(rt::DisplayObject& darkness) {
  const rt::Container& parent = *darkness.parent();
  const rt::Point corner = parent.globalToLocal({0, 0});
  const rt::Point end = parent.globalToLocal({LayoutUtils::stageWidth(), LayoutUtils::stageHeight()});
  darkness.setPivot(0, 0);
  darkness.setPosition(corner.x, corner.y);
  darkness.setWidth(end.x - corner.x);
  darkness.setHeight(end.y - corner.y);
}

}  // namespace

const rt::Class& DailyRewardPopUp::type() {
  using Me = DailyRewardPopUp;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.DailyRewardPopUp", BaseGamePopup::type())
          .constructor<bool>()
          .fields<&Me::_mainPopUp, &Me::_exitBtn, &Me::_timerTxt, &Me::_timerLabel, &Me::_darkness1,
                  &Me::_darkness2, &Me::_darkness3>();
  return type;
}
RT_CLASS(DailyRewardPopUp)
USES_LAYOUT(DailyRewardPopUp, "DailyRewardsLayout", "day1Container", "day2Container", "day3Container",
            "day4Container", "day5Container", "day6Container", "day7Container")

void DailyRewardPopUp::prepare(Call ready) {
  FolderAssetLoader* loader = UiKit::instance().loader;
  if (!loader) return ready();
  loader->enqueuePermanentScenes({SCENE});
  loader->loadScenes(*this, std::move(ready));
}

void DailyRewardPopUp::init(bool refresh) {
  DailyRewardManager& days = *Singleton::instance().dailyRewardManager();
  if (!_hasClaimed) days.beginAnewIfOver();
  _canCollect = days.canCollectDailyReward();
  // Who only looks is still to hear of the next chest.
  if (_canCollect) Singleton::instance().questions().lowerPopupFlowFlag(DailyRewardManager::TRIGGER_POPUP);

  buildLayout("DailyRewardsLayout");
  addChests();
  _exitBtn->setVisible(!_canCollect || _hasClaimed);
  _exitBtn->on<&DailyRewardPopUp::onExit>("triggered", *this);
  for (const auto& darkness : {_darkness1, _darkness2}) {
    darkness->setVisible(false);
    darkness->on<&DailyRewardPopUp::onDarkness>("touch", *this);
  }
  _darkness3->setVisible(false);
  onFrame();
  BaseGamePopup::init(refresh);
  if (refresh && _inTutorial && !_hasClaimed) beginTutorial();
  if (!refresh || _openDay == 0) return;
  // What it explains has been seen.
  _tutorial = nullptr;
  showRewards(_openDay);
}

void DailyRewardPopUp::addChests() {
  const DailyRewardManager& days = *Singleton::instance().dailyRewardManager();
  for (int day = 1; day <= days.daysAmount(); ++day) {
    auto* holder = _mainPopUp->find<rt::Container>(rt::join("day", day, "Container"));
    if (!holder) return;
    const auto chest = rt::make<DailyReward>(day);
    chest->setIsCollected(day < days.collectedRewards());
    chest->setCanCollect(_canCollect && day == days.collectedRewards());
    chest->openRewardsPopup = [this, day] { openRewardsPopup(day); };
    holder->addChild(chest);
  }
}

void DailyRewardPopUp::centerPopUp() {
  BaseGamePopup::centerPopUp();
  for (const auto& darkness : {_darkness1, _darkness2, _darkness3}) cover(*darkness);
}

void DailyRewardPopUp::initListeners() {
  BaseGamePopup::initListeners();
  _notificationDispatcher.on<&DailyRewardPopUp::leave>(NotificationType::DAILY_COLLECT_CLOSE_DAILY_POPUP,
                                                       *this);
  _notificationDispatcher.on<&DailyRewardPopUp::onTutorialStep>(NotificationType::DAILY_REWARD_TUTORIAL_NEXT,
                                                                *this);
  on<&DailyRewardPopUp::onFrame>("enterFrame", *this);
}

void DailyRewardPopUp::onFrame() {
  DailyRewardManager& days = *Singleton::instance().dailyRewardManager();
  const bool canCollect = days.canCollectDailyReward();
  // It was left open until the next chest came, or the clock was set back before this one was opened.
  if (canCollect != _canCollect && !_hasClaimed && isInitialized()) return refresh();
  // Until the next chest, or until this one is gone. The first of all waits for ever.
  _timerTxt->setText(canCollect ? days.getTimeLeftToDailyResetFormatted()
                                : days.getTimeLeftToNewDailyFormatted());
  _timerLabel->setText(
      TextManager().getText(canCollect ? "daily_rewards_open_within" : "daily_rewards_next"));
  _timerTxt->parent()->setVisible(!canCollect || !days.isDailyRewardMissed());
}

void DailyRewardPopUp::openRewardsPopup(int day) {
  _hasClaimed = true;
  showRewards(day);
  if (_tutorial) Singleton::instance().dailyRewardManager()->tutorialNext();
}

void DailyRewardPopUp::showRewards(int day) {
  _openDay = day;
  _collectPopUp = rt::make<DailyRewardCollectPopUp>(day, _tutorial != nullptr);
  addChildAt(_collectPopUp, _tutorial ? childIndex(*_tutorial) : childCount());
  _darkness1->setVisible(true);
  _darkness1->setAlpha(DARK);
  _darkness2->setVisible(false);
  _darkness3->setVisible(false);
  _collectPopUp->show();
}

// The calendar is seen once more, with one chest less.
void DailyRewardPopUp::leave() {
  _openDay = 0;
  _darkness1->setVisible(false);
  if (_tutorial) _tutorial->setVisible(false);
  if (_collectPopUp) _collectPopUp->hide();
  closePopUp();
}

void DailyRewardPopUp::onExit() {
  trackClick("exit");
  closePopUp();
}

// Whoever has opened a chest knows how it's done.
void DailyRewardPopUp::onLeave() {
  BaseGamePopup::onLeave();
  if (_hasClaimed) Singleton::instance().dailyRewardManager()->endTutorial();
}

// ---- The first time

void DailyRewardPopUp::onDisplayPopUpTweenComplete(const Callback& actionCallback) {
  BaseGamePopup::onDisplayPopUpTweenComplete(actionCallback);
  if (_inTutorial && !_hasClaimed) beginTutorial();
}

void DailyRewardPopUp::beginTutorial() {
  if (_tutorial) _tutorial->removeFromParent(true);
  _tutorial = rt::make<DailyRewardTutorial>();
  _tutorial->setName("tutorialPopup");
  addChild(_tutorial);
  Singleton::instance().dailyRewardManager()->startTutorial();
}

void DailyRewardPopUp::onTutorialStep(rt::Event& event) {
  const int step = event.data()["step"].integer();
  if (step == DailyRewardManager::TUTORIAL_END) return leave();
  const bool isToOpen = step == 2;
  _darkness1->setVisible(!isToOpen);
  // While the chests are spoken of they stay lit, and a tap on them only goes on.
  _darkness1->setAlpha(_collectPopUp ? DARK : 0);
  _darkness2->setVisible(isToOpen);
  _darkness3->setVisible(!isToOpen && !_collectPopUp);
}

void DailyRewardPopUp::onDarkness(rt::Event& event) {
  if (!rt::Touch::tapped(event)) return;
  // Nobody misses what lies in the chest by tapping on.
  const bool isWaiting =
      event.currentTarget() == _darkness2.get() || (_collectPopUp && !_collectPopUp->isOpened());
  if (!_tutorial || isWaiting) return;
  Sounds::playSound(Sounds::SOUND_BUTTON_PRESS);
  Singleton::instance().dailyRewardManager()->tutorialNext();
}

}  // namespace match
