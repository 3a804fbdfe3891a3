#include "features/start/OlderSave.h"

#include <gtest/gtest.h>

#include "gs/persist/FileStore.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "runtime/system/Compression.h"
#include "runtime/system/PackedValue.h"
#include "runtime/system/SavedFiles.h"
#include "support/Complaints.h"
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

}  // namespace
}  // namespace match
