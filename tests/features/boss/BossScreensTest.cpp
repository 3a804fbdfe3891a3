// The bandit boss as players meet him: from his arrival through the group's half, the duel on his own map and
// what ends it.

#include "BossGame.h"
#include "features/map/LevelButton.h"
#include "features/map/MapElement.h"
#include "features/map/SideMapScreen.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/screens/RootScreen.h"
#include "features/screens/ScreenID.h"
#include "features/screens/UIManager.h"
#include "ui/popup/DynamicPopUp.h"

namespace match {
namespace {

struct BossScreens : Boss {
  static std::string_view screen(const LiveGame& game) {
    return game.run.singleton().uiManager()->activeScreenID();
  }
  // The next one that comes by itself.
  static std::string nextPopup(const LiveGame& game) {
    for (int i = 0; i < 60 && RunningGame::popup().empty(); ++i) game.run.play({"wait 0.5"});
    game.run.play({"wait 1.5"});
    return RunningGame::popup();
  }
  static void tapLevel(const LiveGame& game, int level) {
    rt::Control* screen = game.run.singleton().uiManager()->rootScreen()->activeScreen();
    rt::Container& map = dynamic_cast<SideMapScreen&>(*screen).mapContainer();
    const MapElement* land = nullptr;
    for (int i = 0; !land && i < map.childCount(); ++i) land = dynamic_cast<MapElement*>(map.childAt(i));
    const LevelButton& button = *land->levelButton(level);
    const rt::Point middle = button.localToGlobal({button.pivotX(), button.pivotY()});
    game.run.play({rt::join("tap ", middle.x, ' ', middle.y)});
  }
  // A level that is offered, to the popup after it.
  static void play(const LiveGame& game, bool isWon) {
    ASSERT_EQ(nextPopup(game), "PlayLevelPopup");
    game.run.play({"tap _playButton", "wait 1"});
    ASSERT_TRUE(game.run.awaitMove());
    MatchManager& rules = game.run.board().rules();
    isWon ? rules.forceGameCompleteWithStars(2, false) : rules.forceGameFail();
    game.run.awaitEnd();
    game.run.play({"wait 4"});
  }
};

TEST_F(BossScreens, TheGroupsHalfLeadsToHisMap) {
  const LiveGame game(data, {visit(EASY)});
  ASSERT_EQ(nextPopup(game), "GrulokV2Phase1IntroPopup");
  game.run.play({"tap _claimFirstReward", "wait 2", "tap _goBtn", "wait 1"});
  play(game, true);
  game.run.play({"tap _nextButton", "wait 3"});
  EXPECT_TRUE(boss(game).view().animatingStars);
  game.run.play({"wait 8"});
  EXPECT_FALSE(boss(game).view().animatingStars);
  EXPECT_EQ(RunningGame::popup(), "");
  EXPECT_EQ(group(game).selfStars(), 2);

  const int coins = game.user().lollipops();
  game.later(4 * DAY_IN_HOURS);
  ASSERT_EQ(nextPopup(game), "GrulokV2Phase1CompletePopup");
  game.run.play({"tap _claimBtn", "wait 5"});
  EXPECT_EQ(game.user().lollipops(), coins + 10);
  ASSERT_EQ(nextPopup(game), "GrulokV2Phase2IntroPopup");
  game.run.play({"tap _goBtn", "wait 5"});
  EXPECT_EQ(screen(game), ScreenID::GRULOK_SCREEN);
  for (const char* back : {"key BACK", "tap _exit"}) {
    game.run.play({back, "wait 5"});
    EXPECT_EQ(screen(game), ScreenID::MAP_TEST_SCREEN) << back;
    game.run.play({"tap _way", "wait 5"});
    EXPECT_EQ(screen(game), ScreenID::GRULOK_SCREEN) << "by his badge";
  }
  game.later(3 * DAY_IN_HOURS);
  game.run.play({"wait 5"});
  EXPECT_EQ(screen(game), ScreenID::MAP_TEST_SCREEN) << "he has left";
}

// The flight of the stars ends as a popup does, and lets the companion go on. Both wake the map's popups.
TEST_F(BossScreens, NothingComesUpWhileTheSwordStrikes) {
  const LiveGame game(data, {visit(HARD)});
  game.run.singleton().questions().firstFirstTryWinLevel.answer(*game.run.app, [] { return 1; });
  ASSERT_EQ(nextPopup(game), "GrulokV2Phase1IntroPopup");
  game.run.play({"tap _claimFirstReward", "wait 2", "tap _goBtn", "wait 1"});
  // The first attempt at this one was made when the way there was opened.
  play(game, true);
  game.run.play({"tap _nextButton", "wait 12", "send requestStartGame", "wait 1"});
  play(game, true);
  bool isStruck = false;
  game.run.bus().on(NotificationType::FTW_SWORD_ANIMATION_START, *game.run.app,
                    [&isStruck](rt::Event&) { isStruck = true; });
  game.run.play({"tap _nextButton", "wait 2"});
  PopupFlowManagerV2& flow = *game.run.singleton().popupFlowManager();
  flow.setFlag(PopupFlowManagerV2::SHOWING_POPUP, true);
  flow.addPopup(rt::make<DynamicPopUp>(DynamicPopUp::Message{.title = "One", .body = "more"}), {}, 90);
  flow.setFlag(PopupFlowManagerV2::SHOWING_POPUP, false);
  for (int i = 0; i < 60 && !isStruck; ++i) game.run.play({"wait 0.1"});
  ASSERT_TRUE(isStruck);
  game.run.play({"wait 2"});
  EXPECT_EQ(RunningGame::popup(), "");
  EXPECT_NE(nextPopup(game), "") << "the others come afterwards";
}

// The phone is put away for days, or the server withdraws him.
TEST_F(BossScreens, WhatAPopupShowsIsThePlayersThoughHeLeavesUnderIt) {
  const struct {
    const char* popup;
    const char* button;
    int days, coins;
    bool isWithdrawn;
  } cases[] = {{"GrulokV2Phase1IntroPopup", "_claimFirstReward", 0, 1, false},
               {"GrulokV2Phase1IntroPopup", "_claimFirstReward", 0, 1, true},
               {"GrulokV2Phase1CompletePopup", "_claimBtn", 5, 10, false},
               {"GrulokV2Phase1CompletePopup", "_claimBtn", 5, 10, true}};
  for (const auto& each : cases) {
    SCOPED_TRACE(rt::join(each.popup, each.isWithdrawn ? " withdrawn" : ""));
    const rt::TestFolder own;
    std::filesystem::copy(data, own.path(), std::filesystem::copy_options::recursive);
    int before = 0;
    {
      const Unseen game(own.path(), visit(EASY));
      if (each.days > 0) boss(game).claimArrival();
      before = game.user().lollipops();
    }
    const LiveGame game(own.path(), {visit(EASY)}, each.days * DAY_IN_HOURS);
    ASSERT_EQ(nextPopup(game), each.popup);
    if (each.isWithdrawn)
      game.find<GeneralEventManager>().killEvent(*boss(game).currentEventInstance());
    else
      game.later(8 * DAY_IN_HOURS);
    game.run.play({rt::join("tap ", each.button), "wait 5"});
    EXPECT_EQ(game.user().lollipops(), before + each.coins);
    if (each.days > 0) {
      EXPECT_NE(RunningGame::popup(), "GrulokV2Phase2IntroPopup") << "there is no duel";
    }
  }
}

TEST_F(BossScreens, HisMapIsLeftWhenTheServerWithdrawsHim) {
  for (const bool isInLevel : {false, true}) {
    SCOPED_TRACE(isInLevel);
    const rt::TestFolder own;
    std::filesystem::copy(data, own.path(), std::filesystem::copy_options::recursive);
    const Unseen game(own.path(), visit(EASY));
    startDuel(game);
    game.run.play({"wait 4"});
    ASSERT_EQ(screen(game), ScreenID::GRULOK_SCREEN);
    if (isInLevel) {
      game.run.play({"send requestStartGame", "wait 1", "tap _playButton", "wait 1"});
      ASSERT_TRUE(game.run.awaitMove());
    }
    game.find<GeneralEventManager>().killEvent(*boss(game).currentEventInstance());
    game.run.play({"wait 2"});
    if (isInLevel) {
      game.run.board().rules().forceGameCompleteWithStars(2, false);
      game.run.awaitEnd();
      game.run.play({"wait 4", "tap _nextButton"});
    }
    game.run.play({"wait 5"});
    EXPECT_EQ(screen(game), ScreenID::MAP_TEST_SCREEN);
    EXPECT_FALSE(LevelDef::inGrulok());
  }
}

// By its settings, and a new map is built before anybody has noticed.
TEST_F(BossScreens, TheGameGoesOnWithoutHim) {
  const std::string changes[] = {
      rt::join(R"({"grulokV2Config": [["data.eventList", []], ["data.nukeList", [{"eventType": "grulokEvent",
                                       "eventStartServerTime": )",
               START, "}]]]}"),
      R"({"grulokV2Config": [["data.enabled", false]]})"};
  for (const std::string& change : changes) {
    for (const bool isInDuel : {false, true}) {
      SCOPED_TRACE(change + (isInDuel ? " in the duel" : ""));
      const rt::TestFolder own;
      std::filesystem::copy(data, own.path(), std::filesystem::copy_options::recursive);
      const Unseen game(own.path(), visit(EASY));
      if (isInDuel) {
        startDuel(game);
        game.run.play({"wait 4", "send requestStartGame", "wait 2"});
        ASSERT_EQ(RunningGame::popup(), "PlayLevelPopup");
      }
      LiveGame::configure(change);
      game.run.play({"resize 800 1100", "wait 8"});
      EXPECT_EQ(screen(game), ScreenID::MAP_TEST_SCREEN);
      EXPECT_NE(RunningGame::popup(), "PlayLevelPopup") << "that one was his";
      EXPECT_EQ(game.user().currentLevel(), "2_5");
      EXPECT_FALSE(boss(game).enabled());
    }
  }
}

// Off when the game starts, and on before the next map; then for a moment off once more, and no map comes.
TEST_F(BossScreens, HeComesWhenTheServerSwitchesHimOn) {
  const auto change = [](const LiveGame& game, bool isOn) {
    LiveGame::configure(rt::join(R"({"gameConfig": [["data.dailyRewardsEnabled", false]],
                                     "grulokV2Config": [["data.enabled", )",
                                 isOn ? "true" : "false", "]]}"));
    game.run.play({"wait 2"});
  };
  const LiveGame game(data, {changed(visit(EASY), R"("enabled": true)", R"("enabled": false)")});
  ASSERT_FALSE(boss(game).currentEventInstance());
  change(game, true);
  game.run.play({"resize 800 1100", "wait 2"});
  boss(game).view().onBadgePressed();
  ASSERT_EQ(nextPopup(game), "GrulokV2Phase1IntroPopup");
  game.run.play({"tap _claimFirstReward", "wait 2", "tap _goBtn", "wait 1", "tap generic_exit", "wait 2"});
  for (const bool isOn : {false, true}) change(game, isOn);
  // His clock ends the group's time, and then asks for the others' stars.
  game.later(4 * DAY_IN_HOURS);
  for (int i = 0; i < 20 && group(game).stars() < EASY; ++i) game.run.play({"wait 1"});
  EXPECT_TRUE(group(game).isOver());
  EXPECT_EQ(group(game).stars(), EASY);
}

TEST_F(BossScreens, WhoComesAfterTheGroupsTimeGoesOnToTheDuel) {
  const LiveGame game(data, {visit(HARD)}, 5 * DAY_IN_HOURS);
  ASSERT_EQ(nextPopup(game), "GrulokV2Phase1FailedPopup") << "there is nothing to win stars for";
  game.run.play({"tap _claimBtn", "wait 1"});
  EXPECT_EQ(nextPopup(game), "GrulokV2Phase2IntroPopup");
}

// As the companion sets out, and as the level opens for it.
TEST_F(BossScreens, TheWayGoesOnThoughTheStageGetsAnotherSizeMeanwhile) {
  const LiveGame game(data, {visit(EASY)});
  startDuel(game);
  game.run.play({"wait 4", "send requestStartGame"});
  int next = 1;
  for (const double seconds : {0.5, 3.2}) {
    play(game, true);
    game.run.play({"tap _nextButton"});
    while (screen(game) != ScreenID::GRULOK_SCREEN) game.run.play({"wait 0.1"});
    game.run.play({rt::join("wait ", seconds), next == 1 ? "resize 820 1180" : "resize 640 960"});
    ASSERT_EQ(nextPopup(game), "PlayLevelPopup");
    game.run.play({"tap generic_exit", "wait 1"});
    tapLevel(game, ++next);
  }
  EXPECT_EQ(nextPopup(game), "PlayLevelPopup");
}

TEST_F(BossScreens, TheDuelIsLostBegunAnewAndWon) {
  LiveGame game(data, {visit(EASY)});
  startDuel(game);
  game.run.play({"wait 4", "send requestStartGame"});
  play(game, true);
  game.run.play({"tap _nextButton", "wait 3"});
  ASSERT_EQ(nextPopup(game), "PlayLevelPopup") << "his map leads from level to level";
  EXPECT_EQ(screen(game), ScreenID::GRULOK_SCREEN);

  game.run.wantsMoreMoves = true;
  game.run.play({"tap _playButton", "wait 1"});
  ASSERT_TRUE(game.run.awaitMove());
  ASSERT_TRUE(game.run.runOut());
  game.run.play({"tap _exitButton", "wait 2", "tap _goBtn", "wait 2"});
  EXPECT_EQ(RunningGame::popup(), "PreFailSlider") << "nothing is lost yet";
  game.run.play({"tap _exitButton", "wait 2", "tap _exitBtn", "wait 4"});
  EXPECT_EQ(duel(game).pomoLives(), 2);
  game.run.wantsMoreMoves = false;
  for (int left = 2; left > 0; --left) {
    ASSERT_EQ(RunningGame::popup(), "LevelFailedPopup");
    game.run.play({"key BACK", "wait 4", "send requestStartGame"});
    play(game, false);
  }
  ASSERT_EQ(nextPopup(game), "GrulokV2Phase2FailedPopup");
  EXPECT_EQ(screen(game), ScreenID::MAP_TEST_SCREEN);
  const int coins = game.user().lollipops();
  game.run.play({"tap _goBtn", "wait 3"});
  ASSERT_EQ(nextPopup(game), "GrulokV2Phase2IntroPopup");
  EXPECT_LT(game.user().lollipops(), coins);
  game.run.play({"tap _goBtn", "wait 5", "send requestStartGame"});
  for (int i = 0; i < GrulokV2Phase2::GRULOK_MAX_LIFE; ++i) {
    play(game, true);
    game.run.play({"tap _nextButton", "wait 4"});
  }
  ASSERT_EQ(nextPopup(game), "GrulokV2Phase2CompletePopup");
  game.run.play({"tap _goBtn", "wait 6"});
  EXPECT_EQ(RunningGame::popup(), "");
  EXPECT_FALSE(boss(game).enabled());
  EXPECT_GT(game.user().lollipops(), coins);
}

}  // namespace
}  // namespace match
