#pragma once

#include "features/level/popups/BasePopUpWithHighScore.h"

namespace match {

// A level is won: on to the next one, with or without telling friends, or back to the map. The screen gives
// `animate` to `displayPopUp`.
class LevelCompletedPopup : public BasePopUpWithHighScore {
 public:
  LevelCompletedPopup();
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // Below it, unless something else was shown before it.
  bool hasOffer = true;
  // It has come in: the applause.
  void animate();
  void closePopUp(Callback actionCallback = {}, TweenMotion tweenMotion = {},
                  Callback closedCallback = {}) override;

 protected:
  void prepare(Call ready) override;
  rt::Ref<INextToHighScore> makeMainElement() override;
  void init(bool refresh = false) override;
  void centerPopUp() override;
  double extraHeight() const override;
  HighScoreElement::Style highScoreStyle() const override;
  void onExitCallback() override;
  void onClosed() override;

 private:
  void onLeftBtnClick();
  void onRightBtnClick();
  void trackWay(std::string_view way);
  void leave(std::string_view way);
  void claimRewards();

  // Where to go when the level's rewards have been shown.
  std::string_view _way;
  // What the win has moved, and an offer; both may be none.
  rt::Ref<BaseUiElement> _summary, _offer;
};

}  // namespace match
