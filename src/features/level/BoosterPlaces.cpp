/*
 * Finds the first level that offers a booster, or that has a given place open, and puts its number
 * into a tooltip text. Both hints hand their condition to one search, which loads each episode
 * before it looks up the levels in it. A search without a match gives 0, and that ends as an empty
 * text.
 */
#include "features/level/BoosterPlaces.h"

#include <algorithm>
#include <functional>

#include "app/StringUtil.h"
#include "config/GameConfig.h"
#include "config/TextManager.h"
#include "model/level/LevelDictionary.h"
#include "model/level/LevelLoader.h"
#include "model/types/BoosterType.h"

namespace match {
namespace {

// The first one behind that place that will do, by its numeric id; 0 when there is none. It's asked with its
// short record.
int nextLevel(int episode, int game, const std::function<bool(const LevelDef&)>& willDo) {
  // The game is raised before the lookup, so from episode 2, game 5 it begins with game 6. The
  // first missing id ends an episode.
  for (; episode <= GameConfig::MAX_EPISODES; ++episode, game = 0) {
    LevelLoader::loadDefaultByEpisode(episode);
    while (const rt::Ref<LevelDef> next = LevelDictionary::find(LevelDef::id(episode, ++game)))
      if (willDo(*next)) return next->numericId;
  }
  return 0;
}

bool isIn(const rt::Value& boosters, std::string_view booster) {
  const rt::Value::List& all = boosters.items();
  return std::any_of(all.begin(), all.end(), [&](const rt::Value& each) { return each.text() == booster; });
}

std::string fromLevel(int numericId) {
  if (numericId == 0) return "";
  return StringUtil::replace(TextManager().getText("locked_pregame_boost_use_tooltip"), {numericId});
}

}  // namespace

std::string BoosterPlaces::closedHint(const LevelDef& level, size_t place) {
  return fromLevel(nextLevel(level.episode, level.game,
                             [place](const LevelDef& next) { return next.pregame_boosters.size() > place; }));
}

std::string BoosterPlaces::notYetHint(std::string_view booster, int unlockedLevel) {
  const std::string_view kind = BoosterType::boosterKind(booster);
  const bool isBefore = kind == "pregame_booster";
  if (!isBefore && kind != "booster") return "";
  const int first = nextLevel(1, 0, [&](const LevelDef& level) {
    if (isBefore) return isIn(level.pregame_boosters, booster);
    // The level is loaded and then looked up anew, and `boosters` is read from that record.
    LevelLoader::loadLevel(level.episode, level.game);
    return isIn(LevelDictionary::find(level.id())->boosters, booster);
  });
  // With 12 found and 10 unlocked it names 12; with 12 unlocked, or 0 found, it stays empty.
  return first > unlockedLevel ? fromLevel(first) : "";
}

}  // namespace match
