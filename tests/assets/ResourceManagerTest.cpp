/*
 * Runs the manager against a small local server and writes down its events as text, which the
 * tests compare. A test queues assets and calls load(), which keeps the HTTP client going until
 * the manager says that all is loaded. Queued files, repeated files, failures and symbols placed
 * into containers are covered.
 */
#include "assets/ResourceManager.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "runtime/stage/Quad.h"
#include "runtime/system/PackedValue.h"
#include "support/LocalServer.h"

namespace match {
namespace {

struct Libraries : ResourceManager {
  using ResourceManager::ResourceManager;
  // The ending tells the server below to answer with packed symbols.
  std::string getSWFFileFromName(std::string_view name) const override {
    return std::string(name) + ".symbols";
  }
};

struct ResourceManagerTest : testing::Test {
  ResourceManagerTest() {
    for (const auto event :
         {ResourceManager::DATA_LOADED, ResourceManager::CSS_LOADED, ResourceManager::SWF_LOADED,
          ResourceManager::PROGRESS, ResourceManager::ALL_ASSETS_LOADED}) {
      resources->on(event, *resources, [this](rt::Event& event) {
        const rt::Value& data = event.data();
        // An event without a name, such as progress, adds just its type and one space.
        heard +=
            std::string(event.type()) + ' ' + data["name"].text() + (data["name"].text().empty() ? "" : " ");
        last = data["data"];
        if (event.type() == ResourceManager::ALL_ASSETS_LOADED) isDone = true;
      });
    }
  }
  // All that a load has to say.
  std::string load() {
    heard.clear();
    isDone = false;
    resources->load();
    // Up to 2000 rounds of at least a millisecond each, so a load that never finishes fails its
    // comparison after some seconds instead of hanging.
    for (int i = 0; i < 2000 && !isDone; ++i) {
      http.update();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return heard;
  }

  rt::LocalServer server{[](const std::string& request) {
    // "GET /" has five characters, so for "GET /store.json HTTP/1.1" the file runs from index 5 to
    // the next space: store.json.
    const std::string file = request.substr(5, request.find(' ', 5) - 5);
    if (file == "store.json") return rt::LocalServer::answer(200, "{}");
    if (file == "look.css")
      return rt::LocalServer::answer(200, "/* titles */ .title { color: #FFFFFF; size: 20 }\nb{}");
    if (file.ends_with(".symbols")) {
      const rt::Value star = rt::Value::object({{"children", rt::Value::list()}, {"x", 5}});
      return rt::LocalServer::answer(200, rt::packValue(rt::Value::object({{"star", star}, {"moon", star}})));
    }
    return rt::LocalServer::answer(404, "");
  }};
  rt::Http http;
  // Declared after the client and the server, as it is built from both.
  rt::Ref<Libraries> resources = rt::make<Libraries>(http, server.url("/"));
  std::string heard;
  rt::Value last;
  bool isDone = false;
};

TEST_F(ResourceManagerTest, AnEmptyQueueHoldsNobodyUp) {
  resources->load();
  EXPECT_EQ(heard, "allAssetsLoaded ");
  // The text isn't cleared between these two calls, so finding it unchanged means that a second
  // load with nothing new stays silent.
  resources->load();
  EXPECT_EQ(heard, "allAssetsLoaded ");
  resources->queueAsset({"nothing", ""});
  EXPECT_EQ(load(), "allAssetsLoaded ");
}

TEST_F(ResourceManagerTest, TellsOfEachFile) {
  resources->queueAsset({"storeConfig", "store.json"});
  resources->queueAsset({"other", "store.json"});
  // Two names were queued for one file, and only the first is told of.
  EXPECT_EQ(load(), "dataLoaded storeConfig allAssetsLoaded ");
  resources->queueAsset({"again", "store.json"});
  // The client isn't updated here, so a file that is already loaded must be reported within the
  // call itself, this time as swfLoaded and progress.
  resources->load();
  EXPECT_EQ(heard, "dataLoaded storeConfig allAssetsLoaded swfLoaded again progress allAssetsLoaded ");

  resources->queueAsset({"look", "look.css"});
  resources->on(ResourceManager::CSS_LOADED, *resources, [](rt::Event& event) {
    EXPECT_EQ(event.data()["data"][".title"]["color"].text(), "#FFFFFF");
    // The empty rule b{} counts beside .title.
    EXPECT_EQ(event.data()["data"].size(), 2u);
  });
  EXPECT_EQ(load(), "cssLoaded look allAssetsLoaded ");

  resources->queueAsset({"lost", "lost.txt"});
  // A file that can't be had doesn't hold up the end of the load; it just isn't counted as loaded.
  EXPECT_EQ(load(), "allAssetsLoaded ");
  EXPECT_FALSE(resources->isAssetLoaded("lost.txt"));
  for (int i = 0; i < ResourceManager::MAX_RETRY_COUNT; ++i) resources->retry("lost.txt");
  // The loop has used up the permitted retries, so one more has to throw.
  EXPECT_THROW(resources->retry("lost.txt"), std::runtime_error);
}

TEST_F(ResourceManagerTest, AContainerGetsTheLastThingItAskedFor) {
  const auto container = rt::make<rt::Container>();
  resources->addChildTo(*container, "moon");
  // Both requests wait for the same file, and the later one replaces the earlier. The star's x of
  // 5 comes from the symbol and its y of 7 from here, while the unknown property is passed over.
  resources->addChildTo(*container, "star", rt::Value::object({{"y", 7}, {"noSuchThing", 1}}));
  load();
  ASSERT_EQ(container->childCount(), 1);
  const rt::DisplayObject& star = *container->childAt(0);
  EXPECT_EQ(star.name(), "star");
  EXPECT_EQ(star.x(), 5);
  EXPECT_EQ(star.y(), 7);
  // The symbols are loaded by now, so the child is there at once, without another load().
  resources->addChildTo(*container, "moon");
  EXPECT_EQ(container->childCount(), 2);
}

}  // namespace
}  // namespace match
