#include <gtest/gtest.h>

#include "config/DevelopersBuild.h"
#include "features/harness/GoogleDocumentUtil.h"
#include "features/harness/IntegrationTestManager.h"
#include "runtime/core/Json.h"
#include "runtime/system/Launch.h"
#include "support/LastLevel.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

TEST(Harness, PlaysToTheLastLevelAndEnds) {
  if (!DevelopersBuild::IS_ONE) GTEST_SKIP() << "it plays only in developers' builds";
  const int last = lastLevel();
  const auto played = [](int level) {
    return rt::join("##Test ", UserUtil::levelNumericToEp(level), ':', level);
  };
  const struct {
    std::vector<std::string> words;
    int code;
    std::vector<std::string> levels;
    bool isFaulty = false;
  } cases[] = {
      {{"enabled=true", "loadAllLevelTest=true", rt::join("startLevel=", last - 1)},
       0,
       {played(last - 1), played(last)}},
      {{"enabled=true", "idleFrameRateTest=true", "startLevel=15", "testLevelCount=2", "idleSecond=3"},
       2,
       {"##Test 1_15:15", "FPS: ", "##Test 2_1:16", "FPS: "}},
      {{"enabled=true", "loadAllLevelTest=true", "startLevel=9999"},
       1,
       {"Level 9999 non exist.", "##Test", "##Test", "##Test", "can't be played"}},
      {{"enabled=true", "loadAllLevelTest=true", rt::join("startLevel=", last)},
       1,
       {played(last), "burnt"},
       true}};
  for (const auto& each : cases) {
    const rt::TestFolder folder;
    IntegrationTestManager& tests = IntegrationTestManager::instance();
    tests.parseParameters(each.words);
    tests.preSetup();
    const RunningGame run(folder.path(), {}, 7, {}, RunningGame::UNTAUGHT, {}, [&](const rt::Engine& engine) {
      if (!each.isFaulty) return;
      Singleton::instance().bus().on(NotificationType::COMPLETE_GAME, *engine.stage,
                                     [](rt::Event&) { throw std::runtime_error("the cake is burnt"); });
    });
    const rt::Launch& launch = run.engine->system.launch;
    for (int i = 0; i < 1500 && !launch.isEnding(); ++i) run.driver->wait(0.1);
    EXPECT_TRUE(launch.isEnding());
    EXPECT_EQ(launch.exitCode(), each.code);
    size_t at = 0;
    for (const std::string& line : each.levels) {
      at = tests.text().find(line, at);
      ASSERT_NE(at, std::string::npos) << line << " isn't in\n" << tests.text();
      at += line.size();
    }
    EXPECT_EQ(tests.text().find("##", at), std::string::npos) << tests.text();
  }
}

TEST(Harness, StaysOffUnlessItIsWanted) {
  IntegrationTestManager& tests = IntegrationTestManager::instance();
  tests.parseParameters(
      {"velloran://shop?enabled=true", "gameConfig.devTool=true", "enabled=1", "loadAllLevelTest=true"});
  tests.preSetup();
  EXPECT_FALSE(IntegrationTestManager::INTEGRATION_TEST_ENABLED || IntegrationTestManager::PASS_AGE_GATE);
  EXPECT_EQ(tests.text(), "");
}

TEST(Harness, FilesWhatItMeasures) {
  EXPECT_EQ(GoogleDocumentUtil::address(
                "http://forms", GoogleDocumentUtil::LEVEL_IDLE_FRAME_RATE,
                rt::parseJson(R"({"device": "A  B&c", "os": "", "idleFrameRate": 0, "cake": 1})")),
            "http://forms/forms/d/pX4eV8tZ0cM6uR2kB7nW-yH3sT9jQ1dL5gF0aE8oI4vU/formResponse?"
            "entry.1131389157=A++B%26c&entry.842429325=0&submit=submit");
}

}  // namespace
}  // namespace match
