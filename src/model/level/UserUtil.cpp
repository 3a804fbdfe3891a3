#include "model/level/UserUtil.h"

#include <algorithm>

#include "app/Logging.h"
#include "config/ModelManager.h"
#include "model/level/LevelDef.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

// Runs of episodes of one length; the last goes on for ever.
struct Run {
  int firstEpisode;
  int lastEpisode;
  int length;
  int firstId;
  int lastId;
};
constexpr int OPEN = 0x7FFFFFFF;
constexpr Run RUNS[] = {{1, 12, 15, 1, 180},
                        {13, 22, 30, 181, 480},
                        {23, 26, 15, 481, 540},
                        {27, 159, 20, 541, 3200},
                        {160, OPEN, 10, 3201, OPEN}};

const Run& runOf(int episode) {
  return *std::find_if(std::begin(RUNS), std::end(RUNS),
                       [&](const Run& run) { return episode <= run.lastEpisode; });
}

const Run& runOfId(int numericId) {
  return *std::find_if(std::begin(RUNS), std::end(RUNS),
                       [&](const Run& run) { return numericId <= run.lastId; });
}

// Levels of events may name a time as their episode: far beyond all that the map has.
int idOf(const Run& run, int episode, int game) {
  const int64_t id = run.firstId - 1 + (int64_t(episode) - run.firstEpisode) * run.length + game;
  return static_cast<int>(std::clamp<int64_t>(id, -OPEN, OPEN));
}

bool isLevel(int numericId) {
  if (numericId > 0) return true;
  Logging::trace("there is no level ", numericId);
  return false;
}

int indexOfEventLevel(int episode, int game) {
  const std::string id = LevelDef::id(episode, game);
  for (ModelManager::Name dictionary :
       {ModelManager::EVENT_DICTIONARY, ModelManager::GRULOK_LEVEL_DICTIONARY}) {
    if (const LevelDef* level = ModelManager::instance().getModel(dictionary)->def<LevelDef>(id)) {
      return level->oldNumericId - 1;
    }
  }
  return -1;
}

}  // namespace

int UserUtil::getMaxLevelForEpisode(int episode) {
  return runOf(episode).length;
}

int UserUtil::getCalculatedNumericId(int episode, int game) {
  return idOf(runOf(episode), episode, game);
}

int UserUtil::indexFromEpisodeGame(int episode, int game, int event) {
  if (event != 0) return indexOfEventLevel(episode, game);
  const Run& run = runOf(episode);
  if (&run != RUNS && episode == run.firstEpisode && run.length < (&run)[-1].length) {
    // The last game of the episode before, or in the open run anything beyond its end.
    const bool isBeyond = run.lastEpisode == OPEN ? game > run.length : game == (&run)[-1].length;
    if (isBeyond) game = run.length;
  }
  return idOf(run, episode, game) - 1;
}

int UserUtil::levelStrToLevelIndex(std::string_view level) {
  const size_t line = std::min(level.find('_'), level.size());
  auto number = [](std::string_view text) { return rt::toInt(rt::leadingNumber(text).value_or(0)); };
  return indexFromEpisodeGame(number(level.substr(0, line)),
                              number(level.substr(std::min(line + 1, level.size()))));
}

std::string UserUtil::levelNumericToEp(int numericId) {
  if (!isLevel(numericId)) return "1_1";
  return LevelDef::id(levelIDtoEp(numericId), levelIDtoGame(numericId));
}

int UserUtil::levelIDtoEp(int numericId) {
  if (!isLevel(numericId)) return 0;
  const Run& run = runOfId(numericId);
  return run.firstEpisode + (numericId - run.firstId) / run.length;
}

int UserUtil::levelIDtoGame(int numericId) {
  if (!isLevel(numericId)) return 1;
  const Run& run = runOfId(numericId);
  return 1 + (numericId - run.firstId) % run.length;
}

UserUtil::EpisodeInfo UserUtil::getEpisodeInfo(int episode) {
  const int first = getCalculatedNumericId(episode, 1);
  const int length = getMaxLevelForEpisode(episode);
  return {first, first + length - 1, length};
}

}  // namespace match
