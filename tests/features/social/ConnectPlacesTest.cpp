// Where players can join their friends, with a finger on the screen.

#include <fstream>

#include "features/inbox/InboxManager.h"
#include "features/social/FriendsFile.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

constexpr const char* FRIENDS = R"({"me": "Ana", "friends": [
    {"id": "11", "firstName": "Ana", "lastName": "A", "photoUrl": "", "level": "1_1", "scores": {}},
    {"id": "22", "firstName": "Ben", "lastName": "B", "photoUrl": "", "level": "1_3", "scores": {}}]})";

struct ConnectPlaces : testing::Test {
  // A new player, who has told their age.
  void start(const char* login, const std::string& level = {}) {
    run = nullptr;
    const std::string data = folder / rt::join("data", ++players);
    if (login) {
      std::ofstream(folder / "friends.json") << FRIENDS;
      FriendsFile::open(folder / "friends.json", "Ana", login);
    }
    RunningGame(data).singleton().user()->setUserAge(30);
    run = std::make_unique<RunningGame>(data, level);
  }
  ~ConnectPlaces() override {
    run = nullptr;
    FriendsFile::close();
  }
  bool sees(const char* name) const {
    const rt::DisplayObject* at = run->engine->stage->find(name);
    while (at && at->isVisible() && at->parent()) at = at->parent();
    return at == run->engine->stage.get();
  }
  bool isConnected() const { return run->singleton().questions().isSocialConnected(); }

  rt::TestFolder folder;
  std::unique_ptr<RunningGame> run;
  int players = 0;
};

TEST_F(ConnectPlaces, AreNowhereWithoutFriends) {
  start(nullptr);
  run->play({"wait 1", "expect _genericButton"});
  EXPECT_FALSE(sees("_connectButton"));
  run->play({"tap _genericButton", "wait 3", "tap mail_button", "wait 1"});
  EXPECT_FALSE(sees("_connectButton"));
  EXPECT_TRUE(sees("_empty"));
}

TEST_F(ConnectPlaces, TheTitleGoesOnHoweverTheLoginEnds) {
  start("fail");
  run->play({"wait 1", "tap _connectButton", "wait 4"});
  EXPECT_FALSE(run->singleton().inited());
  run->play({"tap dynamic_button_0", "wait 2"});
  EXPECT_TRUE(run->singleton().inited());
  EXPECT_FALSE(isConnected());

  // One that can't begin may be tried again.
  start("success");
  run->singleton().setNetworkAvailable(false);
  run->play({"wait 1", "tap _connectButton", "wait 1", "key BACK", "wait 1"});
  run->singleton().setNetworkAvailable(true);
  run->play({"tap _connectButton", "wait 4"});
  EXPECT_TRUE(run->singleton().inited());
  EXPECT_TRUE(isConnected());
}

TEST_F(ConnectPlaces, AnEmptyInboxLeadsToFriends) {
  start("success");
  run->play({"wait 1", "tap _genericButton", "wait 3", "tap mail_button", "wait 1"});
  EXPECT_FALSE(sees("_acceptAllButton"));
  run->play({"tap promptButton", "wait 5"});
  EXPECT_TRUE(isConnected());
  EXPECT_FALSE(sees("_connectButton"));
}

// Whoever has closed the map's invitation, which promises them, connects elsewhere.
TEST_F(ConnectPlaces, BringThePromisedCoins) {
  for (const auto& [place, button] :
       {std::pair{"tap settings_button", "tap _connect"}, {"send requestStartGame", "tap _connectButton"}}) {
    start("success");
    run->play({"wait 1", "tap _genericButton", "wait 3", place, "wait 2", button, "wait 5"});
    EXPECT_TRUE(isConnected()) << place;
    EXPECT_EQ(run->singleton().inboxManager()->count(), 1) << place;
  }
}

// At the gate of the second land, once: then moves are for sale as always.
TEST_F(ConnectPlaces, BringMovesWhenTheyHaveRunOut) {
  for (const auto& [login, moves] : {std::pair{"fail", 0}, {"success", 5}}) {
    start(login, "2_9");
    run->wantsMoreMoves = true;
    ASSERT_TRUE(run->runOut());
    run->play({"tap _fbConnectButton", "wait 3"});
    if (!moves) {
      run->play({"tap dynamic_button_0", "wait 3", "expect _keepPlayingButton"});
      EXPECT_FALSE(sees("_fbConnectButton"));
      continue;
    }
    ASSERT_TRUE(run->awaitMove());
    EXPECT_EQ(run->board().rules().moveLeft(), moves);
    EXPECT_TRUE(isConnected());
  }
}

}  // namespace
}  // namespace match
