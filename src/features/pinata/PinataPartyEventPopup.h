#pragma once

#include "features/events/views/EventPopup.h"
#include "runtime/motion/Timeline.h"

namespace match {

class PinataPartyInstance;

// The pinata, how many boosters it has taken, and which ones count. Its button leads to a level that offers
// one, or breaks the pinata when it has had enough. There is nothing to show without the event.
class PinataPartyEventPopup final : public EventPopup {
 public:
  explicit PinataPartyEventPopup(Callback exitCallback = {});
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override;
  void init(bool refresh = false) override;

 private:
  void showBoosters();
  void showMeter();
  void onFilled();
  void onGo();
  void onClaim();

  const rt::Ref<PinataPartyInstance> _event;
  const bool _isWon;
  rt::Ref<rt::Button> _exitBtn, _goBtn;
  rt::Ref<rt::TextField> _timerTxt, _amountTxt, _useText;
  rt::Ref<rt::Container> _rewardContainer, _meterContainer, _boosterContainer, _glowContainer;
};

}  // namespace match
