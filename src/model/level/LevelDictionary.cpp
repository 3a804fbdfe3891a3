/*
 * Turns level files into LevelDefs and puts them into the dictionaries that the model manager
 * holds. Every record passes through read(), which refuses levels with impossible sizes, drops
 * spawn rows without a type and unpacks the layers. addEpisode() and addLevels() merge the results
 * into the map's dictionary under opposite rules: the first keeps what is there, the second
 * replaces it. setEventEpisode() builds an event's set from copies of map levels, so the map's own
 * stay unchanged.
 */
#include "model/level/LevelDictionary.h"

#include <algorithm>
#include <iterator>

#include "config/JSONParser.h"
#include "model/level/LevelLoader.h"
#include "model/level/UserUtil.h"
#include "model/level/stored/LevelFaults.h"
#include "model/level/stored/PackedLayers.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

// Exists for the call in its initializer: before the program uses event levels, readList() is
// registered to turn their file into LevelDefs.
[[maybe_unused]] const bool READS_EVENT_LEVELS = [] {
  JSONParser::setReader(ModelManager::EVENT_DICTIONARY, LevelDictionary::readList);
  return true;
}();

// Files hold {"data": {"level": […]}}, a list or a single level.
rt::Value::List levelsOf(const rt::Value& file) {
  const rt::Value& data = file.has("data") ? file["data"] : file;
  if (data.isList()) return data.items();
  // Data without a "level" key is taken to be one level itself.
  return data.has("level") ? data["level"].items() : rt::Value::List{data};
}

// A handle on the dictionary's own objects: what is set here is there for all.
rt::Value levelsIn(ModelManager::Name dictionary) {
  return ModelManager::instance().getModel(dictionary)->objects();
}

// Older files keep the pieces beside the layers.
rt::Value layersOf(const rt::Value& stored, int height) {
  rt::Value layers = expandPieces(stored["layers"], height);
  if (!stored.has("objects")) return layers;
  // Wrapped as layer "2" so that the same unpacking works for them; the result then takes the
  // place of whatever the layers had there.
  const rt::Value pieces = expandPieces(rt::Value::object({{"2", stored["objects"]}}), height);
  layers.set("2", pieces["2"]);
  return layers;
}

// Both ends are allowed, so 0 passes. A level that fails is logged and left out, and the rest of
// its file is still read.
bool isSound(const LevelDef& level) {
  const auto within = [](int number, int most) { return number >= 0 && number <= most; };
  if (within(level.width, MOST_ROWS) && within(level.height, MOST_ROWS) && within(level.limit, MOST_MOVES))
    return true;
  rt::logError(LevelLoader::getLevelDataName(level.numericId), ": level ", level.id(), " can't have ",
               level.width, " by ", level.height, " cells and ", level.limit, " moves");
  return false;
}

// Without the rows that name no piece: nothing can be spawned from them.
rt::Value spawnRows(const rt::Value& rows, const LevelDef& level) {
  const auto isEmpty = [](const rt::Value& row) { return row["type"].text().empty(); };
  const rt::Value::List& all = rows.items();
  // Returns the same handle when there is nothing to drop, which soundSpawners() relies on to spot
  // unchanged rows.
  if (std::none_of(all.begin(), all.end(), isEmpty)) return rows;
  rt::logError(LevelLoader::getLevelDataName(level.numericId), ": level ", level.id(),
               " spawns something without a type");
  rt::Value::List sound;
  std::remove_copy_if(all.begin(), all.end(), std::back_inserter(sound), isEmpty);
  return rt::Value(std::move(sound));
}

// The same for spawners that have rows of their own.
rt::Value soundSpawners(const rt::Value& spawners, const LevelDef& level) {
  rt::Value sound = rt::Value::object();
  for (const auto& [name, spawner] : spawners.members()) {
    const rt::Value rows = spawnRows(spawner["spawn_table"], level);
    if (rows.isSame(spawner["spawn_table"])) {
      sound.set(name, spawner);
      continue;
    }
    // Only a spawner that loses rows is copied, so the stored record it came from keeps its own.
    rt::Value copy = spawner.clone();
    copy.set("spawn_table", rows);
    sound.set(name, copy);
  }
  return sound;
}

}  // namespace

rt::Ref<LevelDef> LevelDictionary::find(std::string_view id, Name dictionary) {
  return ModelManager::instance().getModel(dictionary)->def<LevelDef>(id);
}

rt::Ref<LevelDef> LevelDictionary::findByNumericId(int numericId) {
  return find(UserUtil::levelNumericToEp(numericId));
}

rt::Ref<LevelDef> LevelDictionary::read(const rt::Value& stored) {
  auto level = rt::make<LevelDef>();
  readRecord(*level, stored);
  // Only a record with both numbers at 0 is refused; one of them alone may be 0.
  if (level->episode == 0 && level->game == 0) return nullptr;
  // Must come before the layers are unpacked, since that works with the level's height.
  if (!isSound(*level)) return nullptr;
  for (rt::Value LevelDef::*rows : {&LevelDef::spawn_table, &LevelDef::forced_spawn_queue}) {
    rt::Value& list = (*level).*rows;
    // A field that holds no list is left as it was, so a missing one stays missing.
    if (list.isList()) list = spawnRows(list, *level);
  }
  if (level->spawners.isObject()) level->spawners = soundSpawners(level->spawners, *level);
  // Replaces the packed layers that readRecord() put there.
  level->layers = layersOf(stored, level->height);
  return level;
}

rt::Value LevelDictionary::readList(const rt::Value& file) {
  rt::Value levels = rt::Value::object();
  for (const rt::Value& stored : levelsOf(file)) {
    // Refused records are skipped. If an id comes twice in a file, the later level stays.
    if (const rt::Ref<LevelDef> level = read(stored)) levels.set(level->id(), level);
  }
  return levels;
}

void LevelDictionary::addEpisode(const rt::Value& file) {
  rt::Value levels = levelsIn(ModelManager::LEVEL_DICTIONARY);
  const rt::Value added = readList(file);
  for (const auto& [id, level] : added.members()) {
    // Without this test, loading an episode again would put short records over full levels.
    if (!levels.has(id)) levels.set(id, level);
  }
}

void LevelDictionary::addLevels(const rt::Value& file) {
  rt::Value levels = levelsIn(ModelManager::LEVEL_DICTIONARY);
  const rt::Value added = readList(file);
  for (const auto& [id, value] : added.members()) {
    auto& level = *value.instance<LevelDef>();
    // The short level is held by the dictionary, so its values must be taken over before set()
    // below replaces it.
    if (const LevelDef* brief = levels[id].instance<LevelDef>()) {
      level.scores = brief->scores;
      level.title = brief->title;
      level.pregame_boosters = brief->pregame_boosters;
      // Passes on only a yes; a no leaves the new level to look itself up in the list when asked.
      level.setHard(brief->hard());
    }
    levels.set(id, value);
  }
}

void LevelDictionary::setEventEpisode(Name dictionary, const std::vector<int>& numericIds, int eventEpisode) {
  const rt::Value present = levelsIn(dictionary);
  const auto count =
      std::count_if(present.members().begin(), present.members().end(), [&](const rt::Value::Member& member) {
        const auto* level = member.second.instance<LevelDef>();
        return level && level->episode == eventEpisode;
      });
  // Compares counts only. If a source level was missing last time, the count falls short and the
  // whole set is built again.
  if (count >= static_cast<std::ptrdiff_t>(numericIds.size())) return;

  rt::Value levels = rt::Value::object();
  int place = 0;
  for (int numericId : numericIds) {
    // Counts before any level is skipped, so a missing one leaves a gap: if the second of three
    // doesn't exist, the others are still 1 and 3.
    ++place;
    const int episode = UserUtil::levelIDtoEp(numericId);
    // The episode goes first because addLevels() can take title and scores only from a short level
    // that is already there.
    LevelLoader::loadDefaultByEpisode(episode);
    LevelLoader::loadLevel(episode, UserUtil::levelIDtoGame(numericId));
    const rt::Ref<LevelDef> source = findByNumericId(numericId);
    if (!source) {
      rt::logError("the event's level ", place, " is to be level ", numericId, ", which doesn't exist");
      continue;
    }
    // A copy, because the renumbering below would otherwise change the map's level.
    const rt::Ref<LevelDef> level = source->clone();
    level->game = level->numericId = place;
    // hard() looks for this number in its list, since numericId is now only a place in the event.
    level->oldNumericId = numericId;
    level->episode = level->event = eventEpisode;
    level->adjusted = true;
    levels.set(level->id(), level);
  }
  // The new set is handed over as a whole, once it is complete.
  ModelManager::instance().getModel(dictionary)->setObjects(levels);
}

void LevelDictionary::setLevelNumericId(const rt::Value& levels) {
  std::vector<LevelDef*> sorted;
  for (const auto& [id, level] : levels.members()) {
    // Entries that aren't LevelDefs get no number and use none up.
    if (auto* def = level.instance<LevelDef>()) sorted.push_back(def);
  }
  std::stable_sort(sorted.begin(), sorted.end(), [](const LevelDef* a, const LevelDef* b) {
    return a->episode != b->episode ? a->episode < b->episode : a->game < b->game;
  });
  int number = 0;
  // Numbers run on across episodes and leave no gaps: levels 1_1, 1_2 and 2_1 become 1, 2 and 3,
  // even if there is no 1_3.
  for (LevelDef* level : sorted) level->numericId = ++number;
}

}  // namespace match
