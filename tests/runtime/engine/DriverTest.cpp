/*
 * Runs short scripts of steps against a simulated engine and checks what the player would notice.
 * The fixture puts three named quads on the stage, and the Driver finds them by name, touches them
 * and lets frames pass. Other tests throw inside timers, look at the signal handling and end the
 * game from within a script, to see that failures are reported and that the end comes once.
 */
#include <gtest/gtest.h>

#include <csignal>

#include "runtime/core/Failure.h"
#include "runtime/core/Log.h"
#include "runtime/engine/Driver.h"
#include "runtime/stage/Quad.h"
#include "runtime/system/Launch.h"
#include "support/TestFolder.h"

using namespace rt;

namespace {

struct Played : testing::Test {
  Played() {
    for (const char* name : {"below", "above", "hidden"}) {
      Ref<Quad> quad = make<Quad>(100, 100, 0xFF0000);
      quad->setName(name);
      // The listener holds a plain pointer, because a Ref kept inside the quad's own listener
      // would keep the quad alive for good. The name is a literal, so its pointer stays valid.
      quad->on("touch", *quad, [this, name, quad = quad.get()](Event& event) {
        const Touch* touch = Touch::on(event, *quad);
        if (touch && touch->phase() == TouchPhase::ended) heard += name;
      });
      engine.stage->addChild(quad);
    }
    // Here it covers just the corner of "below" from 60 to 100; moved to (0, 0) later, it hides it
    // wholly.
    engine.stage->find("above")->setPosition(60, 60);
    engine.stage->find("hidden")->setVisible(false);
  }
  // The engine takes its data path from the folder, and the driver refers to engine and bus, so
  // this order of members matters.
  TestFolder folder;
  Engine engine{{.places = {.data = folder / "data"}, .isSimulated = true}};
  Object owner;
  EventDispatcher bus;
  Driver driver{engine, bus};
  std::string heard;
};

TEST_F(Played, EveryStepThatCantBeDoneSaysWhy) {
  // An empty reason means that the step must succeed.
  const std::pair<const char*, const char*> steps[] = {{"tap above", ""},
                                                       {"tap nobody", "there is no \"nobody\""},
                                                       {"tap hidden", "\"hidden\" can't be seen"},
                                                       {"expect below", ""},
                                                       {"hear pop", "no \"pop\" is heard"},
                                                       {"wait soon", "\"soon\" is no number"},
                                                       {"dance", "\"dance\" is no step"},
                                                       {"swipe 1 2 3", "a number is missing"}};
  for (auto [step, reason] : steps) {
    std::string error;
    driver.run(std::string("# a remark\n\n") + step, "play.txt", error);
    EXPECT_EQ(error, *reason ? std::string("play.txt:3: ") + reason : "") << step;
  }
  // None of the steps that failed has touched anything.
  EXPECT_EQ(heard, "above");
  engine.stage->find("above")->setPosition(0, 0);
  std::string error;
  EXPECT_FALSE(driver.run("tap below", "x", error));
  EXPECT_EQ(error, "x:1: \"below\" lies under Quad \"above\"");
}

struct Spilt : std::runtime_error {
  using runtime_error::runtime_error;
};

TEST_F(Played, AnErrorInOneStepOfAFrameIsReportedAndLeavesTheOthersGoing) {
  std::string logged;
  LogListener listener([&](LogLevel, std::string_view text) { logged += text; });
  std::vector<std::string> texts, types, stacks;
  Failure::listener = [&](const Failure& failure) {
    texts.push_back(failure.place + ": " + (failure.error ? failure.error->what() : "no error"));
    types.push_back(failure.type);
    stacks.push_back(failure.stack);
  };
  int beats = 0;
  // Both timers share this one lambda, so their errors come from the same place and must give
  // equal stacks.
  const auto spill = [] { throw Spilt("milk"); };
  engine.timers.after(0, owner, spill);
  engine.timers.after(0.05, owner, spill);
  // An int is no std::exception: the failure has no error to show, just the name of the type.
  engine.plain.after(0, owner, [] { throw 5; });
  engine.plain.every(0.01, owner, [&] { ++beats; });
  driver.wait(0.1);
  // The listener is shared by the whole program and refers to locals of this test, so it has to go
  // before they do.
  Failure::listener = nullptr;
  EXPECT_GT(beats, 3);
  EXPECT_EQ(texts, (std::vector<std::string>{"a timer: milk", "a tween: no error", "a timer: milk"}));
  EXPECT_TRUE(types[0].ends_with("Spilt")) << types[0];
  EXPECT_EQ(types[1], "int");
  EXPECT_EQ(logged.find("in a timer: " + types[0] + ": milk\n\tat "), 0) << logged;
  // Reports count a fault once, however often it comes.
  EXPECT_EQ(stacks[0], stacks[2]);
  EXPECT_NE(stacks[0], stacks[1]);
}

// Otherwise the rest of a test goes on with a game that stands still.
TEST_F(Played, ASignalEndsTheProgramNotTheGame) {
  struct sigaction now {};
  // Without a new action, sigaction merely reads the current one. The fixture's engine is already
  // running and must have left the default.
  ASSERT_EQ(sigaction(SIGTERM, nullptr, &now), 0);
  EXPECT_EQ(now.sa_handler, SIG_DFL);
}

TEST_F(Played, EndsOnceHoweverItIsEnded) {
  int exits = 0, frames = 0;
  engine.window->on("exiting", owner, [&](Event&) {
    ++exits;
    // Written while the game is exiting, this must still be on disk once end has returned.
    engine.system.data.writeLater("progress", "7 stars", owner, {});
  });
  engine.stage->on("enterFrame", owner, [&](Event&) { ++frames; });
  std::string error;
  // The game ends at the first step, so the last one, which would fail, is never tried.
  EXPECT_TRUE(driver.run("key Back\nwait 1\ntap nobody", "play.txt", error)) << error;
  EXPECT_EQ(frames, 1) << "nothing goes on after the end";
  // A later exit still sets the code that end returns, but doesn't tell "exiting" again.
  engine.system.launch.exit(3);
  EXPECT_EQ(engine.end(), 3);
  EXPECT_EQ(exits, 1);
  EXPECT_EQ(AppFolder(folder / "data").read("progress"), "7 stars");
}

}  // namespace
