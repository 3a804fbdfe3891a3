#pragma once

#include "features/competitions/PVPCollectionEventInstance.h"
#include "features/events/views/EventPopup.h"
#include "runtime/controls/ScrollContainer.h"

namespace match {

// What is collected in this competition: how much of it lets the player in, or which ranks there are to
// climb.
class PVPCollectionEventPopup final : public EventPopup {
 public:
  explicit PVPCollectionEventPopup(PVPCollectionEventInstance& instance);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;

 private:
  void showGoal();
  void onGreen();

  const rt::Ref<PVPCollectionEventInstance> _instance;
  rt::Ref<RewardSpots> _prizes;
  rt::Ref<rt::DisplayObject> _phaseOneStyle, _phaseTwoStyle;
  rt::Ref<rt::Image> _collectObjectImage;
  rt::Ref<rt::Container> _progressBarContainer, _rewards;
  rt::Ref<rt::TextField> _progressBarText, _phaseOneEventText, _phaseTwoEventText, _timerText;
  rt::Ref<rt::Button> _greenButton;
};

}  // namespace match
