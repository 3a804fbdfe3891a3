// A player leaves for good, and the next start doesn't know them.

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <thread>

#include "app/device/Helpshift.h"
#include "config/ModelManager.h"
#include "features/account/AccountDeleter.h"
#include "features/account/DeleteAccountAreYouSurePopup.h"
#include "features/social/SocialManager.h"
#include "features/start/InitGameServices.h"
#include "features/store/TestPurchaseService.h"
#include "runtime/system/Links.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

namespace fs = std::filesystem;

// Each test starts the game on its own folder. leave() brings a run to the support conversation,
// say() answers there, and isMarked() tells whether the deletion has been noted for the next
// start.
struct AccountDeletion : testing::Test {
  // On the map, asked by support for the last word.
  void leave(const RunningGame& run) const {
    run.play({"wait 1", "tap _genericButton", "wait 3"});
    rt::make<DeleteAccountAreYouSurePopup>()->displayPopUp();
    run.play({"wait 1", "tap _delete", "wait 1", "tap _delete", "wait 1"});
    ASSERT_EQ(run.popup(), "DeleteAccountKeyPopup");
    // The key is read from the running game, because the player has to type back what this deleter
    // holds.
    const std::string key = run.singleton().accountDeleter()->deleteKey();
    // The extra 0 makes the key wrong by one digit at its end, so the popup has to stay. The next
    // steps go to the end of the field and remove just that digit, which leaves the right key.
    run.play({"tap _delete", "wait 1", "tap _textInput", "type " + key + "0", "tap _delete", "wait 1"});
    EXPECT_EQ(run.popup(), "DeleteAccountKeyPopup") << "another number";
    run.play({"tap _textInput", "key END", "key BACKSPACE", "tap _delete", "wait 1"});
    ASSERT_EQ(run.popup(), "SupportPopUp");
    run.play({"tap _sendButton", "wait 1"});
  }
  static void say(const RunningGame& run, const std::string& text) {
    run.play({"tap _textInput", "type " + text, "tap _sendButton", "wait 1"});
  }
  // The request lives on the disk as a file and not in memory, so it outlasts the run that made
  // it. The tests look only at whether it exists.
  bool isMarked() const { return fs::exists(folder / std::string(InitGameServices::RESET_MARKER)); }

  rt::TestFolder folder;
};

TEST_F(AccountDeletion, LeavesNothingOfThePlayer) {
  // Of two runs, so that there are former saves too.
  for (const int coins : {321, 654}) {
    // The run ends with each turn of the loop, so the second one starts on the saves of the first
    // and leaves its own beside them or in their place.
    const RunningGame run{folder.path()};
    run.play({"wait 1", "tap _genericButton", "wait 2"});
    User& user = *run.singleton().user();
    user.setUserAge(34);
    user.setUnlockedLevel("2_3");
    user.setLollipops(coins);
    run.singleton().saveNow();
  }
  {
    const RunningGame run{folder.path()};
    leave(run);
    // 654 is the amount of the second run. It shows that there really was a saved player before
    // the deletion, without which the checks at the end would prove little.
    ASSERT_EQ(run.singleton().user()->lollipops(), 654);
    // The answer must be the digit alone: "in 10 days" contains a 1 and still marks nothing.
    say(run, "in 10 days");
    EXPECT_FALSE(isMarked()) << "a 1 among others";
    say(run, "1");
    EXPECT_EQ(run.popup(), "DeleteAccountDeletingPopup");
    EXPECT_TRUE(isMarked());
    // Paid, and not yet handed over.
    run.singleton().purchaseService().outcome = TestPurchaseService::Outcome::AFTER_RESTART;
    // This purchase would arrive with the next start. That start is the one that deletes, so
    // paidCount() has to be 0 there.
    run.singleton().purchaseService().request("com.orvo.velloran.currencyTier1");
    run.driver->wait(2);
  }
  // All that is there now was written by the last run or before it.
  std::this_thread::sleep_for(std::chrono::milliseconds(20));
  // What others keep there is theirs.
  const fs::path photo = folder / "photos/store.jpg", list = folder / "storekeepers.txt";
  fs::create_directory(photo.parent_path());
  for (const fs::path& file : {photo, list}) std::ofstream(file) << "not the game's";
  // The boundary between old and new: this file is written after the last run has ended, so a file
  // that isn't newer than it must come from the player who left. The short sleep before it keeps
  // the times apart.
  const fs::file_time_type left = fs::last_write_time(list);
  // Starting the game is what carries out the deletion; by the end of this line the marker and the
  // old saves have to be gone.
  const RunningGame run{folder.path(), {}, 7, {}, BuildConfig()};
  EXPECT_FALSE(isMarked());
  for (const auto& file : fs::recursive_directory_iterator(folder.path())) {
    if (!file.is_regular_file() || file.path() == photo || file.path() == list) continue;
    EXPECT_GT(file.last_write_time(), left) << file.path() << " is left of somebody who has gone";
  }
  // remove() returns true only for something that existed, so this also checks that the start has
  // spared the foreign files. The photo goes before its folder, since a folder that isn't empty
  // can't be removed.
  EXPECT_TRUE(fs::remove(photo) && fs::remove(photo.parent_path()) && fs::remove(list));
  EXPECT_EQ(run.singleton().purchaseService().paidCount(), 0);
  User& user = *run.singleton().user();
  EXPECT_FALSE(user.hasEnteredAge());
  // The former player had unlocked 2_3; a new one begins at level 1.
  EXPECT_EQ(user.unlockedLevelId(), 1);
  run.play({"wait 2", "expect _acceptBtn"});
}

// A 2 takes the request back and also ends the question, so a later 1 is plain talk and marks
// nothing.
TEST_F(AccountDeletion, CanBeCalledOff) {
  const RunningGame run{folder.path()};
  leave(run);
  say(run, "1");
  ASSERT_TRUE(isMarked());
  // The conversation lies below.
  run.play({"key BACK", "wait 1"});
  say(run, "2");
  EXPECT_FALSE(isMarked());
  say(run, "1");
  EXPECT_FALSE(isMarked()) << "nothing is asked for any more";
  run.play({"tap _exitButton", "wait 1"});
  EXPECT_EQ(run.popup(), "");
}

// A 1 counts only as the answer to the deletion question. Here that conversation is left without
// an answer, and the same digit in an ordinary support conversation must not delete anybody.
TEST_F(AccountDeletion, IsNotMeantByOtherQuestions) {
  const RunningGame run{folder.path()};
  run.play({"wait 1", "tap _genericButton", "wait 3"});
  run.singleton().accountDeleter()->requestDeleteAccount();
  run.play({"wait 1", "tap _exitButton", "wait 1"});
  run.singleton().questions().requestSupport();
  run.driver->wait(1);
  for (const char* text : {"How many lives are there?", "1"}) say(run, text);
  EXPECT_FALSE(isMarked());
}

// A kit that never started, as on a child's phone.
TEST_F(AccountDeletion, IsAskedForInTheBrowserWhereSupportHasNoWindow) {
  RunningGame run{folder.path()};
  run.play({"wait 1", "tap _genericButton", "wait 3"});
  ModelManager::instance()
      .getModel(ModelManager::SUPPORT_URL_CONFIG)
      ->setObjects(
          rt::parseJson(R"({"android": {"url": "https://fair.example/help", "useHelpshift": true}})"));
  std::string opened, heard;
  // The comma stores the address and then returns true, so the game believes that a browser has
  // opened.
  run.engine->system.links.setOpener([&](const std::string& address) { return opened = address, true; });
  // The player counts as connected, so a logout would be possible here; the listener below would
  // write it into heard.
  run.singleton().questions().isSocialConnected.answer(*SocialManager::current(), [] { return true; });
  run.singleton().questions().socialLogout.answer(*SocialManager::current(),
                                                  [&](const auto&) { heard = "logged out"; });
  Helpshift::end();
  run.singleton().accountDeleter()->requestDeleteAccount();
  run.driver->wait(1);
  // Both strings are empty only if nobody was logged out and no popup is open, so one comparison
  // checks the two.
  EXPECT_EQ(heard + run.popup(), "");
  // The configured address stays in front and the request is added as a query, in which spaces are
  // written as plus signs.
  EXPECT_TRUE(opened.starts_with("https://fair.example/help?fbid=")) << opened;
  EXPECT_NE(opened.find("Account+Deletion+Request"), std::string::npos) << opened;
  EXPECT_NE(opened.find("Please+delete+my+account."), std::string::npos) << opened;
  EXPECT_FALSE(isMarked());
}

TEST_F(AccountDeletion, SaysSoWhenItIsNotPossible) {
  const RunningGame run{folder.path()};
  leave(run);
  // The marker's place is taken.
  fs::create_directories(folder / std::string(InitGameServices::RESET_MARKER) + "/taken");
  // A folder that isn't empty stands where the marker file belongs, so the marker can't be
  // written, and the player has to be told instead of being left to believe in a deletion.
  say(run, "1");
  EXPECT_EQ(run.popup(), "DynamicPopUp");
  run.play({"tap dynamic_button_0", "wait 1", "tap _exitButton", "wait 1"});
  // A kit that never started, as on a child's phone.
  Helpshift::end();
  // With no support window and no address set up by this test, both ways to support, the deletion
  // and the general question, have to end in a message and not in silence.
  run.singleton().accountDeleter()->requestDeleteAccount();
  run.driver->wait(1);
  EXPECT_EQ(run.popup(), "DynamicPopUp");
  run.play({"tap dynamic_button_0", "wait 1"});
  run.singleton().questions().requestSupport();
  run.driver->wait(1);
  EXPECT_EQ(run.popup(), "DynamicPopUp");
}

}  // namespace
}  // namespace match
