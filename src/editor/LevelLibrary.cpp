#include "editor/LevelLibrary.h"

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <map>
#include <stdexcept>
#include <tuple>

#include "editor/EditTemplate.h"
#include "model/level/LevelDictionary.h"
#include "model/level/LevelLoader.h"
#include "model/level/UserUtil.h"
#include "model/level/stored/LevelFaults.h"
#include "model/level/stored/LevelFile.h"
#include "ui/builder/StableJSONEncoder.h"

namespace match {
namespace {

namespace fs = std::filesystem;

// The last colour always gets the largest weight.
rt::Value drawWeights(RandomUtil& random) {
  std::vector<double> pool = {0.6, 0.6, 0.7, 0.7, 0.8, 0.8};
  rt::Value weights = rt::Value::object({{"id", "0"}});
  for (const char* color : {"red", "green", "blue", "yellow", "purple", "orange"}) {
    const auto drawn =
        pool.begin() + static_cast<int>(random.nextNumber() * static_cast<double>(pool.size() - 1));
    weights.set(color, *drawn);
    pool.erase(drawn);
  }
  return weights;
}

std::string readText(const fs::path& file) {
  std::ifstream in(file, std::ios::binary);
  return {std::istreambuf_iterator<char>(in), {}};
}

// One that says so already keeps its date.
void write(const fs::path& file, const rt::Value& data, int space) {
  const std::string text = StableJSONEncoder::stringify(rt::Value::object({{"data", data}}), space) + "\n";
  std::error_code error;
  if (fs::exists(file, error) && readText(file) == text) return;
  fs::create_directories(file.parent_path(), error);
  std::ofstream out(file, std::ios::binary);
  out << text;
  out.close();
  if (!out) throw std::runtime_error(file.string() + " can't be written");
}

std::string numbered(const char* name, int digits, int number) {
  char text[32];
  std::snprintf(text, sizeof text, "%s%0*d", name, digits, number);
  return text;
}

rt::Value listOf(rt::Value::List levels) {
  return rt::Value::object({{"level", rt::Value(std::move(levels))}});
}

}  // namespace

// ---- Looking

std::vector<rt::Ref<LevelDef>> LevelLibrary::levels() const {
  std::vector<rt::Ref<LevelDef>> levels;
  for (const auto& [id, level] : ModelManager::instance().data(_dictionary).members()) {
    if (auto* def = level.instance<LevelDef>()) levels.emplace_back(def);
  }
  std::sort(levels.begin(), levels.end(), [](const rt::Ref<LevelDef>& a, const rt::Ref<LevelDef>& b) {
    return std::tie(a->episode, a->game) < std::tie(b->episode, b->game);
  });
  return levels;
}

int LevelLibrary::highestEpisode() const {
  const std::vector<rt::Ref<LevelDef>> all = levels();
  return all.empty() ? 0 : all.back()->episode;
}

rt::Ref<LevelDef> LevelLibrary::find(const std::string& id) const {
  const rt::Ref<LevelDef> brief = LevelDictionary::find(id, _dictionary);
  if (brief && isMain()) LevelLoader::loadLevel(brief->episode, brief->game);
  return LevelDictionary::find(id, _dictionary);
}

std::string LevelLibrary::nameOf(const LevelDef& level) {
  return level.title.empty() ? level.id() : level.id() + "  (" + level.title + ")";
}

// ---- Numbers

LevelLibrary::Number LevelLibrary::next() const {
  const std::vector<rt::Ref<LevelDef>> all = levels();
  if (all.empty())
    return {editTemplate()["default_level"]["episode"].integer(1),
            editTemplate()["default_level"]["game"].integer(1)};
  const LevelDef& last = *all.back();
  if (isMain() && last.game >= UserUtil::getMaxLevelForEpisode(last.episode)) return {last.episode + 1, 1};
  return {last.episode, last.game + 1};
}

std::string LevelLibrary::refusal(Number number) const {
  if (number.episode < 1 || number.game < 1) return "There is no level " + number.id() + ".";
  const int most = UserUtil::getMaxLevelForEpisode(number.episode);
  if (!isMain() || number.game <= most) return "";
  return rt::join("Episode ", number.episode, " has ", most, " levels.");
}

std::string LevelLibrary::refusal(int width, int height) {
  const bool isBoard = std::min(width, height) >= 1 && std::max(width, height) <= MOST_ROWS;
  return isBoard ? "" : "A board has 1 to 10 columns and rows.";
}

// ---- Changing

// As the game sees it, such a level has been read already.
void LevelLibrary::put(const rt::Ref<LevelDef>& level, Number number) {
  level->episode = number.episode;
  level->game = number.game;
  if (isMain()) {
    level->numericId = UserUtil::getCalculatedNumericId(number.episode, number.game);
    LevelLoader::setLoaded(number.episode, number.game);
  }
  rt::Value levels = ModelManager::instance().data(_dictionary);
  levels.set(number.id(), level);
}

LevelDef& LevelLibrary::add(Number number, int width, int height, RandomUtil& random) {
  const rt::Value& usual = editTemplate()["default_level"];
  const auto level = rt::make<LevelDef>();
  level->version = LevelDef::createVersion();
  level->width = width;
  level->height = height;
  rt::Value colors = usual["color_table"].clone();
  colors.set(size_t{0}, drawWeights(random));
  level->colorTable.importColorTable(colors, true);
  level->limit = usual["limit"].integer();
  level->scores = fieldValue<std::vector<int>>(usual["scores"]);
  level->goals = usual["goals"].clone();
  // What is offered follows from the place on the map, whatever lies there.
  const rt::Ref<LevelDef> old = find(number.id());
  level->boosters = old ? old->boosters.clone() : usual["boosters"].clone();
  level->pregame_boosters = old ? old->pregame_boosters.clone() : usual["pregame_boosters"].clone();
  rt::Value pieces = rt::Value::object();
  for (int x = 0; x < width; ++x) {
    for (int y = 0; y < height; ++y)
      pieces.set(LevelDef::cellKey(x, y), rt::Value::object({{"type", "match_object"}}));
  }
  level->layers = rt::Value::object({{"2", pieces}});
  put(level, number);
  return *level;
}

void LevelLibrary::rename(LevelDef& level, Number number) {
  const rt::Ref<LevelDef> keep(&level);
  remove(level);
  put(keep, number);
}

void LevelLibrary::remove(const LevelDef& level) {
  if (isMain()) LevelLoader::setLoaded(level.episode, level.game);
  ModelManager::instance().getModel(_dictionary)->deleteDataByName(level.id());
}

LevelDef& LevelLibrary::clone(const LevelDef& level) {
  const rt::Ref<LevelDef> copy = level.clone();
  copy->data = level.data.clone();
  copy->notes = level.notes;
  put(copy, next());
  return *copy;
}

void LevelLibrary::reset() {
  ModelManager::instance().clearConfig(ModelManager::LEVEL_DICTIONARY);
  LevelLoader::reset();
  LevelLoader::loadAll();
}

// ---- Files

void LevelLibrary::load(const fs::path& file, bool merge) {
  std::vector<rt::Ref<LevelDef>> read;
  for (const rt::Value& record : readLevelFile(file)) {
    const rt::Ref<LevelDef> level = LevelDictionary::read(record);
    if (!level) throw std::runtime_error(file.filename().string() + ": a level can't be read");
    read.push_back(level);
  }
  if (!merge) ModelManager::instance().getModel(_dictionary)->clear();
  for (const rt::Ref<LevelDef>& level : read) put(level, {level->episode, level->game});
}

void LevelLibrary::save(const fs::path& file, bool split) const {
  // An event's levels lie in one file, and are numbered by their order there.
  if (!isMain()) {
    split = false;
    LevelDictionary::setLevelNumericId(ModelManager::instance().data(_dictionary));
  }
  rt::Value::List whole;
  std::map<int, rt::Value::List> episodes;
  const fs::path folder = fs::path(file).replace_extension();
  const std::string name = folder.filename().string();
  for (const rt::Ref<LevelDef>& each : levels()) {
    const rt::Ref<LevelDef> level = find(each->id());
    if (!split) {
      whole.push_back(level->toJSONObject(isMain() ? LevelFile::FULL : LevelFile::EVENT));
      continue;
    }
    episodes[level->episode].push_back(level->toLimitedJSON());
    write(folder / "LevelsConfig" / (name + numbered("Lev", 4, level->numericId) + ".json"),
          level->toJSONObject(LevelFile::SPLIT), 1);
  }
  for (const auto& [episode, list] : episodes)
    write(folder / "EpisodeConfig" / (name + numbered("Ep", 3, episode) + ".json"), listOf(list), 1);
  write(file, listOf(std::move(whole)), split || !isMain() ? 1 : 4);
}

void LevelLibrary::saveThis(const fs::path& file, const LevelDef& level) {
  rt::Value record = level.toJSONObject();
  // It is the file's first.
  record.set("numericId", 1);
  write(file, listOf({record}), 4);
}

}  // namespace match
