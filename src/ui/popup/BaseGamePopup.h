#pragma once

#include <functional>
#include <string>
#include <vector>

#include "runtime/controls/Button.h"
#include "runtime/controls/Popup.h"
#include "runtime/controls/TextInput.h"
#include "ui/layout/LaidOut.h"
#include "ui/layout/LayoutUtils.h"
#include "ui/popup/PopupTweenSpec.h"
#include "ui/popup/VSPopUpManager.h"
#include "ui/text/VSTextField.h"

namespace rt {
class Quad;
}

namespace match {

// Every popup of the game. It darkens the screen and pauses the level, comes with a sound, and closes by its
// own buttons, by the back key, and when the game moves on to another screen. However it closes, it does so
// once, and the game goes on. A popup may be shown again and again, and builds its content anew each time.
//
// A subclass says in `init` what it shows and calls the base last. PushNoteOptinPopup is the one to copy.
class BaseGamePopup : public LaidOut<rt::Popup> {
 public:
  static constexpr double TWEEN_DURATION_SECONDS = 0.25;
  using Callback = std::function<void()>;
  using Steps = std::vector<PopupTweenSpec>;
  using TweenMotion = std::function<Steps(BaseGamePopup& popup, double useScale)>;
  using Overlay = rt::PopupLayer::OverlayFactory;

  // ## How popups come and go
  static Steps NoTween(BaseGamePopup& popup, double useScale = 1);
  static Steps GrowAndAppear(BaseGamePopup& popup, double useScale = 1);
  static Steps ShrinkAndDisappear(BaseGamePopup& popup, double useScale = 1);
  static Steps TweenInFromRight(BaseGamePopup& popup, double useScale = 1);
  static Steps TweenOutToLeft(BaseGamePopup& popup, double useScale = 1);
  static Steps TweenInFromBottom(BaseGamePopup& popup, double useScale = 1);
  static Steps TweenOutToBottom(BaseGamePopup& popup, double useScale = 1);
  // One child after the other, the topmost first.
  static Steps TweenInFromTopChildren(BaseGamePopup& popup, double useScale = 1);
  static Steps TweenOutToBottomChildren(BaseGamePopup& popup, double useScale = 1);
  static Steps TweenInFromTop(BaseGamePopup& popup, double useScale = 1);

  explicit BaseGamePopup(bool androidBackButtonEnabled = true);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // Nothing happens while it is open. `actionCallback` runs when it has come in.
  virtual void displayPopUp(Callback actionCallback = {}, TweenMotion tweenMotion = {}, Overlay overlay = {},
                            bool pause = true);
  // What goes leaves its dark behind: the next popup takes it over, or else it lifts after `wait` seconds.
  static void leaveDark(const rt::Quad& from, double wait = 0);
  // The next popup comes so late: what was left dark waits for it.
  static void holdDark(double seconds);
  // Its name on the stage.
  static constexpr std::string_view LEFT_DARK = "leftDark";
  // The next showing mustn't be interrupted. It counts as such until it begins to close.
  BaseGamePopup& withPriority();
  // Nothing happens once it closes. When it has gone, `actionCallback` runs, or the popup's own
  // `onExitCallback` where there is none, and `closedCallback` last of all.
  virtual void closePopUp(Callback actionCallback = {}, TweenMotion tweenMotion = {},
                          Callback closedCallback = {});
  void togglePopUp(Callback actionCallback = {}, TweenMotion openTweenMotion = {},
                   TweenMotion closeTweenMotion = {});
  // The back key was pressed while it was on top.
  virtual void nativeBackButtonClosePopup() { closePopUp(); }

  bool androidBackButtonEnabled() const { return _androidBackButtonEnabled; }
  // Whether it holds the level still.
  bool pausesGame() const { return _isPaused; }
  bool isInitialized() const { return _isInitialized && isOpen(); }
  bool hasPriority() const { return _hasPriority && isOpen() && !isClosing(); }
  // Whether it is what the player deals with, rather than something that passes by.
  virtual bool isCurrent() const { return isInitialized(); }
  // For the analysts.
  virtual std::string getPopupName() const { return std::string(classInfo().bareName()); }

  void trackClick(std::string_view click_cd = {});
  virtual void onButtonClick(std::string_view click_cd) { trackClick(click_cd); }

 protected:
  // Builds the content; `refresh` when the stage has got another size.
  virtual void init(bool refresh = false);
  virtual void refresh();
  virtual void centerPopUp();
  // The scale that fits it to the stage.
  virtual double baseScale() const;
  // The scenes whose pictures it needs: `assets` if it opens from another popup, since they were there
  // otherwise.
  virtual std::vector<std::string> getLoadingAssets(std::vector<std::string> assets = {}) const;
  virtual void openSound();
  // More to tell with each click.
  virtual rt::Value getTrackData() const { return rt::Value::object(); }

  // ## For `init`: makes what stands in the popup's layout. Throws when the layout has no such entry.
  // Pictures, and buttons that are nothing but a picture. Those whose picture is missing are left out.
  void place(std::initializer_list<std::string_view> entries);
  template <class T>
  rt::Ref<T> place(std::string_view entry, const rt::Value::List& arguments = {}) {
    rt::Ref<T> made = LayoutUtils::initAsset<T>(entry, layout(entry), *this, arguments);
    return made ? made : complain(entry);
  }
  // Something of the popup's own, at the place of an entry.
  template <class T>
  rt::Ref<T> place(std::string_view entry, rt::Ref<T> object) {
    LayoutUtils::initAssetWith(entry, layout(entry), *this, object);
    return object;
  }
  const SubObject& entry(std::string_view name) const;
  // Numbers look the same in every language.
  rt::Ref<VSTextField> placeText(std::string_view entry, std::string text, std::string_view font, double size,
                                 bool isNumber = false);

  void initListeners() override;
  void removeListeners() override;
  void disableResizeListener();
  // Some buttons of layouts call these by name.
  virtual void onExit() { closePopUp(); }
  virtual void onCloseButton();
  virtual void onStartGame() { closePopUp(); }
  virtual void onClosePopups() { closePopUp(); }
  virtual void onResize();
  virtual void onTexturesRestored() {}
  virtual void onOverlay(rt::Event& event);
  // It has come in: the opener's action runs, then what subclasses add.
  virtual void onDisplayPopUpTweenComplete(const Callback& actionCallback);

  // Starts the steps; `ended` comes with the longest one, or with the last one of the list.
  rt::Tween runTweens(const Steps& steps, Callback ended, bool byLast = false);

  void prepare(Call ready) override;
  void build() override;
  void onLeave() override;
  void onClosed() override;

  rt::EventDispatcher& _notificationDispatcher;
  // The cross in the corner, for layouts that have one of that name.
  rt::Ref<rt::Button> _exitButton;
  double _overlayAlpha = 0.8;
  double _fullScale = 1;
  // Fills a stage that is larger than it, and never shrinks.
  bool _growsToStage = false;
  bool _androidBackButtonEnabled;

 private:
  // The popup's layout, which has that entry.
  const Layout* layout(std::string_view entry) const { return this->entry(entry), _layout.get(); }
  [[noreturn]] std::nullptr_t complain(std::string_view entry) const;
  void listenToScreens();
  void listenToOverlay();

  bool _isPaused = false, _isInitialized = false, _hasPriority = false, _resizeAfterTweenFlag = false;
  // Whoever was being written into when it opened.
  rt::Weak<rt::TextInput> _focus;
};

}  // namespace match
