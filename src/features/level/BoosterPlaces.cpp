#include "features/level/BoosterPlaces.h"

#include "app/StringUtil.h"
#include "config/GameConfig.h"
#include "config/TextManager.h"
#include "model/level/LevelDictionary.h"
#include "model/level/LevelLoader.h"

namespace match {

// Short records only know the boosters before a level.
int BoosterPlaces::nextLevelWithMore(const LevelDef& level, bool isPregame, size_t count) {
  for (int episode = level.episode; episode <= GameConfig::MAX_EPISODES; ++episode) {
    LevelLoader::loadDefaultByEpisode(episode);
    int game = episode == level.episode ? level.game + 1 : 1;
    for (; LevelDictionary::find(LevelDef::id(episode, game)); ++game) {
      if (!isPregame) LevelLoader::loadLevel(episode, game);
      const rt::Ref<LevelDef> next = LevelDictionary::find(LevelDef::id(episode, game));
      if ((isPregame ? next->pregame_boosters : next->boosters).size() > count) return next->numericId;
    }
  }
  return 0;
}

std::string BoosterPlaces::closedHint(const LevelDef& level, bool isPregame, size_t place) {
  const int opening = nextLevelWithMore(level, isPregame, place);
  const std::string key = isPregame ? "locked_pregame_boost_use_tooltip" : "locked_ingame_boost_use_tooltip";
  return opening ? StringUtil::replace(TextManager().getText(key), {opening}) : "";
}

}  // namespace match
