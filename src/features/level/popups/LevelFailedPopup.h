#pragma once

#include "features/level/popups/BasePopUpWithHighScore.h"

namespace match {

// A level is lost: another try, or back to the map.
class LevelFailedPopup : public BasePopUpWithHighScore {
 public:
  LevelFailedPopup();
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  // A row of wins is in danger. The map offers to save it, so there is no other try from here.
  static bool isStreakAtStake();

  // Leaves the level, whether or not the popup was shown.
  void handleExit();

 protected:
  rt::Ref<INextToHighScore> makeMainElement() override;
  void onExitCallback() override { handleExit(); }
  void openSound() override;
  void onDisplayPopUpTweenComplete(const Callback& actionCallback) override;

 private:
  void onBtnClick();
  void leaveGrulokLevel();
};

}  // namespace match
