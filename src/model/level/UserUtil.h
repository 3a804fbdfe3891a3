#pragma once

#include <string>
#include <string_view>

namespace match {

// A level of the map has three names that all mean the same: "13_1", episode and game; its numeric id, the
// place among all levels from 1; and its index, one less, by which records of levels are kept. Episodes have
// fixed lengths, so each can be worked out from the others.
struct UserUtil {
  struct EpisodeInfo {
    int minLevelNumericId;
    int maxLevelNumericId;
    int levelCount;
  };

  static int getMaxLevelForEpisode(int episode);
  // As it comes out, also for games that an episode doesn't have.
  static int getCalculatedNumericId(int episode, int game);
  // Stays inside the episode where one is shorter than the one before, so that a step to the next episode
  // with the same game lands in it. For a timed event's level it is the index of the level that it was made
  // from, -1 for none.
  static int indexFromEpisodeGame(int episode, int game, int event = 0);
  static int indexFromNumericId(int numericId) { return numericId - 1; }
  static int levelStrToLevelIndex(std::string_view level);
  static std::string levelNumericToEp(int numericId);
  static int levelIDtoEp(int numericId);
  static int levelIDtoGame(int numericId);
  static EpisodeInfo getEpisodeInfo(int episode);
};

}  // namespace match
