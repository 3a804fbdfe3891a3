#include <gtest/gtest.h>

#include "gs/Library.h"
#include "gs/cache/CacheManager.h"
#include "runtime/core/Log.h"

namespace gs {
namespace {

// What became of one question: '+' for what is there, '-' for what isn't, and why.
struct Cache : testing::Test {
  void start(const char* settings) {
    library = nullptr;
    library = std::make_unique<Library>(folder.path(), settings);
  }
  struct Library : Machine {
    Library(const std::string& data, const char* settings) : Machine(data) {
      rt::Value descriptor = gs::Library::descriptor();
      descriptor.set("config0", rt::parseJson(rt::join(R"({"__gs": {"cache": )", settings, "}}")));
      GS::init(descriptor, [](bool) {});
      pass();
    }
  };
  CacheManager& cache() { return *GS::api().service<CacheManager>(); }
  std::string outcome(const std::function<void()>& question) {
    std::string told;
    for (const CacheEvent::Name event : {CacheEvent::ASSET_FOUND, CacheEvent::ASSET_MISSING,
                                         CacheEvent::ASSET_CACHE_SUCCESS, CacheEvent::ASSET_CACHE_FAILURE}) {
      cache().once(event, cache(), [&told, event](rt::Event& got) {
        const auto* asset = got.data()["asset"].instance<CacheAsset>();
        told = asset ? "+" + asset->object() : "-" + got.data()["error"].text();
      });
    }
    question();
    settle();
    cache().removeEventListeners();
    return told;
  }
  void settle() {
    for (int i = 0; i < 20; ++i) {
      library->system.data.finish();
      library->pass();
    }
  }
  std::string put(const char* key, const std::string& data) {
    return outcome([&] { cache().cache(key, data); });
  }
  std::string get(const char* key) {
    return outcome([&] { cache().getAsset(key); });
  }

  rt::TestFolder folder;
  std::unique_ptr<Library> library;
};

TEST_F(Cache, KeepsWhatWasFetchedWithinItsRoom) {
  constexpr const char* NO_ROOM = "-FileSystem does not have enough space";
  start("{}");
  EXPECT_EQ(put("a", "1"), NO_ROOM);
  start(R"({"enabled": true, "maxUsage": 100, "timeout": 86400000})");
  EXPECT_EQ(put("host/a b", "picture"), "+picture");
  EXPECT_EQ(get("host/a b"), "+picture");
  for (const char* key : {"..", ""}) EXPECT_EQ(put(key, "x")[0], '-') << key;
  GS::api().persistence().saveNow();
  start(R"({"enabled": true, "maxUsage": 100, "timeout": 86400000})");
  EXPECT_EQ(get("host/a b"), "+picture") << "from the disk";
  library->pass(10);
  EXPECT_EQ(put("big", std::string(60, 'x'))[0], '+');
  EXPECT_EQ(put("more", std::string(40, 'y')), NO_ROOM);
  EXPECT_EQ(get("host/a b"), "+picture") << "there is room enough below the lower mark";
  library->pass(10);
  EXPECT_EQ(put("last", std::string(20, 'z'))[0], '+');
  EXPECT_EQ(put("more", std::string(40, 'y')), NO_ROOM);
  EXPECT_EQ(get("big"), "-") << "nobody has read it for the longest time";
  EXPECT_EQ(put("more", std::string(40, 'y'))[0], '+');
  library->pass(86401);
  EXPECT_EQ(get("last"), "-");
  GS::api().persistence().saveNow();
  start(R"({"enabled": false})");
  EXPECT_EQ(get("more"), "-");
  EXPECT_TRUE(library->system.data.list("assets").empty());
}

}  // namespace
}  // namespace gs
