#pragma once

#include <vector>

#include "features/events/views/EventPopup.h"
#include "features/forgotten/LeaderBoardTabElement.h"
#include "runtime/controls/ScrollContainer.h"

namespace match {

// The ranking of those who win forgotten levels, as the server told it last.
class LeaderBoardBasePopUp final : public EventPopup {
 public:
  LeaderBoardBasePopUp(EOCLeaderboardInstance& board, Callback exitCallback = {});
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;

 private:
  using Row = rt::Ref<LeaderBoardTabElement>;

  // Below each other; the place of the player's own row, or 0.
  double addRows(const rt::Value& users, rt::Container& list);
  void showTab(bool rewards);

  const rt::Ref<EOCLeaderboardInstance> _board;
  std::vector<Row> _rows;
  bool _areRewardsShown = false;

  rt::Ref<rt::ScrollContainer> _inTopTenScroller, _notInTopTenScroller;
  rt::Ref<rt::Container> _notInTopTenContainer, _topThreeLayout;
  rt::Ref<rt::Button> _rankTabButton, _rewardsTabButton;
  rt::Ref<rt::DisplayObject> _rankTabGFX, _rewardsTabGFX;
};

}  // namespace match
