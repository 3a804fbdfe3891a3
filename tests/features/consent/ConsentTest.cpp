// What a new player is asked before the first game.

#include <gtest/gtest.h>

#include "config/GameConfig.h"
#include "config/LocalizationUtil.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"
#include "ui/popup/VSPopUpManager.h"

namespace match {
namespace {

constexpr BuildConfig ASKING{.TUTORIAL_ENABLED = false};

struct ConsentTest : testing::Test {
  ~ConsentTest() override {
    GameConfig::VERSION = version;
    LocalizationUtil::deviceLanguage = language;
  }
  void start() {
    run = nullptr;
    run = std::make_unique<RunningGame>(folder.path(), "", 7, "", ASKING);
    run->play({"wait 2"});
  }
  bool sees(const char* name) const {
    const rt::DisplayObject* found = run->engine->stage->find(name);
    return found && found->isVisible();
  }
  // By so many digits at once.
  void turn(const char* wheel, int digits) const {
    const rt::DisplayObject& seen = *run->engine->stage->find(wheel);
    const rt::Point middle = seen.bounds(nullptr).centre();
    for (int i = 0; i < digits; ++i) {
      const double way = seen.bounds(nullptr).height * 0.28;
      run->play(
          {rt::join("swipe ", middle.x, " ", middle.y, " ", middle.x, " ", middle.y + way), "wait 1.5"});
    }
  }
  User& user() const { return *run->singleton().user(); }

  const std::string version = GameConfig::VERSION, language = LocalizationUtil::deviceLanguage;
  rt::TestFolder folder;
  std::unique_ptr<RunningGame> run;
};

TEST_F(ConsentTest, AsksNewPlayersOnce) {
  start();
  std::string heard;
  for (const auto event : {NotificationType::POLICY_ACCEPTED, NotificationType::CONNECT_TO_FACEBOOK})
    run->bus().on(event, *run->app, [&](rt::Event& sent) {
      heard += std::string(sent.type()) + (VSPopUpManager::getCurrentPopUp() ? " " : " without it ");
    });
  run->play({"key BACK", "send closePopups", "wait 1", "expect _acceptBtn"});
  EXPECT_FALSE(user().seenPrivacyPolicy());
  EXPECT_FALSE(sees("_continueAgeButtonGray")) << "one question after the other";
  run->play({"tap _acceptBtn", "wait 1"});
  EXPECT_TRUE(user().seenPrivacyPolicy());
  EXPECT_EQ(heard, "policyAccepted connectToFacebook without it ");

  EXPECT_TRUE(sees("_continueAgeButtonGray") && sees("_swipeFinger"));
  EXPECT_FALSE(sees("_continueAgeButton") || sees("_genericButton"));
  turn("scrolling_ones", 1);
  EXPECT_TRUE(sees("_continueAgeButton"));
  EXPECT_FALSE(sees("_swipeFinger"));
  turn("scrolling_tens", 1);
  run->play({"resize 768 1024", "wait 0.2", "tap _continueAgeButton", "wait 1"});
  EXPECT_EQ(user().user_age(), 11);
  EXPECT_EQ(user().buildsAsUnderage, 1);
  EXPECT_TRUE(run->goOn());
  EXPECT_TRUE(user().seenPrivacyPolicy());

  start();
  EXPECT_TRUE(sees("_genericButton")) << "the answers are kept";
  EXPECT_FALSE(VSPopUpManager::getCurrentPopUp());
  GameConfig::VERSION += ".1";
  user().lastBuild = "an older one";
  user().setUserAge(11);
  run->singleton().saveNow();
  start();
  EXPECT_FALSE(sees("_genericButton")) << "a child is asked again in each version";
}

TEST_F(ConsentTest, LevelsWaitForItInTheEU) {
  start();
  run->play({"tap _acceptBtn", "wait 1"});
  turn("scrolling_tens", 2);
  run->play({"tap _continueAgeButton"});
  ASSERT_TRUE(run->goOn());
  user().setSeenPrivacyPolicy(false);
  LocalizationUtil::deviceLanguage = "de-DE";
  bool hasBegun = false;
  run->bus().on(NotificationType::START_GAME_SLIDER_END, *run->app, [&](rt::Event&) { hasBegun = true; });
  run->play({"send startGame", "wait 10", "expect _acceptBtn"});
  EXPECT_FALSE(hasBegun);
  run->play({"tap _acceptBtn"});
  EXPECT_TRUE(run->awaitMove());
}

}  // namespace
}  // namespace match
