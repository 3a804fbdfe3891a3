// Logging in to the developers' friends, and out.

#include "features/social/SocialManager.h"

#include "features/inbox/InboxManager.h"
#include "features/social/FriendsFile.h"
#include "gs/GS.h"
#include "support/BatteryDies.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

// The tests run the whole game against a friends file, opened with the person who plays and the
// outcome a login shall have. start() begins a game on a data folder and listens for the five
// login events, and login() adds a callback for each way it may end. Both write into `heard`, so
// one string shows what came and in which order. Starting again on the same folder shows what a
// login leaves behind for the next game.
constexpr const char *GUS = "1004210074", *MINTA = "1004210082";

struct Social : testing::Test {
  ~Social() override {
    // The game ends before the file is closed. As a member, `run` would otherwise live until after
    // this body.
    run = nullptr;
    FriendsFile::close();
  }
  // On the map, with somebody old enough to have friends.
  void start(const std::string& data, const char* me = "Gus", const char* login = "success",
             bool goesOn = true) {
    // Saved and ended first, so that a new game on the same folder finds what the old one reached
    // and the two never run together.
    if (run) run->singleton().saveNow();
    run = nullptr;
    FriendsFile::open("tools/server/world/friends.json", me, login);
    run = std::make_unique<RunningGame>(data);
    user().setUserAge(30);
    run->play({"wait 1"});
    // A player who knows the title may already be past it, and then there is no button to wait
    // for. With `goesOn` false the game is left where it stands.
    if (goesOn && !run->singleton().inited()) run->play({"tap _genericButton", "wait 3"});
    for (const auto name :
         {SocialEventType::LOGIN, SocialEventType::LOGIN_FAILED, SocialEventType::LOGIN_CANCELED,
          SocialEventType::LOGIN_LOST, SocialEventType::LOGOUT})
      social().on(name, *run->app, [this](rt::Event& event) { heard += std::string(event.type()) + ' '; });
    // What starting itself brought about, such as a login that was restored, isn't part of the
    // test.
    heard.clear();
  }
  SocialManager& social() const { return *SocialManager::current(); }
  User& user() const { return *run->singleton().user(); }
  // As the invitation to connect does.
  void login() {
    social().login({.source = "test",
                    .success =
                        [this](const rt::Value& event) {
                          // Written before the event is handed on, so "well " stands ahead of
                          // whatever the reward step sets off.
                          heard += "well ";
                          social().loginWithRewardCallback(event);
                        },
                    .useDefaultFail = false,
                    .fail = [this](const rt::Value&) { heard += "badly "; }});
  }
  std::string connectedTo() const {
    return social().connected() ? gs::GS::api().socialNetworkId().value_or("") : "";
  }

  rt::TestFolder folder;
  std::unique_ptr<RunningGame> run;
  std::string heard;
};

TEST_F(Social, ALoginEndsOnceAndInOneWay) {
  const struct {
    const char *outcome, *heard, *account;
  } CASES[] = {{"fail", "badly socialLoginFailed ", ""},
               {"cancel", "badly socialLoginCanceled ", ""},
               {"lost", "badly socialLoginLost ", ""},
               {"success", "well socialLogin ", GUS}};
  // The folder stays the same, so each login follows the failed ones before it. Success is last
  // because the checks after the loop ask the game that is still running.
  for (const auto& [outcome, expected, account] : CASES) {
    start(folder.path(), "Gus", outcome);
    login();
    run->play({"wait 3"});
    // The login has ended by now, whichever way. These late calls must add nothing to `heard`.
    social().onLoginFailed();
    social().onLogin();
    run->play({"wait 1"});
    EXPECT_EQ(heard, expected);
    EXPECT_EQ(connectedTo(), account) << outcome;
  }
  const rt::Value me = run->singleton().questions().socialUser();
  EXPECT_EQ(me["firstName"], "Gus");
  EXPECT_EQ(me["photoUrl"], "spritesheets/friend_gus.png");
  EXPECT_EQ(run->singleton().questions().socialId(), GUS);
}

// Nobody is away while a login fails; they hear of it when they are back.
TEST_F(Social, WhoeverIsAwayHearsOfItAfterwards) {
  start(folder.path(), "Gus", "fail");
  login();
  run->singleton().setAppInBackground(true);
  run->play({"wait 3"});
  EXPECT_EQ(heard, "");
  // The news comes within this call: nothing is played between it and the check.
  run->singleton().setAppInBackground(false);
  EXPECT_EQ(heard, "badly socialLoginFailed ");
}

TEST_F(Social, ComesBackAsSomebodyElseAndKeepsTheLevels) {
  start(folder.path());
  user().setUnlockedLevel("3_2");
  login();
  run->play({"wait 3"});
  ASSERT_EQ(connectedTo(), GUS);
  EXPECT_EQ(user().unlockedLevel(), "3_2");

  std::string end;
  run->singleton().questions().socialLogout([&](bool isOut) { end = isOut ? "out" : "in"; });
  run->play({"wait 2"});
  // Both at once: the callback said "out", and no account is left to add its number.
  EXPECT_EQ(end + connectedTo(), "out");
  EXPECT_EQ(run->popup(), "DynamicPopUp");
  run->play({"tap dynamic_button_0", "wait 1"});

  start(folder.path(), "Minta");
  login();
  run->play({"wait 3"});
  EXPECT_EQ(connectedTo(), MINTA);
  EXPECT_EQ(user().unlockedLevel(), "3_2");

  // The network knows only the one who plays now.
  start(folder.path(), "Gus");
  EXPECT_EQ(connectedTo(), "");
  EXPECT_TRUE(social().accessTokenExpired());
  EXPECT_TRUE(user().hasReconnectReward());
  EXPECT_EQ(user().unlockedLevel(), "3_2");
}

// At every turn from the login to the gift.
TEST_F(Social, TheBonusComesOnceWheneverTheBatteryDies) {
  const std::string data = folder / "data";
  std::vector<std::string> copies;
  // Each copy gets its own folder, named "0" to "4" by the number of copies before it. The game on
  // `data` runs on, and the copies are started later as if it had ended at that moment.
  const auto copy = [&] {
    copies.push_back(folder / std::to_string(copies.size()));
    batteryDies(data, copies.back());
  };
  start(data, "Gus", "success", false);
  login();
  // The lengths of the waits decide which moment a copy catches. If the login takes more or less
  // time, they have to change with it.
  run->play({"wait 1.6"});
  run->singleton().saveNow();
  copy();  // logged in, and the server hasn't answered
  run->play({"wait 1.2"});
  copy();  // connected, but play hasn't begun
  run->play({"tap _genericButton"});
  for (int i = 0; i < 3; ++i) {
    run->play({"wait 0.4"});
    copy();
  }
  EXPECT_EQ(social().facebookRewardState(), SocialManager::CONFIRM_REWARD);
  for (const std::string& each : copies) {
    start(each);
    // Read once for both rounds. The first login brings one gift of 50, the second after a logout
    // brings none, so both must end at `coins + 50`.
    const int coins = user().lollipops();
    for (const int gifts : {1, 0}) {
      // A copy taken after the login may come back connected, and then there is nothing to log in
      // to.
      if (connectedTo().empty()) login();
      run->play({"wait 3"});
      ASSERT_EQ(connectedTo(), GUS) << each;
      InboxManager& inbox = *run->singleton().inboxManager();
      EXPECT_EQ(inbox.count(), gifts) << each;
      inbox.acceptLimitedMessages(inbox.getLimitedMessage(9));
      EXPECT_EQ(user().lollipops(), coins + 50) << each;
      social().logout();
      run->play({"wait 1"});
    }
  }
  // Whose login had run out is thanked for coming back.
  const int coins = user().lollipops();
  // The bonus was already given, so this login brings 5 instead of another 50.
  user().setHasReconnectReward(true);
  login();
  run->play({"wait 3"});
  EXPECT_EQ(user().lollipops(), coins + 5);
}

TEST_F(Social, WithoutAFileNobodyIsAskedAndNobodyGetsIn) {
  start(folder.path());
  run = nullptr;
  FriendsFile::close();
  // Started by hand, because start() would open a file again. The listeners for the login events
  // went with the first game.
  run = std::make_unique<RunningGame>(folder.path());
  user().setUserAge(30);
  run->play({"wait 1", "tap _genericButton", "wait 3"});
  EXPECT_FALSE(run->singleton().questions().showSocialConnect());
  EXPECT_FALSE(run->singleton().questions().socialLogin.isAnswered());
  social().setCantLoginCallback([&](const rt::Value&) { heard += "refused"; });
  login();
  run->play({"wait 1", "tap dynamic_button_0", "wait 1"});
  // Neither callback of login() ran, or "well " or "badly " would stand here too.
  EXPECT_EQ(heard, "refused");
}

}  // namespace
}  // namespace match
