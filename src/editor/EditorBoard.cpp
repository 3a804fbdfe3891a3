/*
 * Keeps the editor's working copy of a level's layers and carries out the edits on it. An edit
 * enters through setObject, which stores a copy for undo, picks the kind of change by tool name or
 * type, and finally tells listeners whether the board differs from the level. All changes to whole
 * records end in put, while changes to a piece's modifiers or specifiers work on the record in
 * place. Layers are copied when they come from the level and when they go back, so the two never
 * share cells.
 */
#include "editor/EditorBoard.h"

#include <algorithm>

#include "runtime/core/Numbers.h"

namespace match {
namespace {

using Type = GameObjectType;

template <size_t N>
bool isIn(const Type (&types)[N], Type type) {
  return std::find(std::begin(types), std::end(types), type) != std::end(types);
}

std::string nameOf(Layer layer) {
  return std::to_string(static_cast<int>(layer));
}

Type typeOf(const rt::Value& record) {
  return gameObjectType(record["type"].text());
}

// The one cell that speaks for all that an object covers.
bool isMaster(const rt::Value& record) {
  return record["data"].text() == "master" || record["data"]["master"];
}

// "any", or "any" for each of several.
bool isAnyColor(std::string_view color) {
  // Only the letters are looked at: "any-any" has nothing but these, while the r in "any-red"
  // makes it a colour worth storing.
  return color.empty() || color.find_first_not_of("any-") == std::string_view::npos;
}

// Level files say nothing of what goes without saying.
rt::Value recordOf(Type type, std::string_view color, const rt::Value& data) {
  rt::Value record = rt::Value::object({{"type", toText(type)}});
  if (!isAnyColor(color)) record.set("color", color);
  // A copy, so that later changes to the tool's data don't reach the board.
  if (data) record.set("data", data.clone());
  return record;
}

}  // namespace

Footprint Footprint::of(Type type, const rt::Value& data) {
  if (type == Type::GATE) return {std::max(rt::toInt(rt::toNumber(data["data"]["max"])), 1), 1};
  if (type == Type::POPSICLE) {
    // The size follows the last underscore: a text ending in "_2x4" gives width 2 and height 4.
    // Without an underscore the whole text is read, and a side that is missing or below 1 becomes
    // 1.
    const std::string size = data.text().substr(data.text().rfind('_') + 1);
    const size_t times = std::min(size.find('x'), size.size());
    const auto side = [](std::string_view text) {
      return std::max(rt::toInt(rt::leadingNumber(text).value_or(1)), 1);
    };
    return {side(size.substr(0, times)), side(size.substr(std::min(times + 1, size.size())))};
  }
  return {getFieldObjectWidth(type), getFieldObjectHeight(type)};
}

bool EditorBoard::isGlassable(Type piece) {
  constexpr Type BARE[] = {Type::COLOR_PIE,      Type::COLOR_PIE_5, Type::CANDY_CORN, Type::CALAVERAS,
                           Type::MILK_GENERATOR, Type::STEEL,       Type::GATE};
  return !isIn(BARE, piece);
}

bool EditorBoard::canPutModifier(Type piece) {
  constexpr Type BARE[] = {Type::BROWNIE_PLATE, Type::LAVA_CAKE, Type::BUTTON, Type::PEBBLE, Type::GATE};
  return !isIn(BARE, piece);
}

// ---- The level

void EditorBoard::loadLevel(LevelDef& level) {
  // The history isn't cleared here. Whoever opens another level calls cleanActionHistory, or undo
  // would bring back the cells of the previous one.
  _level = &level;
  restart();
}

void EditorBoard::restart() {
  if (_level) setLayers(_level->layers);
}

void EditorBoard::reset() {
  _level = nullptr;
  setLayers(rt::Value::object());
}

void EditorBoard::setLayers(const rt::Value& layers) {
  _layers = layers.isObject() ? layers.clone() : rt::Value::object();
  tell();
}

bool EditorBoard::isDirty() const {
  return _level && !(_layers == _level->layers);
}

void EditorBoard::saveToLevel() {
  if (!_level) return;
  // Without the copy, later edits would change the level too, and isDirty would see no difference.
  _level->layers = _layers.clone();
  tell();
}

void EditorBoard::undo() {
  if (!undoEnabled()) return;
  _layers = _actionHistory.back();
  _actionHistory.pop_back();
  tell();
}

void EditorBoard::tell() {
  dispatchEventWith(isDirty() ? DIRTY : CLEAN);
}

// ---- Cells

const rt::Value& EditorBoard::getObject(int x, int y, Layer layer) const {
  return _layers[nameOf(layer)][LevelDef::cellKey(x, y)];
}

void EditorBoard::put(Layer layer, int x, int y, const rt::Value& record) {
  const std::string name = nameOf(layer);
  // This shares its contents with the layer, so setting a cell below changes the board itself.
  rt::Value cells = _layers[name];
  if (cells.isNone()) _layers.set(name, cells = rt::Value::object());
  cells.set(LevelDef::cellKey(x, y), record);
  // An empty layer is dropped, so that placing something and removing it again leaves the board
  // equal to a level that never had the layer.
  if (cells.size() == 0) _layers.remove(name);
}

// What covers several cells goes as a whole.
void EditorBoard::remove(Layer layer, int x, int y) {
  const Type type = typeOf(getObject(x, y, layer));
  if (!isFieldObject(type)) return put(layer, x, y, {});
  // The master is the upper left cell and y grows upwards, so the search goes left and up. For a
  // 2x2 object with its master at (3,5), a touch at (4,4) finds it and clears all four cells.
  for (int masterX = x; masterX >= 0; --masterX) {
    for (int masterY = y; masterY < height(); ++masterY) {
      const rt::Value master = getObject(masterX, masterY, layer);
      if (typeOf(master) != type || !isMaster(master)) continue;
      const Footprint area = Footprint::of(type, master["data"]);
      if (!area.covers(masterX, masterY, x, y)) continue;
      for (int i = 0; i < area.width; ++i) {
        for (int j = 0; j < area.height; ++j) put(layer, masterX + i, masterY - j, {});
      }
      return;
    }
  }
}

bool EditorBoard::isGlassableAtCoord(int x, int y) const {
  return isGlassable(typeOf(getObject(x, y)));
}

// ---- Edits

void EditorBoard::setObject(std::string_view type, int x, int y, std::string_view color,
                            const rt::Value& data, Layer layer) {
  if (!_level) return;
  // Stored before anything is decided, so a call that changes nothing takes a step too. Beyond ten
  // the oldest is dropped.
  _actionHistory.push_back(_layers.clone());
  if (_actionHistory.size() > MAX_ACTION_HISTORY) _actionHistory.erase(_actionHistory.begin());

  const Type kind = gameObjectType(type);
  if (!isOnBoard(x, y)) {
    // Nothing lies there.
  } else if (type == MapEditType::REMOVE_OBJECTS) {
    remove(layer, x, y);
  } else if (type == MapEditType::REMOVE_MODIFIERS) {
    change(x, y, [](rt::Value& piece) {
      for (const char* key : {"modifierType", "modifierData"}) piece.remove(key);
    });
  } else if (type == MapEditType::REMOVE_SPECIFIERS) {
    change(x, y, [](rt::Value& piece) { piece.remove("specifiers"); });
  } else if (type == MapEditType::NO_SHUFFLE || type == MapEditType::NO_REPLACE) {
    addSpecifier(type == MapEditType::NO_SHUFFLE ? NO_SHUFFLE_SPECIFIER : NO_REPLACE_SPECIFIER, x, y);
  } else if (isAmong(kind, MODIFIER)) {
    putModifier(kind, x, y, data);
  } else if (kind != Type::NONE && kind != Type::UNKNOWN) {
    place(kind, x, y, color, data);
  }
  tell();
}

void EditorBoard::place(Type type, int x, int y, std::string_view color, const rt::Value& data) {
  const Layer layer = getLayerIdFromType(type);
  if (type == Type::GLASS && !isGlassableAtCoord(x, y)) return;
  const Footprint area = Footprint::of(type, data);
  if (type == Type::POPSICLE) {
    // It covers others, but they lie in their own cells.
    for (int otherX = 0; otherX < width(); ++otherX) {
      for (int otherY = 0; otherY < height(); ++otherY) {
        const rt::Value& other = getObject(otherX, otherY, layer);
        if (typeOf(other) != type) continue;
        const Footprint theirs = Footprint::of(type, other["data"]);
        // Two areas are apart if one lies wholly beside, above or below the other. A 2x3 at (2,5)
        // covers columns 2 to 3 and rows 5 to 3, so another one at (4,5) stays and one at (3,3)
        // goes.
        const bool isApart = otherX >= x + area.width || x >= otherX + theirs.width ||
                             otherY <= y - area.height || y <= otherY - theirs.height;
        if (!isApart) put(layer, otherX, otherY, {});
      }
    }
  }
  if (!isFieldObject(type)) {
    remove(layer, x, y);
    return put(layer, x, y, recordOf(type, color, data));
  }
  // An object that would reach over the right or lower edge isn't placed at all.
  if (!isOnBoard(x + area.width - 1, y - area.height + 1)) return;
  const auto forEach = [&](const std::function<void(int, int)>& call) {
    for (int i = 0; i < area.width; ++i) {
      for (int j = 0; j < area.height; ++j) call(x + i, y - j);
    }
  };
  // All cells are cleared before the first is written, because removing an old object clears its
  // whole area and could take new cells with it.
  forEach([&](int cellX, int cellY) { remove(layer, cellX, cellY); });
  forEach([&](int cellX, int cellY) { put(layer, cellX, cellY, recordOf(type, color, {})); });
  // Only the upper left cell gets the data, which is where remove looks for the master.
  put(layer, x, y, recordOf(type, color, data));
}

void EditorBoard::change(int x, int y, const std::function<void(rt::Value& piece)>& change) {
  // The record is shared with the board, so the callback edits it in place; an empty cell is left
  // alone.
  rt::Value piece = getObject(x, y);
  if (!piece.isNone()) change(piece);
}

void EditorBoard::putModifier(Type type, int x, int y, const rt::Value& data) {
  change(x, y, [&](rt::Value& piece) {
    const Type wearer = typeOf(piece);
    if (!canPutModifier(wearer)) {
      if (refused) refused("Can't put modifier on " + piece["type"].text() + ".");
      return;
    }
    if (wearer == Type::CANDY_CORN) return;
    piece.set("modifierType", toText(type));
    piece.set("modifierData", data ? data.clone() : rt::Value());
  });
}

void EditorBoard::addSpecifier(Specifier specifier, int x, int y) {
  change(x, y, [&](rt::Value& piece) {
    // Specifiers are bits, so a new one is added to those already set. Pieces outside the family
    // stay as they are.
    if (isAmong(typeOf(piece), FAMILY)) piece.set("specifiers", piece["specifiers"].integer() | specifier);
  });
}

}  // namespace match
