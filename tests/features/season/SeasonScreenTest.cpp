// The season as players meet it: on the map, after levels, and at its end.

#include "../events/LiveGame.h"
#include "config/ModelManager.h"
#include "features/rewards/GrantLedger.h"
#include "features/rewards/RewardsManager.h"
#include "features/season/SeasonPassArt.h"
#include "features/season/SeasonPassVisualManager.h"

namespace match {
namespace {

// The way is open up to level 38, which opens the season. One star a milestone.
struct SeasonScreen : testing::Test {
  // Leaves a saved player in the folder. Each LiveGame that a test makes on it starts from there,
  // and a second one goes on from the first.
  SeasonScreen() { LiveGame::open(data, "3_8"); }

  // A season that ends in so many hours. Milestone n takes n stars in all, so one star more opens
  // one more.
  static LiveGame::Plan plan(int hours = 100) {
    rt::Value config = rt::parseJson(R"({"enabled": true, "seasonId": "s1", "levelMin": 38,
      "starsPerMilestone": [1, 2, 3, 4, 5, 6], "hoursLeftToShowActivatePopUp": 10,
      "objectFailName": "season_carousel_broken", "objectFreeName": "season_carousel_mended",
      "objectCompletedName": "season_carousel_golden", "rewards": [],
      "adPopup": {"payer": true, "non_payer": true, "minStars": 1, "capPerEvent": 1}})");
    config.set("endTime", hours);
    // Shares its content with config, so what is pushed here is in the text that is returned.
    rt::Value rewards = config["rewards"];
    for (int stars = 1; stars <= 6; ++stars) {
      for (const bool payer : {false, true}) {
        // The sixth milestone has a prize for the pass only. Without a pass, 5 stars are therefore
        // enough to get everything: 5 * 10 coins, against 6 * 100 with it.
        if (payer || stars < 6)
          rewards.push(rt::Value::object({{"rewardName", "coins"},
                                          {"rewardAsset", "generic_coin"},
                                          {"amount", payer ? 100 : 10},
                                          {"requiredStars", stars},
                                          {"payer", payer}}));
      }
    }
    return {ModelManager::SEASON_PASS_CONFIG, rt::writeJson(config)};
  }
  static SeasonPassManager& seasonOf(const LiveGame& game) { return game.find<SeasonPassManager>(); }
  // Takes a player through the introduction to the main screen and past what is said there. Most
  // tests need this first, because the introduction would cover what they look for.
  static void passIntro(const LiveGame& game) {
    EXPECT_EQ(RunningGame::popup(), "SeasonPassIntroLayout");
    game.run.play({"tap _dialogButton", "wait 8", "tap _dialogButton", "tap _dialogButton", "wait 0.2",
                   "tap _dialogButton", "wait 2"});
    EXPECT_EQ(RunningGame::popup(), "SeasonPassMainScreen");
    game.run.play({"tap _belisandeTexts", "tap _belisandeTexts", "wait 0.2"});
  }

  rt::TestFolder folder;
  const std::string data = folder.path();
};

// Its button leads into a level, and pieces count only once the collection was seen.
TEST_F(SeasonScreen, LetsTheCollectionComeFirst) {
  const LiveGame game(data, {plan(), LiveGame::collection(500)});
  EXPECT_EQ(RunningGame::popup(), "CollectionEventPopup_event_on");
  // Only when the collection has been closed does the season introduce itself.
  game.run.play({"key BACK", "wait 2"});
  passIntro(game);
}

TEST_F(SeasonScreen, LeadsFromTheFirstStarToTheClaimedPrize) {
  // Kept outside the block, to be compared again after the restart.
  int coins = 0;
  {
    const LiveGame game(data, {plan()});
    passIntro(game);
    coins = game.user().lollipops();
    game.run.play({"tap _playBtn", "wait 2"});
    game.win();
    EXPECT_EQ(seasonOf(game).state().amountStars, 0) << "the level that opens the season brings none";
    game.run.play({"tap _nextButton", "wait 8"});
    // With no star won there is nothing to show, so the map stays free. After the next win, which
    // brings one, the season opens by itself.
    EXPECT_EQ(RunningGame::popup(), "");
    game.run.play({"send requestStartGame", "wait 2"});
    game.win();
    EXPECT_EQ(seasonOf(game).state().amountStars, 1);
    game.run.play({"tap _nextButton", "wait 8"});
    EXPECT_EQ(RunningGame::popup(), "SeasonPassMainScreen");
    // The place is noted while the button is still there. The second tap goes to the point and not
    // to the name, as a finger does when the button has already gone.
    const rt::Point finger = game.run.engine->stage->find("_claimBtn")->bounds(nullptr).centre();
    const std::string secondTap = rt::join("tap ", finger.x, ' ', finger.y);
    // Neither BACK before the claim nor a hasty second tap may close the screen or pay twice: it
    // stays open, with 10 coins more.
    game.run.play({"key BACK", "tap _claimBtn", "wait 0.1", secondTap, "wait 1"});
    EXPECT_EQ(RunningGame::popup(), "SeasonPassMainScreen");
    EXPECT_EQ(game.user().lollipops(), coins + 10);
    game.run.play({"tap _exitBtn", "wait 2"});
    EXPECT_EQ(RunningGame::popup(), "");
    game.run.play({"tap _meterCurrentLevel", "wait 2"});
    EXPECT_EQ(RunningGame::popup(), "SeasonPassMainScreen") << "by its badge";
  }
  // A new run from the same folder. The prize is kept, and nothing is left to claim that would
  // open the season again.
  const LiveGame game(data, {plan()});
  EXPECT_EQ(RunningGame::popup(), "");
  EXPECT_EQ(game.user().lollipops(), coins + 10);
}

TEST_F(SeasonScreen, ThePassIsBoughtLateAndPaysAllBefore) {
  const LiveGame game(data, {plan()});
  passIntro(game);
  game.user().unlockAfterWin();
  // Two milestones with their free prizes, both claimed before there is a pass.
  for (int i = 0; i < 2; ++i) {
    seasonOf(game).onAddStars(1);
    seasonOf(game).claimRewards();
  }
  // The list stays where it is when the screen is turned.
  const auto list = [&]() -> rt::ScrollContainer& {
    return dynamic_cast<rt::ScrollContainer&>(*VSPopUpManager::getCurrentPopUp()->find("_scrollContainer"));
  };
  game.run.play({"wait 2"});
  list().scrollTo(0, 120);
  game.run.play({"resize 700 960", "wait 1"});
  EXPECT_EQ(list().scrollY(), 120);
  const int coins = game.user().lollipops();
  game.run.play({"tap _activateButton", "wait 1", "tap _activateBtn", "wait 4"});
  EXPECT_TRUE(seasonOf(game).hasBoughtSeasonPass());
  game.run.play({"key BACK", "wait 8"});
  EXPECT_EQ(RunningGame::popup(), "SeasonPassStackedRewardsLayout");
  game.run.play({"tap stackedText", "wait 1"});
  // The free prizes were paid already, so the pass adds 2 * 100 for the two milestones behind the
  // player.
  EXPECT_EQ(game.user().lollipops(), coins + 200);
  EXPECT_EQ(RunningGame::popup(), "SeasonPassMainScreen");
}

// From the coin store, which opens over levels too.
TEST_F(SeasonScreen, APassThatIsBoughtOnTheMapShowsWhatItBrings) {
  const LiveGame game(data, {plan()});
  passIntro(game);
  game.user().unlockAfterWin();
  seasonOf(game).onAddStars(1);
  seasonOf(game).claimRewards();
  // Two screens lie over the map and each needs its own tap. The store has to open over a free map
  // for this test.
  game.run.play({"tap _exitBtn", "wait 2", "tap _exitBtn", "wait 2"});
  ASSERT_EQ(RunningGame::popup(), "");
  game.run.singleton().questions().openCoinStore(0);
  game.run.play({"wait 1", "expect _rewards", "tap _buyButton", "wait 4", "key BACK", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "SeasonPassMainScreen");
}

TEST_F(SeasonScreen, APassThatIsBoughtInALevelLeavesItAlone) {
  const LiveGame game(data, {plan()});
  passIntro(game);
  game.user().unlockAfterWin();
  seasonOf(game).onAddStars(1);
  seasonOf(game).claimRewards();
  game.run.play({"tap _playBtn", "wait 2", "tap _playButton", "wait 1"});
  ASSERT_TRUE(game.run.awaitMove());
  // Paid straight through the ledger, where the pass is a thing like any other, so it arrives in
  // the middle of the level without a store.
  game.run.singleton().grantLedger()->pay("purchase/1", rt::Value::object({{"glazepass", 1}}), "purchase");
  game.run.play({"wait 1"});
  EXPECT_TRUE(seasonOf(game).hasBoughtSeasonPass());
  // Bought, but nothing may cover the board. The season waits until the level is over and the
  // player is back on the map.
  EXPECT_EQ(RunningGame::popup(), "");
  game.run.board().rules().forceGameCompleteWithStars(1, false);
  ASSERT_EQ(game.run.awaitEnd(), NotificationType::COMPLETE_GAME);
  game.run.play({"wait 4", "tap _nextButton", "wait 8"});
  EXPECT_EQ(RunningGame::popup(), "SeasonPassMainScreen") << "on the map";
}

TEST_F(SeasonScreen, HasAPictureForItsChest) {
  const LiveGame game(data, {plan()});
  const auto& assets = game.run.singleton().assets();
  // With a season on, somebody keeps these chests, so the promise gives one reward. Without one,
  // the same config gives an empty list.
  const auto promised = game.run.singleton().rewardManager()->generateRewardsArray(
      rt::parseJson(R"({"random_piece_chest": 1})"));
  ASSERT_EQ(promised.size(), 1u);
  // Three ways to the name of a picture: from the art of the season, from the reward and from the
  // constant for the open chest. Each has to lead to a texture that exists.
  for (const std::string& name : {SeasonPassArt::getTextureName("random_piece_chest", ""),
                                  promised.front().imageName, std::string(SeasonPassArt::OPEN_CHEST)})
    EXPECT_TRUE(assets.getTexture(name)) << name;
}

TEST_F(SeasonScreen, EndsWellOrBadly) {
  {
    const LiveGame game(data, {plan(20)});
    passIntro(game);
    game.run.play({"tap _exitBtn", "wait 2"});
    // 20 - 12 = 8 hours are left, fewer than the 10 at which the config wants the pass to be
    // offered.
    game.later(12);
    game.run.play({"send mapReady2", "wait 2"});
    EXPECT_EQ(RunningGame::popup(), "SeasonPassActivateLayout") << "the last hours";
    game.run.play({"key BACK", "wait 2"});
    game.user().unlockAfterWin();
    seasonOf(game).onAddStars(1);
    // 12 + 10 = 22 hours are past the end at 20, with one star of six: the season has failed.
    game.later(10);
    game.run.play({"send mapReady2", "wait 2"});
    EXPECT_EQ(RunningGame::popup(), "SeasonPassFailLayout");
    // The end is told once. The next time the map is ready, nothing comes.
    game.run.play({"tap _okBtn", "wait 2", "send mapReady2", "wait 2"});
    EXPECT_EQ(RunningGame::popup(), "");
  }
  // The season ends while its screen is open, or while the player is on the map and hears of it
  // when the map is next ready.
  for (const bool isWatched : {true, false}) {
    const rt::TestFolder other;
    LiveGame::open(other.path(), "3_9");
    const LiveGame game(other.path(), {plan(20)});
    passIntro(game);
    // Five stars are all that the free prizes ask for, so the season ends as completed although
    // the sixth milestone is still closed.
    for (int i = 0; i < 5; ++i) {
      seasonOf(game).onAddStars(1);
      seasonOf(game).claimRewards();
    }
    if (!isWatched) game.run.play({"tap _exitBtn", "wait 2"});
    game.later(30);
    if (!isWatched) game.run.play({"send mapReady2", "wait 2"});
    const rt::Stage& stage = *game.run.engine->stage;
    // The words of farewell have to begin above the lower edge of the stage, whether the screen
    // was open or has just come up.
    EXPECT_LT(stage.find("_speechText")->bounds(&stage).y, stage.stageHeight()) << isWatched;
    const rt::Container& screen = *stage.find("_meterContainer")->parent();
    EXPECT_FALSE(screen.find("_timerText")->parent()->isVisible()) << "no time is left";
    game.run.play({"tap _belisandeTexts", "tap _belisandeTexts", "wait 2"});
    EXPECT_EQ(RunningGame::popup(), "SeasonPassCompletedLayout");
    game.run.play({"tap _okBtn", "wait 2", "send mapReady2", "wait 2"});
    EXPECT_EQ(RunningGame::popup(), "");
  }
}

TEST_F(SeasonScreen, AVideoAfterAWinBringsAStarToLevelAndSeason) {
  const LiveGame game(data, {plan()});
  passIntro(game);
  // This win opens the season and brings no star, so the four below are the first.
  game.run.play({"tap _playBtn", "wait 2"});
  game.win();
  game.run.play({"tap _nextButton", "wait 8"});
  for (int i = 0; i < 4; ++i) {
    seasonOf(game).onAddStars(1);
    seasonOf(game).claimRewards();
  }
  // No videos for children, nor in the first days.
  game.user().setUserAge(30);
  // 73 hours are just over three days, and 27 of the 100 are left, so the season is still on.
  game.later(73);
  game.run.play({"send requestStartGame", "wait 2"});
  game.win();
  EXPECT_TRUE(RunningGame::popup().starts_with("Star_booster")) << RunningGame::popup();
  // 4 + 1 for the win. The star of the video comes on top, to 6 here and to 2 on the board.
  EXPECT_EQ(seasonOf(game).state().amountStars, 5);
  game.run.play({"tap _watchButton", "wait 12"});
  EXPECT_EQ(seasonOf(game).state().amountStars, 6);
  EXPECT_EQ(game.run.board().getStars(), 2);
  EXPECT_EQ(RunningGame::popup(), "LevelCompletedPopup");
}

}  // namespace
}  // namespace match
