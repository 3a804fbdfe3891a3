#pragma once

#include <vector>

#include "features/dailyRewards/DailyReward.h"
#include "features/dailyRewards/DailyRewardCollectPopUp.h"
#include "features/dailyRewards/DailyRewardTutorial.h"
#include "ui/popup/BaseGamePopup.h"

namespace match {

// The calendar with a chest for each day. A tap on today's opens it, and that is also the way out; without
// one there is a cross. The first time the companion explains it: then each tap on the dark goes on.
class DailyRewardPopUp : public BaseGamePopup {
 public:
  explicit DailyRewardPopUp(bool inTutorial = false) : _inTutorial(inTutorial) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void prepare(Call ready) override;
  void init(bool refresh = false) override;
  void centerPopUp() override;
  void initListeners() override;
  void onDisplayPopUpTweenComplete(const Callback& actionCallback) override;
  void onExit() override;
  void onLeave() override;

 private:
  void addChests();
  void openRewardsPopup(int day);
  void showRewards(int day);
  void beginTutorial();
  void onTutorialStep(rt::Event& event);
  void onDarkness(rt::Event& event);
  void leave();
  void onFrame();

  const bool _inTutorial;
  // What was claimed in this calendar stays as it is, also when the window changes.
  bool _hasClaimed = false;
  bool _canCollect = false;
  // Whose chest stands open; 0 for none.
  int _openDay = 0;
  rt::Ref<rt::Container> _mainPopUp;
  rt::Ref<rt::Button> _exitBtn;
  rt::Ref<rt::TextField> _timerTxt, _timerLabel;
  // Over everything, and over all but the first chest.
  rt::Ref<rt::DisplayObject> _darkness1, _darkness2, _darkness3;
  rt::Ref<DailyRewardCollectPopUp> _collectPopUp;
  rt::Ref<DailyRewardTutorial> _tutorial;
};

}  // namespace match
