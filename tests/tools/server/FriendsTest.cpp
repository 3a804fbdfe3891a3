// Two games of friends with a server next door.

#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/costumes/CostumeManager.h"
#include "features/events/LiveFeatures.h"
#include "features/inbox/InboxManager.h"
#include "features/profile/GSAsyncQueue.h"
#include "features/promotions/PromotionGifts.h"
#include "features/rewards/GrantLedger.h"
#include "features/screens/UIManager.h"
#include "features/season/SeasonPassManager.h"
#include "features/season/SeasonPassVisualManager.h"
#include "features/social/FriendsFile.h"
#include "features/social/SocialManager.h"
#include "features/store/TestPurchaseService.h"
#include "features/web/WebTransitionManager.h"
#include "gs/GS.h"
#include "gs/inbox/Inbox.h"
#include "runtime/core/Json.h"
#include "server/door/HttpDoor.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

// May be taken once.
struct Present : promotions::CustomerRelationshipEvent {
  rt::Value data() const override { return {}; }
  rt::Ref<promotions::Popup> popup() const override { return {}; }
  std::string eventId() const override { return "present"; }
  std::string trigger() const override { return {}; }
  std::string type() const override { return "deep_link"; }
  double timeLeft() const override { return 0; }
  double expireAt() const override { return 0; }
  int completes() const override { return 1; }
  void complete() override {}
  void seen() override {}
  bool hasNext() override { return false; }
};

struct TwoGames : testing::Test {
  TwoGames() {
    clock.hold();
    server->write("friends.json", R"({"friends": [{"id": "11"}, {"id": "22"}]})");
    door.open();
    url = door.url();
  }
  void start(const rt::TestFolder& folder, const char* level) {
    run = nullptr;
    BuildConfig build = RunningGame::UNTAUGHT;
    build.SERVER = url;
    run = std::make_unique<RunningGame>(folder.path(), level, 7, "", build);
    GSUser::syncOp("SyncUserOp");
    run->play({"wait 1"});
  }
  bool ask(std::string_view command, const char* me = "") const {
    rt::Value answer;
    run->singleton().asyncQueue()->add(command,
                                       rt::Value::object({{"network", "facebook"}, {"networkId", me}}),
                                       [&](const rt::Value& success) { answer = success; });
    for (int i = 0; i < 20 && answer.isAbsent(); ++i) run->play({"wait 0.2"});
    return answer == true;
  }
  SeasonPassManager& season() const {
    return run->singleton().features().find<SeasonPassVisualManager>()->season();
  }
  CostumeManager& wardrobe() const { return *run->singleton().features().find<CostumeManager>(); }
  const CostumeManager::Costumes& costumes() const { return wardrobe().getCostumes(); }
  void buy(const std::string& content) const {
    EXPECT_TRUE(run->singleton().grantLedger()->pay("purchase/" + content, rt::Value::object({{content, 1}}),
                                                    "purchase"));
    run->play({"wait 2"});
  }
  static int reached() { return GSUser::state()["user"]["user_game_data"]["unlocked_level_id"].integer(); }

  rt::TestFolder world, anas, bens;
  rt::Clock clock;
  rt::Ref<gs::GameServer> server = rt::make<gs::GameServer>(clock, 1, world.path());
  server::HttpDoor door{*server};
  std::string url;
  std::unique_ptr<RunningGame> run;
};

TEST_F(TwoGames, FriendsSendLivesAndAnAccountFollowsItsPlayer) {
  start(anas, "2_3");
  ASSERT_TRUE(ask(GSAsyncCommand::SOCIAL_CONNECT, "11"));
  EXPECT_EQ(reached(), 18);
  gs::GS::api().service<gs::Inbox>()->send("22", "life", "Ana sends you a life", {}, {});
  run->play({"wait 1"});

  start(bens, "1_2");
  ASSERT_TRUE(ask(GSAsyncCommand::SOCIAL_CONNECT, "22"));
  EXPECT_EQ(reached(), 2);
  InboxManager& inbox = *run->singleton().inboxManager();
  inbox.updateInbox();
  run->play({"wait 1"});
  const InboxManager::Messages letters = inbox.getLimitedMessage(9);
  ASSERT_EQ(letters.size(), 1);
  EXPECT_EQ(letters[0]->sender, "11");
  EXPECT_EQ(letters[0]->giftType, "life");

  ASSERT_TRUE(ask(GSAsyncCommand::SOCIAL_DISCONNECT));
  EXPECT_FALSE(gs::GS::api().isSocialConnected());
  EXPECT_FALSE(ask(GSAsyncCommand::SOCIAL_CONNECT, "33")) << "that is somebody else's";
  ASSERT_TRUE(ask(GSAsyncCommand::SOCIAL_CONNECT, "11"));
  EXPECT_EQ(reached(), 18);
  ASSERT_TRUE(ask(GSAsyncCommand::SOCIAL_SYNC));
}

// The network has let the player in, but the server doesn't know them yet.
TEST_F(TwoGames, WhoLogsInHearsOnlyWhatTheServerHasSaid) {
  FriendsFile::open("tools/server/world/friends.json", "Gus", "success");
  start(anas, "1_5");
  run->singleton().user()->setUserAge(30);
  run->singleton().gsUser()->ftueComplete();
  SocialManager& friends = *SocialManager::current();
  friends.login({.source = "test"});
  run->play({"wait 4"});
  EXPECT_FALSE(friends.connected());
  EXPECT_EQ(RunningGame::popup(), "") << "nobody is disturbed in a level";
  run->play({"send exitGame", "wait 4"});
  EXPECT_EQ(RunningGame::popup(), "DynamicPopUp");
  const auto isSafe = [this] {
    const auto* text = dynamic_cast<rt::TextField*>(run->engine->stage->find("_connectFB_warning"));
    return text && text->text() == TextManager().getText("connectFB_confirm_progress");
  };
  run->play({"tap dynamic_button_0", "wait 1"});
  EXPECT_FALSE(isSafe());
  // Another invitation.
  run->play({"key BACK", "wait 1"});

  server->write("friends.json", rt::writeJson(FriendsFile::current()->file));
  server->finish();
  friends.login({.source = "test"});
  for (int i = 0; i < 200 && !friends.connected(); ++i) {
    EXPECT_FALSE(isSafe());
    run->play({"wait 0.02"});
  }
  run->play({"wait 1"});
  EXPECT_TRUE(isSafe());
  EXPECT_EQ(run->singleton().inboxManager()->count(), 1) << "the coins for connecting";

  // A logout of which the game hasn't heard.
  server->answer(GSUser::clientId(), "stu", rt::parseJson(R"({"v": -1, "an": "_sd"})"));
  friends.socialSync();
  run->play({"wait 2"});
  EXPECT_FALSE(friends.connected());
  friends.login({.source = "test"});
  run->play({"wait 4"});
  EXPECT_TRUE(friends.connected());
  FriendsFile::close();
}

// They take turns, and one of them may be off for a week, or never come back.
TEST_F(TwoGames, WhatIsBoughtOnOneDeviceIsOnAll) {
  const auto expectAll = [&](const char* where) {
    EXPECT_TRUE(season().hasBoughtSeasonPass()) << where;
    EXPECT_FALSE(season().isPassForSale()) << where;
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(costumes()[i]->isComplete()) << where << i;
  };
  start(anas, "2_3");
  ASSERT_TRUE(ask(GSAsyncCommand::SOCIAL_CONNECT, "11"));
  buy("costume:" + costumes()[0]->id);

  start(bens, "2_3");
  ASSERT_TRUE(ask(GSAsyncCommand::SOCIAL_CONNECT, "11"));
  EXPECT_TRUE(costumes()[0]->isComplete()) << "without another start";
  buy("costume:" + costumes()[1]->id);
  buy("glazepass");

  start(anas, "2_3");
  ASSERT_TRUE(ask(GSAsyncCommand::SOCIAL_SYNC));
  expectAll("on the first one");
  const rt::TestFolder fresh;
  start(fresh, "1_2");
  ASSERT_TRUE(ask(GSAsyncCommand::SOCIAL_CONNECT, "11"));
  expectAll("on a new one");
  start(fresh, "2_3");
  expectAll("on a new one, later");
  run = nullptr;
}

// The other one logs in where the first has a level open.
TEST_F(TwoGames, TwoPlayersOfOneDeviceKeepTheirOwn) {
  const auto login = [&](const char* me) {
    FriendsFile::open("tools/server/world/friends.json", me, "success");
    server->write("friends.json", rt::writeJson(FriendsFile::current()->file));
    server->finish();
    SocialManager::current()->login({});
    run->play({"wait 5"});
    EXPECT_TRUE(SocialManager::current()->connected()) << me;
  };
  const auto logout = [&] {
    SocialManager::current()->logout();
    run->play({"wait 3", "send closePopups", "wait 1"});
    EXPECT_FALSE(SocialManager::current()->connected());
  };
  const rt::Value items = rt::parseJson(R"([{"subtype": "coins", "amount": 40}])");
  const auto expectPresents = [&](int letters) {
    InboxManager& inbox = *run->singleton().inboxManager();
    inbox.updateInbox();
    run->play({"wait 2"});
    EXPECT_EQ(inbox.count(), letters);
    inbox.acceptLimitedMessages(inbox.getLimitedMessage(letters));
    const int coins = run->singleton().user()->lollipops();
    WebTransitionManager::claimRewards(WebTransitionManager::getRewardsArray());
    EXPECT_EQ(run->singleton().user()->lollipops(), coins + 25) << "the welcome from a browser";
    PromotionGifts gifts(run->singleton());
    for (const bool isNew : {true, false}) {
      EXPECT_EQ(gifts.give(Present(), items).given.size(), isNew ? 1 : 0);
      EXPECT_EQ(gifts.hasGivenFor("sugar"), !isNew);
      if (isNew) gifts.giveFor("sugar", items);
    }
  };
  for (const char* player : {"Minta", "Gus"}) {
    FriendsFile::open("tools/server/world/friends.json", player, "success");
    const bool isGus = player == std::string_view("Gus");
    start(isGus ? anas : bens, isGus ? "4_3" : "1_2");
    run->singleton().user()->setUserAge(30);
    if (isGus) {
      // Before he has logged in for the first time.
      server->write("gifts.json", R"([{"id": "early", "subType": "coins", "quantity": 50}])");
      expectPresents(1);
    }
    login(player);
  }
  EXPECT_TRUE(PromotionGifts(run->singleton()).hasGivenFor("sugar"));
  buy("glazepass");
  buy("costume:" + costumes()[0]->id);
  wardrobe().equipCostume(costumes()[0]->id);
  server->write("gifts.json", R"([{"id": "early", "subType": "coins", "quantity": 50},
                                  {"id": "all", "subType": "coins", "quantity": 50}])");
  // His waits until he comes back.
  run->singleton().inboxManager()->updateInbox();
  run->play({"wait 2"});
  logout();
  EXPECT_EQ(run->singleton().user()->unlockedLevel(), "4_3") << "until somebody else comes";
  login("Minta");
  EXPECT_EQ(run->singleton().uiManager()->activeScreenID(), ScreenID::MAP_TEST_SCREEN);
  EXPECT_EQ(run->singleton().user()->unlockedLevel(), "1_2");
  EXPECT_FALSE(season().hasBoughtSeasonPass());
  EXPECT_TRUE(costumes()[0]->currentParts().empty());
  EXPECT_EQ(wardrobe().getEquipedCostume(), nullptr);
  expectPresents(2);
  logout();
  login("Gus");
  EXPECT_EQ(run->singleton().user()->unlockedLevel(), "4_3");
  EXPECT_TRUE(season().hasBoughtSeasonPass());
  EXPECT_EQ(wardrobe().getEquipedCostume(), costumes()[0].get());
  InboxManager& inbox = *run->singleton().inboxManager();
  inbox.updateInbox();
  run->play({"wait 2"});
  EXPECT_EQ(inbox.count(), 1);
  EXPECT_TRUE(PromotionGifts(run->singleton()).hasGivenFor("sugar"));

  // The server has forgotten whose game it is, and she's the first to log in.
  for (const char* each : {"social", "logins"}) server->player(GSUser::clientId()).remove(each);
  SocialManager::current()->socialSync();
  run->play({"wait 2"});
  login("Minta");
  run->singleton().gsUser()->startLevel(1);
  run->play({"wait 2"});
  logout();
  login("Gus");
  EXPECT_EQ(inbox.count(), 1);
  EXPECT_TRUE(PromotionGifts(run->singleton()).hasGivenFor("sugar"));
  FriendsFile::close();
}

// Both lie open side by side.
TEST_F(TwoGames, NobodyPaysForThePassThatTheirOtherDeviceHasJustBought) {
  for (const char* player : {"Gus", "Minta"}) {
    const bool isInStore = player == std::string_view("Minta");
    FriendsFile::open("tools/server/world/friends.json", player, "success");
    server->write("friends.json", rt::writeJson(FriendsFile::current()->file));
    server->finish();
    start(isInStore ? bens : anas, "4_2");
    run->singleton().user()->setUserAge(30);
    ASSERT_TRUE(ask(GSAsyncCommand::SOCIAL_CONNECT, FriendsFile::current()->me.c_str()));
    run->play({"send exitGame", "wait 4", "send closePopups", "wait 2"});

    const rt::Value user = GSUser::state().clone();
    const std::string season = run->singleton().questions().seasonPassId();
    rt::Value(user["gsUser"]["consumables"]).set(season, rt::parseJson(R"({"purchaseCount": 1})"));
    rt::Value request = rt::parseJson(R"({"v": 0, "an": "_sc", "ap": {"n": "facebook"}})");
    rt::Value(request["ap"]).set("i", FriendsFile::current()->me);
    request.set("s", rt::Value::object({{"u", user}}));
    server->answer(server->login(""), "stu", request);

    SeasonPassVisualManager& views = *run->singleton().features().find<SeasonPassVisualManager>();
    ASSERT_TRUE(views.season().isPassForSale());
    if (isInStore)
      run->singleton().questions().openCoinStore(0);
    else
      views.showActivatePopup();
    run->play({"wait 2", isInStore ? "tap _buyButton" : "tap _activateBtn", "wait 3"});
    EXPECT_TRUE(views.season().hasBoughtSeasonPass()) << player;
    EXPECT_EQ(run->singleton().purchaseService().paidCount(), 0) << player;
  }
  FriendsFile::close();
}

TEST_F(TwoGames, ALevelGoesOnWhateverAnotherDeviceWins) {
  start(anas, "2_3");
  ASSERT_TRUE(ask(GSAsyncCommand::SOCIAL_CONNECT, "11"));
  run->wantsMoreMoves = true;
  ASSERT_TRUE(run->runOut());
  const std::string tablet = server->login("");
  server->answer(tablet, "stu", rt::parseJson(R"({"v": 0, "an": "_sc", "ap": {"n": "facebook", "i": "11"},
      "s": {"u": {"gsUser": {}, "user": {"user_game_data": {"unlocked_level_id": 40}}}}})"));
  ASSERT_TRUE(ask(GSAsyncCommand::SOCIAL_SYNC));
  EXPECT_EQ(reached(), 40);
  run->play({"wait 3"});
  EXPECT_EQ(RunningGame::popup(), "PreFailSlider") << "more moves are still offered";
}

TEST_F(TwoGames, TheDevelopersFriendsAreThereWithoutAServer) {
  FriendsFile::open("tools/server/world/friends.json");
  url.clear();
  start(anas, "1_2");
  EXPECT_TRUE(ask(GSAsyncCommand::SOCIAL_CONNECT, FriendsFile::current()->me.c_str()));
  start(anas, "1_2");
  EXPECT_TRUE(gs::GS::api().isSocialConnected());
  EXPECT_TRUE(ask(GSAsyncCommand::SOCIAL_SYNC));
  rt::Value ids = rt::Value::list(), answer;
  for (const FriendsFile::Friend& each : FriendsFile::current()->friends) ids.push(each.id);
  run->singleton().asyncQueue()->add("GetFriendsMapDataOp", rt::Value::object({{"friends", ids}}),
                                     [&](const rt::Value& found) { answer = found; });
  run->play({"wait 1"});
  EXPECT_EQ(answer["r"]["friends"].size(), 12) << rt::writeJson(answer);
  FriendsFile::close();
}

}  // namespace
}  // namespace match
