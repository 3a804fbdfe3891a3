#pragma once

#include "features/events/views/EventPopup.h"
#include "features/fiesta/EpicFiestaEventInstance.h"
#include "runtime/core/Log.h"

namespace match {

// All that the fiesta has to say: that it has begun, that it's won, what leaving one of its levels costs, and
// that a lost one leads back to the first.
class EpicFiestaPopup final : public EventPopup {
 public:
  using State = std::string_view;
  static constexpr State EVENT_ON = "EVENT_START", CLAIM_REWARDS = "EVENT_FINISHED", QUIT = "EVENT_QUIT",
                         FAIL = "EVENT_FAILED";

  // It shows the event as it stands now. Each button has a call of its own: green, red, and the cross.
  EpicFiestaPopup(State state, EpicFiestaEventInstance& event, Callback greenCallback,
                  Callback redCallback = {}, Callback exitCallback = {});
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  std::string getPopupName() const override { return rt::join("EpicFiestaPopup_", _state); }

 protected:
  void init(bool refresh = false) override;
  void onOverlay(rt::Event& event) override;
  void onClosed() override;

 private:
  bool isWon() const { return _state == CLAIM_REWARDS; }
  bool isLost() const { return _state == QUIT || _state == FAIL; }
  void showRewards();
  void onGreen();
  void onRed();

  const State _state;
  const rt::Ref<EpicFiestaEventInstance> _event;
  const Callback _greenCallback, _redCallback;
  const std::vector<RewardDef> _promised;
  const int _levelCount, _currentLevel;
  rt::Ref<RewardSpots> _prizes;
  // What waits on the map comes only after some of its answers.
  bool _isClaimed = false, _isConfettiPlayed = false, _dispatchClosePopup = false;

  rt::Ref<rt::Button> _greenButton, _redButton;
  rt::Ref<rt::TextField> _epicHeader, _epicBody, _epicTimerText, _greenText;
  rt::Ref<rt::Container> _progressCenter, _rewards;
  rt::Ref<rt::DisplayObject> _epicTimer, _claimFx;
};

}  // namespace match
