#pragma once

#include "features/competitions/PVPRaceEventInstance.h"
#include "features/competitions/PVPRankingPopup.h"

namespace match {

// The race as it stands: everybody on a lane of their own.
class PVPRaceEventTrackPopup final : public PVPRankingPopup {
 public:
  explicit PVPRaceEventTrackPopup(PVPRaceEventInstance& instance) : _instance(&instance) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;

 private:
  void addLanes();
  void onAbout();
  void onOver();

  const rt::Ref<PVPRaceEventInstance> _instance;
  rt::Ref<rt::ScrollContainer> _rows;
  rt::Ref<rt::Button> _aboutBtn;
};

}  // namespace match
