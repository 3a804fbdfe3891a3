#pragma once

#include "ui/popup/BaseGamePopup.h"

namespace match {

// What costumes are, told once before the first part can be won, and whenever the player asks.
class CostumesPopUp : public BaseGamePopup {
 public:
  explicit CostumesPopUp(bool showTutorial = false) : _showTutorial(showTutorial) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;
  void onDisplayPopUpTweenComplete(const Callback& actionCallback) override;
  void onClosed() override;

 private:
  const bool _showTutorial;
  rt::Ref<rt::TextField> _eventBody;
  rt::Ref<rt::DisplayObject> _energyIcon;
  rt::Ref<rt::Button> _greenButton;
};

}  // namespace match
