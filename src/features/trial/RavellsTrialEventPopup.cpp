#include "features/trial/RavellsTrialEventPopup.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "assets/FolderAssetLoader.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/events/views/EventBadge.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/map/FirstTryWinButtonLayout.h"
#include "features/profile/User.h"
#include "features/screens/UIManager.h"
#include "model/level/UserUtil.h"
#include "runtime/controls/LayoutGroup.h"
#include "runtime/controls/ScrollContainer.h"
#include "runtime/core/Log.h"
#include "ui/layout/LayoutUse.h"
#include "ui/widgets/Countdown.h"

namespace match {
namespace {

using Trial = FirstTryWinEventInstance;

// Two columns of levels; the bar below is so long.
constexpr double COLUMN = 112, HEIGHT = 252, BAR = 420;
// Three rows are seen at once; the others are a finger's move away.
constexpr size_t ROWS = 3;
// Of a row for a level's face, so much higher than its middle: its sword stands out above, its number below.
constexpr double FACE = 0.83, RAISED = 8;

FirstTryWinButtonLayout::State stateOf(const Trial& trial, const rt::Value& level) {
  using Button = FirstTryWinButtonLayout;
  if (level["attempts"].integer() == 0) return Button::BULL;
  if (!level["ftw"].boolean()) return Button::EVENT_LOST;
  return level["id"].integer() == trial.getLastLevelPlayed() ? Button::EVENT_JUST_WON : Button::EVENT_WON;
}

// Where no chest stands: the middle of the longest way to one, in levels.
double widestGap(const std::vector<int>& tiers, int count) {
  double middle = count / 2.0, widest = 0;
  for (size_t i = 0; i < tiers.size(); ++i) {
    const int from = i > 0 ? tiers[i - 1] : 0, way = tiers[i] - from;
    if (way <= widest) continue;
    widest = way;
    middle = from + way / 2.0;
  }
  return middle;
}

}  // namespace

const rt::Class& RavellsTrialEventPopup::type() {
  using Me = RavellsTrialEventPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.RavellsTrialEventPopup", EventPopup::type())
          .fields<&Me::_playBtn, &Me::_playText, &Me::_timer, &Me::_levels, &Me::_progressBarContainer,
                  &Me::_progressText, &Me::_goldenChest, &Me::_silverChest, &Me::_silverChest2>();
  return type;
}
RT_CLASS(RavellsTrialEventPopup)
USES_LAYOUT(RavellsTrialEventPopup, "RavellsTrialPopupLayout")

RavellsTrialEventPopup::RavellsTrialEventPopup(Trial& trial) : EventPopup("event_trial", {}), _trial(&trial) {
  _notificationDispatcher.on(NotificationType::RAVELL_POPUP_CLOSE, *this,
                             [this](rt::Event&) { closePopUp(); });
}

// The signs of its levels are those of the map.
void RavellsTrialEventPopup::prepare(Call ready) {
  if (FolderAssetLoader* loader = UiKit::instance().loader)
    loader->enqueueTemporaryScenes({"map_elements"}, true);
  EventPopup::prepare(std::move(ready));
}

void RavellsTrialEventPopup::init(bool refresh) {
  buildEvent("RavellsTrialPopupLayout", {});
  showLevels();
  showChests();
  const char* button = _trial->getUnclaimedTier() >= 0    ? "claim"
                       : _trial->getNextLevelToPlay() > 0 ? "play"
                                                          : "ok";
  _playText->setText(TextManager().getText(button));
  _exitButton->setVisible(_trial->getUnclaimedTier() < 0);
  _playBtn->on<&RavellsTrialEventPopup::onGreen>("triggered", *this);
  Countdown::show(
      *_timer, [trial = _trial] { return trial->timeLeft(); }, [] {});
  EventPopup::init(refresh);
}

void RavellsTrialEventPopup::showLevels() {
  const auto& levels = _trial->levels().items();
  const size_t rows = std::max<size_t>((levels.size() + 1) / 2, 1);
  const double row = HEIGHT / double(std::min(rows, ROWS)), size = std::min(COLUMN, row);
  const auto grid = rt::make<rt::LayoutGroup>();
  grid->setWidth(2 * COLUMN);
  grid->setHeight(row * double(rows));
  for (size_t i = 0; i < levels.size(); ++i) {
    const auto button =
        rt::make<FirstTryWinButtonLayout>(true, stateOf(*_trial, levels[i]), 0, levels[i]["id"].integer());
    const rt::Rect face = button->button().bounds(button.get());
    button->setPivot(face.centre().x, face.centre().y - RAISED);
    button->setScale(FACE * size / std::max(face.width, 1.0));
    button->setPosition(COLUMN * (double(i % 2) + 0.5), row * (double(i / 2) + 0.5));
    button->setState();
    button->startAnimation();
    grid->addChild(button);
  }
  rt::Ref<rt::Container> place = grid;
  if (rows > ROWS) {
    place = rt::make<rt::ScrollContainer>();
    place->setWidth(2 * COLUMN);
    place->setHeight(HEIGHT);
    place->addChild(grid);
  }
  place->setPosition(-COLUMN, -HEIGHT / 2);
  _levels->addChild(place);
}

// Each stands where the bar will be when it's won.
void RavellsTrialEventPopup::showChests() {
  const std::vector<int> tiers = _trial->getTiers();
  const int count = std::max(static_cast<int>(_trial->levels().size()), 1), won = _trial->getLevelsWon();
  addMeter(*_progressBarContainer, "trial", double(won) / count);
  _progressText->setText(rt::join(won, '/', count));
  rt::DisplayObject* const silver[] = {_silverChest.get(), _silverChest2.get()};
  for (size_t i = 0; i < 2; ++i) {
    silver[i]->setVisible(i + 1 < tiers.size());
    if (i + 1 < tiers.size()) silver[i]->setX(silver[i]->x() + BAR * tiers[i] / count);
  }
  _progressText->setX(_progressText->x() + BAR * widestGap(tiers, count) / count);
}

void RavellsTrialEventPopup::onGreen() {
  trackClick("green");
  if (_trial->getUnclaimedTier() < 0 && _trial->getNextLevelToPlay() > 0)
    return closePopUp([this] { play(); });
  closePopUp();
}

void RavellsTrialEventPopup::play() {
  Singleton::instance().user()->setCurrentLevel(UserUtil::levelNumericToEp(_trial->getNextLevelToPlay()));
  _trial->trackEvent(Trial::TR_PLAY_CLICKED);
  _notificationDispatcher.dispatchEventWith(NotificationType::LEVEL_BUTTON_CLICK);
  _notificationDispatcher.dispatchEventWith(NotificationType::REQUEST_START_GAME);
  _notificationDispatcher.dispatchEventWith(NotificationType::DISABLE_BUTTONS);
}

void RavellsTrialEventPopup::onClosed() {
  _trial->endIfPlayed();
  if (!_trial->instanceStateRunning()) EventBadge::remove(BadgeLayoutGroup::FIRS_TRY_WIN_EVENT_BADGE);
  EventPopup::onClosed();
}

void RavellsTrialEventPopup::onExitCallback() {
  if (Singleton::instance().uiManager()->activeScreenID() == ScreenID::GAME_MAIN_SCREEN)
    _notificationDispatcher.dispatchEventWith(NotificationType::EXIT_GAME);
}

}  // namespace match
