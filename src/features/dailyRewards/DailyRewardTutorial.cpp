#include "features/dailyRewards/DailyRewardTutorial.h"

#include "app/NotificationType.h"
#include "config/TextManager.h"
#include "features/dailyRewards/DailyRewardManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

// The player is to open the chest, and nothing else goes on.
constexpr int OPEN_CHEST = 2;
// Over the calendar's title, so that no chest is hidden while they are spoken of.
constexpr double ABOVE_CHESTS = -714;

}  // namespace

const rt::Class& DailyRewardTutorial::type() {
  using Me = DailyRewardTutorial;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.DailyRewardTutorial", BaseUiElement::type())
          .fields<&Me::_speaker, &Me::_tutorialText, &Me::_tutorialArrow>();
  return type;
}
RT_CLASS(DailyRewardTutorial)
USES_LAYOUT(DailyRewardTutorial, "DailyRewardsTutorialsLayout")

DailyRewardTutorial::DailyRewardTutorial() {
  setTouchable(false);
  buildLayout("DailyRewardsTutorialsLayout");
  UiKit::instance().bus.on<&DailyRewardTutorial::onStep>(NotificationType::DAILY_REWARD_TUTORIAL_NEXT, *this);
}

void DailyRewardTutorial::onStep(rt::Event& event) {
  const int step = event.data()["step"].integer();
  _tutorialArrow->setVisible(step != OPEN_CHEST);
  _speaker->setY(step <= OPEN_CHEST ? ABOVE_CHESTS : 0);
  if (step <= DailyRewardManager::TUTORIAL_STEPS)
    _tutorialText->setText(TextManager().getText(rt::join("daily_rewards_tutorial_line", step)));
}

}  // namespace match
