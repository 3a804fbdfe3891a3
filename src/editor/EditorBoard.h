#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "model/level/LevelDef.h"
#include "runtime/core/EventDispatcher.h"

namespace match {

// What a touch does besides placing things; the names of these tools.
struct MapEditType {
  static constexpr std::string_view REMOVE = "REMOVE";
  static constexpr std::string_view REMOVE_OBJECTS = "removeObjects";
  static constexpr std::string_view REMOVE_MODIFIERS = "removeModifiers";
  static constexpr std::string_view REMOVE_SPECIFIERS = "removeSpecifiers";
  // What shuffles and boosters may not do with a piece.
  static constexpr std::string_view NO_SHUFFLE = "SPECIFIER:No-shuffle";
  static constexpr std::string_view NO_REPLACE = "SPECIFIER:No-replace";
};

// The level on the editor's table: what lies where on its layers, as plain values in the form that level
// files have. The level itself stays as it is until `saveToLevel`; whether something is unsaved is a
// comparison of the two, and every edit can be taken back.
//
// Sends DIRTY or CLEAN after whatever may have changed it.
class EditorBoard : public rt::EventDispatcher {
 public:
  static constexpr std::string_view DIRTY = "dirty";
  static constexpr std::string_view CLEAN = "clean";
  static constexpr size_t MAX_ACTION_HISTORY = 10;

  static bool isGlassable(GameObjectType piece);
  static bool canPutModifier(GameObjectType piece);

  void loadLevel(LevelDef& level);
  // Back to what the level says.
  void restart();
  // Nothing on the table.
  void reset();
  LevelDef* level() const { return _level.get(); }
  int width() const { return _level ? _level->width : 0; }
  int height() const { return _level ? _level->height : 0; }

  const rt::Value& layers() const { return _layers; }
  // For edits that were set aside.
  void setLayers(const rt::Value& layers);
  // Absent where there is nothing, and outside.
  const rt::Value& getObject(int x, int y, Layer layer = Layer::PIECES) const;
  bool isOnBoard(int x, int y) const { return x >= 0 && y >= 0 && x < width() && y < height(); }
  bool isGlassableAtCoord(int x, int y) const;

  // One edit. The type is that of a piece, of something that a piece wears, or one of MapEditType; the layer
  // only says where REMOVE_OBJECTS works.
  void setObject(std::string_view type, int x, int y, std::string_view color = "any",
                 const rt::Value& data = {}, Layer layer = Layer::PIECES);

  bool isDirty() const;
  void saveToLevel();
  bool undoEnabled() const { return !_actionHistory.empty(); }
  void undo();
  void cleanActionHistory() { _actionHistory.clear(); }

  // Told what couldn't be done.
  std::function<void(const std::string& why)> refused;

 private:
  void place(GameObjectType type, int x, int y, std::string_view color, const rt::Value& data);
  void putModifier(GameObjectType type, int x, int y, const rt::Value& data);
  void addSpecifier(Specifier specifier, int x, int y);
  void put(Layer layer, int x, int y, const rt::Value& record);
  void remove(Layer layer, int x, int y);
  void change(int x, int y, const std::function<void(rt::Value& piece)>& change);
  void tell();

  rt::Ref<LevelDef> _level;
  rt::Value _layers = rt::Value::object();
  std::vector<rt::Value> _actionHistory;
};

// The cells that something covers, from its upper left one to the right and down.
struct Footprint {
  int width = 1, height = 1;

  static Footprint of(GameObjectType type, const rt::Value& data);
  // Whether it reaches from one cell to another.
  bool covers(int x, int y, int otherX, int otherY) const {
    return otherX >= x && otherX < x + width && otherY <= y && otherY > y - height;
  }
};

}  // namespace match
