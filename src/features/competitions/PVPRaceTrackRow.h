#pragma once

#include "features/competitions/PVPEventInstance.h"
#include "runtime/stage/Image.h"
#include "runtime/text/TextField.h"
#include "ui/BaseUiElement.h"

namespace match {

// A lane of the race. Whoever runs there comes as far as their wins reach, measured by the leader's.
class PVPRaceTrackRow final : public BaseUiElement {
 public:
  PVPRaceTrackRow(const PVPEventInstance::Rank& rank, int band, int leadersWins);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 private:
  void run(double share, int place);
  void addDust(rt::Container& place);
  void pulse();

  rt::Ref<rt::Image> _badgeImage, _avatarImage, _chestImage;
  rt::Ref<rt::DisplayObject> _rays, _currentPlayerTrackRow;
  rt::Ref<rt::Container> _Pigs_container, _backGroundContainer;
  rt::Ref<rt::TextField> _winsTxt;
};

}  // namespace match
