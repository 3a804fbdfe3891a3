#include <gtest/gtest.h>

#include "runtime/core/Log.h"
#include "runtime/engine/Driver.h"
#include "runtime/stage/Quad.h"

using namespace rt;

namespace {

struct Played : testing::Test {
  Played() {
    for (const char* name : {"below", "above", "hidden"}) {
      Ref<Quad> quad = make<Quad>(100, 100, 0xFF0000);
      quad->setName(name);
      quad->on("touch", *quad, [this, name, quad = quad.get()](Event& event) {
        const Touch* touch = Touch::on(event, *quad);
        if (touch && touch->phase() == TouchPhase::ended) heard += name;
      });
      engine.stage->addChild(quad);
    }
    engine.stage->find("above")->setPosition(60, 60);
    engine.stage->find("hidden")->setVisible(false);
  }
  Engine engine{{.name = "velloran-test", .places = {}, .window = {}, .isSimulated = true}};
  Object owner;
  EventDispatcher bus;
  Driver driver{engine, bus};
  std::string heard;
};

TEST_F(Played, EveryStepThatCantBeDoneSaysWhy) {
  const std::pair<const char*, const char*> steps[] = {
      {"tap above", ""},          {"tap nobody", "there is no \"nobody\""}, {"tap hidden", "\"hidden\" can't be seen"},
      {"expect below", ""},       {"wait soon", "\"soon\" is no number"},   {"dance", "\"dance\" is no step"},
      {"swipe 1 2 3", "a number is missing"}};
  for (auto [step, reason] : steps) {
    std::string error;
    driver.run(std::string("# a remark\n\n") + step, "play.txt", error);
    EXPECT_EQ(error, *reason ? std::string("play.txt:3: ") + reason : "") << step;
  }
  EXPECT_EQ(heard, "above");
  engine.stage->find("above")->setPosition(0, 0);
  std::string error;
  EXPECT_FALSE(driver.run("tap below", "x", error));
  EXPECT_EQ(error, "x:1: \"below\" lies under Quad \"above\"");
}

TEST_F(Played, AnErrorInOneStepOfAFrameLeavesTheOthersGoing) {
  std::string logged;
  LogListener listener([&](LogLevel, std::string_view text) { logged += text; });
  int beats = 0;
  engine.timers.after(0, owner, [] { throw std::runtime_error("spilt milk"); });
  engine.plain.every(0.01, owner, [&] { ++beats; });
  driver.wait(0.1);
  EXPECT_EQ(logged, "in a timer: spilt milk");
  EXPECT_GT(beats, 3);
}

}  // namespace
