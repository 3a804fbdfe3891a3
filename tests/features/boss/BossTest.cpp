// The bandit boss's rules: a group with its stars, then the duel, over restarts and with a server that
// answers as it likes. His popups and his map aren't needed for it.

#include "BossGame.h"
#include "features/store/StoreManager.h"
#include "gs/GS.h"
#include "gs/pvp/PVPEventManager.h"

namespace match {
namespace {

TEST_F(Boss, AGroupDrivesHimOutAndItsPrizesWait) {
  int coins = 0;
  {
    const Unseen game(data, visit(EASY));
    ASSERT_TRUE(boss(game).enabled());
    EXPECT_TRUE(group(game).is(State::INTRO));
    win(game, *newest(game), 3);
    EXPECT_EQ(group(game).selfStars(), 0) << "he hasn't been greeted yet";
    EXPECT_EQ(told(boss(game).claimArrival()), "coins 1 ");
    EXPECT_EQ(told(boss(game).claimArrival()), "");
    const rt::Ref<LevelDef> level = newest(game);
    win(game, *level, 2);
    win(game, *LevelDictionary::find("1_1"), 3);
    EXPECT_EQ(group(game).selfStars(), 2) << "old levels don't count";
    EXPECT_EQ(boss(game).view().takeStars(), 2);
    EXPECT_EQ(boss(game).view().takeStars(), 0) << "they fly once";
    EXPECT_EQ(told(boss(game).claimPhaseOne()), "") << "he is still there";
    coins = game.user().lollipops();
  }
  // Days later, and so much later that the group's time is over.
  const LiveGame game(data, {visit(EASY)}, 5 * DAY_IN_HOURS);
  for (int i = 0; i < 20 && !group(game).is(State::COMPLETED); ++i) game.run.play({"wait 1"});
  EXPECT_EQ(group(game).stars(), EASY);
  boss(game).claimPhaseOne();
  EXPECT_EQ(game.user().lollipops(), coins + 10);
  EXPECT_EQ(told(boss(game).claimPhaseOne()), "") << "once, whoever asks for it";
  EXPECT_TRUE(duel(game).is(State::IN_PROGRESS));
  EXPECT_EQ(game.user().user_collaborative.grulok_events_ranked.size(), 1u);
}

TEST_F(Boss, AGroupThatFailsIsPaidForWhatItHasReached) {
  const LiveGame game(data, {visit(HARD)});
  std::string shown;
  boss(game).view().open = [&](GrulokV2View::Popup popup) { shown += std::to_string(int(popup)); };
  // His arrival is told of by itself.
  game.run.play({"send closePopups", "wait 2", "send closePopups", "wait 1"});
  EXPECT_FALSE(boss(game).view().showPopup(GrulokV2View::GRULOK_V2_INTRO));
  boss(game).claimArrival();
  EXPECT_FALSE(boss(game).view().showTimeUp());
  game.later(4 * DAY_IN_HOURS);
  // The badge looks at the clock.
  for (int i = 0; i < 20 && shown != "3"; ++i) game.run.play({"wait 1"});
  EXPECT_EQ(shown, "3");
  EXPECT_TRUE(group(game).is(State::FAILED));
  EXPECT_EQ(told(boss(game).claimPhaseOne()), "rainbow 1 ");
  EXPECT_TRUE(duel(game).is(State::IN_PROGRESS));
}

// The game may be open all the while, and the popups of such a clock are tapped through.
TEST_F(Boss, AClockThatWasAheadEndsNothing) {
  const auto expectAsBefore = [](const LiveGame& game, const std::string& when) {
    EXPECT_TRUE(boss(game).enabled()) << when;
    EXPECT_FALSE(boss(game).stateMachine().isInDuel()) << when;
    EXPECT_TRUE(group(game).is(State::IN_PROGRESS)) << when;
    EXPECT_EQ(group(game).selfStars(), 2) << when;
  };
  {
    const Unseen game(data, visit(HARD));
    boss(game).claimArrival();
    win(game, *newest(game), 2);
    for (const double days : {5, 8}) {
      game.later(days * DAY_IN_HOURS);
      boss(game).claimPhaseOne();
      game.run.play({"resize 640 1100", "wait 1"});
      game.later(-days * DAY_IN_HOURS);
      game.run.play({"resize 800 1100", "wait 1", "resize 640 960", "wait 2"});
      expectAsBefore(game, rt::join(days, " days ahead"));
    }
  }
  // At a start, when his next visit has begun.
  { const LiveGame ahead(data, {visit(HARD)}, 8 * DAY_IN_HOURS); }
  const Unseen game(data, visit(HARD));
  expectAsBefore(game, "after such a start");
  game.later(4 * DAY_IN_HOURS);
  EXPECT_TRUE(group(game).is(State::FAILED)) << "when his time has come";
  boss(game).claimPhaseOne();
  game.run.play({"wait 2"});
  EXPECT_TRUE(duel(game).is(State::IN_PROGRESS));
}
TEST_F(Boss, TimeMayRunOutWhileHeIsGreeted) {
  const Unseen game(data, visit(HARD));
  game.later(4 * DAY_IN_HOURS);
  EXPECT_TRUE(group(game).is(State::FAILED));
  EXPECT_EQ(told(boss(game).claimArrival()), "coins 1 ");
  EXPECT_EQ(told(boss(game).claimArrival()), "");
}

TEST_F(Boss, AServerThatAnswersAsItLikesCostsNoPrize) {
  const LiveGame game(data, {visit(HARD)});
  GrulokV2GSSync& sync = boss(game).sync();
  const std::string self = game.find<PVPDataManager>().userId();
  const auto answer = [&](const std::string& event, int stars, const std::string& me) {
    sync.onGroup(event,
                 rt::parseJson(rt::join(R"({"users": {")", me,
                                        R"(": {"currentVal": 7}, "v01": {"currentVal": )", stars, "}}}")));
    return group(game).stars();
  };
  boss(game).claimArrival();
  EXPECT_EQ(answer("boss_2045", 200, self), 200);
  EXPECT_EQ(answer("boss_2045", 200, self), 200) << "twice";
  EXPECT_EQ(answer("boss_2045", 50, self), 200) << "another group";
  EXPECT_EQ(answer("boss_2044", 400, self), 200) << "another visit";
  EXPECT_EQ(answer("boss_2045", 400, "me_before_login"), 200);
  game.later(4 * DAY_IN_HOURS);
  EXPECT_EQ(told(boss(game).claimPhaseOne()), "rainbow 1 ");
  const int coins = game.user().lollipops();
  for (int i = 0; i < 2; ++i) answer("boss_2045", 400, self);
  EXPECT_EQ(game.user().lollipops(), coins + 10) << "too late for the popup, not for the prize";
  EXPECT_TRUE(duel(game).is(State::IN_PROGRESS));

  rt::Value& ranks = game.user().user_collaborative.grulokRank;
  game.user().user_collaborative.grulok_events_ranked = rt::Value::list();
  ranks = rt::Value::list({2});
  for (const char* answer : {"{}", R"({"position": -1})", R"({"position": 0.5})"}) {
    sync.onFinalReward("boss_2045", rt::parseJson(answer));
    EXPECT_EQ(ranks.size(), 1u) << answer;
  }
  for (const int place : {7, 0}) sync.onFinalReward("boss_2045", rt::Value::object({{"position", place}}));
  EXPECT_EQ(ranks, rt::Value::list({2, 1}));

  int asked = 0;
  for (int i = 0; i < 2; ++i) sync.onFailure([&asked] { ++asked; });
  for (const int expected : {0, 1}) {
    game.run.engine->clock.advance(350);
    game.run.play({"wait 0.5"});
    EXPECT_EQ(asked, expected) << "what didn't get through is asked again, after ten minutes";
  }
}

// Stars that the game's end has cut off from the group.
TEST_F(Boss, TheGroupHearsOfStarsThatWereWonWithoutIt) {
  {
    const Unseen game(data, visit(HARD));
    boss(game).claimArrival();
    game.run.singleton().setNetworkAvailable(false);
    win(game, *newest(game), 3);
  }
  const LiveGame game(data, {visit(HARD)});
  game.run.play({"wait 3"});
  int told = -1;
  const std::string self = game.find<PVPDataManager>().userId();
  gs::GS::api().service<gs::PVPEventManager>()->getGroup(
      "boss_2045",
      [&](const rt::Value& answer) { told = answer["group"]["users"][self]["currentVal"].integer(); },
      [](const gs::APIError&) {});
  game.run.play({"wait 1"});
  EXPECT_EQ(told, 3);
}

TEST_F(Boss, StarsFromAnotherDeviceStayThePlayers) {
  const Unseen game(data, visit(HARD));
  boss(game).claimArrival();
  game.user().user_collaborative.grulok_stars.set("boss_2045", 6);
  win(game, *newest(game), 3);
  EXPECT_EQ(group(game).selfStars(), 9);
  EXPECT_EQ(game.user().user_collaborative.grulok_stars["boss_2045"], 9);
}

// Two for the whole way, and one for being there. The last one mustn't pass for the duel's prize.
TEST_F(Boss, EachTierIsPaidWhateverItsShare) {
  LiveGame::Plan plan = changed(visit(EASY), R"("percentage": 10})", R"("percentage": 0})");
  plan = changed(plan, R"("phase1": {)",
                 R"("phase1": {"d": {"rewardName": "row_breaker", "rewardAmount": 1, "percentage": 100}, )");
  const Unseen game(data, plan);
  GrulokV2StateMachine& machine = boss(game).stateMachine();
  boss(game).claimArrival();
  machine.cheatPhaseOneGSStarsCollected(EASY);
  machine.cheatFinishPhase(1);
  EXPECT_EQ(told(boss(game).claimPhaseOne()), "rainbow 1 row_breaker 1 coins 10 ");
  machine.cheatFinishPhase(2);
  EXPECT_EQ(told(boss(game).claimPhaseTwo()), "coins 100 ");
}

TEST_F(Boss, AShortDuelGoesOnWithItsLastLevel) {
  const Unseen game(data, changed(visit(EASY), "[7, 8, 9, 10, 11]", "[7, 8, 9]"));
  startDuel(game);
  for (int left = GrulokV2Phase2::GRULOK_MAX_LIFE; left > 0; --left) {
    EXPECT_EQ(duel(game).grulokLives(), left);
    winNext(game);
    game.user().goOnAfterWin();
  }
  EXPECT_TRUE(duel(game).isWon());
}

TEST_F(Boss, TheDuelIsWonLevelByLevel) {
  const LiveGame game(data, {visit(EASY)});
  startDuel(game);
  for (int level = 1; level <= GrulokV2Phase2::GRULOK_MAX_LIFE; ++level) {
    EXPECT_EQ(game.user().currentLevel(), LevelDef::id(START, level));
    EXPECT_EQ(told(boss(game).claimPhaseTwo()), "");
    const rt::Ref<LevelDef> played = next(game);
    winNext(game);
    rules(game).reportWin(*played, 6000, 3, 0);
    EXPECT_EQ(duel(game).grulokLives(), GrulokV2Phase2::GRULOK_MAX_LIFE - level);
    EXPECT_EQ(duel(game).unlockedLevel(), level);
    game.user().goOnAfterWin();
  }
  EXPECT_EQ(game.run.singleton().questions().grulokLives(), 0) << "there is nothing left to win";
  boss(game).leaveMap();
  EXPECT_EQ(game.user().currentLevel(), game.user().unlockedLevelPure());
  EXPECT_EQ(told(boss(game).claimPhaseTwo()), "coins 100 ");
  EXPECT_EQ(told(boss(game).claimPhaseTwo()), "");
  EXPECT_FALSE(boss(game).enabled());
}

TEST_F(Boss, ALostDuelIsBoughtAnewUntilHeLeaves) {
  const LiveGame game(data, {visit(EASY)});
  const auto buy = [&] {
    const StoreManager::Item item =
        game.run.singleton().storeManager()->getStoreItem(StoreManager::GRULOK_KEEP_PLAYING);
    return item && item->buy({}, 1);
  };
  const auto lose = [&] {
    for (int i = 0; i < GrulokV2Phase2::POMO_MAX_LIFE; ++i) {
      const rt::Ref<LevelDef> level = next(game);
      rules(game).attemptStarts(*level);
      i == 0 ? rules(game).reportQuit(*level, false) : rules(game).reportLoss(*level);
    }
  };
  startDuel(game);
  winNext(game);
  EXPECT_FALSE(buy()) << "it isn't lost yet";
  lose();
  EXPECT_TRUE(duel(game).is(State::FAILED));
  EXPECT_TRUE(game.run.singleton().questions().showEventFailure(false)) << "back to the main map";
  EXPECT_FALSE(boss(game).inGrulokMap());
  EXPECT_TRUE(buy());
  EXPECT_TRUE(duel(game).is(State::IN_PROGRESS));
  EXPECT_EQ(duel(game).grulokLives(), GrulokV2Phase2::GRULOK_MAX_LIFE);
  EXPECT_EQ(duel(game).numberOfTries(), 1);
  EXPECT_EQ(boss(game).getCurrentLevelId(), LevelDef::id(START, 1));

  boss(game).enterMap();
  const rt::Ref<LevelDef> level = next(game);
  rules(game).attemptStarts(*level);
  game.later(7 * DAY_IN_HOURS);
  rules(game).reportWin(*level, 5000, 2, 0);
  EXPECT_FALSE(boss(game).enabled());
  EXPECT_EQ(duel(game).grulokLives(), GrulokV2Phase2::GRULOK_MAX_LIFE) << "his time was up";
  EXPECT_EQ(told(boss(game).claimPhaseTwo()), "");
  EXPECT_FALSE(buy());
}

TEST_F(Boss, ALevelThatTheGamesEndHasCutOffCostsALife) {
  const rt::TestFolder won;
  {
    const LiveGame game(data, {visit(EASY)});
    startDuel(game);
    rules(game).attemptStarts(*next(game));
  }
  {
    const LiveGame game(data, {visit(EASY)});
    EXPECT_EQ(duel(game).pomoLives(), 2);
    EXPECT_FALSE(boss(game).inGrulokMap());
    boss(game).enterMap();
    ASSERT_TRUE(game.run.goOn());
    LifeManager& lives = *game.run.singleton().lifeManager();
    lives.infiniteWipe();
    lives.setNumLife(GameConfig::MAX_LIFE - 1);
    game.winWithBonus(data, won.path());
  }
  const LiveGame game(won.path(), {visit(EASY)});
  EXPECT_TRUE(game.run.singleton().lifeManager()->isLifeAtMax()) << "a won duel brings one";
  EXPECT_EQ(duel(game).pomoLives(), 2) << "that one was won";
  EXPECT_EQ(duel(game).grulokLives(), 4);
  EXPECT_EQ(boss(game).getCurrentLevelId(), LevelDef::id(START, 2));
}

TEST_F(Boss, GivingUpALevelOfTheDuelIsAskedFirst) {
  LiveGame game(data, {visit(EASY)});
  game.run.wantsMoreMoves = true;
  startDuel(game);
  GameQuestions::Then leave;
  boss(game).view().giveUp = [&](const GameQuestions::Then& then) { leave = then; };
  ASSERT_TRUE(game.run.goOn());
  EXPECT_EQ(game.run.level(), boss(game).getCurrentLevelId());
  ASSERT_TRUE(game.run.runOut());
  for (const bool givesUp : {false, true}) {
    leave = nullptr;
    game.run.play({"tap _exitButton", "wait 1"});
    ASSERT_TRUE(leave);
    EXPECT_EQ(RunningGame::popup(), "PreFailSlider");
    if (givesUp) leave();
    game.run.play({"wait 3"});
    EXPECT_EQ(duel(game).pomoLives(), givesUp ? 2 : 3);
  }
  EXPECT_EQ(RunningGame::popup(), "LevelFailedPopup");
}

TEST_F(Boss, AVideoBringsOneMoreStar) {
  const LiveGame game(data, {visit(HARD)});
  std::string told;
  game.run.singleton().questions().trackEvent.answer(*game.run.app, [&](std::string_view event,
                                                                        const rt::Value& record) {
    if (event.starts_with("TASK"))
      told += rt::join(event, ' ', record["Event_id"].text(), ' ', record["Player_star_qty"].integer(), ' ');
  });
  boss(game).claimArrival();
  EXPECT_FALSE(boss(game).canShowADPopup(2)) << "nothing was won";
  win(game, *newest(game), 2);
  EXPECT_TRUE(boss(game).canShowADPopup(2));
  EXPECT_FALSE(boss(game).canShowADPopup(3)) << "there are no more than three";
  game.run.bus().dispatchEventWith(NotificationType::STAR_FROM_AD);
  EXPECT_EQ(group(game).selfStars(), 3);
  EXPECT_EQ(boss(game).view().takeStars(), 3);
  EXPECT_FALSE(boss(game).canShowADPopup(2)) << "one in each visit";
  EXPECT_EQ(told, "TASK_UPDATE grulok_phase1_1 2 ");
}

TEST_F(Boss, ComesWhenDevelopersCall) {
  const LiveGame game(data, {visit(HARD)});
  startDuel(game);
  boss(game).cheatStartEvent();
  game.run.play({"wait 3"});
  EXPECT_FALSE(boss(game).stateMachine().isInDuel());
  EXPECT_EQ(boss(game).trackingID(), "grulok_phase1_2");
  EXPECT_TRUE(boss(game).sync().gsEnabled()) << "with a group of his own: " << boss(game).eventIdGS();
}

}  // namespace
}  // namespace match
