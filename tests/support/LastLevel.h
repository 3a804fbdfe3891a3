#pragma once

#include "model/level/UserUtil.h"
#include "runtime/core/Value.h"
#include "runtime/system/Files.h"

namespace match {

// The number of the map's last level, counted through all lands.
inline int lastLevel() {
  const rt::Folder content(rt::Folder::findContent("", "VELLORAN_CONTENT"));
  const rt::Value map = content.readJson("data/configs/episodeUnlockConfig.json");
  return UserUtil::getEpisodeInfo(map["data"]["maxEpisodes"].integer()).maxLevelNumericId;
}

}  // namespace match
