// What friends send each other, and what inviting them brings.

#include "features/social/GameSocialHelper.h"

#include "config/ConfigDefs.h"
#include "config/GameConfig.h"
#include "features/social/FriendsFile.h"
#include "features/social/IncentSocialReferralManager.h"
#include "features/social/SocialManager.h"
#include "runtime/core/Json.h"
#include "support/BatteryDies.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

using rt::Value;
using Friends = std::vector<std::string>;

constexpr const char *DOT = "1004210041", *CHIP = "1004210058", *COCO = "1004210116";

// Gus plays, and is on the map.
struct Requests : testing::Test {
  Requests() {
    FriendsFile::open("tools/server/world/friends.json", "Gus", "success");
    start(folder.path());
  }
  // The old game is destroyed before the new one is made, since both may use the same folder.
  void start(const std::string& data) {
    run = nullptr;
    run = std::make_unique<RunningGame>(data);
    run->singleton().user()->setUserAge(30);
    run->play({"wait 1"});
    if (!run->singleton().inited()) run->play({"tap _genericButton", "wait 3"});
  }
  // The game goes first because the friends file has to stay open for as long as it runs.
  ~Requests() override {
    run = nullptr;
    FriendsFile::close();
  }
  GameQuestions& questions() const { return run->singleton().questions(); }
  // Clears `heard` first, so it holds what came since the latest call, including late callbacks of
  // earlier requests.
  void sendLife(const Friends& friends) {
    heard.clear();
    GameSocialHelper::current()->sendGameRequest(
        GameSocialHelper::RQ_TYPE_LIFE, friends, {}, [this](const Value&) { heard += "sent"; },
        [this](const Value&) { heard += "kept"; });
  }
  // Who could get a life now.
  std::string open() const {
    std::string names;
    for (const char* id : {DOT, CHIP})
      names += questions().canSendLife(id) ? FriendsFile::current()->find(id)->firstName + ' ' : "";
    return names;
  }
  // Moves the clock without playing any frames.
  void pass(double seconds) const { run->engine->clock.advance(seconds); }
  // What the server keeps for somebody, once something has come.
  std::string awaitMail(const char* id) const {
    const std::string file = rt::join("server/accounts/fb", id, ".json");
    const rt::Folder& files = run->engine->system.data;
    std::string mail;
    // Looks up to 100 times, 0.2 seconds apart, so it gives up after about 20 seconds of play and
    // returns an empty string.
    for (int i = 0; i < 100 && mail.empty(); ++i) {
      run->play({"wait 0.2"});
      if (!files.exists(file)) continue;
      for (const Value& letter : rt::parseJson(files.read(file).value_or("{}"))["mail"].items())
        mail += letter["fromId"].text() + ": " + letter["subject"].text() + '\n';
    }
    return mail;
  }

  rt::TestFolder folder;
  std::unique_ptr<RunningGame> run;
  std::string heard;
};

TEST_F(Requests, BringEachFriendOneLifeADay) {
  // Without network the request is kept once the dialog is closed, and it must not use up the
  // day's life: Dot is still open afterwards.
  run->singleton().setNetworkAvailable(false);
  sendLife({DOT});
  run->play({"wait 1", "tap dynamic_button_0", "wait 1"});
  EXPECT_EQ(heard, "kept");
  run->singleton().setNetworkAvailable(true);

  EXPECT_EQ(open(), "Dot Chip ");
  sendLife({DOT});
  EXPECT_EQ(heard, "") << "the player connects first";
  run->play({"wait 5"});
  EXPECT_EQ(heard, "sent");
  EXPECT_EQ(open(), "Chip ");
  EXPECT_EQ(awaitMail(DOT), "1004210074: Gus has sent you a life!\n");
  EXPECT_EQ(run->singleton().gsUser()->getGiftsSent(), 1);
  // Ten seconds short of a day Dot is still closed, and at the full day open again.
  pass(GameSocialHelper::DAY - 10);
  EXPECT_EQ(open(), "Chip ");
  pass(10);
  EXPECT_EQ(open(), "Dot Chip ");

  // The clock was a year ahead.
  run->engine->clock.shiftDeviceTime(365.0 * GameSocialHelper::DAY);
  sendLife({DOT, CHIP});
  EXPECT_EQ(heard, "sent");
  // Both lives now carry a time a year in the future. They close the two friends for one day from
  // now, not until that date comes round.
  run->engine->clock.shiftDeviceTime(-365.0 * GameSocialHelper::DAY);
  EXPECT_EQ(open(), "");
  pass(GameSocialHelper::DAY);
  EXPECT_EQ(open(), "Dot Chip ");
}

// What was asked for before a login that came to nothing goes out with the next one.
TEST_F(Requests, GoOutOnceHoweverOftenTheLoginIsTried) {
  // With the outcome "ask", each login waits for a tap on a button, so the first can be canceled
  // and the second let through. The game is started again to take up the newly opened file.
  FriendsFile::open("tools/server/world/friends.json", "Gus", "ask");
  start(folder.path());
  for (const char* choice : {"tap button_cancel", "tap button_success"}) {
    sendLife({DOT});
    run->play({"wait 1", choice, "wait 5", "key BACK", "wait 1"});
  }
  // The request from the canceled round goes out with the second login. The new one, to the same
  // friend on the same day, is kept, so just one letter reaches Dot.
  EXPECT_EQ(heard, "sentkept");
  EXPECT_EQ(awaitMail(DOT), "1004210074: Gus has sent you a life!\n");
}

TEST_F(Requests, StaySentWhenTheBatteryDies) {
  SocialManager::current()->login({});
  run->play({"wait 5"});
  sendLife({DOT});
  EXPECT_EQ(heard, "sent");
  const rt::TestFolder copy;
  // The folder is copied while the game still runs, so nothing that is saved on an orderly exit
  // can be in the copy. The life must have been written down when it was sent.
  batteryDies(folder.path(), copy.path());
  start(copy.path());
  EXPECT_EQ(open(), "Chip ");
}

// Nobody is invited who plays already, or was asked today.
TEST_F(Requests, PayForInvitations) {
  SocialManager::current()->login({});
  run->play({"wait 5"});
  auto& referral = *IncentSocialReferralManager::current();
  User& user = *run->singleton().user();
  const int coins = user.lollipops();
  EXPECT_TRUE(referral.rewardable());
  const auto note = [this](const Value&) { heard += "told "; };
  GameSocialHelper::current()->shareAction("giveLife", Value::object(), true, note);
  GameSocialHelper::current()->publishFeed(GameSocialHelper::FEED_PASSED_FRIEND_MAP, DOT, {}, note);
  EXPECT_EQ(heard, "told told ");
  // Returns what was heard by the time the call comes back, so "invited" means that the callback
  // ran straight away. The inner `heard` hides the one of the fixture.
  const auto invite = [&] {
    std::string heard;
    referral.requestInviteFriends([&] { heard = "invited"; });
    return heard;
  };
  EXPECT_EQ(invite(), "invited");
  EXPECT_EQ(user.lollipops(), coins + 50);
  EXPECT_FALSE(referral.rewardable());
  // Takes everyone off the map, to show that Dot is excluded for being a player and not for having
  // a place there.
  questions().friendsByLevel.answer(*run->app, [] { return Value::object(); });
  const Friends excluded = GameSocialHelper::current()->requestExcludedFriends("invite");
  EXPECT_EQ(excluded.front(), COCO);
  EXPECT_EQ(std::ranges::count(excluded, DOT), 1) << "who has no place on the map yet";
  // The second invitation goes through like the first but pays nothing. The 50 coins come again
  // after three days.
  EXPECT_EQ(invite(), "invited");
  EXPECT_EQ(user.lollipops(), coins + 50) << "once in three days";
  pass(3.0 * GameSocialHelper::DAY + 1);
  // The clock alone isn't enough; the game has to run for a moment before the reward is offered
  // again.
  run->play({"wait 1.1"});
  EXPECT_TRUE(referral.rewardable());
}

// Each kind of news becomes an action with its properties. For "completeLevel" the parameters end
// up in the address, as in "level_num=7&stars=2". An unknown kind keeps its name as the action,
// gets no link and loses its parameters.
TEST(News, SayWhatTheNetworkShows) {
  // The address is static, so the old value is held here and put back once the table is done.
  const std::string before = std::exchange(GameConfig::FB_OG_URL, "https://fair/");
  const struct {
    const char *type, *parameters, *told;
  } CASES[] = {{"completeLevel", R"({"level_num": 7, "stars": 2})",
                R"(games.celebrate {"fb_explicitly_shared":"true",)"
                R"("victory":"https://fair/levelvictory?level_num=7&stars=2",)"
                R"("link":"https://fair/levelvictory?level_num=7&stars=2"})"},
               {"giveLife", "{}",
                R"(games.plays {"fb_explicitly_shared":"true","game":"https://fair/lifegame",)"
                R"("link":"https://fair/lifegame"})"},
               {"other", R"({"a": 1})", R"(other {"fb_explicitly_shared":"true"})"}};
  for (const auto& [type, parameters, told] : CASES) {
    const GameSocialHelper::Share share = GameSocialHelper::shareOf(type, rt::parseJson(parameters), true);
    EXPECT_EQ(share.action + ' ' + rt::writeJson(share.properties), told);
  }
  GameConfig::FB_OG_URL = before;

  FeedDef feed;
  feed.name = "<who> & <who> in <place>";
  feed.action = "Play";
  feed.targeted = 1;
  // A placeholder is filled in once, at its first place, and one without a value stays as it is:
  // "<who> & <who> in <place>" becomes "Gus & <who> in <place>". "to" is set for this targeted
  // feed, and "actions" is JSON written out as text, not an object.
  const Value story = GameSocialHelper::storyOf(feed, DOT, Value::object({{"who", "Gus"}}));
  EXPECT_EQ(story["name"], "Gus & <who> in <place>");
  EXPECT_EQ(story["to"], DOT);
  EXPECT_EQ(story["actions"], R"({"link":"","name":"Play"})");
}

}  // namespace
}  // namespace match
