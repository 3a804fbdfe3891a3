/*
 * Brings a level into one fixed form, so that levels that say the same compare as equal.
 * plainLevel builds a new object from the fields it names; others, such as "version" and
 * "numericId", drop out. Records go through plainRecord and layers through plainLayers, while
 * plainColours joins colour rows with their conditions and leaves out the ids that linked them.
 */
#include <algorithm>
#include <optional>

#include "levels/text/LevelText.h"
#include "runtime/core/Numbers.h"

namespace levels {

namespace {

// Without what says nothing: no value, no goal to wait for, any colour.
rt::Value plainRecord(const rt::Value& record) {
  if (!record.isObject()) return record;
  rt::Value plain = rt::Value::object();
  // Values inside a value are taken over as they are; just the record's own members are sifted.
  for (const auto& [key, value] : record.members()) {
    const bool isAny = key == "color" && value.text() == "any";
    const bool isFromStart = key == "goal" && rt::toNumber(value) == 0;
    if (!value.isNone() && !isAny && !isFromStart && !(value.isText() && value.text().empty()))
      plain.set(key, value);
  }
  return plain;
}

rt::Value plainRecords(const rt::Value& records) {
  rt::Value plain = rt::Value::list();
  for (const rt::Value& record : records.items()) plain.push(plainRecord(record));
  return plain;
}

rt::Value weightsOf(const rt::Value& row) {
  rt::Value weights = rt::Value::object();
  for (const char* colour : colours) {
    // A table without colours for the start begins with all of them.
    const double weight = row.isObject() ? rt::toNumber(row[colour]) : 1;
    // A weight of 0 says the same as a colour that isn't named.
    if (weight > 0) weights.set(colour, weight);
  }
  return weights;
}

// What the text says behind "after"; absent for what never comes about.
rt::Value thresholdOf(const rt::Value& condition) {
  const std::string& type = condition["type"].text();
  // readColours stores the number under these same keys.
  const char* key = type == "objectives" ? "percentage" : "amount";
  const int amount = rt::toInt(rt::toNumber(condition[key]));
  if (type == "moves" || type == "objectives") return rt::Value::object({{"type", type}, {key, amount}});
  const std::string& object = condition["object_type"].text();
  if (type != "obstacle" || layerOf(object) < 0) return {};
  return rt::Value::object({{"type", type}, {"object_type", object}, {key, amount}});
}

// The colours of the start, and then one row for each condition, in their order. Numbers only join the two
// lists.
rt::Value plainColours(const rt::Value& owner) {
  const rt::Value& rows = owner["color_table"];
  const auto rowOf = [&](const rt::Value& id) {
    const rt::Value::List& all = rows.items();
    // Searching from the back lets the last row with an id win, and comparing as text makes 0 and
    // "0" the same id.
    const auto row = std::find_if(all.rbegin(), all.rend(), [&](const rt::Value& each) {
      return rt::toText(each["id"]) == rt::toText(id);
    });
    return row == all.rend() ? rt::Value() : *row;
  };
  rt::Value plain = rt::Value::list();
  // Without rows the conditions have nothing to switch to, so the list stays empty.
  if (rows.size() == 0) return plain;
  const rt::Value first = rowOf("0");
  plain.push(rt::Value::object({{"weights", weightsOf(first)}}));
  // Row 0 with red 2, row 1 with blue 1 and the condition "moves 10" for table 1 give two entries:
  // red 2, then blue 1 after 10 moves. A condition whose row is missing falls back to the colours
  // of the start.
  for (const rt::Value& condition : owner["color_table_conditions"].items()) {
    const rt::Value after = thresholdOf(condition), row = rowOf(condition["table_id"]);
    if (after.isAbsent()) continue;
    plain.push(rt::Value::object({{"weights", weightsOf(row.isAbsent() ? first : row)}, {"after", after}}));
  }
  return plain;
}

rt::Value plainLayers(const rt::Value& layers) {
  rt::Value plain = rt::Value::object();
  for (const auto& [number, layer] : layers.members()) {
    // A layer without cells says the same as one that isn't there.
    if (layer.size() == 0) continue;
    rt::Value cells = rt::Value::object();
    for (const auto& [key, cell] : layer.members()) cells.set(key, plainRecord(cell));
    plain.set(number, cells);
  }
  return plain;
}

}  // namespace

rt::Value plainLevel(const rt::Value& level) {
  rt::Value plain = rt::Value::object();
  for (const char* key : {"episode", "game", "title", "limit", "scores", "width", "height"})
    plain.set(key, level[key]);
  // A missing list has to stay missing, as it differs from an empty one: Offers::addTo fills the
  // first and leaves the second.
  for (const char* key : {"boosters", "pregame_boosters"}) {
    if (!level[key].isNone()) plain.set(key, level[key]);
  }
  for (const char* key : {"goals", "spawn_table", "forced_spawn_queue", "data", "cookie_box_table",
                          "cookie_box_expired_table"}) {
    plain.set(key, plainRecords(level[key]));
  }
  plain.set("colours", plainColours(level));
  const rt::Value& most = level["max_spawn_number"];
  plain.set("max_spawn_number", most.isObject() ? most : rt::Value::object());
  rt::Value spawners = rt::Value::object();
  for (const auto& [name, spawner] : level["spawners"].members()) {
    // The spawner's "name" isn't copied, since it is already the key.
    rt::Value own = rt::Value::object({{"colours", plainColours(spawner)}});
    for (const char* key : {"spawn_table", "forced_spawn_queue"}) own.set(key, plainRecords(spawner[key]));
    spawners.set(name, own);
  }
  plain.set("spawners", spawners);
  std::string notes = level["notes"].text();
  // Reader joins lines of notes with "^". Here "^^a^b" becomes "a^b", and a text of nothing but
  // "^" comes out empty.
  notes.erase(0, std::min(notes.find_first_not_of('^'), notes.size()));
  plain.set("notes", notes);
  plain.set("layers", plainLayers(level["layers"]));
  return plain;
}

}  // namespace levels
