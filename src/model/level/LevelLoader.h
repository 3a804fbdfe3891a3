#pragma once

#include <functional>
#include <string>

#include "runtime/core/Value.h"

namespace match {

// Brings levels into the dictionary when they are needed, each once. They are there when a call returns.
struct LevelLoader {
  // The first level behind the last episode that has files; from there on episodes are made up of empty
  // levels.
  static constexpr int FIRST_LEVEL_NOT_BUILT = 4281;
  static constexpr int LEVELS_IN_REPEATABLE_EPISODE = 10;

  // For the start: levels come when they are needed, so there is nothing to wait for; with `loadAll`, what
  // the map needs to know of every episode that comes with the app.
  static void loadDefault(bool skipDelta = true, bool loadAll = false);
  // What the map needs to know of an episode's levels.
  static void loadDefaultByEpisode(int episode, bool skipDelta = false);
  // All of one level, ready to be played.
  static void loadLevel(int episode, int game, bool skipDelta = false);
  // Everything that comes with the app, for developers and the editor.
  static void loadAll(bool skipDelta = false);
  static void loadEpisode(int episode, const std::function<void()>& loaded);
  // Lets go of an episode, so that it is read afresh.
  static void removeEpisode(int episode);
  // What the dictionary has in that place is the level: the one that comes with the app isn't asked for any
  // more.
  static void setLoaded(int episode, int game);
  // Forgets what was loaded; the dictionary keeps it.
  static void reset();

  // The files' names: "LevelsConfigEp007", "LevelsConfigLev0042".
  static std::string getEpisodeDataName(int episode);
  static std::string getLevelDataName(int numericId);
};

// Which levels are played in place of which others: the config "configConverterConfig" sends a slot's numeric
// id to that of the level whose content fills it, in one step.
struct LevelReplacement {
  static int getLevelToReplace(int numericId);
  // A copy of an episode's file with the short records of replacing levels in their slots. `episodeFile`
  // gives the files of other episodes, untouched.
  static rt::Value replaceInEpisode(const rt::Value& file,
                                    const std::function<rt::Value(int episode)>& episodeFile);
  // A copy of a replacing level's file for a slot.
  static rt::Value oldLevelToNew(const rt::Value& file, int episode, int game);
};

}  // namespace match
