#pragma once

#include "features/Singleton.h"
#include "model/Board.h"
#include "ui/popup/BaseBannerSlider.h"

namespace match {

// Slides over the board before a level: a friend, what is asked for, and a line on how. It goes by itself, or
// when it's touched; then the level begins. Each level gets a new one.
class LevelStartSlider : public BaseBannerSlider {
 public:
  LevelStartSlider();
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void displayPopUp(Callback actionCallback = {}, TweenMotion tweenMotion = {}, Overlay overlay = {},
                    bool pause = true) override;

 protected:
  void init(bool refresh = false) override;
  void centerPopUp() override;
  void openSound() override;
  void onStartGame() override;
  void onFirstClose() override;

 private:
  void showFriend();
  void startLevel();

  Singleton& _singleton = Singleton::instance();
  GameQuestions& _questions = _singleton.questions();
  Board& _board;
  // Another level has come, with a banner of its own.
  bool _isOvertaken = false;
  rt::Ref<rt::Container> _characters, _bg, _ribbon, _behindDlgFx;
  rt::Ref<rt::DisplayObject> _objective;
  rt::Ref<rt::TextField> _textBody;
};

}  // namespace match
