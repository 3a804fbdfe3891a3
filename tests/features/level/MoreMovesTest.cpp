// Out of moves: every answer to the offer leads on.

#include "LevelFixture.h"
#include "config/ModelManager.h"
#include "features/store/TestPurchaseService.h"

namespace match {
namespace {

struct MoreMoves : LevelFixture {
  MoreMoves() {
    game.wantsMoreMoves = true;
    game.bus().on(NotificationType::FAIL_GAME, *game.app, [this](rt::Event&) { ++lost; });
  }
  void setCoins(int coins) const { user().setLollipops(coins); }
  User& user() const { return *game.singleton().user(); }
  bool runOut() const {
    comeToTheEnd(false, 0);
    return waitFor([] { return RunningGame::popup() == "PreFailSlider"; }) && (game.driver->wait(2), true);
  }
  // The level goes on with these moves.
  void expectMoves(int moves) const {
    // They come one by one.
    EXPECT_TRUE(waitFor([&] { return board().rules().moveLeft() == moves && board().interactable(); }));
    EXPECT_EQ(RunningGame::popup(), "");
    EXPECT_EQ(lost, 0);
  }

  int lost = 0;
};

TEST_F(MoreMoves, CostCoinsAndComeEachTimeInTheLevel) {
  setCoins(100);
  for (const int left : {90, 80}) {
    ASSERT_TRUE(runOut());
    // It waits, and a touch beside the buttons is no answer.
    game.play({"tap 320 60", "wait 20", "tap _keepPlayingButton", "wait 1"});
    expectMoves(5);
    EXPECT_EQ(user().lollipops(), left);
  }
}

// A server may change it meanwhile; the level goes on as it began.
TEST_F(MoreMoves, AreAsManyAsTheOfferSays) {
  ObjectDefDictionary& config = *ModelManager::instance().getModel(ModelManager::DESPERATION_TIER_CONFIG);
  const rt::Value before = config.objects();
  rt::Value changed = before.clone();
  rt::Value(changed["tierOne"][0]).set("amount", 9);
  config.setObjects(changed);
  setCoins(100);
  EXPECT_TRUE(runOut());
  const auto& rewards = dynamic_cast<rt::Container&>(*game.engine->stage->find("rewards_0"));
  EXPECT_EQ(dynamic_cast<const rt::TextField&>(*rewards.find("amount")).text(), "+5");
  game.play({"tap _keepPlayingButton", "wait 1"});
  expectMoves(5);
  config.setObjects(before);
}

// A moment to see it, and the analysts hear how it came to the offer.
TEST_F(MoreMoves, AreOfferedAfterAMoment) {
  std::string told;
  game.singleton().questions().trackEvent.answer(*game.app, [&](std::string_view, const rt::Value& record) {
    if (record["lossEvent"]) told += record["lossEvent"].text() + (record.has("reason") ? "!" : " ");
    if (record["lossEvent"]) {
      EXPECT_EQ(record["popup_cd"].text(), "PrefailSlider");
    }
  });
  bool isOver = false;
  game.bus().on(NotificationType::BEFORE_FAIL_GAME, *game.app, [&](rt::Event&) { isOver = true; });
  comeToTheEnd(false, 0);
  ASSERT_TRUE(waitFor([&] { return isOver; }));
  EXPECT_EQ(told, "levelFail levelCanShowAds levelShouldShowAds levelShowedAd!");
  game.driver->wait(1.2);
  EXPECT_TRUE(UiKit::instance().popups->isEmpty());
  game.driver->wait(0.4);
  EXPECT_EQ(RunningGame::popup(), "PreFailSlider");
}

// Whoever is still swiping when the offer comes neither buys nor leaves.
TEST_F(MoreMoves, AreNotAnsweredInAHurry) {
  setCoins(100);
  bool isThere = false;
  game.bus().on(NotificationType::PRE_FAIL_POPUP, *game.app, [&](rt::Event&) { isThere = true; });
  comeToTheEnd(false, 0);
  ASSERT_TRUE(waitFor([&] { return isThere; }));
  for (int i = 0; i < 2; ++i) {
    for (const char* name : {"_exitButton", "_keepPlayingButton"}) {
      const rt::Point place = game.engine->stage->find(name)->bounds(nullptr).centre();
      game.play({rt::join("tap ", place.x, ' ', place.y)});
    }
  }
  game.play({"wait 1"});
  EXPECT_EQ(RunningGame::popup(), "PreFailSlider");
  EXPECT_EQ(user().lollipops(), 100);
  game.play({"tap _exitButton", "wait 1"});
  EXPECT_NE(RunningGame::popup(), "PreFailSlider");
}

TEST_F(MoreMoves, CanBePaidInTheStore) {
  setCoins(3);
  ASSERT_TRUE(runOut());
  game.singleton().setNetworkAvailable(false);
  game.play({"tap _keepPlayingButton", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "NetworkUnavailablePopup");
  game.singleton().setNetworkAvailable(true);
  game.play({"key BACK", "wait 1"});
  game.play({"tap _keepPlayingButton", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "StorePopupAlt");
  game.play({"key BACK", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "PreFailSlider") << "the offer stands";
  game.play({"tap _keepPlayingButton", "wait 1", "tap _buyButton", "wait 4", "tap dynamic_button_0"});
  expectMoves(5);
  EXPECT_GT(user().lollipops(), 3);
}

TEST_F(MoreMoves, AreDeclinedInAnyWay) {
  for (const char* way : {"tap _exitButton", "key BACK", "send closePopups"}) {
    lost = 0;
    ASSERT_TRUE(runOut());
    game.play({way, "wait 3"});
    EXPECT_EQ(lost, 1) << way;
    EXPECT_EQ(RunningGame::popup(), "LevelFailedPopup") << way;
    game.play({"tap _levelFailedButton", "wait 1"});
    tap("_playButton");
    ASSERT_TRUE(game.awaitMove()) << way;
  }
  // Another level has come in between.
  lost = 0;
  ASSERT_TRUE(runOut());
  game.play({"send startGame"});
  ASSERT_TRUE(game.awaitMove());
  EXPECT_EQ(lost, 0);
}

TEST_F(MoreMoves, AreTurnsForACandleThatWentOut) {
  setCoins(100);
  user().setUnlockedLevel("6_13");
  user().setCurrentLevel("6_13");
  game.play({"send startGame", "wait 1"});
  ASSERT_TRUE(game.awaitMove());
  for (GameObject* candle : GameObjectUtil::findAll(GameObjectType::CANDLE, board())) candle->setTurnsLeft(1);
  const int left = board().rules().moveLeft() - 1;
  swipe();
  ASSERT_TRUE(waitFor([] { return RunningGame::popup() == "PreFailSlider"; }));
  game.driver->wait(2);
  const auto* shown = dynamic_cast<const rt::Image*>(game.engine->stage->find("asset"));
  EXPECT_EQ(shown->texture(), game.singleton().assets().getTexture("plus_extra_candle_moves").get());
  game.play({"tap _keepPlayingButton", "wait 1"});
  expectMoves(left);
  for (const GameObject* candle : GameObjectUtil::findAll(GameObjectType::CANDLE, board()))
    EXPECT_EQ(candle->turnsLeft(), 5);
}

TEST_F(MoreMoves, BringBoostersThatNobodyHasBought) {
  std::string told;
  game.bus().on(NotificationType::BOOSTERS_CHANGE, *game.app, [&](rt::Event& event) {
    told +=
        rt::join(event.data()["boost"].text(), event.data()["purchased"].boolean() ? " bought" : " given");
  });
  game.bus().dispatchEventWith(NotificationType::KEEP_PLAYING_3);
  EXPECT_EQ(told, "single_block_breaker given");
}

}  // namespace
}  // namespace match
