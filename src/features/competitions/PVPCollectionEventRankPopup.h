#pragma once

#include "features/competitions/PVPCollectionEventInstance.h"
#include "features/competitions/PVPRankRow.h"
#include "features/competitions/PVPRankingPopup.h"

namespace match {

// Who has collected the most. The player's row climbs to its new place, and then stays in sight wherever the
// list is scrolled to. When all is over it's a last look, without a clock.
class PVPCollectionEventRankPopup final : public PVPRankingPopup {
 public:
  PVPCollectionEventRankPopup(PVPCollectionEventInstance& instance, bool isOver);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;

 private:
  void addRows();
  void climb(int before);
  void pin();

  const rt::Ref<PVPCollectionEventInstance> _instance;
  const bool _isOver;
  std::vector<rt::Ref<PVPRankRow>> _rows;
  int _own = -1;
  bool _isClimbing = false;
  rt::Ref<rt::Image> _collectObjectImage;
  rt::Ref<rt::ScrollContainer> _rankScrollContainer;
};

}  // namespace match
