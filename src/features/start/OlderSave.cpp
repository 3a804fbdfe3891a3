/*
 * Compares the unlocked level in two saves once and moves the current store aside if the older
 * save is further. The marker is written only after a comparison has been carried through.
 */
#include "features/start/OlderSave.h"

#include "gs/persist/FileStore.h"
#include "gs/persist/FileStoreV1.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

constexpr std::string_view PLAYER = "com.orvo.gs.state.DefaultStateManager";

int unlockedLevel(const rt::Value& player) {
  return player["d"]["s"]["u"]["user"]["user_game_data"]["unlocked_level_id"].integer();
}

}  // namespace

void OlderSave::recover(rt::AppFolder& data) {
  const std::string older(gs::FileStoreV1::NAME), store(gs::FileStore::FOLDER), aside = store + ".old";
  if (data.exists(COMPARED) || !gs::FileStoreV1::isThere(data, older)) return;
  if (!gs::FileStore::readSaved(data, gs::FileStore::MIGRATION_STATUS).isAbsent()) return;
  const rt::Value now = gs::FileStore::readSaved(data, PLAYER);
  const rt::Value before = gs::FileStoreV1::readSaved(data, older)[PLAYER];
  // No marker is written here, so the next start looks again.
  if (now.isAbsent() || before.isAbsent()) return;
  // Level 40 before against 12 now moves the store; at equal levels the current one stays.
  if (unlockedLevel(before) > unlockedLevel(now)) {
    rt::logWarning("the save of an older release is further and goes on: level ", unlockedLevel(before));
    // In one step: then the store is empty, and the services take the older one over as a whole.
    data.remove(aside);
    // If the move fails, the marker stays unwritten and the next start tries again.
    if (!data.rename(store, aside)) return;
  }
  data.write(COMPARED, "1");
}

}  // namespace match
