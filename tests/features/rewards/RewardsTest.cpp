/*
 * Follows rewards from the config to the player. The manager first turns a config into a list,
 * leaving out what nobody keeps and bringing times to seconds, and then claims that list for an
 * event, its start and a tier. A claim goes through the ledger, so a second one for the same three
 * gives nothing, and each thing given is told to the tracking, which the fixture records.
 */
#include "features/rewards/RewardFixture.h"
#include "features/rewards/RewardUtil.h"
#include "model/types/BoosterType.h"
#include "runtime/core/Json.h"

namespace match {
namespace {

using rt::Value;
using Unit = RewardsManager::LivesUnit;

struct RewardsTest : RewardFixture {
  RewardsTest() {
    user->setLollipops(0);
    questions.trackEvent.answer(*this->bus,
                                [this](std::string_view, const Value& record) { told.push_back(record); });
  }
  // One line for each reward, "type quantity image", in the order of the list.
  std::string shown(const char* config, Unit unit = Unit::MILLISECONDS) const {
    std::string text;
    for (const RewardDef& each : rewards->generateRewardsArray(rt::parseJson(config), unit))
      text += rt::join(each.type, ' ', each.quantity(), ' ', each.imageName, '\n');
    return text;
  }
  std::vector<Value> told;
};

TEST_F(RewardsTest, ShowWhatWillBeGiven) {
  EXPECT_EQ(shown(R"({"coins": 50, "rainbow": 2, "unlimited_bomb": 600, "castle": 1, "coins_of_old": 3})"),
            "coins 50 generic_coin\nrainbow 2 add_rainbow_booster\nunlimited_bomb 600 unlimited_bomb\n");
  EXPECT_EQ(
      shown(
          R"({"costume": ["pirate_1", "any"], "mystery_tower_key": 1, "random_piece_chest": 3, "coins": 0})"),
      "")
      << "nobody keeps these yet";
  // Each source counts lives without end in its own way.
  const struct {
    // The same two hours each time: 7200000 / 1000, 120 * 60 and 2 * 3600 are all 7200 seconds.
    Unit unit;
    const char* config;
  } hours[] = {{Unit::MILLISECONDS, R"({"unlimited_lives": 7200000})"},
               {Unit::MINUTES, R"({"unlimited_lives": 120})"},
               {Unit::HOURS, R"({"unlimited_lives": 2})"}};
  for (const auto& each : hours)
    EXPECT_EQ(shown(each.config, each.unit), "unlimited_lives 7200 generic_heart_unlimited\n") << each.config;
  // A tier is no time but a step to look up. The lives answer in hours, hence the 3600.
  const auto tier = rewards->generateRewardsArray(rt::parseJson(R"({"unlimited_lives": 5})"), Unit::TIER);
  EXPECT_EQ(tier.at(0).quantity(), lives->getInfiniteTime(5) * 3600);
}

TEST_F(RewardsTest, AreGivenOnceForEachTier) {
  // With 998 in the bag, 5 more don't fit. That reward alone is refused.
  boosters->addBooster("booster", "whip_breaker", 998);
  const auto won = rewards->generateRewardsArray(rt::parseJson(
      R"({"whip_breaker": 5, "coins": 20, "unlimited_lives": 60000, "line_breaker": 1, "random": 3})"));
  // Four named things, and "random" makes 3 rewards of one booster each.
  ASSERT_EQ(won.size(), 7u);
  const double start = 1766500000123;
  EXPECT_EQ(rewards->claimRewards({"race", start}, won, "race__1").size(), 6u);
  EXPECT_TRUE(rewards->claimRewards({"race", start}, won, "race__1").empty());
  EXPECT_TRUE(rewards->isClaimed({"race", start}));
  // The start is part of what is claimed, so the same event a millisecond later is another one. A
  // start of 0 can't tell them apart and throws.
  EXPECT_FALSE(rewards->isClaimed({"race", start + 1}));
  EXPECT_THROW(rewards->claimRewards({"race", 0}, won, "race__1"), std::invalid_argument);
  EXPECT_EQ(user->lollipops(), 20);
  EXPECT_EQ(lives->timeLeftForInfinite(), "0:01:00");
  int count = 0;
  for (const Value& stock : {boosters->boosters(), boosters->pregame_boosters()})
    for (const auto& [id, amount] : stock.members()) count += amount.integer();
  // The 4 new ones are the line breaker and the three random boosters.
  EXPECT_EQ(count, 998 + 4) << "a full bag of one thing costs none of the others";
  ASSERT_EQ(told.size(), 6u);
  EXPECT_EQ(told[0]["item_id"], "race_1_coins");
  EXPECT_EQ(told[1]["bundle_id"], "race__1");

  // Another tier of the same event is a claim of its own and brings 20 coins again. Its records
  // follow the first six, so told[6] is its first.
  EXPECT_EQ(RewardUtil::claimRewards(*rewards, {"race", start, 1}, won, "HardWager_").size(), 6u);
  EXPECT_EQ(user->lollipops(), 40);
  EXPECT_EQ(told[6]["item_id"], "HardWager__coins");
}

}  // namespace
}  // namespace match
