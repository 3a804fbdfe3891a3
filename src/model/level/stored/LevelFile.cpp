#include "model/level/stored/LevelFile.h"

#include <algorithm>
#include <fstream>
#include <sstream>
#include <stdexcept>

#include "model/level/stored/LevelFaults.h"
#include "model/level/stored/PackedLayers.h"
#include "model/types/GameObjectType.h"
#include "runtime/core/Json.h"

namespace match {
namespace {

namespace fs = std::filesystem;

[[noreturn]] void fail(const fs::path& file, const std::string& why) {
  throw std::runtime_error(file.filename().string() + ": " + why);
}

rt::Value readData(const fs::path& file) {
  std::ifstream in(file, std::ios::binary);
  std::ostringstream text;
  if (!in || !(text << in.rdbuf())) fail(file, "it can't be read");
  rt::ParseError error;
  const rt::Value value = rt::parseJson(text.str(), &error);
  if (value.isAbsent()) throw std::runtime_error(error.at(file.filename().string()));
  if (!value["data"].isObject() && !value["data"].isList()) fail(file, "there are no levels in it");
  return value["data"];
}

std::vector<rt::Value> recordsOf(const rt::Value& data) {
  if (data.isList()) return data.items();
  return data["level"].isList() ? data["level"].items() : std::vector<rt::Value>{data};
}

// Lays what a further file says of a level over its short record; what belongs to none of them is passed
// over.
void addDetails(std::vector<rt::Value>& levels, const rt::Value& details) {
  const auto level = std::find_if(levels.begin(), levels.end(), [&](const rt::Value& each) {
    return each["numericId"] == details["numericId"] && !details["numericId"].isNone();
  });
  if (level == levels.end()) return;
  *level = level->clone();
  for (const auto& [key, value] : details.members()) level->set(key, value);
}

void readFolder(const fs::path& folder, std::vector<rt::Value>& levels) {
  std::vector<fs::path> files;
  std::error_code error;
  for (fs::recursive_directory_iterator at(folder, error), end; !error && at != end; at.increment(error)) {
    if (at->path().extension() == ".json") files.push_back(at->path());
  }
  std::sort(files.begin(), files.end());
  std::vector<rt::Value> details;
  for (const fs::path& file : files) {
    const rt::Value data = readData(file);
    std::vector<rt::Value>& list = data["level"].isList() ? levels : details;
    const std::vector<rt::Value> records = recordsOf(data);
    list.insert(list.end(), records.begin(), records.end());
  }
  for (const rt::Value& each : details) addDetails(levels, each);
}

std::string faultOf(const rt::Value& level) {
  const auto isWithin = [&](const char* key, int least, int most) {
    const rt::Value& number = level[key];
    return number.isNumber() && number.number() >= least && number.number() <= most;
  };
  if (!isWithin("episode", 1, 0x7FFFFFFF) || !isWithin("game", 1, 0x7FFFFFFF)) return "it has no number";
  if (!level["layers"].isObject()) return "it has no board";
  if (!isWithin("width", 1, MOST_ROWS) || !isWithin("height", 1, MOST_ROWS))
    return "a board has at most 10 by 10 cells";
  if (level["limit"].isNumber() && !isWithin("limit", 0, MOST_MOVES))
    return "nobody plays a level of so many moves";
  for (const auto& [number, cells] : level["layers"].members()) {
    for (const auto& [key, cell] : cells.members()) {
      const std::string& type = cell["type"].text();
      const GameObjectType known = gameObjectType(type);
      if (known == GameObjectType::NONE || known == GameObjectType::UNKNOWN)
        return "there is no \"" + type + "\" on boards";
    }
  }
  return "";
}

}  // namespace

std::vector<rt::Value> readLevelFile(const fs::path& file) {
  std::vector<rt::Value> levels = recordsOf(readData(file));
  const bool isShort = levels.empty() || !levels.front()["width"];
  if (isShort) readFolder(fs::path(file).replace_extension(), levels);
  if (levels.empty()) fail(file, "there are no levels in it");
  for (rt::Value& level : levels) {
    if (const std::string fault = faultOf(level); !fault.empty()) {
      const std::string name =
          std::to_string(level["episode"].integer()) + "_" + std::to_string(level["game"].integer());
      fail(file, "level " + name + ": " + fault);
    }
    level = level.clone();
    level.set("layers", expandPieces(level["layers"], level["height"].integer()));
  }
  return levels;
}

}  // namespace match
