#pragma once

#include "features/competitions/PVPRaceEventInstance.h"
#include "features/events/views/EventPopup.h"

namespace match {

// What a race is about: the prizes for whoever joins in, or which ranks there are to climb.
class PVPRaceEventPopUp final : public EventPopup {
 public:
  explicit PVPRaceEventPopUp(PVPRaceEventInstance& instance);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;

 private:
  void showPrizes(const rt::Container& places);
  void onPlay();

  const rt::Ref<PVPRaceEventInstance> _instance;
  rt::Ref<RewardSpots> _prizes;
  rt::Ref<rt::Container> _phase1, _phase2;
  rt::Ref<rt::Image> _runner;
  rt::Ref<rt::TextField> _timerText;
};

}  // namespace match
