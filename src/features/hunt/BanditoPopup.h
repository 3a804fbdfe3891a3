#pragma once

#include "features/events/views/EventPopup.h"
#include "features/hunt/WantedBanditosEventInstance.h"

namespace match {

// All that there is to say of a bandit: he is wanted, he gets away if the player leaves now, he is caught,
// and he has got away.
class BanditoPopup final : public EventPopup {
 public:
  struct Look {
    std::string_view name, layout, bodyKey;
  };
  static constexpr Look WANTED{"WantedBanditosPopup", "WantedBanditoPopupLayout", "bandit_wanted_body"},
      ARE_YOU_SURE{"WantedBanditosAreYouSure", "WantedBanditosAreYouSurePopupLayout", "bandit_sure_body"},
      CAUGHT{"WantedBanditosCaughtPopup", "WantedBanditosCaughtPopupLayout", "bandit_great_work"},
      ESCAPED{"WantedBanditosEscapedPopup", "WantedBanditosEscapedPopupLayout", "bandit_has_escaped"};

  // `goOn` is what the button does; `leave` what every other way out does, where there is one.
  BanditoPopup(const Look& look, WantedBanditosEventInstance& hunt, Callback goOn, Callback leave);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  std::string getPopupName() const override { return std::string(_look.name); }

 protected:
  void init(bool refresh = false) override;
  void onOverlay(rt::Event& event) override;
  void openSound() override;
  void onExit() override;
  void nativeBackButtonClosePopup() override;

 private:
  bool isCaught() const { return _look.name == CAUGHT.name; }
  bool isQuestion() const { return _look.name == ARE_YOU_SURE.name; }

  const Look _look;
  const rt::Ref<WantedBanditosEventInstance> _hunt;
  const Callback _goOn;
  const std::vector<RewardDef> _taken;
  rt::Ref<RewardSpots> _prizes;
  bool _isConfettiPlayed = false;

  rt::Ref<rt::Button> _playOnBtn;
  rt::Ref<rt::TextField> _banditoText, _timer;
  rt::Ref<rt::Container> _bandits, _rewards;
};

}  // namespace match
