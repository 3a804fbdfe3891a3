/*
 * Holds a config's definitions as one value and either swaps it whole or merges new data into a
 * fresh object, depending on the mode; lookups read whatever is current.
 */
#include "config/ObjectDefDictionary.h"

#include <algorithm>

#include "runtime/core/Log.h"

namespace match {

void ObjectDefDictionary::take(const rt::Value& data) {
  if (_mode == Mode::REPLACES) {
    _objects = data;
    return;
  }
  // Whoever holds the old contents keeps them as they were.
  rt::Value merged = rt::Value::object();
  for (const rt::Value& source : {_objects, data}) {
    // The new data comes second, so it wins for a key that both have. Only top-level keys are
    // merged: a definition is replaced whole.
    for (const auto& [key, value] : source.members()) merged.set(key, value);
  }
  _objects = merged;
}

const rt::Value& ObjectDefDictionary::getDef(std::string_view category, std::string_view id) const {
  // The category "gem" with the id "red" reads the key "gem_red".
  return _objects[rt::join(category, '_', id)];
}

rt::Value::List ObjectDefDictionary::getDefsByListItem(const rt::Value& value,
                                                       std::string_view listName) const {
  rt::Value::List found;
  for (const auto& [key, def] : _objects.members()) {
    const rt::Value& held = def[listName];
    const rt::Value::List& items = held.items();
    // List items must be equal, but a text matches by any part of it: "red" is also found in
    // "dark_red".
    if (std::find(items.begin(), items.end(), value) != items.end() ||
        (held.isText() && held.text().find(rt::toText(value)) != std::string::npos)) {
      found.push_back(def);
    }
  }
  return found;
}

}  // namespace match
