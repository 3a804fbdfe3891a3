#pragma once

#include "features/chest/PiggyBankFigure.h"
#include "features/chest/PiggyBankManager.h"
#include "features/events/views/EventPopup.h"

namespace match {

// The chest: what it is for, what it costs once there is enough in it, and the coins when they have been
// bought.
class PiggyBankSaleChestPopUp final : public EventPopup {
 public:
  using State = PiggyBankManager::State;

  // Below its minimum the chest is only explained, whatever `state` says.
  PiggyBankSaleChestPopUp(State state, int coins);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;
  void onDisplayPopUpTweenComplete(const Callback& actionCallback) override;

 private:
  std::string bodyText() const;
  void showFilling();
  void showTreasure(bool isOpen);
  void onGreen();

  const State _state;
  const int _coins;

  rt::Ref<rt::Button> _greenBtn;
  rt::Ref<rt::TextField> _greenText, _description, _timer, _currentCoins;
  rt::Ref<rt::Container> _piggyAmin, _progressBarContainer;
  rt::Ref<rt::DisplayObject> _eventTimer, _lock;
  rt::Ref<PiggyBankFigure> _treasure;
};

}  // namespace match
