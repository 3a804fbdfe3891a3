#pragma once

#include "model/level/LevelDef.h"

namespace match {

class Singleton;

// Begins levels out of the editor, for the designer or for the computer. The session's flags say what it does
// there.
class EditorRuns {
 public:
  explicit EditorRuns(Singleton& singleton);

  // The designer plays.
  void test(const LevelDef& level);
  // The computer plays: once, or so many times to see how hard it is.
  void playOnce(const LevelDef& level);
  void playMany(const LevelDef& level, int times, double speed);
  // It goes on from level to level by way of the map, until somebody stops it.
  void soak(const LevelDef& level);
  // It goes through an episode, or through all levels; with `plays` it plays each.
  void photograph(const LevelDef& first);
  void goThrough(const LevelDef& first, bool shows, bool plays);

 private:
  void start(const LevelDef& level, double speed = 0);

  Singleton& _singleton;
};

}  // namespace match
