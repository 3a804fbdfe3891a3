// What developers type, from the keys to the board.

#include <gtest/gtest.h>

#include <fstream>

#include "app/StringUtil.h"
#include "app/device/OrvoMobile.h"
#include "app/device/TestNotificationService.h"
#include "dev/BoardLoader.h"
#include "dev/Console.h"
#include "dev/GameCommandController.h"
#include "runtime/engine/Driver.h"
#include "support/BoardFixture.h"
#include "support/BoardText.h"
#include "support/Complaints.h"
#include "support/Pixels.h"
#include "support/TestFolder.h"
#include "ui/UiKit.h"
#include "ui/workbench/FileChooser.h"

namespace match {
namespace {

// A simulated engine with its data in a folder of its own. tell hands a line straight to the
// dispatcher, so most tests need no console.
struct Commands : testing::Test {
  Commands() {
    engine = std::make_unique<rt::Engine>(
        rt::Engine::Settings{.places = {.data = folder.path()}, .isSimulated = true});
  }
  static void tell(std::string_view line) {
    GameCommandDispatcher::instance().executeCommandFromString(line);
  }

  rt::TestFolder folder;
  std::unique_ptr<rt::Engine> engine;
  rt::Complaints complaints;
};

TEST_F(Commands, AreTypedAndComeBack) {
  const auto console = rt::make<Console>();
  engine->stage->front().addChild(console);
  engine->frame(0.1);
  std::string heard;
  for (const char* name : {"a", "b", "c"}) {
    GameCommandDispatcher::instance().on(name, *console, [&](rt::Event& event) { heard += event.type(); });
  }
  // Up is pressed once without focus and once with focus but no history. Neither may disturb what
  // is typed next.
  engine->window->press("Up");
  console->input().setFocus();
  engine->window->press("Up");
  for (const char* line : {"a -key 1", "b", "c"}) {
    engine->stage->dispatchEventWith("textInput", false, line);
    engine->window->press("Enter");
    EXPECT_EQ(console->input().text(), "");
  }
  // The events are named after the first word alone, so "a -key 1" is heard as a.
  EXPECT_EQ(heard, "abc");
  // The history is a ring: three times Up goes from the newest to the oldest, the fourth comes
  // round to the newest, and Down leads back to the oldest.
  for (auto [key, line] : {std::pair{"Up", "c"}, std::pair{"Up", "b"}, std::pair{"Up", "a -key 1"},
                           std::pair{"Up", "c"}, std::pair{"Down", "a -key 1"}}) {
    engine->window->press(key);
    EXPECT_EQ(console->input().text(), line);
  }
  // The caret stands at the end, and only the last five are kept.
  engine->stage->dispatchEventWith("textInput", false, "23");
  EXPECT_EQ(console->input().text(), "a -key 123");
  // The first Enter sends "a -key 123", the other four send the emptied line, and that counts as
  // well. These five push out everything older. Up then shows the newest, an empty one, and Down
  // goes round to the oldest.
  for (int i = 0; i < 5; ++i) engine->window->press("Enter");
  engine->window->press("Up");
  engine->window->press("Down");
  EXPECT_EQ(console->input().text(), "a -key 123") << "the oldest";
  console->removeFromParent(true);
}

TEST_F(Commands, KeepABoardAndBringItBack) {
  BoardFixture game(R"(
    r r g b y
    g b r y p
    b y p r g
    y p b g r
    p g y b r)");
  game.start();
  // Without moves and score.
  const auto pieces = [&] {
    const std::string text = boardText(*game.board);
    return text.substr(text.find('\n'));
  };
  BuildConfig build;
  const auto assets = rt::make<AssetManager>(engine->system.content, engine->timers, *game.bus);
  const auto kit = rt::make<UiKit>(*engine, *game.bus, *assets, build);
  rt::Driver driver(*engine, *game.bus);
  // Static, so it is pointed at the folder of this test before a command can open the chooser.
  FileChooser::folder = folder.path();
  const std::filesystem::path file = std::filesystem::path(folder.path()) / BoardLoader::FILE;
  GameCommandController controller(*engine, *game.board, build);
  tell("save");
  EXPECT_TRUE(kit->popups->isEmpty()) << "players have no such commands";

  // Switched on after the controller was made, so the controller has to look at the config
  // whenever a command comes and not just once.
  build.CONSOLE_ENABLE = true;
  tell("save");
  driver.step("tap chooseFile");
  const std::string before = pieces();
  // Numbers are row and column. The r in the third row moves to the last column, above two more r,
  // and the match changes the board. If it didn't, loading would have nothing to bring back.
  game.swipe(2, 4, 2, 3);
  ASSERT_NE(pieces(), before);
  tell("load");
  driver.wait(0.1);
  auto& files = dynamic_cast<rt::List&>(*engine->stage->find("files"));
  // Takes the last entry of the list, which has to be the board that was just saved.
  files.setSelectedIndex(static_cast<int>(files.data().size()) - 1);
  driver.step("tap chooseFile");
  EXPECT_EQ(pieces(), before);
  game.swipe(2, 4, 2, 3);
  EXPECT_NE(pieces(), before) << "and it can be played";
  EXPECT_EQ(complaints, "");

  const std::string played = pieces();
  // In turn a text that breaks off, one without objects, a piece at column 5 where the columns go
  // from 0 to 4, and an unknown type. Each must be complained about by file name and leave the
  // pieces alone, so a file has to be checked before the board is touched.
  for (const char* broken :
       {"{\"obj", "{}", R"({"objects": [{"type": "match_object", "xGrid": 5, "yGrid": 0}]})",
        R"({"objects": [{"type": "from the future", "xGrid": 0, "yGrid": 0}]})"}) {
    // Otherwise the complaint about one file would answer for the next.
    complaints.clear();
    // The stream is a temporary and closes at the end of the statement, so the text is in the file
    // before it is read.
    std::ofstream(file) << broken;
    BoardLoader::read(file, *game.board);
    EXPECT_NE(complaints.find(BoardLoader::FILE), std::string::npos) << broken;
    EXPECT_EQ(pieces(), played) << broken;
  }
}

TEST_F(Commands, SetTheLevelAndLoseThePicture) {
  BoardFixture game("r g b");
  const BuildConfig build = BuildConfig::createCompanyTestBuildConfig();
  GameCommandController controller(*engine, *game.board, build);
  std::string level;
  controller.unlockLevel = [&](int episode, int number) { level = rt::join(episode, ' ', number); };
  // Without an underscore the level number is 0, and an episode that isn't a number is 0 as well.
  for (auto [id, expected] : {std::pair{"3_7", "3 7"}, std::pair{"12", "12 0"}, std::pair{"x_2", "0 2"}}) {
    tell(std::string("set_unlocked_level -id ") + id);
    EXPECT_EQ(level, expected);
  }

  engine->stage->addChild(rt::make<rt::Quad>(100, 100, 0xFF0000));
  // The red square must still be in the picture after the context is gone, so whatever was lost
  // with it has to be made again.
  tell("destroy_context");
  EXPECT_EQ(rt::colorAt(engine->window->shot(), 5, 5), 0xFF0000u);
}

TEST_F(Commands, ListWhatAPlayerWouldBeToldWhoLeftNow) {
  BoardFixture game("r g b");
  const BuildConfig build = BuildConfig::createCompanyTestBuildConfig();
  GameCommandController controller(*engine, *game.board, build);
  // Ends what an earlier user may have left, then the platform is pointed at this engine and the
  // test service installed in it.
  OrvoMobile::end();
  NativePlatform::current = {&engine->system, &engine->timers};
  TestNotificationService::install(engine->system.modules, engine->system.data, engine->clock);
  std::string told;
  controller.answer = [&](const std::string& text) { told = text; };
  // The command acts out a departure and a return: true plans the reminders, false cancels them.
  // That is why none are left at the end.
  controller.leave = [&](bool away) {
    if (!away) return OrvoMobile::cancelAllLocalNotifications();
    // 3723000 milliseconds are 3723 seconds: 3600 for one hour, 120 for two minutes and 3 more, so
    // the answer reads 1:02:03. Both texts are due at the same moment and are listed in the order
    // they were planned.
    const double due = static_cast<double>(engine->clock.epochMilliseconds()) + 3723000;
    for (const char* text : {"Come back!", "Now!"})
      OrvoMobile::scheduleLocalNotification(rt::Value::object({{"fireDate", due}, {"alertBody", text}}));
  };
  tell("reminders");
  EXPECT_EQ(told, "1:02:03 Come back!\n1:02:03 Now!");
  EXPECT_EQ(OrvoMobile::scheduledLocalNotifications().size(), 0U);
  OrvoMobile::end();
  // The pointers lead into the engine of this fixture, which is about to be destroyed.
  NativePlatform::current = {};
}

}  // namespace
}  // namespace match
