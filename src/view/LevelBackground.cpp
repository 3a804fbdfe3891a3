/*
 * Chooses the picture behind a level and maps points of the stage onto it. getBackgroundName()
 * turns the level's episode into a name, and getBG() turns that into a texture, falling back step
 * by step to the default game background. fit() and placeBehind() share one mapping, so that
 * another image can show exactly the part of the picture that lies behind it.
 */
#include "view/LevelBackground.h"

#include "config/ConfigDefs.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

// The side map of a live event; its levels carry the event's number.
constexpr int EVENT_EPISODE = -1;

// A level with an event number takes the episode with the key "-1", unless inGrulok() holds.
// Without a level or a dictionary the result is null, which the caller turns into the default
// background.
const EpisodeDef* episodeOf(const LevelDef* level) {
  const ObjectDefDictionary* episodes = ModelManager::instance().getModel(ModelManager::EPISODE_DICTIONARY);
  if (!level || !episodes) return nullptr;
  const bool isEvent = level->event != 0 && !LevelDef::inGrulok();
  return episodes->def<EpisodeDef>(std::to_string(isEvent ? EVENT_EPISODE : level->episode));
}

}  // namespace

std::string LevelBackground::getBackgroundName(const LevelDef* level, bool forScene, bool getDefault) {
  const EpisodeDef* episode = episodeOf(level);
  if (!episode || episode->background.empty()) return std::string(GameConfig::DEFAULT_GAME_BACKGROUND);
  if (episode->background == "event") {
    // An unset function counts as no event picture, as calling an empty std::function would throw.
    const std::string current =
        !getDefault && currentLevelBackgroundName ? currentLevelBackgroundName() : std::string();
    return current.empty() ? std::string(GameConfig::DEFAULT_EVENT_BACKGROUND) : current;
  }
  if (!forScene) return "background_" + episode->background;
  // Several pictures may share a scene, which has the number of the first.
  const int number = rt::toInt(rt::leadingNumber(episode->background).value_or(0));
  // Rounds down to a multiple of the sheet size: with 4 to a sheet, 6 gives 6 - 2 = 4. The lower
  // bound of 1 keeps the remainder from dividing by zero.
  return "background_" + std::to_string(number - number % std::max(GameConfig::BGS_PER_SHEET, 1));
}

rt::Ref<rt::Texture> LevelBackground::getBG(ViewServices& services, const LevelDef* level) {
  // The second pass changes the name only for event episodes. Misses in this loop aren't warned
  // of; only the last resort goes through services.texture(), which does that.
  for (bool getDefault : {false, true}) {
    const std::string name = getBackgroundName(level, false, getDefault);
    rt::logDebug("BG NAME: ", name);
    if (rt::Ref<rt::Texture> found = services.assets.getTexture(name)) return found;
  }
  return services.texture(GameConfig::DEFAULT_GAME_BACKGROUND);
}

rt::Point LevelBackground::placeBehind(rt::Point point, double stageWidth, double stageHeight) {
  const rt::Point ratio = GameConfig::getBackgroundRatio(stageWidth, stageHeight);
  // The stage's far corner lands on the ratio itself. With a ratio of 1 and 0.75, the middle of
  // the stage gives 0.5 and 0.375. Neither side of the stage may be zero.
  return {point.x / stageWidth * ratio.x, point.y / stageHeight * ratio.y};
}

void LevelBackground::fit(rt::Image& image, double stageWidth, double stageHeight) {
  image.setOwnSize(stageWidth, stageHeight);
  for (int corner = 0; corner < 4; ++corner) {
    // Corners run 0,0, then right, then below, then both. The integer division has to come before
    // the multiplication, so that corners 0 and 1 stay at the top.
    const rt::Point place = {corner % 2 * stageWidth, corner / 2 * stageHeight};
    image.setCorner(corner, placeBehind(place, stageWidth, stageHeight));
  }
}

}  // namespace match
