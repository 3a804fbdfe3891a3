// What players are shown about their friends: each popup says the right thing, and the game goes on however
// it is closed.

#include <gtest/gtest.h>

#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/social/LikePagePopUp.h"
#include "features/social/PassedFriendPopUp.h"
#include "model/level/UserUtil.h"
#include "runtime/core/Json.h"
#include "runtime/system/Links.h"
#include "runtime/text/TextField.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

// Starts a game in an empty folder and taps past its first screen. `folder` is declared before
// `run`, so the game is gone before its folder is.
struct FriendsPopups : testing::Test {
  FriendsPopups() {
    run.play({"wait 1", "tap _genericButton", "wait 2"});
    user().setUserAge(30);
  }
  User& user() const { return *run.singleton().user(); }
  GameQuestions& questions() const { return run.singleton().questions(); }
  // Anything that isn't a text field gives an empty string, so a missing label shows up as a
  // failed comparison instead of a crash.
  std::string textOf(const char* name) const {
    const auto* text = dynamic_cast<const rt::TextField*>(run.engine->stage->find(name));
    return text ? text->text() : "";
  }

  rt::TestFolder folder;
  RunningGame run{folder.path()};
};

// The end of a level waits for it.
TEST_F(FriendsPopups, WhoeverPassesAFriendGoesOnOnce) {
  // Both are filled by reference from the listeners below, while `event` is copied into each of
  // them because the loop variable doesn't outlive its round.
  std::string heard, shared;
  for (const NotificationType::Name event :
       {NotificationType::COMPLETE_FRIEND_PASS, NotificationType::EXIT_GAME})
    run.bus().on(event, *run.app, [&heard, event](rt::Event&) { heard += std::string(event) + " "; });
  questions().friendWithPreviousLevel.answer(
      *run.app, [](std::string_view, const GameQuestions::Friends& answer) {
        answer(rt::parseJson(R"({"id":"7","name":"Gus Gummerly","photoUrl":"gus","unlockedLevel":3})"));
      });
  questions().share.answer(*run.app, [&](std::string_view what, const rt::Value& parameters) {
    shared = std::string(what) + " " + parameters["name"].text() + ": " + parameters["description"].text();
  });
  // Button, exit, back key and a message from outside each close the popup, and each must send the
  // two events once, in the same order.
  for (const char* road : {"tap passed_button", "tap generic_exit", "key BACK", "send closePopups"}) {
    heard.clear();
    run.play({"send unlockLevel"});
    const auto popup = rt::make<PassedFriendPopUp>();
    // The trigger is what the popup sends on closing: it is the first word in `heard`, ahead of
    // "completeFriendPass".
    popup->setTrigger("exitGame");
    popup->displayPopUp();
    run.play({"wait 1"});
    // "Gus Gummerly" is shortened to the first name here, while the shared text further down keeps
    // the full name.
    EXPECT_EQ(textOf("passee_name") + ", " + textOf("passee_score"), "Gus, Level 3");
    EXPECT_EQ(textOf("passer_score"), "Level 1");
    EXPECT_TRUE(popup->active());
    run.play({road, "wait 1"});
    EXPECT_EQ(heard, "exitGame completeFriendPass ") << road;
    EXPECT_EQ(shared, "passMap Gus: I just passed Gus Gummerly!");
    run.play({"wait 1"});
  }
}

TEST_F(FriendsPopups, ThePageIsOfferedOnceToThoseWhoHaveComeFar) {
  std::string opened;
  // Notes the address and reports success through the comma operator, so no real page is opened.
  run.engine->system.links.setOpener([&](const std::string& address) { return opened = address, true; });
  PopupFlowManagerV2& flow = *run.singleton().popupFlowManager();
  // Takes back the flag that allows one showing per run before it asks, so that the level, the
  // page and the player's earlier choices decide. 99 is still too low, 100 is enough.
  const auto isShown = [&](int level) {
    flow.setFlag("LikePagePopUpShown", false);
    user().setUnlockedLevel(UserUtil::levelNumericToEp(level));
    const bool is = LikePagePopUp::popupFlowShow();
    run.play({"wait 1"});
    return is;
  };
  GameConfig::LIKE_FB = true;
  EXPECT_FALSE(isShown(100)) << "there is no page";
  GameConfig::FB_APP_PAGE = "https://example.org/fair?ref=from_app";
  EXPECT_FALSE(isShown(99));
  ASSERT_TRUE(isShown(100));
  // Called directly, without `isShown`, so the flag from the showing just before is still set and
  // refuses it.
  EXPECT_FALSE(LikePagePopUp::popupFlowShow()) << "in the same run";
  run.play({"tap button_facebookconnect", "wait 1"});
  EXPECT_EQ(opened, GameConfig::FB_APP_PAGE);
  EXPECT_TRUE(user().hasFacebookLiked() && !user().hasFacebookDismissed());
  EXPECT_FALSE(isShown(100)) << "the player was there";
  // With the like taken back the popup may come again, which lets the test close it by the back
  // key. That counts as a no and keeps it away from then on.
  user().setHasFacebookLiked(false);
  ASSERT_TRUE(isShown(100));
  run.play({"key BACK", "wait 1"});
  EXPECT_TRUE(user().hasFacebookDismissed());
  EXPECT_FALSE(VSPopUpManager::isShowingPriorityPopup());
  EXPECT_FALSE(isShown(100)) << "the player has said no";
  // These settings are static and would reach the tests that run later in the same process.
  GameConfig::LIKE_FB = false;
  GameConfig::FB_APP_PAGE.clear();
}

}  // namespace
}  // namespace match
