#pragma once

#include <cstdint>

#include "runtime/controls/Button.h"
#include "runtime/text/TextField.h"
#include "ui/BaseUiElement.h"

namespace match {

class BasePopUpWithHighScore;

// Asks the player below a level's popup to join their friends. It says "closePopup" when they have, which is
// to close that popup.
class HighScoreConnectFB : public BaseUiElement {
 public:
  static constexpr std::string_view CLOSE_POPUP = "closePopup";
  // With friends; to see whether one was beaten; to tell them of the level. The last two are paid for.
  enum Style : uint8_t { CONNECT_WITH_FRIEND, CONNECT_CHECK_BEAT_FRIEND, CONNECT_FOR_SHARE_TO_FRIEND };

  explicit HighScoreConnectFB(Style style = CONNECT_WITH_FRIEND, BasePopUpWithHighScore* popup = nullptr);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // While it is off, the button does nothing.
  bool connectEnabled = true;

 protected:
  void onDispose() override;

 private:
  void onConnectFB();
  void onSaveProgress();
  void onReady();
  void waitForReady();
  void enablePlay(bool isEnabled) const;

  const Style _style;
  const rt::Weak<BasePopUpWithHighScore> _popup;
  rt::Ref<rt::Button> _connectButton;
  rt::Ref<rt::TextField> _buttonText, _coinNumber;
  rt::Ref<rt::DisplayObject> _coinBg, _badge, _goldFace;
};

}  // namespace match
