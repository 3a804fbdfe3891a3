// The inbox as players see it, from the map's counter to the empty letterbox.

#include "config/GameConfig.h"
#include "features/inbox/InboxManager.h"
#include "runtime/controls/List.h"
#include "runtime/core/Json.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"
#include "ui/popup/BaseGamePopup.h"

namespace match {
namespace {

struct InboxOnScreen : testing::Test {
  // The mail is on the awning, or in the side panel.
  void openMap(bool hasPanel) const {
    GameConfig::SOCIAL_PANEL_ENABLED = hasPanel;
    run.play({"send exitGame", "wait 2"});
  }
  User& user() const { return *run.singleton().user(); }
  void write(const std::string& id, const char* giftType, int amount, const char* body) const {
    UserMessageVO message;
    message.id = id;
    message.type = "notification";
    message.giftType = giftType;
    message.body = body;
    message.data = rt::Value::object({{"amount", amount}});
    user().addMessage(message);
  }
  std::string textOfRow(int index) const {
    const auto* list = dynamic_cast<rt::List*>(run.engine->stage->find("_list"));
    const auto* text = list && list->rowOf(index) ? list->rowOf(index)->find("_bodyText") : nullptr;
    return text ? dynamic_cast<const rt::TextField&>(*text).text() : "";
  }
  bool sees(const char* name) const {
    const rt::DisplayObject* at = run.engine->stage->find(name);
    while (at && at->isVisible() && at->parent()) at = at->parent();
    return at == run.engine->stage.get();
  }

  rt::TestFolder folder;
  RunningGame run{folder.path(), "1_1"};
};

TEST_F(InboxOnScreen, GivesWhatIsTapped) {
  openMap(false);
  EXPECT_FALSE(sees("_mailElement")) << "who hasn't told an age is a child";
  user().setUserAge(30);
  run.play({"resize 640 1000", "wait 1"});
  const int coins = user().lollipops();
  write("1", "coins", 50, "Back so soon?");
  write("2", "coins", 20, "A present!");
  write("3", "life", 1, "A present!");
  run.singleton().lifeManager()->infiniteWipe();
  run.play({"tap _mailElement", "wait 1"});
  ASSERT_EQ(RunningGame::popup(), "MailPopUp");
  run.play({"tap _button", "wait 1"});
  EXPECT_EQ(user().lollipops(), coins + 50);
  run.play({"tap _acceptAllButton", "wait 1"});
  EXPECT_EQ(user().lollipops(), coins + 70);
  EXPECT_EQ(RunningGame::popup(), "DynamicPopUp") << "all lives are there";
  run.play({"wait 0.5", "tap dynamic_button_0", "wait 1"});
  EXPECT_TRUE(sees("_list"));
  run.singleton().lifeManager()->setNumLife(1);
  run.play({"tap _button", "wait 1"});
  EXPECT_EQ(run.singleton().lifeManager()->numLife(), 2);
  EXPECT_TRUE(sees("_empty"));
  write("4", "unlimited_lives", 90, "A present!");
  EXPECT_FALSE(sees("_empty")) << "it comes while the player looks";
  run.play({"wait 1", "tap _button", "wait 1"});
  EXPECT_TRUE(run.singleton().lifeManager()->infiniteActive());
  EXPECT_TRUE(sees("_empty"));
  run.play({"tap _closeButton", "wait 1"});
  EXPECT_EQ(RunningGame::popup(), "");
}

TEST_F(InboxOnScreen, IsATabOfTheSidePanel) {
  const int coins = user().lollipops();
  openMap(true);
  GameQuestions& questions = run.singleton().questions();
  questions.fetchMessages.answer(*run.app, [](int, const GameQuestions::Friends& answer) {
    answer(rt::parseJson(R"([{"id": "7", "type": "request_life", "fromId": "ana",
                              "subject": "Ana Maria needs a life!", "data": {"type": "request_life"}}])"));
  });
  write("1", "coins", 50, "Back so soon?");
  write("2", "coins", 5, "");
  run.play({"tap mail_button", "wait 1"});
  std::string texts;
  for (int i = 0; i < 3; ++i) texts += textOfRow(i) + '\n';
  EXPECT_EQ(texts, "Back so soon?\nUnknown\nAna needs a life!\n") << "in the player's own language";
  questions.fetchMessages.answer(*run.app, [](int, const auto&) {});
  run.play({"tap _acceptAllButton", "wait 1"});
  EXPECT_EQ(user().lollipops(), coins + 55);
  EXPECT_TRUE(sees("_empty"));
}

}  // namespace
}  // namespace match
