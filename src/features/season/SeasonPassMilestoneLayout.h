#pragma once

#include "runtime/controls/Button.h"
#include "runtime/stage/Image.h"
#include "runtime/text/TextField.h"
#include "ui/BaseUiElement.h"

namespace match {

class SeasonPassManager;
struct SeasonReward;

// One milestone in the list of the season's screen: its number, what everybody gets there, and what the pass
// adds. A tap on the latter offers the pass.
class SeasonPassMilestoneLayout final : public BaseUiElement {
 public:
  // `free` may be none. The first one that only the pass pays says so.
  SeasonPassMilestoneLayout(const SeasonReward* free, const SeasonReward& payer, bool isFirstBonus);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  static constexpr double WIDTH = 600, HEIGHT = 150;
  // The light around a prize takes no room.
  double height() const override { return HEIGHT; }

  // As things stand. While a new milestone is celebrated, what it has brought is still `heldBack`.
  void update(bool heldBack = false);
  // Around the milestone that is being filled.
  void setLineVisible(bool visible);
  void animatedLine(bool fadeOut);
  // The way to the next one opens.
  void animatedMilestoneEnabled();

 protected:
  void onCreated() override;

 private:
  bool isReached() const;
  bool isBonus() const;
  void showReward(rt::Container& cell, const SeasonReward& reward, bool heldBack) const;
  // Its tick comes down on it like a stamp.
  static void celebrate(rt::Container& cell, rt::DisplayObject& tick);
  void showPicture(rt::Container& cell, const SeasonReward& reward) const;
  void fade(rt::DisplayObject& object, double from, double to) const;

  const SeasonPassManager& _season;
  const SeasonReward* const _free;
  const SeasonReward& _payer;
  const bool _isFirstBonus;
  rt::Ref<rt::TextField> _chainLevelTxt;
  rt::Ref<rt::Container> _levelBackground, _line_season_pass, _rewardModelFree;
  rt::Ref<rt::Image> _rewards_path_seasonpass, _locked_rewards_path_seasonpass, _line;
  rt::Ref<rt::Button> _rewardModelPayer;
};

}  // namespace match
