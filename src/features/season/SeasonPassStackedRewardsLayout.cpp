/*
 * Gathers the pass's rewards that can be granted into stacks, shows them as a centred grid of
 * tiles, and claims them with one button. init reads the season once, so the tiles show what was
 * due at that moment, while onClaim leaves the granting to the season's manager. The layout has to
 * be built before the tiles, because they go into a container that is one of its fields.
 */
#include "features/season/SeasonPassStackedRewardsLayout.h"

#include <algorithm>

#include "features/costumes/popups/CostumePicture.h"
#include "features/season/SeasonPassArt.h"
#include "features/season/SeasonPassTracking.h"
#include "ui/layout/LayoutUse.h"
#include "ui/widgets/BaseRewardElement.h"

namespace match {
namespace {

constexpr double TILE = 124, HIGH = 150, LARGEST = 1.1;

struct Stack {
  std::string name, texture;
  int amount;
};

// In the order in which they were reached.
std::vector<Stack> stacksOf(const SeasonPassManager& season) {
  std::vector<Stack> stacks;
  for (const SeasonReward& reward : season.payerSeasonRewards()) {
    if (!season.canBeRewarded(reward)) continue;
    // Each costume is a prize of its own.
    const std::string texture = reward.isCostume()
                                    ? reward.rewardAsset
                                    : SeasonPassArt::getTextureName(reward.rewardName, reward.rewardAsset);
    // getAmount() is 0 for a costume, so it is counted as 1 here.
    const int amount = reward.isCostume() ? 1 : reward.getAmount();
    // Name and picture must both match. Amounts of 5 and 10 with the same two become one stack of
    // 15, at the place of the first.
    const auto same = std::find_if(stacks.begin(), stacks.end(), [&](const Stack& stack) {
      return stack.name == reward.rewardName && stack.texture == texture;
    });
    if (same != stacks.end())
      same->amount += amount;
    else
      stacks.push_back({reward.rewardName, texture, amount});
  }
  return stacks;
}

}  // namespace

const rt::Class& SeasonPassStackedRewardsLayout::type() {
  using Me = SeasonPassStackedRewardsLayout;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.SeasonPassStackedRewardsLayout", SeasonPopup::type())
          .fields<&Me::_rewardsScrollContainer, &Me::_claimBtn>();
  return type;
}
RT_CLASS(SeasonPassStackedRewardsLayout)
USES_LAYOUT(SeasonPassStackedRewardsLayout, "SeasonPassStackedRewardsLayout")

void SeasonPassStackedRewardsLayout::init(bool refresh) {
  buildSeason("SeasonPassStackedRewardsLayout");
  _claimBtn->on<&SeasonPassStackedRewardsLayout::onClaim>("triggered", *this);
  const std::vector<Stack> stacks = stacksOf(_season);
  const int count = static_cast<int>(stacks.size());
  // Rounded up: 4 stacks take one row, 5 take (5 + 3) / 4 = 2. With no stacks the loop is skipped,
  // so nothing is divided by zero rows.
  const int rows = (count + REWARDS_PER_ROW - 1) / REWARDS_PER_ROW;
  for (int i = 0; i < count; ++i) {
    const auto tile = rt::make<BaseRewardElement>(stacks[i].name, stacks[i].amount, stacks[i].texture);
    if (stacks[i].name == "costume")
      CostumePicture::put(*tile->_rewardTexture, stacks[i].texture);
    else
      tile->_rewardTexture->setTexture(_assetManager.getTexture(stacks[i].texture));
    tile->_rewardBg->setVisible(true);
    tile->_rewardCount->setVisible(true);
    tile->_rewardCount->setText('+' + SeasonPassArt::getAmountText(stacks[i].name, stacks[i].amount));
    tile->setPivot(tile->width() / 2, tile->height() / 2);
    // Up to two rows get 1.1, three get 1 and four get 0.75, which keeps the rows within 3 * HIGH.
    tile->setScale(std::min(LARGEST, 3.0 / rows));
    // A short last row is centred by its own count. With 6 stacks it holds 2, which at scale 1.1
    // lie at -0.5 and 0.5 times 136.4, or -68.2 and 68.2.
    const int row = i / REWARDS_PER_ROW, inRow = std::min(REWARDS_PER_ROW, count - row * REWARDS_PER_ROW);
    tile->setPosition((i % REWARDS_PER_ROW - (inRow - 1) / 2.0) * TILE * tile->scale(),
                      (row - (rows - 1) / 2.0) * HIGH * tile->scale());
    _rewardsScrollContainer->addChild(tile);
  }
  EventPopup::init(refresh);
}

void SeasonPassStackedRewardsLayout::onClaim() {
  // Comes first, so that a second tap during the closing doesn't claim again.
  _claimBtn->setEnabled(false);
  _season.claimRewards();
  SeasonPassTracking::track(_season, SeasonPassTracking::CLAIMED_FROM_STACKED_REWARDS);
  closePopUp();
}

}  // namespace match
