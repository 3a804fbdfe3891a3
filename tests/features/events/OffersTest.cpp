// What is offered when it's wanted, and paid once whenever the game ends.

#include <optional>

#include "LiveGame.h"
#include "config/JSONParser.h"
#include "config/ModelManager.h"
#include "features/box/VideoAdMysteryBoxManager.h"
#include "features/chest/PiggyBankManager.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/map/MapScreen.h"
#include "features/medal/MOELManager.h"
#include "features/rescue/DesperateBuyManager.h"
#include "features/screens/UIManager.h"
#include "features/store/StoreManager.h"
#include "features/store/TestPurchaseService.h"
#include "support/BatteryDies.h"

namespace match {
namespace {

struct Offers : testing::Test {
  ~Offers() override {
    for (const ModelManager::Name config : _changed) {
      JSONParser::setOverride(config, {});
      ModelManager::instance().getModel(config)->clear();
    }
  }
  // For all starts to come.
  void set(ModelManager::Name config, const char* members) {
    JSONParser::setOverride(config, rt::parseJson(members));
    ModelManager::instance().getModel(config)->clear();
    _changed.push_back(config);
  }
  void open(const std::string& level) const { LiveGame::open(data, level); }

  static void closeAll(const LiveGame& game) {
    while (!RunningGame::popup().empty()) game.run.play({"key BACK", "wait 1"});
  }
  // Up to the first move, unless something comes before it.
  static void begin(const LiveGame& game) {
    closeAll(game);
    game.run.play({"send requestStartGame", "wait 2", "tap _playButton", "wait 4"});
  }
  static void goTo(const LiveGame& game, const std::string& level) {
    closeAll(game);
    game.user().setUnlockedLevel(level);
    game.user().setCurrentLevel(level);
    begin(game);
  }
  static void move(const LiveGame& game) {
    ASSERT_TRUE(game.run.awaitMove());
    const BoardMoveMaker::Move move = game.run.board().moveMaker().getRandomMove();
    game.run.swipe(*move.first, *move.second);
    ASSERT_TRUE(game.run.awaitMove());
  }
  // The moves run out, and the player wants no more of them.
  static std::string lose(LiveGame& game) {
    begin(game);
    game.run.wantsMoreMoves = true;
    EXPECT_TRUE(game.run.awaitMove());
    EXPECT_TRUE(game.run.runOut());
    game.run.play({"tap _exitButton", "wait 1"});
    return RunningGame::popup();
  }
  static void win(const LiveGame& game, int stars = 1) {
    ASSERT_TRUE(game.run.awaitMove());
    game.run.board().rules().forceGameCompleteWithStars(stars, false);
    ASSERT_EQ(game.run.awaitEnd(), NotificationType::COMPLETE_GAME);
  }

  std::string copyOf(const std::string& name) const {
    const std::string copy = _folder / name;
    batteryDies(data, copy);
    return copy;
  }
  // What the next start finds when the game ends as soon as a payment has brought its coins.
  std::string cutAtPayment(const LiveGame& game) const {
    const std::string copy = _folder / "cut";
    game.run.bus().once(NotificationType::LOLLIPOPS_CHANGE, *game.run.app,
                        [this, copy](rt::Event&) { batteryDies(data, copy); });
    return copy;
  }
  // Only what is on the disk by now is there for the next start.
  void kill() {
    const std::string copy = _folder / rt::join("run", ++_deaths);
    batteryDies(data, copy);
    data = copy;
  }

 private:
  rt::TestFolder _folder;
  int _deaths = 0;
  std::vector<ModelManager::Name> _changed;

 protected:
  std::string data = _folder / "run";
};

TEST_F(Offers, HelpThoseWhoLoseOneLevelAgainAndAgain) {
  open("2_6");
  std::optional<LiveGame> run(std::in_place, data);
  LiveGame& game = *run;
  const auto& offer = game.find<DesperateBuyManager>();
  User& user = game.user();
  user.setLollipops(10);
  EXPECT_EQ(lose(game), "LevelFailedPopup");
  EXPECT_EQ(lose(game), "LevelFailedPopup");
  EXPECT_EQ(lose(game), "DesperateBuyPopup") << "in place of the third loss";
  game.run.play({"key BACK", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "LevelFailedPopup");
  closeAll(game);
  game.run.play({"wait 3", "tap _timerTxt", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "DesperateBuyPopup") << "the map has it, too";
  EXPECT_EQ(lose(game), "LevelFailedPopup") << "it comes once";
  game.later(1);
  closeAll(game);
  game.run.play({"wait 1"});
  EXPECT_FALSE(game.run.engine->stage->find("_timerTxt"));

  game.later(71);
  EXPECT_EQ(lose(game), "LevelFailedPopup") << "it still rests";
  game.later(1);
  user.setLollipops(11);
  EXPECT_EQ(lose(game), "LevelFailedPopup") << "who has a coin more is fine";
  user.setLollipops(10);
  EXPECT_EQ(lose(game), "DesperateBuyPopup");
  const std::string cut = cutAtPayment(game);
  game.run.play({"tap _buyButton", "wait 3"});
  EXPECT_EQ(user.lollipops(), 185);
  EXPECT_EQ(RunningGame::popup(), "DynamicPopUp") << "first the player hears that it was paid";
  game.run.play({"key BACK", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "LevelFailedPopup");
  EXPECT_LT(offer.getTimeLeft(), 0);
  run.reset();
  const LiveGame again(cut, {}, 74);
  EXPECT_EQ(again.user().lollipops(), 185);
  EXPECT_FALSE(again.find<DesperateBuyManager>().showOfferOnMap()) << "it's used up with the coins";
}

TEST_F(Offers, TheChestFillsWithWinsUntilItIsBought) {
  set(ModelManager::PIGGY_BANK_CONFIG, R"({
    "startDate": "2025-12-30", "endDate": "2026-01-04", "minUnlockedLevel": 15, "newLevels": true,
    "nonPayer": {"sku": "com.orvo.velloran.piggy_bank", "startValue": 40, "minValue": 45, "maxValue": 50,
                 "ratio": {"star1": 6, "star2": 7, "star3": 8}},
    "activePayer": {"sku": "com.orvo.velloran.piggy_bank", "startValue": 40, "minValue": 45, "maxValue": 50}})");
  open("2_6");
  int coins = 0;
  std::string cut, late, payer;
  {
    const LiveGame game(data);
    const auto& chest = game.find<PiggyBankManager>();
    EXPECT_EQ(RunningGame::popup(), "PiggyBankSaleChestPopUp");
    EXPECT_EQ(chest.chestState(), PiggyBankManager::INTRO_POPUP);
    game.run.play({"tap _greenBtn", "wait 1"});
    EXPECT_EQ(RunningGame::popup(), "") << "there is nothing to buy yet";
    begin(game);
    // A video brings the second star.
    game.run.singleton().questions().offerStarForAd.answer(*game.run.app, [&](const GameQuestions::Then&) {
      game.run.bus().dispatchEventWith(NotificationType::STAR_FROM_AD);
      return false;
    });
    win(game);
    EXPECT_EQ(chest.coinsAmount(), 47) << "with the win, not with what is seen of it";
    game.run.play({"wait 6"});
    EXPECT_EQ(RunningGame::popup(), "LevelCompletedPopup");
  }
  {
    const LiveGame game(data);
    const auto& chest = game.find<PiggyBankManager>();
    EXPECT_EQ(RunningGame::popup(), "PiggyBankSaleChestPopUp") << "it can be opened now";
    late = copyOf("late");
    payer = copyOf("payer");
    coins = game.user().lollipops();
    cut = cutAtPayment(game);
    game.run.play({"tap _greenBtn", "wait 3"});
    EXPECT_EQ(game.user().lollipops(), coins + 47);
    EXPECT_EQ(RunningGame::popup(), "PiggyBankSaleChestPopUp") << "it tells of the sale itself";
    EXPECT_FALSE(chest.piggyBankActive());
    game.run.play({"tap _greenBtn", "wait 1"});
    EXPECT_EQ(RunningGame::popup(), "");
  }
  for (const std::string& run : {cut, data}) {
    const LiveGame game(run);
    EXPECT_EQ(game.user().lollipops(), coins + 47);
    EXPECT_FALSE(game.find<PiggyBankManager>().piggyBankActive()) << "once in each event";
    EXPECT_EQ(RunningGame::popup(), "");
  }
  {
    const LiveGame game(payer);
    game.run.singleton()
        .storeManager()
        ->getStoreObjectBySku("com.orvo.velloran.currencyTier1")
        ->requestPayment();
    game.run.play({"wait 3"});
  }
  EXPECT_EQ(LiveGame(payer).find<PiggyBankManager>().coinsAmount(), 47)
      << "who pays keeps what has fallen in";
  // A parent says yes after some days.
  {
    const LiveGame game(late);
    game.run.singleton().purchaseService().outcome = TestPurchaseService::Outcome::AFTER_RESTART;
    game.find<PiggyBankManager>().buy();
    game.run.play({"wait 3"});
  }
  set(ModelManager::PIGGY_BANK_CONFIG, R"({
    "startDate": "2026-01-04", "endDate": "2026-02-04", "minUnlockedLevel": 15,
    "nonPayer": {"sku": "com.orvo.velloran.piggy_bank", "startValue": 40, "minValue": 45, "maxValue": 50},
    "activePayer": {"sku": "com.orvo.velloran.piggy_bank", "startValue": 20, "minValue": 45, "maxValue": 50}})");
  {
    const LiveGame game(data, {}, 24 * 5);
    EXPECT_TRUE(game.find<PiggyBankManager>().piggyBankActive());
    EXPECT_EQ(game.find<PiggyBankManager>().coinsAmount(), 20) << "a new one, for somebody who has paid";
  }
  const LiveGame game(late, {}, 24 * 5);
  EXPECT_EQ(game.user().lollipops(), coins + 47);
  EXPECT_TRUE(game.find<PiggyBankManager>().piggyBankActive()) << "that was the old one";
}

TEST_F(Offers, AWagerIsWonLostAndLeft) {
  set(ModelManager::HARD_LEVELS_CONFIG,
      R"({"wageringRewards": [{"rewardTable": [{"chance": 1, "rewards": {"coins": 30}}]}]})");
  open("2_6");
  int coins = 0;
  {
    const LiveGame game(data);
    GameConfig::HARD_WAGER_ENABLED = true;
    coins = game.user().lollipops();
    goTo(game, "2_10");
    EXPECT_EQ(RunningGame::popup(), "HardWagerPopup");
    game.run.play({"tap _greenButton", "wait 1"});
    move(game);
    game.run.play({"send confirmQuit", "wait 1", "tap dynamic_button_0", "wait 1"});
    EXPECT_EQ(RunningGame::popup(), "LastChanceQuitPopup") << "the wager would be lost";
    game.run.play({"tap _exitButton", "wait 1"});
    EXPECT_EQ(RunningGame::popup(), "LevelFailedPopup");
    begin(game);
    EXPECT_EQ(RunningGame::popup(), "") << "there is one first try";
    win(game);
    game.run.play({"wait 3"});
    EXPECT_EQ(RunningGame::popup(), "LevelCompletedPopup");
    EXPECT_EQ(game.user().lollipops(), coins);

    goTo(game, "2_15");
    EXPECT_EQ(RunningGame::popup(), "HardWagerPopup");
    // However it is closed, the level begins.
    game.run.play({"key BACK", "wait 1"});
    win(game);
    game.run.play({"wait 1"});
    EXPECT_EQ(RunningGame::popup(), "HardWagerPopup");
    EXPECT_EQ(game.user().lollipops(), coins + 30);
    game.run.play({"wait 2", "tap _greenButton", "wait 4"});
    EXPECT_EQ(RunningGame::popup(), "LevelCompletedPopup");

    goTo(game, "3_5");
    game.run.play({"tap _greenButton", "wait 1"});
    const std::string cut = copyOf("cut");
    game.winWithBonus(data, cut);
    data = cut;
  }
  for (const char* popup : {"HardWagerPopup", ""}) {
    const LiveGame game(data);
    EXPECT_EQ(game.user().lollipops(), coins + 60);
    EXPECT_EQ(RunningGame::popup(), popup) << "what nobody saw";
    closeAll(game);
  }
}

TEST_F(Offers, AWagerIsStillThereAfterTheGameWasClosedOverIt) {
  open("2_6");
  for (int start = 0; start < 2; ++start) {
    const LiveGame game(data);
    GameConfig::HARD_WAGER_ENABLED = true;
    goTo(game, "2_10");
    EXPECT_EQ(RunningGame::popup(), "HardWagerPopup") << start;
  }
}

TEST_F(Offers, TheMedalIsLearntWornAndUsedUp) {
  set(ModelManager::MEDAL_OF_EVERLASTING_LIFE_CONFIG,
      R"({"startTime": 1767000000, "endTime": 1767500000, "minLevel": 15,
          "layerBreaker": {"goalReducePercent": 20}})");
  for (const ModelManager::Name events :
       {ModelManager::STREAK_REWARD_CONFIG, ModelManager::LEVEL_PROGRESSION_EVENT_CONFIG})
    set(events, R"({"eventList": []})");
  open("3_1");
  const RunningGame run(data, {}, 7, {}, BuildConfig{.CONSENT_ENABLED = false});
  run.play({"wait 1"});
  if (!run.singleton().inited()) run.play({"tap _genericButton"});
  run.play({"wait 5"});
  MOELManager& medal = *MOELManager::current();
  const auto isBonusThere = [&] {
    const auto& goals = run.board().goals;
    return std::any_of(goals.begin(), goals.end(), [](const auto& goal) { return goal->current > 0; });
  };
  const auto move = [&] {
    ASSERT_TRUE(run.awaitMove());
    EXPECT_TRUE(isBonusThere());
    const BoardMoveMaker::Move swap = run.board().moveMaker().getRandomMove();
    run.swipe(*swap.first, *swap.second);
    ASSERT_TRUE(run.awaitMove());
  };
  EXPECT_EQ(run.singleton().questions().tutorialId(), MOELManager::TUTORIAL);
  run.play({"tap 320 900", "wait 1", "tap _greenButton", "wait 2.5", "tap medal_of_everlasting_life",
            "wait 1", "tap _playButton", "wait 1"});
  move();
  EXPECT_TRUE(medal.isWorn()) << "the first time is free";
  run.play({"send confirmQuit", "wait 1", "tap dynamic_button_0", "wait 1"});
  EXPECT_FALSE(medal.inTutorial());
  EXPECT_TRUE(medal.isAvailable());
  run.play({"key BACK", "wait 3", "send requestStartGame", "wait 2", "tap _playButton", "wait 1"});
  move();
  EXPECT_FALSE(medal.isAvailable());
}

TEST_F(Offers, TheBoxOwesItsPrizeOnceTheVideoWasSeen) {
  set(ModelManager::VIDEO_AD_MYSTERY_BOX_CONFIG, R"({"minLevelUnlocked": 19, "rewards": [
    {"type": "coins", "amount": 7, "chanceThreshold": 25}, {"type": "coins", "amount": 7, "chanceThreshold": 50},
    {"type": "coins", "amount": 7, "chanceThreshold": 75}, {"type": "coins", "amount": 7, "chanceThreshold": 100}]})");
  open("2_6");
  {
    const LiveGame game(data);
    game.user().setUserAge(30);
  }
  // Killed while the boxes are shuffled, while the prize is shown, and after it was collected.
  int coins = -1, day = 4;
  for (const std::vector<std::string>& steps :
       {std::vector<std::string>{},
        {"wait 8", "tap closedBox", "wait 1"},
        {"wait 8", "tap closedBox", "wait 5", "tap _collectButton", "wait 1"}}) {
    const LiveGame game(data, {}, 24 * day);
    if (coins >= 0) {
      EXPECT_EQ(game.user().lollipops(), coins + 7);
    }
    coins = game.user().lollipops();
    EXPECT_EQ(RunningGame::popup().substr(0, 13), "MysteryReward") << RunningGame::popup();
    // Nobody leaves by mistake what is on its way.
    game.run.play({"tap _watchButton", "key BACK", "wait 12"});
    EXPECT_EQ(RunningGame::popup(), "VideoAdPickMysteryBoxPopup");
    for (const std::string& step : steps) game.run.play({step});
    kill();
    day += 2;
  }
  const LiveGame game(data, {}, 24 * (day - 2) + 1);
  EXPECT_EQ(game.user().lollipops(), coins + 7);
  EXPECT_EQ(RunningGame::popup(), "") << "the next one comes tomorrow";
  auto& box = game.find<VideoAdMysteryBoxManager>();
  EXPECT_FALSE(box.timeLimitReached());
  game.later(24);
  const auto* map = dynamic_cast<MapScreen*>(game.run.singleton().uiManager()->rootScreen()->activeScreen());
  const BaseMapBadgeButton* badge = map->badgesLayoutGroup().getBadge(BadgeLayoutGroup::MYSTERY_BOX_BADGE);
  for (const bool isOnline : {false, true}) {
    game.run.singleton().setNetworkAvailable(isOnline);
    EXPECT_EQ(box.canShowPopup(), isOnline);
    EXPECT_EQ(badge->stage() != nullptr, isOnline);
  }
}

TEST_F(Offers, ABannerOverTheBoardHoldsNobodyUp) {
  open("2_6");
  const LiveGame game(data);
  GameConfig::FLASH_SALES_ENABLED = true;
  begin(game);
  const auto isShown = [&] { return game.run.engine->stage->find("_saleButton") != nullptr; };
  for (int moves = 1; moves <= 4; ++moves) {
    EXPECT_FALSE(isShown()) << moves;
    move(game);
  }
  EXPECT_TRUE(isShown());
  move(game);
  game.run.play({"wait 12"});
  EXPECT_FALSE(isShown());
  EXPECT_EQ(RunningGame::popup(), "");
}

}  // namespace
}  // namespace match
