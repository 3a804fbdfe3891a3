#include "features/level/BoosterPlaces.h"

#include "app/StringUtil.h"
#include "config/GameConfig.h"
#include "config/TextManager.h"
#include "model/level/LevelDictionary.h"
#include "model/level/LevelLoader.h"

namespace match {
namespace {

// By its numeric id; 0 when there is none. Short records will do.
int nextLevelWithMore(const LevelDef& level, size_t count) {
  for (int episode = level.episode; episode <= GameConfig::MAX_EPISODES; ++episode) {
    LevelLoader::loadDefaultByEpisode(episode);
    for (int game = episode == level.episode ? level.game + 1 : 1;; ++game) {
      const rt::Ref<LevelDef> next = LevelDictionary::find(LevelDef::id(episode, game));
      if (!next) break;
      if (next->pregame_boosters.size() > count) return next->numericId;
    }
  }
  return 0;
}

}  // namespace

std::string BoosterPlaces::closedHint(const LevelDef& level, size_t place) {
  const int opening = nextLevelWithMore(level, place);
  if (opening == 0) return "";
  return StringUtil::replace(TextManager().getText("locked_pregame_boost_use_tooltip"), {opening});
}

}  // namespace match
