#pragma once

#include "runtime/controls/Button.h"
#include "ui/popup/BaseGamePopup.h"

namespace match {

// There is a newer version. A forced update has no other way out than the store.
class UpdateGamePopUp : public BaseGamePopup {
 public:
  explicit UpdateGamePopUp(bool forceUpdate = false)
      : BaseGamePopup(!forceUpdate), _forceUpdate(forceUpdate) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // Runs however it closes.
  UpdateGamePopUp& closeCallback(Callback callback);

 protected:
  void init(bool refresh = false) override;
  void onExit() override;
  void onStartGame() override {}
  void onClosePopups() override {}
  void onOverlay(rt::Event&) override {}
  void onClosed() override;

 private:
  void onUpdate();

  const bool _forceUpdate;
  Callback _closeCallback;
  rt::Ref<rt::Button> _updateButton;
};

}  // namespace match
