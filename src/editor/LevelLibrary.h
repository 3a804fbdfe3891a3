#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "app/MathUtil.h"
#include "config/ModelManager.h"
#include "model/level/LevelDef.h"

namespace match {

// The levels that the editor works on: those that the game has in memory. Nothing here writes to a file but
// the exports, and all of it lasts until the game ends.
class LevelLibrary {
 public:
  // Those of the map, or of the event whose map is open.
  explicit LevelLibrary(ModelManager::Name dictionary = ModelManager::LEVEL_DICTIONARY)
      : _dictionary(dictionary) {}

  bool isMain() const { return _dictionary == ModelManager::LEVEL_DICTIONARY; }

  struct Number {
    int episode = 1, game = 1;
    std::string id() const { return LevelDef::id(episode, game); }
  };

  // In the order of the map.
  std::vector<rt::Ref<LevelDef>> levels() const;
  int highestEpisode() const;
  // With all that it holds; none when there is no such level.
  rt::Ref<LevelDef> find(const std::string& id) const;
  static std::string nameOf(const LevelDef& level);

  // The first one that is free behind the last level.
  Number next() const;
  // Why a level can't have that number or such a board; empty when it can.
  std::string refusal(Number number) const;
  static std::string refusal(int width, int height);

  // Takes the place of a level that has the number.
  LevelDef& add(Number number, int width, int height, RandomUtil& random);
  void rename(LevelDef& level, Number number);
  void remove(const LevelDef& level);
  LevelDef& clone(const LevelDef& level);
  // Those that come with the game, as they came.
  void reset();

  // ## Files. Each throws a std::runtime_error that names what is wrong, and has changed nothing then.
  // Takes levels in place of all that there are, or beside them.
  void load(const std::filesystem::path& file, bool merge);
  // All in one file, with `split` one for each episode and level in a folder beside it; or a single level.
  void save(const std::filesystem::path& file, bool split = false) const;
  static void saveThis(const std::filesystem::path& file, const LevelDef& level);

 private:
  void put(const rt::Ref<LevelDef>& level, Number number);

  ModelManager::Name _dictionary;
};

}  // namespace match
