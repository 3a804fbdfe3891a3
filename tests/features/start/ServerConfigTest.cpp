/*
 * Follows configs from the shipped files or the services into the running game. The first test
 * changes a config in a live client; the others start on OtherContent, a copy of the shipped
 * content in which single files can be exchanged. Such changes have to be written before the
 * engine or the game is made on that content. What came of them is then read from the stage, a
 * local server, the build settings or the analytics log.
 */
#include <gtest/gtest.h>

#include <atomic>
#include <filesystem>
#include <fstream>

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "config/RemoteConfig.h"
#include "features/Singleton.h"
#include "features/tracking/AnalyticsLog.h"
#include "features/tracking/TrackingManager.h"
#include "gs/GS.h"
#include "gs/core/GSEvent.h"
#include "runtime/core/Json.h"
#include "runtime/engine/Driver.h"
#include "support/LocalServer.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

TEST(ServerConfig, IsInTheSettingsBeforeTheGameHearsOfIt) {
  const rt::TestFolder folder;
  rt::Engine engine{{.places = {.data = folder.path()}, .isSimulated = true}};
  Singleton singleton{engine};
  rt::Driver(engine, singleton.bus()).wait(0.5);
  // Half a second of play has to be enough for the services to start, since everything below asks
  // their client.
  ASSERT_TRUE(gs::GS::isInitialized());

  const int before = GameConfig::SODA_GOAL;
  int heard = 0;
  // The listener notes the setting at the moment of the event. Reading it only afterwards would
  // not show whether the setting or the event came first.
  singleton.bus().on(NotificationType::GS_CONFIG_CHANGE, singleton.bus(),
                     [&](rt::Event&) { heard = GameConfig::SODA_GOAL; });
  gs::Client& client = gs::GS::api();
  rt::Value config = client.config();
  // Each goal differs from the one in force, so a setting left as it was would be noticed. The
  // second round also puts the static back for other tests.
  for (const int goal : {before + 1, before}) {
    config.set("deltaConfigs",
               rt::parseJson(R"({"gameConfig": [["data.sodaGoal", )" + std::to_string(goal) + "]]}"));
    // What the game knew until now.
    RemoteConfig::current = {};
    // The event carries no config. The game has to find the new goal in the client's own one, so
    // this counts on `config` sharing its contents with what the client holds.
    client.dispatchEventWith(gs::GSEvent::CONFIG_CHANGE);
    EXPECT_EQ(heard, goal);
  }
}

// What the game ships, with other configs.
struct OtherContent {
  OtherContent() {
    // `path` is ready here although it is declared further down, as members are initialised before
    // the constructor's body runs.
    const std::filesystem::path ours = rt::Folder::findContent("", "VELLORAN_CONTENT"), other = path;
    std::filesystem::create_directory(other);
    std::filesystem::copy(ours / "data", other / "data", std::filesystem::copy_options::recursive);
    // Only "data" is copied, because only its files are exchanged; the rest is linked. The targets
    // are made absolute, since a relative one would be looked up from the folder the link is in.
    for (const auto& each : std::filesystem::directory_iterator(ours)) {
      if (each.path().filename() != "data")
        std::filesystem::create_directory_symlink(std::filesystem::absolute(each),
                                                  other / each.path().filename());
    }
  }
  rt::Value config(const char* name) const {
    // The BootstrapConfig is a temporary, so the caller gets a clone that it may keep and change.
    return BootstrapConfig(rt::Folder(path)).getParsedObject(name).clone();
  }
  void replace(const std::string& name, const rt::Value& config) const {
    const std::filesystem::path file = path + "/data/configs/" + name + ".json";
    // `remove` returns false where there is no such file, so a misspelt name fails here instead of
    // adding a config that nobody reads.
    ASSERT_TRUE(std::filesystem::remove(file));
    std::ofstream(file) << rt::writeJson(config);
  }

  // Stays in front of `path` and `data`, which are made from it: members are initialised in the
  // order of their declaration.
  rt::TestFolder folder;
  const std::string path = folder / "content", data = folder / "data";
};

// A config that is read from the disk comes when the pictures are there already.
TEST(ServerConfig, MayComeLate) {
  const OtherContent content;
  const rt::Value master = content.config("MasterConfig");
  // `late` is a part of `master`, not a copy. What is set in it has to show up when `master` is
  // written below.
  rt::Value late = master["data"]["gameConfig"];
  late.set("src", "storage");
  late.set("path", "data/configs/");
  content.replace("MasterConfig", master);
  rt::Value services = content.config("GSDescriptor_live");
  services.set("config0", rt::parseJson(R"({"deltaConfigs": {}})"));
  content.replace("GSDescriptor_live", services);

  const RunningGame run(content.data, {}, 7, content.path);
  run.driver->wait(1);
  ASSERT_TRUE(run.engine->stage->find("_genericButton")) << "the title lets nobody go on";
  // Exactly one, so the late config must not lead to a second button.
  EXPECT_EQ(run.engine->stage->findAll("_genericButton").size(), 1u);
}

// Also when nobody wants the analysts' events.
TEST(Payments, AreReportedWhereverThatIsPossible) {
  // Atomic, since the server's handler may run on another thread than the test.
  std::atomic<int> payments = 0;
  const rt::LocalServer server([&](const std::string& request) {
    if (request.find("record_transaction.php") != request.npos) ++payments;
    return rt::LocalServer::answer(200, "");
  });
  const OtherContent content;
  rt::Value services = content.config("GSDescriptor_live");
  // The whole analytics entry is replaced, so the address for the revenue is the only one left in
  // it.
  services.set("analytics", rt::Value::object({{"revenue", server.url("/")}}));
  content.replace("GSDescriptor_live", services);
  const RunningGame run(content.data, {}, 7, content.path, RunningGame::UNTAUGHT, "tests/drive/phone.json");
  run.driver->wait(1);
  run.singleton().tracking().trackMTX("com.orvo.velloran.currencyTier3",
                                      rt::Value::object({{"quantity", 1}}));
  // Waits for up to 100 steps of 0.1 and goes on as soon as the payment has arrived.
  for (int i = 0; i < 100 && payments == 0; ++i) run.driver->wait(0.1);
  EXPECT_EQ(payments, 1);
}

TEST(Shops, AreAskedForStarsOnlyWhereTheyHaveAny) {
  const OtherContent content;
  const std::string before = GameConfig::VENDOR;
  for (const char* shop : {"GOOGLE", "AMAZON"}) {
    // The stream is a temporary and closes at the end of this statement, so the file is complete
    // before the engine below opens the content.
    std::ofstream(content.path + "/data/configs/application.xml")
        << R"(<application><meta-data android:name="SKProvider" android:value=")" << shop
        << R"("/></application>)";
    rt::Engine engine{{.places = {content.path, content.data}, .isSimulated = true}};
    engine.system.device.set("maker", "Android");
    EXPECT_EQ(Singleton(engine).build().RATINGS_ENABLE, shop == std::string_view("GOOGLE")) << shop;
  }
  // A static that outlives the test, so it is put back for the others.
  GameConfig::VENDOR = before;
}

// Their configs are read long before anybody could tell of them.
TEST(ServerConfig, TrialsThatShipAreToldOf) {
  const OtherContent content;
  content.replace("experimentsConfig", rt::parseJson(R"({"data": {"enabled": true, "experiments": {
      "on": {"enabled": true, "test_id": "lives", "group_id": "long"},
      "off": {"test_id": "lives", "group_id": "short"}}}})"));
  { RunningGame(content.data, {}, 7, content.path).driver->wait(1); }
  const std::string log = rt::AppFolder(content.data).read(AnalyticsLog::FILE_NAME).value_or("");
  // The first mention has to be in the line of the trial that is on. The one without `enabled`
  // must not be told of, so a second mention fails as well.
  const size_t at = log.find("ABTEST_GROUP");
  ASSERT_NE(at, std::string::npos);
  EXPECT_NE(log.substr(at, log.find('\n', at) - at).find("group_id=long"), std::string::npos);
  EXPECT_EQ(log.find("ABTEST_GROUP", at + 1), std::string::npos) << "once";
}

}  // namespace
}  // namespace match
