#include "model/level/LevelLoader.h"

#include <set>

#include "app/Record.h"
#include "app/StringUtil.h"
#include "config/GameConfig.h"
#include "config/JSONLoader.h"
#include "config/JSONParser.h"
#include "config/ModelManager.h"
#include "model/level/LevelDictionary.h"
#include "model/level/UserUtil.h"

namespace match {
namespace {

std::set<int> loadedEpisodes;
std::set<int> loadedLevels;

std::string numbered(std::string_view name, int number, int digits) {
  return std::string(name) + StringUtil::createFixedDigitStringFromInt(number, digits);
}

rt::Value withDelta(const std::string& config, const rt::Value& file, bool skipDelta) {
  return skipDelta ? file : JSONParser::applyDelta(config, file);
}

rt::Value placeholders(int episode) {
  rt::Value levels = rt::Value::list();
  const int first = LevelLoader::FIRST_LEVEL_NOT_BUILT + LevelLoader::LEVELS_IN_REPEATABLE_EPISODE *
                                                             (episode - GameConfig::LAST_EPISODE_BUILDED - 1);
  for (int game = 1; game <= LevelLoader::LEVELS_IN_REPEATABLE_EPISODE; ++game) {
    const int numericId = first + game - 1;
    levels.push(rt::Value::object({{"numericId", numericId},
                                   {"episode", episode},
                                   {"game", game},
                                   {"goals", rt::Value::list()},
                                   {"pregame_boosters", rt::Value::list()},
                                   {"scores", rt::Value::list()},
                                   {"title", "Level " + std::to_string(numericId)}}));
  }
  return rt::Value::object({{"data", rt::Value::object({{"level", levels}})}});
}

rt::Value episodeFile(int episode) {
  if (episode > GameConfig::LAST_EPISODE_BUILDED) return placeholders(episode);
  return ConfigsGetter::getConfig(LevelLoader::getEpisodeDataName(episode));
}

const rt::Value& recordOf(const rt::Value& file, int numericId) {
  static const rt::Value none;
  for (const rt::Value& record : file["data"]["level"].items()) {
    if (record["numericId"].integer() == numericId) return record;
  }
  return none;
}

}  // namespace

std::string LevelLoader::getEpisodeDataName(int episode) {
  return numbered("LevelsConfigEp", episode, 3);
}

std::string LevelLoader::getLevelDataName(int numericId) {
  return numbered("LevelsConfigLev", numericId, 4);
}

void LevelLoader::loadDefault(bool skipDelta, bool loadAll) {
  for (int episode = 1; loadAll && episode <= GameConfig::MAX_EPISODES_PACKAGED; ++episode)
    loadDefaultByEpisode(episode, skipDelta);
}

void LevelLoader::loadDefaultByEpisode(int episode, bool skipDelta) {
  // Noted before others are loaded: two episodes may lend each other levels.
  if (episode <= 0 || !loadedEpisodes.insert(episode).second) return;
  const rt::Value file = episodeFile(episode);
  if (file.isAbsent()) {
    loadedEpisodes.erase(episode);
    return;
  }
  const rt::Value replaced = LevelReplacement::replaceInEpisode(file, [&](int lender) {
    loadDefaultByEpisode(lender, skipDelta);
    return episodeFile(lender);
  });
  const rt::Value changed = withDelta(numbered("levelsConfigEp", episode, 3), replaced, skipDelta);
  LevelDictionary::addEpisode(changed);
  // What a server has made of a level may be none. Then the one that ships takes its place.
  if (!changed.isSame(replaced)) LevelDictionary::addEpisode(replaced);
}

void LevelLoader::loadLevel(int episode, int game, bool skipDelta) {
  const int numericId = UserUtil::indexFromEpisodeGame(episode, game) + 1;
  if (!loadedLevels.insert(numericId).second) return;
  const int source = LevelReplacement::getLevelToReplace(numericId);
  rt::Value file = ConfigsGetter::getConfig(getLevelDataName(source));
  if (file.isAbsent()) return;
  if (source != numericId) file = LevelReplacement::oldLevelToNew(file, episode, game);
  // It stays if the server has made no level of it.
  LevelDictionary::addLevels(file);
  const rt::Value changed = withDelta(numbered("levelsConfigLev", numericId, 4), file, skipDelta);
  if (!changed.isSame(file)) LevelDictionary::addLevels(changed);
}

void LevelLoader::loadAll(bool skipDelta) {
  loadDefault(skipDelta, true);
  for (int episode = 1; episode <= GameConfig::MAX_EPISODES_PACKAGED; ++episode) {
    for (int game = 1; game <= UserUtil::getMaxLevelForEpisode(episode); ++game)
      loadLevel(episode, game, skipDelta);
  }
}

void LevelLoader::loadEpisode(int episode, const std::function<void()>& loaded) {
  loadDefaultByEpisode(episode);
  if (loaded) loaded();
}

void LevelLoader::removeEpisode(int episode) {
  loadedEpisodes.erase(episode);
  const UserUtil::EpisodeInfo info = UserUtil::getEpisodeInfo(episode);
  ObjectDefDictionary& levels = *ModelManager::instance().getModel(ModelManager::LEVEL_DICTIONARY);
  for (int game = 1; game <= info.levelCount; ++game) {
    loadedLevels.erase(info.minLevelNumericId + game - 1);
    levels.deleteDataByName(LevelDef::id(episode, game));
  }
}

void LevelLoader::setLoaded(int episode, int game) {
  loadedLevels.insert(UserUtil::indexFromEpisodeGame(episode, game) + 1);
}

void LevelLoader::reset() {
  loadedEpisodes.clear();
  loadedLevels.clear();
}

int LevelReplacement::getLevelToReplace(int numericId) {
  const rt::Value& dictionary =
      ModelManager::instance().data(ModelManager::CONFIG_CONVERTER_CONFIG)["dictionary"];
  const rt::Value& replacing = dictionary[std::to_string(numericId)];
  return replacing.isNone() ? numericId : fieldValue<int>(replacing);
}

rt::Value LevelReplacement::replaceInEpisode(const rt::Value& file,
                                             const std::function<rt::Value(int episode)>& episodeFile) {
  rt::Value levels = rt::Value::list();
  bool isChanged = false;
  for (const rt::Value& slot : file["data"]["level"].items()) {
    const int replacing = getLevelToReplace(slot["numericId"].integer());
    const int lender = UserUtil::levelIDtoEp(replacing);
    rt::Value record;
    if (replacing != slot["numericId"].integer()) {
      record = recordOf(lender == slot["episode"].integer() ? file : episodeFile(lender), replacing).clone();
    }
    // A level that nobody has can't replace one.
    if (!record.isObject()) {
      levels.push(slot);
      continue;
    }
    for (const char* key : {"episode", "game", "numericId"}) record.set(key, slot[key]);
    record.set("replacedLevel", replacing);
    levels.push(record);
    isChanged = true;
  }
  return isChanged ? rt::Value::object({{"data", rt::Value::object({{"level", levels}})}}) : file;
}

rt::Value LevelReplacement::oldLevelToNew(const rt::Value& file, int episode, int game) {
  rt::Value copy = file.clone();
  rt::Value level = copy["data"];
  const int numericId = UserUtil::indexFromEpisodeGame(episode, game) + 1;
  level.set("numericId", numericId);
  level.set("game", game);
  level.set("episode", episode);
  level.set("replacedLevel", getLevelToReplace(numericId));
  return copy;
}

}  // namespace match
