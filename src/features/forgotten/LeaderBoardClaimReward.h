#pragma once

#include "features/events/views/EventPopup.h"
#include "features/forgotten/EOCLeaderboardEventManager.h"

namespace match {

// A board has ended: the player's place, and what it has brought. That is theirs before this is seen, however
// they leave.
class LeaderBoardClaimReward final : public EventPopup {
 public:
  explicit LeaderBoardClaimReward(EOCLeaderboardEventManager::Prize prize)
      : EventPopup("event_competition", {}), _prize(std::move(prize)) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;
  void openSound() override;

 private:
  void showReward(rt::Container& slot, const rt::Value& reward);
  void explainRandom(rt::Container& slot, rt::DisplayObject& picture);

  const EOCLeaderboardEventManager::Prize _prize;
  rt::Ref<rt::Button> _greenBtn;
  rt::Ref<rt::TextField> _titleReward;
  rt::Ref<rt::DisplayObject> _randomPointer;
};

}  // namespace match
