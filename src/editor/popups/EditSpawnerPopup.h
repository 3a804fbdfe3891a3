#pragma once

#include "editor/popups/EditPopupDataGrid.h"
#include "editor/popups/FormPopup.h"
#include "editor/popups/SpawnTableDataGrid.h"
#include "model/level/LevelDef.h"
#include "ui/workbench/PickerList.h"

namespace match {

// Makes and changes the spawners of a level: each has colours, a spawn table and a queue of its own. "Save"
// and "Delete" change the level at once.
class EditSpawnerPopup : public FormPopup {
 public:
  explicit EditSpawnerPopup(LevelDef& level);

 protected:
  void accept() override;

 private:
  void pick(const std::string& name);
  void save();
  void deletePicked();
  void listSpawners(const std::string& picked);

  rt::Ref<LevelDef> _level;
  rt::Value _title = rt::Value::object({{"title", ""}});
  rt::Ref<PickerList> _picker = rt::make<PickerList>();
  rt::Ref<DataGrid> _colors, _conditions;
  rt::Ref<SpawnTableDataGrid> _spawns;
  rt::Ref<EditPopupDataGrid> _queue;
  bool _isListing = false, _hasChanged = false;
};

}  // namespace match
