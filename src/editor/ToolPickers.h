#pragma once

#include <map>
#include <string>
#include <vector>

#include "model/types/GameObjectType.h"
#include "runtime/core/Value.h"

namespace match {

// What can be chosen about a tool of the editor, list by list; which lists there are follows from the tool
// and from what has been chosen so far. "levelEditTemplate" says which tools there are and what they offer.
class ToolPickers {
 public:
  struct Item {
    std::string label;
    rt::Value value;
  };
  struct Picker {
    std::string name;
    std::vector<Item> items;
    size_t selected = 0;
    // Of these any number may be chosen.
    bool isTicked = false;
  };
  // What a touch places then.
  struct Brush {
    std::string type;
    std::string color = "any";
    rt::Value data;
    Layer layer = Layer::PIECES;
  };

  explicit ToolPickers(const rt::Value& levelEditTemplate) : _template(levelEditTemplate) {}

  // By display name, with the tool's own name as the value.
  std::vector<Item> tools(const char* list = "object_list") const;

  // Everything else begins anew. No tool paints nothing.
  void selectTool(const std::string& type);
  // A piece as levels write it, to be changed.
  void load(const rt::Value& record);
  void select(const std::string& picker, size_t item);
  void tick(const std::string& picker, size_t item, bool isTicked);
  bool isTicked(const Picker& picker, size_t item) const;
  // What a level has of its own, by name.
  void setSpawners(const rt::Value& spawners);

  const std::string& tool() const { return _tool; }
  const std::vector<Picker>& pickers() const { return _pickers; }
  const Brush& brush() const { return _brush; }

 private:
  void lay();
  rt::Value pick(const std::string& name, std::vector<Item> items, size_t usual = 0);
  rt::Value pick(const std::string& name, const rt::Value& items, size_t usual = 0);
  rt::Value ticks(const std::string& name, std::vector<Item> items);
  std::string pickColors(const std::string& name, const rt::Value& entry);
  void chooseColors(const std::string& name, const std::string& colors);
  void pickLayer();
  rt::Value pickSpawner();
  rt::Value pickSpawnType(const char* name);
  rt::Value pickCake();
  // Type, colour and data of what a coin pays out.
  rt::Value pickSpawn();

  const rt::Value& _template;
  std::string _tool;
  std::vector<Picker> _pickers;
  Brush _brush;
  rt::Value _spawners;
  std::map<std::string, rt::Value> _chosen;
  // By picker and value; they outlast their tool.
  std::map<std::string, std::map<std::string, bool>> _ticks;
};

}  // namespace match
