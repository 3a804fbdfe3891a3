#pragma once

#include "animation/AnimationFactory.h"
#include "features/title/AgeGate.h"
#include "features/title/LoadingTipsElement.h"
#include "features/title/TitleConnect.h"
#include "runtime/controls/Button.h"
#include "runtime/text/TextField.h"
#include "ui/UiKit.h"
#include "ui/widgets/LoaderMeter.h"

namespace match {

// The friends behind their counter. As the title it waits for the player, and sends "complete" when the game
// may go on; its owner then takes it away. Without a button it covers a screen whose pictures are still on
// their way, and has a tip for those who wait longer than a moment.
class LoadingGameScreen : public rt::Container {
 public:
  // The first one of a run is `fromMainGame`: it begins without the friends, whose pictures aren't there yet.
  explicit LoadingGameScreen(bool hasPlayButton = false, bool fromMainGame = false);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  // Without an age nobody goes on.
  static bool hasToAskAge();

  // From 0 to 1.
  void updateProgress(double value);
  // Everything is there.
  void completeLoad();
  // Lets the player go on, or goes on by itself where there is no button.
  void postLoadActions();
  // Fades, and is gone.
  void leave();

 protected:
  void onCreated() override;
  void onDispose() override;

 private:
  void playMusic();
  void addPicture();
  void addAnimLayout();
  void enter();
  void startIdles();
  void addMeter();
  void addTip();
  void askOrLetPlay();
  void askForReminders() const;
  void askConsent();
  void onPopupClosed();
  void askAge();
  void onAge();
  void addPlayButton();
  void addConnectButton();
  void onConnected();
  void countBuild();
  const SubObject& playSpot() const;
  void place();
  void onResize();
  void onPlay();
  void complete();

  const bool _hasPlayButton, _fromMainGame;
  UiKit& _ui = UiKit::instance();
  const rt::Ref<AnimationToolkit> _toolkit = rt::make<AnimationToolkit>(_ui.engine, _ui.assets);
  const rt::Ref<AnimationFactory> _animations = rt::make<AnimationFactory>(*_toolkit);
  rt::Ref<Layout> _layout;
  rt::Ref<rt::Image> _picture;
  rt::Ref<rt::Container> _animLayout;
  rt::Ref<LoaderMeter> _meter;
  rt::Ref<LoadingTipsElement> _tip;
  rt::Ref<AgeGate> _ageGate;
  rt::Ref<TitleConnect> _connect;
  bool _assetsLoaded = false, _isComplete = false;
  // The version counts as played while the questions still wait.
  bool _asksAge = false, _isNewBuild = false;

  // Given by the layouts.
  rt::Ref<rt::Container> _solenneTop, _ravellTop, _dravoTop;
  rt::Ref<rt::DisplayObject> _titleLogo;
  rt::Ref<rt::Button> _genericButton;
  rt::Ref<rt::TextField> _genericButtonText;
};

}  // namespace match
