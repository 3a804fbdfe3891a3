#pragma once

#include "features/events/views/EventPopup.h"

namespace match {

class PinataPartyInstance;

// The pinata breaks, and out comes what the player has won: theirs from the first moment on. It goes by
// itself, or with a touch.
class SpecialPinataPopup final : public EventPopup {
 public:
  // Claims the prize.
  explicit SpecialPinataPopup(PinataPartyInstance& event, Callback closed = {});
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;
  void onDisplayPopUpTweenComplete(const Callback& actionCallback) override;
  void onOverlay(rt::Event& event) override;

 private:
  void leave() { closePopUp(_exitCallback, ShrinkAndDisappear); }

  const rt::Ref<PinataPartyInstance> _event;
  const std::vector<RewardDef> _won;
  rt::Ref<rt::Container> _pinataContainer, _rewardsContainer;
};

}  // namespace match
