#pragma once

#include "features/events/views/EventPopup.h"

namespace match {

// The player has risen to a new rank, in whichever competition.
class PVPCollectionEventRankChangePopup final : public EventPopup {
 public:
  explicit PVPCollectionEventRankChangePopup(int rank) : EventPopup("event_competition", {}), _rank(rank) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;
  void openSound() override;

 private:
  const int _rank;
  bool _isConfettiThrown = false;
  rt::Ref<rt::Image> _oldBadge, _rankBadge;
  rt::Ref<rt::DisplayObject> _confetti;
  rt::Ref<rt::Button> _greenButton;
};

}  // namespace match
