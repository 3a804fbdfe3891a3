#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "config/ModelManager.h"
#include "model/level/LevelDef.h"
#include "runtime/core/Value.h"

namespace match {

// The levels that are in memory, as LevelDefs by their ids ("3_12"): those of the map, and the sets that
// timed events make of them. Levels come here from files: first the short records of a whole episode, for the
// map, and a level's full one before it is played.
struct LevelDictionary {
  using Name = ModelManager::Name;

  // None when it isn't there.
  static rt::Ref<LevelDef> find(std::string_view id, Name dictionary = ModelManager::LEVEL_DICTIONARY);
  static rt::Ref<LevelDef> findByNumericId(int numericId);

  // A level as files have it, its runs of cells written out; none for a record without an episode and a game.
  static rt::Ref<LevelDef> read(const rt::Value& stored);
  // All of a file's list, by their ids.
  static rt::Value readList(const rt::Value& file);

  // An episode's levels; what is there already stays, short or full.
  static void addEpisode(const rt::Value& file);
  // Full levels, which take over title, scores, boosters and difficulty from the short ones in their places.
  static void addLevels(const rt::Value& file);

  // The levels of an event: copies of levels of the map in a given order, numbered from 1 in the event's own
  // episode, which is the time of its start. Does nothing when they are there.
  static void setEventEpisode(Name dictionary, const std::vector<int>& numericIds, int eventEpisode);

  // Numbers the levels of a dictionary by episode and game, from 1.
  static void setLevelNumericId(const rt::Value& levels);
};

}  // namespace match
