#pragma once

#include "features/level/popups/BasePopUpWithHighScore.h"

namespace match {

// Stands between the tap on a level and its board: which one it is, what it asks for, the stars that are
// there already. There is one for the whole game, shown again for each level.
class PlayLevelPopup : public BasePopUpWithHighScore {
 public:
  PlayLevelPopup();
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void displayPopUp(Callback actionCallback = {}, TweenMotion tweenMotion = {}, Overlay overlay = {},
                    bool pause = true) override;
  // While it's open the player has been led to another level.
  void offerOther();
  // Closes it, if it is open, and begins the level.
  void onBtnClick();

  // While it is off, the play button does nothing.
  bool playEnabled() const { return _playEnabled; }
  void setPlayEnabled(bool enabled) { _playEnabled = enabled; }

 protected:
  rt::Ref<INextToHighScore> makeMainElement() override;
  bool isEnabled(std::string_view button) const override;
  void onDisplayPopUpTweenComplete(const Callback& actionCallback) override;
  void onExitCallback() override;
  void onClosed() override;

 private:
  bool maySeeGrulokLevel();
  void startLevel();

  bool _playEnabled = true;
  std::string _offered;
};

}  // namespace match
