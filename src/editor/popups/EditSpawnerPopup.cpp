/*
 * Edits the spawners of a level in one form that is loaded and stored by name. Picking a name runs
 * pick(), which fills title, colours, spawn table and queue; save() gathers them into a new record
 * under the typed title, and deletePicked() removes the picked one. Both write straight to the
 * level and then rebuild the list of names. Closing reports through complete() whether either has
 * happened.
 */
#include "editor/popups/EditSpawnerPopup.h"

#include <algorithm>

#include "editor/EditTemplate.h"
#include "editor/popups/EditForcedSpawnQueuePopup.h"
#include "editor/popups/EditLevelPopup.h"

namespace match {

EditSpawnerPopup::EditSpawnerPopup(LevelDef& level)
    : _level(&level),
      _colors(ColorGrids::rows()),
      _conditions(ColorGrids::conditions()),
      _spawns(
          rt::make<SpawnTableDataGrid>(DataGrid::Settings{.dataTemplate = editTemplate()["spawn_table"]})),
      _queue(EditForcedSpawnQueuePopup::list()) {
  constexpr double WIDTH = 1400, LABELS = 240;
  setName("editSpawnerPopup");
  setRoom(WIDTH);
  // "Close" takes the place of both default buttons and calls accept() directly, not through
  // onOk(), so accept() has to hold its own reference.
  setButtons({TableField::button("Close", [this] { accept(); })});
  _picker->setName("spawners");
  _picker->setPrompt("-");
  listSpawners("");
  _picker->on("change", *this, [this](rt::Event&) {
    if (_picker->selectedIndex() >= 0) pick(_picker->selectedItem().text());
  });
  setRows(
      {{TableField::note("CREATE AND EDIT SPAWNERS")},
       {TableField::other("Edit:", _picker), TableField::button("Delete", [this] { deletePicked(); })},
       {TableField::text("Title:", TableField::from(_title, "title"), TableField::into(_title, "title")),
        TableField::button("Save", [this] { save(); })},
       {TableField::other("Colors:", _colors)},
       {TableField::other("Color conditions:", _conditions)},
       {TableField::button([this] { return rt::Value(_spawns->status()); }, [this] { _spawns->goalInc(); })},
       {TableField::other("", _spawns)},
       {TableField::other("Forced spawn queue:", _queue)}},
      LABELS);
  _spawns->on(SpawnTableDataGrid::DATA_RELOADED, *this, [this](rt::Event&) { table().refresh(); });
}

// Nothing is asked when the list is made anew.
void EditSpawnerPopup::listSpawners(const std::string& picked) {
  std::vector<std::string> names;
  for (const auto& [name, spawner] : _level->spawners.members()) names.push_back(name);
  std::sort(names.begin(), names.end());
  // Refilling the picker and setting its selection can send "change". While this flag is set
  // pick() returns at once, so the form keeps what it shows.
  _isListing = true;
  _picker->setData(rt::Value::List(names.begin(), names.end()));
  _picker->setSelectedItem(picked);
  _isListing = false;
}

void EditSpawnerPopup::pick(const std::string& name) {
  if (_isListing) return;
  const rt::Value spawner = _level->spawners[name];
  ColorTable colors;
  // A spawner may hold colours under either name, as a list or as a single record, which is
  // wrapped into a list of one. Both go into the same table, "color_table" last.
  for (const char* rows : {"colors", "color_table"}) {
    if (spawner[rows])
      colors.importColorTable(spawner[rows].isList() ? spawner[rows] : rt::Value::list({spawner[rows]}),
                              true);
  }
  if (spawner["color_table_conditions"]) colors.importConditions(spawner["color_table_conditions"], true);
  _title.set("title", name);
  _colors->setData(colors.exportColorTable());
  _conditions->setData(colors.exportConditions());
  _spawns->setData(spawner["spawn_table"]);
  _queue->setData(spawner["forced_spawn_queue"]);
  // The title input reads _title, so it shows the new name only after a refresh.
  table().refresh();
}

void EditSpawnerPopup::save() {
  const std::string name = _title["title"].text();
  const ColorTable colors(_colors->data(), _conditions->data());
  const rt::Value spawner = rt::Value::object({{"name", name},
                                               {"color_table", colors.exportColorTable()},
                                               {"color_table_conditions", colors.exportConditions()},
                                               {"spawn_table", _spawns->data()},
                                               {"forced_spawn_queue", _queue->data()}});
  // The typed title is the key. Saving under an existing name replaces that spawner; picking "a",
  // typing "b" and saving adds "b" and leaves "a" in place.
  _level->spawners.set(name, spawner);
  _hasChanged = true;
  listSpawners(name);
}

void EditSpawnerPopup::deletePicked() {
  if (_picker->selectedIndex() >= 0) {
    _level->spawners.remove(_picker->selectedItem().text());
    _hasChanged = true;
  }
  // listSpawners() keeps pick() quiet, so the form is loaded by a call of its own. Without it the
  // values of the deleted spawner would stay on show.
  listSpawners("");
  pick("");
}

void EditSpawnerPopup::accept() {
  const rt::Ref<EditSpawnerPopup> keep(this);
  remove();
  complete(_hasChanged);
}

}  // namespace match
