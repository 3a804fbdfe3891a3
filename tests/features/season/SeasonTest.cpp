// A season without its screen: what stars fill, what is owed, and when it's paid.

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "features/rewards/RewardFixture.h"
#include "features/season/SeasonPassManager.h"
#include "model/level/UserUtil.h"
#include "support/Times.h"

namespace match {
namespace {

struct Season : RewardFixture {
  // Two free milestones, and two more for the pass. Each free reward is 10 coins, each of the pass 100.
  rt::Value config(const char* id = "s1", double days = 10,
                   const std::vector<int>& milestones = {3, 6, 9, 12}) const {
    rt::Value config = rt::parseJson(R"({"enabled": true, "levelMin": 0, "starsPerMilestone": [],
      "adPopup": {"payer": true, "non_payer": true, "minStars": 1, "capPerEvent": 1}, "rewards": []})");
    config.set("seasonId", id);
    config.set("endTime", end + days * DAY);
    rt::Value rewards = config["rewards"], levels = config["starsPerMilestone"];
    for (const int stars : milestones) {
      levels.push(stars);
      const auto add = [&](int coins, bool payer) {
        rewards.push(rt::Value::object(
            {{"rewardName", "coins"}, {"amount", coins}, {"requiredStars", stars}, {"payer", payer}}));
      };
      if (stars <= 6) add(10, false);
      add(100, true);
    }
    return config;
  }
  SeasonPassManager& begin(const rt::Value& config) {
    season = nullptr;
    season = rt::make<SeasonPassManager>(
        SeasonPassManager::Services{*bus, clock, questions, *user, *ledger, *rewards});
    season->keepIn(gs::GS::api().persistence());
    season->init(config);
    season->payPastSeasons();
    coins = balance();
    return *season;
  }
  SeasonPassManager& beginAgain(const rt::Value& config) {
    startAgain();
    joinRewards();
    return begin(config);
  }
  int balance() const { return std::max(0, user->lollipops()); }
  int won() const { return balance() - coins; }
  void buyPass(const char* id = "1") const {
    ledger->pay(rt::join("purchase/", id), rt::Value::object({{"glazepass", 1}}), "purchase");
  }
  void later(double days) {
    bus->dispatchEventWith(NotificationType::MAP_READY);
    clock.hold(clock.epochMilliseconds() + static_cast<int64_t>(days * DAY * 1000));
    bus->dispatchEventWith(NotificationType::SECOND_PASSED);
  }

  const double end = static_cast<double>(clock.epochMilliseconds() / 1000);
  rt::Ref<SeasonPassManager> season;
  int coins = 0;
};

TEST_F(Season, FillsMilestonesAndPaysWhatIsClaimedOnce) {
  SeasonPassManager& first = begin(config());
  // It may be settled by the next start, when the player is elsewhere.
  record->winLevel(0, 1767225600, 1000, 3);
  EXPECT_EQ(first.state().amountStars, 0) << "a level of a side map";
  record->winLevel(0, 0, 1000, 3);
  record->winLevel(0, 0, 2000, 3);
  EXPECT_EQ(first.state().amountStars, 3) << "only the first win of a level counts";
  EXPECT_TRUE(first.pendingReward());
  EXPECT_FALSE(first.isNewLevel()) << "the first one is explained instead";
  first.onAddStars(3);
  EXPECT_EQ(first.state().amountStars, 3) << "a reward waits";
  first.claimRewards();
  first.claimRewards();
  EXPECT_EQ(won(), 10);
  first.onAddStars(2);

  SeasonPassManager& next = beginAgain(config());
  EXPECT_EQ(next.currentLevel(), 1);
  EXPECT_EQ(next.amountStarsCurrentMilestone(), 2);
  next.claimRewards();
  EXPECT_EQ(won(), 0);
  next.onAddStars(3);
  EXPECT_EQ(next.state().amountStars, 6) << "no further without the pass";
  next.claimRewards();
  next.onAddStars(3);
  EXPECT_EQ(next.state().amountStars, 6);
  EXPECT_EQ(won(), 10);
}

TEST_F(Season, ThePassPaysAllThatWasReachedBefore) {
  SeasonPassManager& first = begin(config());
  for (int i = 0; i < 2; ++i) {
    first.onAddStars(3);
    first.claimRewards();
  }
  EXPECT_TRUE(first.isOffered());
  buyPass();
  EXPECT_FALSE(first.isOffered());
  EXPECT_EQ(first.getAmountPayerRewardsToClaim(), 2);
  EXPECT_EQ(first.currentLevel(), 2);
  first.claimRewards();
  EXPECT_EQ(won(), 220);

  SeasonPassManager& next = beginAgain(config());
  EXPECT_TRUE(next.hasBoughtSeasonPass());
  for (int i = 0; i < 2; ++i) {
    next.onAddStars(3);
    next.claimRewards();
  }
  EXPECT_EQ(won(), 200);
  EXPECT_TRUE(next.isTheSeasonFinished()) << "there is nothing more to win";
}

// Bought on another device, it comes with the player's account.
TEST_F(Season, ThePassIsThereAsSoonAsThePlayerHasLoggedIn) {
  SeasonPassManager& manager = begin(config());
  record->purchaseConsumable("s1");
  bus->dispatchEventWith(NotificationType::GS_STATE_CHANGED);
  EXPECT_FALSE(manager.isOffered());
  manager.onAddStars(3);
  manager.claimRewards();
  EXPECT_EQ(won(), 110);
}

TEST_F(Season, ThePassIsForSaleOnlyWhileItPays) {
  SeasonPassManager& manager = begin(config());
  EXPECT_TRUE(manager.isOffered());
  const int last = UserUtil::getEpisodeInfo(GameConfig::MAX_EPISODES).maxLevelNumericId;
  user->user_game_data.unlocked_level_id = last;
  EXPECT_TRUE(manager.isOffered()) << "the last level may bring three stars";
  user->user_game_data.unlocked_level_id = last + 1;
  EXPECT_FALSE(manager.isOffered());
  manager.onAddStars(3);
  EXPECT_TRUE(manager.isOffered()) << "for what was reached before";
}

TEST_F(Season, ItsEndPaysWhatWasReachedHoweverItComes) {
  const struct {
    const char* how;
    bool hasPass;
    std::function<void()> end;
    int coins;
  } cases[] = {
      {"while it's watched", false, [this] { later(11); }, 10},
      {"by the popup that tells of it", true, [this] { season->finishEvent(); }, 110},
      {"while the game is closed", false, [this] { beginAgain(config("a later one", 40)); }, 10},
      {"the same with the pass", true, [this] { beginAgain(config("a later one", 40)); }, 110},
      {"and when there is no season any more", true, [this] { beginAgain(rt::Value::object()); }, 110},
  };
  int number = 0;
  for (const auto& [how, hasPass, end, expected] : cases) {
    const std::string id = rt::join("s", ++number);
    beginAgain(config(id.c_str()));
    season->remember(&SeasonState::isIntroAlreadyShown);
    const int before = coins;
    if (hasPass) buyPass(id.c_str());
    season->onAddStars(3);
    end();
    EXPECT_EQ(balance() - before, expected) << how;
    beginAgain(config("next", 80));
    EXPECT_EQ(balance() - before, expected) << how << ", once";
    EXPECT_EQ(season->state().amountStars, 0);
    EXPECT_FALSE(season->hasBoughtSeasonPass());
  }
}

TEST_F(Season, AfterItsEndStarsCountOnlyForThoseWhoAreToldOfIt) {
  for (const bool isKnown : {false, true}) {
    beginAgain(config(isKnown ? "known" : "missed", -1));
    if (isKnown) season->remember(&SeasonState::isIntroAlreadyShown);
    season->onAddStars(3);
    EXPECT_EQ(season->pendingReward(), isKnown);
  }
}

TEST_F(Season, OneThatWasOffForAStartPaysNothingTwice) {
  begin(config());
  season->onAddStars(3);
  const int before = balance();
  beginAgain(rt::Value::object());
  EXPECT_EQ(balance(), before + 10);
  beginAgain(config());
  EXPECT_FALSE(season->pendingReward());
  season->onAddStars(2);
  EXPECT_EQ(season->state().amountStars, 5);
}

TEST_F(Season, APassThatComesLateOpensWhatThereIs) {
  begin(config());
  season->onAddStars(3);
  later(11);
  season->finishEvent();
  EXPECT_EQ(won(), 10);
  buyPass();
  EXPECT_EQ(won(), 110) << "its season is over, so it pays at once";
  season->onAddStars(3);
  EXPECT_EQ(season->state().amountStars, 3);
  beginAgain(config("s2", 40));
  buyPass("2");
  EXPECT_TRUE(season->hasBoughtSeasonPass());
}

// The shop took its time, so the player has asked again.
TEST_F(Season, APassThatWasPaidForTwiceOpensTheNextSeason) {
  begin(config());
  buyPass();
  buyPass("2");
  EXPECT_FALSE(ledger->isPaid("purchase/2")) << "it waits";
  later(11);
  beginAgain(config("s2", 40));
  EXPECT_FALSE(season->hasBoughtSeasonPass());
  buyPass("2");
  EXPECT_TRUE(season->hasBoughtSeasonPass());
}

// An update brings the next season while the last one still runs.
TEST_F(Season, WhatIsLeftOfAPaidSeasonHoldsInTheNextOne) {
  const struct {
    const char *id, *next;
    double days;
    bool isKnown, hasPass;
  } cases[] = {{"s1", "s2", 10, true, true},
               {"s3", "s4", -1, true, false},
               // As older releases have left it: the next one ends in 30 or 27 days, after four weeks.
               {"711", "712", 30, false, true},
               {"721", "722", 27, false, false},
               {"731", "735", 30, false, false}};
  for (const auto& each : cases) {
    if (each.isKnown) {
      beginAgain(config(each.id, each.days));
      buyPass(each.id);
      beginAgain(config(each.next, 38));
    } else {
      beginAgain(rt::Value::object());
      season->recover("", 0, rt::parseJson(rt::join("{\"", each.id, R"(": {"purchased": true}})")));
      season->init(config(each.next, each.days));
    }
    EXPECT_EQ(season->hasBoughtSeasonPass(), each.hasPass) << each.id;
    beginAgain(config(rt::join(each.next, " and on").c_str(), 80));
    EXPECT_FALSE(season->hasBoughtSeasonPass()) << each.id << ", once";
  }
}

// A device that has never seen the paid season knows of it by the record, at its start or after a login.
TEST_F(Season, AnotherDeviceHandsThePassOnOnce) {
  record->purchaseConsumable("741");
  const struct {
    const char *id, *paidLater;
    bool hasPass;
  } cases[] = {{"742", nullptr, true}, {"742", nullptr, true}, {"743", nullptr, false}, {"752", "751", true}};
  for (const auto& each : cases) {
    beginAgain(rt::Value::object());
    season->recover("", 0, rt::Value::object());
    season->init(config(each.id, 38));
    if (each.paidLater) {
      EXPECT_FALSE(season->hasBoughtSeasonPass());
      record->purchaseConsumable(each.paidLater);
      bus->dispatchEventWith(NotificationType::GS_STATE_CHANGED);
    }
    EXPECT_EQ(season->hasBoughtSeasonPass(), each.hasPass) << each.id;
  }
}

// This one was offline until the next season had begun, for which the player may have bought the pass, too.
TEST_F(Season, APassFromAnotherDevicePaysWhatWasReachedHereBefore) {
  for (const auto& [id, next, hasBoth] : {std::tuple("741", "742", false), {"751", "752", true}}) {
    beginAgain(config(id));
    season->onAddStars(3);
    const int before = balance();
    beginAgain(config(next, 38));
    EXPECT_EQ(balance(), before + 10);
    if (hasBoth) buyPass(next);
    record->purchaseConsumable(id);
    bus->dispatchEventWith(NotificationType::GS_STATE_CHANGED);
    for (int map = 0; map < 2; ++map) season->payPastSeasons();
    EXPECT_EQ(balance(), before + 110) << id;
  }
}

TEST_F(Season, AVideoBringsOneMoreStar) {
  begin(config("s1", 10, {1, 2, 3, 4, 5, 6, 9}));
  EXPECT_FALSE(season->canShowADPopup(2)) << "not at the beginning";
  for (int stars = 0; stars < 5; ++stars) {
    season->onAddStars(1);
    season->claimRewards();
  }
  EXPECT_FALSE(season->canShowADPopup(3));
  EXPECT_FALSE(season->canShowADPopup(0));
  ASSERT_TRUE(season->canShowADPopup(2));
  bus->dispatchEventWith(NotificationType::STAR_FROM_AD);
  EXPECT_EQ(season->state().amountStars, 6);
  EXPECT_FALSE(season->canShowADPopup(2)) << "as many as the season allows";
}

TEST_F(Season, ABrokenConfigIsNone) {
  for (const char* missing : {"rewards", "starsPerMilestone", "seasonId"}) {
    rt::Value broken = config();
    broken.remove(missing);
    EXPECT_FALSE(beginAgain(broken).enabled()) << missing;
    EXPECT_FALSE(questions.isSeasonPassOffered());
  }
}

}  // namespace
}  // namespace match
