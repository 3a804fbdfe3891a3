/*
 * Links signs with the cells they stand for, in both directions, and maps types to board layers.
 * Lines fill a legend through add; reading asks find, while drawing asks signOf and then name for
 * a cell that has no sign yet.
 */
#include <sstream>

#include "levels/text/LevelText.h"
#include "levels/text/Words.h"
#include "model/types/GameObjectType.h"

namespace levels {

int layerOf(const std::string& type) {
  const match::GameObjectType id = match::gameObjectType(type);
  const bool known = id != match::GameObjectType::NONE && id != match::GameObjectType::UNKNOWN;
  // Modifiers give -1 as well, so callers that allow them must ask for them first.
  return known && !match::isAmong(id, match::MODIFIER) ? static_cast<int>(match::getLayerIdFromType(id)) : -1;
}

std::vector<std::string> partsOf(const std::string& signs) {
  std::vector<std::string> parts;
  std::istringstream text(signs);
  // "a+b" gives two parts and an empty text gives none.
  for (std::string sign; std::getline(text, sign, '+');) parts.push_back(sign);
  return parts;
}

void Legend::add(workshop::Line& line) {
  const std::string sign = line.word("a sign");
  if (sign.find('+') != std::string::npos) line.fail("\"+\" joins signs and can't be in one");
  const std::string type = line.word("a type");
  if (layerOf(type) < 0) line.fail("there is no \"" + type + "\" on boards");
  rt::Value cell = rt::Value::object({{"type", type}});
  while (!line.done()) {
    const std::string key = line.word("a value's name");
    cell.set(key, readValue(line, key.c_str()));
  }
  // A sign given again takes the new meaning, so a level can override a shared sign in its own
  // legend.
  _cells[sign] = cell;
}

const rt::Value* Legend::find(const std::string& sign) const {
  const auto found = _cells.find(sign);
  return found == _cells.end() ? nullptr : &found->second;
}

std::string Legend::signOf(const rt::Value& cell) const {
  // If two signs mean equal cells, the first in sort order wins.
  for (const auto& [sign, meaning] : _cells) {
    if (meaning == cell) return sign;
  }
  return "";
}

std::string Legend::name(const rt::Value& cell) {
  const std::string letter = cell["type"].text("x").substr(0, 1);
  // With s1 and s2 taken, a new sugar cell becomes s3.
  int number = 1;
  while (find(letter + std::to_string(number))) ++number;
  _cells[letter + std::to_string(number)] = cell;
  return letter + std::to_string(number);
}

}  // namespace levels
