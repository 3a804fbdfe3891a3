#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "config/RemoteConfig.h"
#include "features/Singleton.h"
#include "gs/GS.h"
#include "gs/core/GSEvent.h"
#include "runtime/core/Json.h"
#include "runtime/engine/Driver.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

TEST(ServerConfig, IsInTheSettingsBeforeTheGameHearsOfIt) {
  const rt::TestFolder folder;
  rt::Engine::Settings settings;
  settings.places.data = folder.path();
  settings.isSimulated = true;
  rt::Engine engine{settings};
  Singleton singleton{engine};
  rt::Driver(engine, singleton.bus()).wait(0.5);
  ASSERT_TRUE(gs::GS::isInitialized());

  const int before = GameConfig::SODA_GOAL;
  int heard = 0;
  singleton.bus().on(NotificationType::GS_CONFIG_CHANGE, singleton.bus(),
                     [&](rt::Event&) { heard = GameConfig::SODA_GOAL; });
  gs::Client& client = gs::GS::api();
  rt::Value config = client.config();
  for (const int goal : {before + 1, before}) {
    config.set("deltaConfigs",
               rt::parseJson(R"({"gameConfig": [["data.sodaGoal", )" + std::to_string(goal) + "]]}"));
    // What the game knew until now.
    RemoteConfig::current = {};
    client.dispatchEventWith(gs::GSEvent::CONFIG_CHANGE);
    EXPECT_EQ(heard, goal);
  }
}

// A config that is read from the disk comes when the pictures are there already.
TEST(ServerConfig, MayComeLate) {
  const rt::TestFolder folder;
  const std::filesystem::path ours = rt::Folder::findContent("", "VELLORAN_CONTENT"),
                              content = folder / "content";
  std::filesystem::create_directory(content);
  std::filesystem::copy(ours / "data", content / "data", std::filesystem::copy_options::recursive);
  for (const auto& each : std::filesystem::directory_iterator(ours)) {
    if (each.path().filename() != "data")
      std::filesystem::create_directory_symlink(std::filesystem::absolute(each),
                                                content / each.path().filename());
  }
  const auto replace = [&](const char* name, const std::string& text) {
    const std::filesystem::path file = content / "data/configs" / name;
    ASSERT_TRUE(std::filesystem::remove(file));
    std::ofstream(file) << text;
  };
  const rt::Folder files(content);
  const BootstrapConfig shipped(files);
  rt::Value master = shipped.getParsedObject("MasterConfig").clone();
  rt::Value late = master["data"]["gameConfig"];
  late.set("src", "storage");
  late.set("path", "data/configs/");
  replace("MasterConfig.json", rt::writeJson(master));
  rt::Value services = shipped.getParsedObject("GSDescriptor_live").clone();
  services.set("config0", rt::parseJson(R"({"deltaConfigs": {}})"));
  replace("GSDescriptor_live.json", rt::writeJson(services));

  const RunningGame run(folder / "data", {}, 7, content);
  run.driver->wait(1);
  ASSERT_TRUE(run.engine->stage->find("_genericButton")) << "the title lets nobody go on";
  EXPECT_EQ(run.engine->stage->findAll("_genericButton").size(), 1u);
}

}  // namespace
}  // namespace match
