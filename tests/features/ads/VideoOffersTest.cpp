// The presents that a video opens, with a finger on the screen.

#include "assets/Sounds.h"
#include "config/ModelManager.h"
#include "features/ads/AdFeatureManager.h"
#include "features/ads/StarsAdPopup.h"
#include "features/ads/TestAdService.h"
#include "features/box/VideoAdMysteryBoxPopup.h"
#include "features/level/LevelFixture.h"
#include "gs/persist/FileStore.h"
#include "support/BatteryDies.h"

namespace match {
namespace {

using Outcome = TestAdService::Outcome;

// The tests run on a started level with a grown-up player far enough for the offers. watch() plays
// one video from the tap to its end, and watchInVain() goes through the outcomes that must bring
// no present.
struct VideoOffers : LevelFixture {
  VideoOffers() {
    singleton().user()->setUserAge(30);
    singleton().user()->setUnlockedLevel("1_15");
    // Three days, 3 * 86400 seconds, because new players are not offered videos yet.
    game.play({"clock +259200"});
  }
  Singleton& singleton() const { return game.singleton(); }
  LifeManager& lives() const { return *singleton().lifeManager(); }
  bool has(const char* name) const { return game.engine->stage->find(name); }
  // Half a second after the tap the video must be on the screen with the music muted, unless the
  // network never answers; then neither may happen. Eleven seconds later both must be over,
  // whatever the outcome. The mute is kept apart from the player's music setting, which has to
  // stay on throughout.
  void watch(Outcome outcome, const char* present) const {
    singleton().adService().outcome = outcome;
    game.play({rt::join("tap ", present), "wait 0.5"});
    EXPECT_EQ(game.popup() == "TestVideoPopUp", outcome != Outcome::NEVER);
    EXPECT_EQ(Sounds::musicManager().isMuted(), outcome != Outcome::NEVER);
    EXPECT_TRUE(Sounds::isMusicOn()) << "the next start has music again, even if the game is killed now";
    game.driver->wait(11);
    EXPECT_NE(game.popup(), "TestVideoPopUp");
    EXPECT_FALSE(Sounds::musicManager().isMuted());
  }
  void watchInVain(const char* present) const {
    for (const Outcome outcome : {Outcome::CANCELLED, Outcome::FAILED, Outcome::NEVER}) {
      watch(outcome, present);
      // Some offers explain the failure in a popup and others don't. If there is one it is closed,
      // or it would lie above the button that the next outcome has to tap.
      if (game.popup() == "DynamicPopUp") game.play({"tap dynamic_button_0", "wait 1"});
    }
  }
};

TEST_F(VideoOffers, ALifeForThoseWhoHaveNone) {
  game.play({"send exitGame", "wait 2"});
  lives().infiniteWipe();
  lives().setNumLife(0);
  game.play({"send requestStartGame", "wait 1"});
  ASSERT_EQ(game.popup(), "OutOfLivesPopUp");
  watchInVain("outoflives_video");
  EXPECT_EQ(lives().numLife(), 0);
  // Closed and opened anew while a video is on its way, which never comes.
  singleton().adService().outcome = Outcome::NEVER;
  game.play(
      {"tap outoflives_video", "wait 0.5", "tap generic_exit", "wait 2", "send requestStartGame", "wait 1"});
  // The button is looked up anew at each call, since a popup that was opened again has new ones.
  // The cast to a reference throws if the name belongs to something else.
  const auto canPress = [this](const char* name) {
    return dynamic_cast<rt::Button&>(*game.engine->stage->find(name)).isEnabled();
  };
  // The first pass looks while the old video is still awaited: both buttons of the new popup must
  // be off. Then ten seconds go by, the game gives up waiting, and the second pass must find both
  // on.
  for (const bool hasEnded : {false, true}) {
    for (const char* name : {"outoflives_video", "outoflives_buy"})
      EXPECT_EQ(canPress(name), hasEnded) << name;
    game.driver->wait(10);
  }
  watch(Outcome::SEEN, "outoflives_video");
  EXPECT_EQ(lives().numLife(), 1);
  game.play({"tap dynamic_button_0", "wait 1"});
  EXPECT_EQ(game.popup(), "PlayLevelPopup") << "on to the level";
}

TEST_F(VideoOffers, MovesForThoseWhoHaveNearlyWon) {
  game.wantsMoreMoves = true;
  // For everybody, not for most.
  rt::Value chances = ModelManager::instance().data(ModelManager::ADS_OOM_CONFIG)["mainMap"];
  chances.set("nonPayerProbability", 100);
  // Every goal is one short and one move is left, so with a limit of 20 the count stands at 19.
  // The swipe spends that last move without reaching the goals, which is when the offer comes.
  for (const rt::Ref<LevelRequirementDef>& goal : board().goals) goal->current = goal->value - 1;
  board().rules().setMove(board().limit->value - 1);
  swipe();
  ASSERT_TRUE(waitFor([this] { return game.popup() == "PreFailSlider"; }));
  game.driver->wait(2);
  ASSERT_TRUE(has("_watchAdButton"));
  watchInVain("_watchAdButton");
  EXPECT_EQ(game.popup(), "PreFailSlider");
  watch(Outcome::SEEN, "_watchAdButton");
  EXPECT_EQ(game.popup(), "");
  // The limit was used up, so the three moves left are exactly those that the video gave.
  EXPECT_EQ(board().rules().moveLeft(), 3);
  EXPECT_TRUE(board().rules().playing());
}

// While the video runs, the popup that offered it is closed, left with the back key or laid out
// anew. None of this may end it early or cost the star.
TEST_F(VideoOffers, AStarForThoseWhoWait) {
  int stars = 0;
  game.bus().on(NotificationType::STAR_FROM_AD, *game.app, [&](rt::Event&) { ++stars; });
  for (const char* way : {"tap _closeButton", "key BACK", "resize 700 1200"}) {
    bool isOver = false;
    rt::make<StarsAdPopup>("SeasonPassStarsAdPopup", 1, [&] { isOver = true; })->displayPopUp();
    // The video is on its way.
    singleton().adService().outcome = Outcome::SEEN;
    game.play({"wait 1", "tap _watchButton"});
    // A step may fail with a runtime_error while the video covers the popup. That is as good as a
    // step without effect, so the error is dropped and only isOver decides.
    try {
      game.play({way, "wait 0.1"});
    } catch (const std::runtime_error&) {
    }
    EXPECT_FALSE(isOver) << way;
    game.driver->wait(11);
    EXPECT_TRUE(isOver) << way;
  }
  // One star for each of the three ways: a lost one would give less, one that is paid twice would
  // give more.
  EXPECT_EQ(stars, 3);
}

// The game may be killed as soon as the player sees it.
TEST_F(VideoOffers, AStarIsOnTheDiskAtOnce) {
  constexpr int COUNTED = 77;
  User& user = *singleton().user();
  // The handler changes the user but doesn't save, so the number can reach the disk only if the
  // game itself saves after the event.
  game.bus().on(NotificationType::STAR_FROM_AD, *game.app, [&](rt::Event&) { user.setLollipops(COUNTED); });
  rt::make<StarsAdPopup>("SeasonPassStarsAdPopup", 1, [] {})->displayPopUp();
  singleton().adService().outcome = Outcome::SEEN;
  game.play({"wait 1", "tap _watchButton"});
  // waitFor() ends as soon as the number is set, which leaves no time for a later, regular save to
  // hide a missing one.
  ASSERT_TRUE(waitFor([&] { return user.lollipops() == COUNTED; }));
  // Reading would mend the files of the game that runs.
  const rt::TestFolder disk;
  batteryDies(game.engine->system.data.path(), disk.path());
  const rt::Value saved =
      gs::FileStore::readSaved(rt::AppFolder(disk.path()), "com.vessoria.match.config.User");
  EXPECT_EQ(saved["d"]["lollipops"].integer(), COUNTED);
}

TEST_F(VideoOffers, ASecondBoxForOneWager) {
  rt::make<VideoAdMysteryBoxPopup>(VideoAdMysteryBoxPopup::CLAIM)->displayPopUp();
  game.driver->wait(6);
  singleton().adService().outcome = Outcome::CANCELLED;
  const auto canWager = [this] {
    return dynamic_cast<rt::Button&>(*game.engine->stage->find("_replayButton")).isEnabled();
  };
  EXPECT_TRUE(canWager());
  // The video is cancelled, and even so the wager is used up: the button stays off after the
  // twelve seconds.
  game.play({"tap _replayButton", "wait 12"});
  EXPECT_FALSE(canWager());
  // A new size lays the popup out again, and the state of the button must come from what has
  // happened and not from a fresh layout.
  game.play({"resize 700 1200", "wait 1"});
  EXPECT_FALSE(canWager()) << "nor after a turn of the phone";
  game.play({"tap _collectButton", "wait 1"});
}

TEST_F(VideoOffers, ABoosterForThoseWhoHaveLost) {
  singleton().user()->setCurrentLevel("1_15");
  // A single loss is not enough for the offer, so the level is failed twice.
  for (int i = 0; i < 2; ++i) game.bus().dispatchEventWith("failGame");
  game.driver->wait(1);
  game.play({"tap _levelFailedButton", "wait 2"});
  ASSERT_EQ(game.popup(), "PlayLevelPopup");
  // Returns a copy of the boosters at the moment of the call, so each check sees the present state
  // of the board.
  const auto chosen = [this] { return board().pregameBoosters; };
  watchInVain("_videoLayout");
  EXPECT_TRUE(chosen().empty());
  watch(Outcome::SEEN, "_videoLayout");
  ASSERT_EQ(chosen().size(), 1u);
  // The reward is put on the board again whenever the popup is built. Both a new layout and a new
  // popup must therefore leave exactly one booster, neither none nor two.
  game.play({"resize 700 1200", "wait 1"});
  ASSERT_EQ(chosen().size(), 1u) << "it stays, and comes only once";
  game.play({"tap generic_exit", "wait 2", "send requestStartGame", "wait 2"});
  ASSERT_EQ(game.popup(), "PlayLevelPopup");
  ASSERT_EQ(chosen().size(), 1u) << "nor does it go when the player leaves";
  game.play({"tap _playButton", "wait 1"});
  ASSERT_TRUE(game.awaitMove());
  // Once the level has begun the reward is spent, and nothing may be left waiting for the next
  // one.
  EXPECT_EQ(singleton().adFeatureManager()->currentPregameBoostReward(), "");
}

TEST_F(VideoOffers, NoBoosterWhileOneWaitsThatDoesNotFit) {
  AdFeatureManager& ads = *singleton().adFeatureManager();
  // The switch is static and would last beyond this test, so it is on only for the one call that
  // leaves a reward waiting.
  AdFeatureManager::PREGAME_BOOSTER_CHEAT_ON = true;
  ads.playPregameBoosterVCV4("of_another_level", {}, {}, "");
  AdFeatureManager::PREGAME_BOOSTER_CHEAT_ON = false;
  // An hour takes the pause between two videos out of play, so only the waiting reward can be the
  // cause of the missing offer.
  game.play({"clock +3600"});
  singleton().user()->setCurrentLevel("1_15");
  for (int i = 0; i < 2; ++i) game.bus().dispatchEventWith("failGame");
  game.driver->wait(1);
  game.play({"tap _levelFailedButton", "wait 2"});
  ASSERT_EQ(game.popup(), "PlayLevelPopup");
  // The place for the offer is still there but has nothing in it, and the reward that waits must
  // not be lost by this.
  EXPECT_EQ(dynamic_cast<rt::Container&>(*game.engine->stage->find("_videoLayout")).childCount(), 0);
  EXPECT_EQ(ads.currentPregameBoostReward(), "of_another_level");
}

}  // namespace
}  // namespace match
