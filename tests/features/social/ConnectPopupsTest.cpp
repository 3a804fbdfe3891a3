// From the question for friends to the word that they are there.

#include <gtest/gtest.h>

#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/social/ConnectToFacebookPopup.h"
#include "features/social/FriendsFile.h"
#include "features/social/SocialManager.h"
#include "runtime/core/Json.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

struct ConnectPopups : testing::Test {
  ~ConnectPopups() override {
    run = nullptr;
    FriendsFile::close();
  }
  void start(const char* login) {
    FriendsFile::open("tools/server/world/friends.json", "Gus", login);
    run = std::make_unique<RunningGame>(folder.path());
    run->singleton().user()->setUserAge(30);
    run->play({"wait 1", "tap _genericButton", "wait 3", "send closePopups", "wait 1"});
    run->bus().on(NotificationType::FB_CONNECT_POPUP_CLOSE, *run->app, [this](rt::Event&) { ++closed; });
  }
  bool flow(const char* type) {
    const bool isShown = ConnectToFacebookPopup::popupFlowShow(
        rt::parseJson(std::string(R"({"params":{"type":")") + type + "\"}}"));
    run->play({"wait 1"});
    return isShown;
  }
  bool isSeen(const char* name) const {
    const rt::DisplayObject* object = run->engine->stage->find(name);
    return object && object->isVisible();
  }

  rt::TestFolder folder;
  std::unique_ptr<RunningGame> run;
  int closed = 0;
};

TEST_F(ConnectPopups, InviteOnceAndTellWhatItHasBrought) {
  start("success");
  run->singleton().popupFlowManager()->setFlag("ConnectToFacebookShown", false);
  EXPECT_FALSE(flow("reward")) << "nobody has logged in";
  EXPECT_FALSE(flow("other"));
  ASSERT_TRUE(flow("connect"));
  EXPECT_TRUE(isSeen("_facebook_badge") && !isSeen("_okButtonText"));
  run->play({"key BACK", "wait 1"});
  EXPECT_EQ(closed, 1);
  EXPECT_FALSE(flow("connect")) << "once in a run";
  run->singleton().popupFlowManager()->setFlag("ConnectToFacebookShown", false);
  ASSERT_TRUE(flow("connect"));
  run->play({"tap _connectButton", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "ConnectingPopup");
  run->play({"key BACK", "wait 5"});
  EXPECT_TRUE(SocialManager::current()->connected());
  // The map may have told it by itself.
  if (RunningGame::popup().empty()) {
    EXPECT_TRUE(flow("reward"));
  }
  EXPECT_EQ(RunningGame::popup(), "ConnectToFacebookPopup");
  EXPECT_TRUE(isSeen("_okButtonText") && !isSeen("_facebook_badge"));
  run->play({"tap _connectButton", "wait 1"});
  EXPECT_FALSE(flow("reward")) << "it's told";
}

// Nobody can play while they log in, and everybody can afterwards.
TEST_F(ConnectPopups, BelowALevelTheyNeverKeepAnybodyFromPlaying) {
  start("fail");
  run->play({"send requestStartGame", "wait 1", "tap _connectButton", "wait 3"});
  EXPECT_EQ(RunningGame::popup(), "DynamicPopUp") << "it didn't work";
  run->play({"tap dynamic_button_0", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "PlayLevelPopup");
  run->play({"tap _connectButton", "wait 0.1", "send closePopups", "wait 4", "send closePopups", "wait 1",
             "send requestStartGame", "wait 1", "tap _playButton", "wait 1"});
  EXPECT_TRUE(run->awaitMove());
}

}  // namespace
}  // namespace match
