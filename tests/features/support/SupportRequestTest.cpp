// Ways to those who help players.

#include <gtest/gtest.h>

#include "config/ModelManager.h"
#include "runtime/system/Links.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

// Asks for support in a running game and checks both outcomes: with an address configured for the
// platform a web page is opened, without one a chat popup appears that saves its log. The
// constructor swaps the opener and goes past the first screen, and ask() returns the name of the
// popup left on top, empty if there is none.
struct SupportRequested : testing::Test {
  SupportRequested() {
    // The comma expression keeps the address and reports success, so no real browser is started.
    run.engine->system.links.setOpener([this](const std::string& address) { return opened = address, true; });
    run.play({"wait 1", "tap _genericButton", "wait 3"});
  }
  // What the player sees of it.
  std::string ask() const {
    run.singleton().questions().requestSupport();
    run.driver->wait(1);
    return run.popup();
  }

  rt::TestFolder folder;
  RunningGame run{folder.path()};
  std::string opened;
};

TEST_F(SupportRequested, APageInTheBrowserKnowsWhoAsks) {
  ModelManager::instance()
      .getModel(ModelManager::SUPPORT_URL_CONFIG)
      ->setObjects(rt::parseJson(R"({"android": {"url": "https://fair.example/help"}})"));
  run.engine->system.device.set("userAgent", "A/5 (Desktop) Chrome/9 Safari/5");
  EXPECT_EQ(ask(), "");
  EXPECT_TRUE(opened.starts_with("https://fair.example/help?fbid=Guest&device=Chrome&version=")) << opened;
  // This is "coins":50 in percent encoding.
  EXPECT_NE(opened.find("%22coins%22%3A50"), std::string::npos) << opened;
  run.singleton().setNetworkAvailable(false);
  opened.clear();
  EXPECT_EQ(ask(), "NetworkUnavailablePopup");
  EXPECT_EQ(opened, "");
}

TEST_F(SupportRequested, AConversationIsKeptWithWhatItIsAbout) {
  EXPECT_EQ(ask(), "SupportPopUp");
  run.play({"tap _textInput", "type My coins are gone", "key ENTER", "wait 1"});
  const rt::Value log = run.engine->system.data.readJson("support.json");
  // The typed text stands at index 1, between two other messages.
  ASSERT_EQ(log["messages"].size(), 3u);
  EXPECT_EQ(log["messages"][1]["text"].text(), "My coins are gone");
  const rt::Value facts = log["about"]["customIssueFields"];
  EXPECT_EQ(facts["game_level"]["value"].text(), "1_1");
  EXPECT_EQ(facts["facebook_id"]["value"].text(), "Guest");
  // Eight of thirteen digits are fixed, which leaves 100 seconds for the steps before.
  EXPECT_TRUE(facts["game_install_date"]["value"].text().starts_with("17672688"))
      << "the day on which tests begin, in milliseconds";
}

}  // namespace
}  // namespace match
