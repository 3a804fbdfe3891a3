// From a server's answer to the moves of the next round.

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "config/JSONParser.h"
#include "config/ModelManager.h"
#include "features/tuning/VLRDynamicTuningServicesAPI.h"
#include "model/level/LevelDictionary.h"
#include "runtime/core/Json.h"
#include "support/LocalServer.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

constexpr const char* REGULATOR =
    R"("pidKp":"0.5","pidBetaDistAlpha":"3","pidBetaDistBeta":"-1","pidTargetCompletionFraction":"1","pidRoundCount":"0")";

struct Tuning : testing::Test {
  Tuning() {
    JSONParser::setOverride(ModelManager::DTS_CONFIG, rt::Value::object({{"dtsEnabled", true},
                                                                         {"dtsDomain", server.url("")},
                                                                         {"dtsPath", "/tune"},
                                                                         {"dtsTimeoutMS", 4000}}));
    run = std::make_unique<RunningGame>(folder.path(), "1_1");
  }
  ~Tuning() override {
    run = nullptr;
    JSONParser::setOverride(ModelManager::DTS_CONFIG, {});
  }

  std::string reply(const std::string& request) {
    asked = request;
    ++requests;
    if (values.empty()) return "";
    const size_t at = request.find("\"requests\":{\"") + 13;
    const std::string uuid = isForOther ? "0" : request.substr(at, 36);
    return rt::LocalServer::answer(200, R"({"responses":{")" + uuid + R"(":{"status":")" + status +
                                            R"(","returnValueMap":)" + values + "}}}");
  }
  // The popup before the level asks the server, and the player waits for so long before going on.
  int movesAfter(int seconds) {
    run->play({"send replayGame"});
    for (int i = 0; i < seconds * 20; ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      run->driver->wait(0.05);
    }
    run->play({"tap _playButton", "wait 1"});
    run->awaitMove();
    return run->board().level()->limit;
  }

  std::string status = "200", values, asked;
  bool isForOther = false;
  std::atomic<int> requests = 0;
  rt::LocalServer server{[this](const std::string& request) { return reply(request); }};
  rt::TestFolder folder;
  std::unique_ptr<RunningGame> run;
};

TEST_F(Tuning, AnAnswerChangesTheRoundAndNoOtherDoes) {
  VLRDynamicTuningServicesAPI& tuning = *run->singleton().dynamicTuningServiceAPI();
  const int designed = run->board().level()->limit;
  const std::string good = rt::join(R"({"Num_Moves":"7",)", REGULATOR, "}");
  const struct {
    const char* what;
    std::string status, values;
    bool isForOther;
    int moves;
  } cases[] = {
      {"refused", "500", good, false, designed},
      {"no JSON", "200", "{", false, designed},
      {"values that nobody asked for", "200", R"({"Num_Moves":"7"})", false, designed},
      {"another request", "200", good, true, designed},
      {"no moves at all", "200", rt::join(R"({"Num_Moves":"0.9",)", REGULATOR, "}"), false, designed},
      {"too late", "200", "", false, designed},
      {"tuned", "OK", good, false, 7},
  };
  for (const auto& each : cases) {
    status = each.status, values = each.values, isForOther = each.isForOther;
    tuning.forget("1_1");
    EXPECT_EQ(movesAfter(values.empty() ? 5 : 2), each.moves) << each.what;
  }
  EXPECT_EQ(requests, static_cast<int>(std::size(cases)));
  EXPECT_NE(asked.find(R"("clientValues":{"Num_Moves":")" + std::to_string(designed)), std::string::npos)
      << asked;
  EXPECT_NE(asked.find(R"("Level_Number":"1")"), std::string::npos);

  const DTSVariables& variables = run->board().level()->dtsVariables;
  EXPECT_EQ(variables.originalMoves, designed);
  EXPECT_EQ(variables.pidKp, 0.5);
  EXPECT_EQ(variables.pidBetaDistBeta, 2) << "what makes no sense leaves the config's own";
  EXPECT_EQ(LevelDictionary::find("1_1")->limit, designed) << "the level itself stays as it was designed";
  values = "";
  EXPECT_EQ(movesAfter(1), 7) << "one answer is enough for a run";
  EXPECT_EQ(requests, static_cast<int>(std::size(cases)));

  tuning.forget("1_1");
  run->play({"send replayGame", "wait 0.1"});
  tuning.forget("1_1");
  run->driver->wait(5);
  EXPECT_TRUE(tuning.applyTuning(*LevelDictionary::find("1_1")->clone()).isAbsent())
      << "what was asked about is another level by now";
}

}  // namespace
}  // namespace match
