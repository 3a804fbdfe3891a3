#pragma once

#include "features/forgotten/EOCLeaderboardInstance.h"
#include "features/panel/SocialPanelTab.h"
#include "runtime/controls/Button.h"
#include "runtime/text/TextField.h"

namespace match {

// The side panel's page of the forgotten levels: the player's place, and what it would bring.
class SocialPanelLeaderboardTab final : public SocialPanelTab {
 public:
  static constexpr double REWARD_SIZE = 100, REWARD_GAP = 30;

  using SocialPanelTab::SocialPanelTab;
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void addSelfToLayout(rt::Container& mainLayout) override;
  void setOpen(bool open) override;

  struct Tile {
    int x = 0, width = 0;
  };
  // So many side by side in a row of that width.
  static std::vector<Tile> arrange(size_t count, double room);

 private:
  void showPlace();
  void addRewards(const rt::Value& rewards);
  void onTimer();
  void onGreen();

  rt::Ref<EOCLeaderboardInstance> _board;
  std::vector<rt::Ref<rt::DisplayObject>> _tiles;
  rt::Ref<rt::Container> _leaderBoardContainer, _rankedNumber, _potentialRewards, _noRewards;
  rt::Ref<rt::TextField> _noConnectionText;
  rt::Ref<rt::Button> _greenBtn, _helpBtn;
};

}  // namespace match
