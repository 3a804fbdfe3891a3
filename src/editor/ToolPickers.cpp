#include "editor/ToolPickers.h"

#include <algorithm>

#include "app/StringUtil.h"
#include "config/ModelManager.h"
#include "editor/BeltPath.h"
#include "editor/EditorBoard.h"
#include "model/AbstractBoard.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

using Item = ToolPickers::Item;

constexpr int MAX_COLORS = 5;
constexpr const char* COLORS[] = {"any", "red", "green", "blue", "yellow", "purple", "orange", "random"};
constexpr const char* LAYER = "Layer";

std::string displayName(const std::string& codeName) {
  return ModelManager::instance().getDisplayName(codeName);
}

std::vector<Item> itemsOf(const rt::Value& values) {
  std::vector<Item> items;
  for (const rt::Value& value : values.items()) {
    const std::string text = rt::toText(value);
    items.push_back({text.empty() ? "-" : text, value});
  }
  return items;
}

}  // namespace

std::vector<Item> ToolPickers::tools(const char* list) const {
  std::vector<Item> items;
  for (const auto& [name, entry] : _template[list].members()) items.push_back({displayName(name), name});
  std::sort(items.begin(), items.end(), [](const Item& a, const Item& b) { return a.label < b.label; });
  return items;
}

// ---- Choosing

void ToolPickers::selectTool(const std::string& type) {
  _tool = type;
  _chosen.clear();
  lay();
}

void ToolPickers::load(const rt::Value& record) {
  _tool = record["type"].text();
  const rt::Value& data = record["data"];
  const rt::Value& spawn = data["spawn"];
  _chosen = {{"Data", data},          {"Least", data["min"]},     {"Most", data["max"]},
             {"Key", data["min"]},    {"Width", data["max"]},     {"Status", data["status"]},
             {"Pays", spawn["type"]}, {"Its data", spawn["data"]}};
  chooseColors("Colour", record["color"].text());
  chooseColors("Its colour", spawn["color"].text());
  lay();
}

// As `pickColors` names them.
void ToolPickers::chooseColors(const std::string& name, const std::string& colors) {
  const std::vector<std::string_view> all = StringUtil::split(colors, '-');
  for (size_t i = 0; i < all.size(); ++i)
    _chosen[all.size() == 1 ? name : name + " " + std::to_string(i + 1)] = all[i];
}

void ToolPickers::select(const std::string& picker, size_t item) {
  for (const Picker& each : _pickers) {
    if (each.name != picker || item >= each.items.size()) continue;
    _chosen[picker] = each.items[item].value;
    return lay();
  }
}

void ToolPickers::tick(const std::string& picker, size_t item, bool isTicked) {
  for (const Picker& each : _pickers) {
    if (each.name != picker || item >= each.items.size()) continue;
    _ticks[picker][each.items[item].value.text()] = isTicked;
    return lay();
  }
}

bool ToolPickers::isTicked(const Picker& picker, size_t item) const {
  const auto ticks = _ticks.find(picker.name);
  if (ticks == _ticks.end()) return false;
  const auto tick = ticks->second.find(picker.items[item].value.text());
  return tick != ticks->second.end() && tick->second;
}

void ToolPickers::setSpawners(const rt::Value& spawners) {
  _spawners = spawners;
  _chosen.erase("Spawner");
  lay();
}

rt::Value ToolPickers::pick(const std::string& name, std::vector<Item> items, size_t usual) {
  if (items.empty()) return {};
  const auto chosen = _chosen.find(name);
  const auto item = std::find_if(items.begin(), items.end(), [&](const Item& each) {
    return chosen != _chosen.end() && rt::toText(each.value) == rt::toText(chosen->second);
  });
  const size_t selected =
      item == items.end() ? std::min(usual, items.size() - 1) : static_cast<size_t>(item - items.begin());
  _pickers.push_back({name, std::move(items), selected});
  return _pickers.back().items[selected].value;
}

rt::Value ToolPickers::pick(const std::string& name, const rt::Value& items, size_t usual) {
  return pick(name, itemsOf(items), usual);
}

rt::Value ToolPickers::ticks(const std::string& name, std::vector<Item> items) {
  _pickers.push_back({name, std::move(items), 0, true});
  const Picker& picker = _pickers.back();
  rt::Value ticked = rt::Value::list();
  for (size_t i = 0; i < picker.items.size(); ++i) {
    if (isTicked(picker, i)) ticked.push(picker.items[i].value);
  }
  return ticked;
}

std::string ToolPickers::pickColors(const std::string& name, const rt::Value& entry) {
  const int count = std::min(entry["color"].integer(), MAX_COLORS);
  std::vector<Item> colors;
  for (const char* color : COLORS) colors.push_back({color, color});
  std::string chosen;
  for (int i = 1; i <= count; ++i) {
    const std::string label = count == 1 ? name : name + " " + std::to_string(i);
    chosen += (chosen.empty() ? "" : "-") + pick(label, colors).text();
  }
  return chosen;
}

// ---- What each tool asks for

void ToolPickers::lay() {
  _pickers.clear();
  _brush = {_tool};
  const rt::Value& entry = _template["object_list"][_tool];
  if (entry["color"]) _brush.color = pickColors("Colour", entry);
  if (_tool == MapEditType::REMOVE) {
    pickLayer();
  } else if (_tool == "spawner") {
    _brush.data = pickSpawner();
  } else if (_tool == "cuttingboard" || _tool == "color_wall") {
    _brush.data =
        ticks("Sides", {{"left", "left"}, {"right", "right"}, {"top", "top"}, {"bottom", "bottom"}});
  } else if (_tool == "tile_specifier") {
    _brush.data = ticks("Rules", {{"No Shuffle", "no_shuffle"},
                                  {"No Replace", "no_replace"},
                                  {"No Snake Egg", "no_snake_egg"},
                                  {"No Caterpillar", "no_caterpillar"}});
  } else if (_tool == "lava_cake") {
    _brush.data = pickCake();
  } else if (_tool == "peso") {
    const rt::Value status = pick("Status", entry["data"]);
    _brush.data = rt::Value::object({{"status", status}, {"spawn", pickSpawn()}});
  } else if (_tool == "pebble") {
    const rt::Value least = pick("Least", entry["data"]);
    _brush.data = rt::Value::object({{"min", least}, {"max", pick("Most", entry["data"], 1)}});
  } else if (_tool == "gate") {
    const rt::Value key = pick("Key", entry["data"]);
    _brush.data = rt::Value::object({{"min", key}, {"max", pick("Width", entry["width"])}});
  } else if (entry["data"].size() > 0) {
    const rt::Value data = pick("Data", entry["data"]);
    _brush.data = _tool == "conveyor_belt" ? BeltPath::toData(data) : data;
  }
}

void ToolPickers::pickLayer() {
  constexpr int MODIFIERS = NUM_OF_LAYER, SPECIFIERS = NUM_OF_LAYER + 1,
                USUAL = static_cast<int>(Layer::PIECES);
  std::vector<Item> layers;
  for (int i = 0; i < NUM_OF_LAYER; ++i)
    layers.push_back({i == USUAL ? "default layer" : std::to_string(i) + " layer", i});
  layers.push_back({"modifiers", MODIFIERS});
  layers.push_back({"specifiers", SPECIFIERS});
  const int chosen = pick(LAYER, std::move(layers), USUAL).integer();
  _brush.type = chosen == MODIFIERS    ? MapEditType::REMOVE_MODIFIERS
                : chosen == SPECIFIERS ? MapEditType::REMOVE_SPECIFIERS
                                       : MapEditType::REMOVE_OBJECTS;
  if (chosen < NUM_OF_LAYER) _brush.layer = static_cast<Layer>(chosen);
}

rt::Value ToolPickers::pickSpawner() {
  std::vector<Item> names = {{"-", ""}, {std::string(NO_DROP_DOWN), NO_DROP_DOWN}};
  for (const rt::Value& spawners : {_template["default_spawners"], _spawners}) {
    for (const auto& [name, spawner] : spawners.members()) {
      const bool isKnown =
          std::any_of(names.begin(), names.end(), [&](const Item& each) { return each.label == name; });
      if (!isKnown) names.push_back({name, name});
    }
  }
  const std::string name = pick("Spawner", std::move(names)).text();
  return name.empty() || name == NO_DROP_DOWN ? rt::Value(name) : rt::Value::object({{"name", name}});
}

rt::Value ToolPickers::pickSpawnType(const char* name) {
  const std::vector<Item> types = tools("general_spawn_list");
  const auto usual = std::find_if(types.begin(), types.end(),
                                  [](const Item& each) { return each.value.text() == "match_object"; });
  return pick(name, types, static_cast<size_t>(usual - types.begin()));
}

rt::Value ToolPickers::pickCake() {
  const rt::Value type = pickSpawnType("Throws");
  const rt::Value& entry = _template["general_spawn_list"][type.text()];
  rt::Value data = rt::Value::object({{"master", true}, {"spawnType", type}});
  if (entry["data"].size() > 0) data.set("data", pick("Data", entry["data"]));
  if (type.text() == "peso") {
    data.set("spawn", pickSpawn());
  } else if (entry["color"]) {
    data.set("color", entry["color"]);
    _brush.color = pickColors("Colour", entry);
  }
  return data;
}

rt::Value ToolPickers::pickSpawn() {
  const rt::Value type = pickSpawnType("Pays");
  const rt::Value& entry = _template["general_spawn_list"][type.text()];
  rt::Value spawn = rt::Value::object({{"type", type}});
  if (entry["color"]) spawn.set("color", pickColors("Its colour", entry));
  if (entry["data"].size() > 0) spawn.set("data", pick("Its data", entry["data"]));
  return spawn;
}

}  // namespace match
