#pragma once

#include "features/collection/CollectionEventInstance.h"
#include "features/events/views/EventPopup.h"
#include "runtime/core/Log.h"

namespace match {

// Wickwright tells what is collected these days, or cheers because everything is there.
class CollectionEventPopup final : public EventPopup {
 public:
  using State = std::string_view;
  static constexpr State EVENT_ON = "event_on", CLAIM_REWARDS = "claim_rewards";

  // The green button begins a level, or claims at once; the rest is applause. `greenKey` is what it says
  // where it does something else.
  CollectionEventPopup(State state, CollectionEventInstance& event, Callback greenCallback,
                       Callback exitCallback = {}, std::string_view greenKey = "play");
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  std::string getPopupName() const override { return rt::join("CollectionEventPopup_", _state); }

 protected:
  void init(bool refresh = false) override;
  void onOverlay(rt::Event& event) override;
  void openSound() override;
  void onClosed() override;

 private:
  bool isWon() const { return _state == CLAIM_REWARDS; }
  // On all images of that name.
  void showPictures(std::string_view name, const std::string& texture) const;
  std::string bodyText() const;
  void onGreen();

  const State _state;
  const rt::Ref<CollectionEventInstance> _event;
  const Callback _greenCallback;
  const std::string_view _greenKey;
  // The event may be over by the time that this is drawn anew.
  const std::vector<RewardDef> _promised;
  rt::Ref<RewardSpots> _prizes;
  bool _isClaimed = false, _isConfettiPlayed = false;

  rt::Ref<rt::Button> _greenButton;
  rt::Ref<rt::TextField> _goButtonText, _eventHeader, _eventBody, _eventTimerText, _progressBarText;
  rt::Ref<rt::Container> _progressBarContainer, _rewards;
  rt::Ref<rt::DisplayObject> _eventTimer, _claimFx;
};

}  // namespace match
