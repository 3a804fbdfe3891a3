#include "features/start/OlderSave.h"

#include <gtest/gtest.h>

#include "gs/persist/FileStore.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "runtime/system/Compression.h"
#include "runtime/system/PackedValue.h"
#include "runtime/system/SavedFiles.h"
#include "support/Complaints.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

constexpr const char* PLAYER = "com.orvo.gs.state.DefaultStateManager";

std::string playerAt(int level) {
  return rt::join(R"({"v": 1, "d": {"s": {"u": {"user": {"user_game_data": {"unlocked_level_id": )", level,
                  "}}}}}}");
}

TEST(OlderSave, GoesOnWhenItIsFurtherThanTheNewOne) {
  const struct {
    int older, now;
    // Both in one save.
    bool isTakenOver, goesOn;
  } cases[] = {{120, 95, false, true}, {95, 120, false, false}, {120, 95, true, false}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.older);
    rt::Complaints complaints;
    const rt::TestFolder folder;
    rt::AppFolder data(folder.path());
    const auto owner = rt::make<rt::Object>();
    {
      rt::SavedFiles store(folder / "store");
      std::vector<rt::SavedFiles::Change> changes{
          {PLAYER, rt::packValue(rt::parseJson(playerAt(each.now))), {}}};
      if (each.isTakenOver)
        changes.push_back({std::string(gs::FileStore::MIGRATION_STATUS), rt::packValue(true), {}});
      store.save(std::move(changes), *owner, [](const rt::SavedFiles::Save&) {});
      store.handOver();
    }
    data.write("gs-persist.bak", rt::gzipPack(rt::join("{\"", PLAYER, "\": ", playerAt(each.older), '}')));
    OlderSave::recover(data);
    EXPECT_EQ(data.exists("store"), !each.goesOn);
    EXPECT_EQ(data.exists("store.old"), each.goesOn);
    EXPECT_EQ(data.exists(OlderSave::COMPARED), !each.isTakenOver) << "once";
  }
}

// All that the store keeps, in the one file of older releases.
void makeOlder(const std::string& path) {
  rt::AppFolder data(path);
  rt::Value all = rt::Value::object();
  for (const std::string& file : data.list(gs::FileStore::FOLDER)) {
    if (!file.ends_with(".dat")) continue;
    const std::string key = file.substr(0, file.size() - 4);
    all.set(key, gs::FileStore::readSaved(data, key));
  }
  data.remove(gs::FileStore::FOLDER);
  data.write("gs-persist.dat", rt::gzipPack(rt::writeJson(all)));
}

TEST(OlderSave, IsWhereThePlayerGoesOn) {
  const rt::TestFolder folder;
  const auto coinsAfter = [&](int more) {
    const RunningGame game(folder.path());
    User& user = *game.singleton().user();
    user.setLollipops(user.lollipops() + more);
    return user.lollipops();
  };
  const int coins = coinsAfter(70);
  makeOlder(folder.path());
  EXPECT_EQ(coinsAfter(5), coins + 5);
  EXPECT_EQ(coinsAfter(0), coins + 5) << "once";
}

}  // namespace
}  // namespace match
