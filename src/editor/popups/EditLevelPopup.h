#pragma once

#include "editor/popups/EditPopupDataGrid.h"
#include "editor/popups/FormPopup.h"
#include "editor/popups/SpawnTableDataGrid.h"
#include "model/level/LevelDef.h"

namespace match {

// All that a level says besides its board and its spawners. "OK" writes everything or, when something can't
// be read, nothing.
class EditLevelPopup : public FormPopup {
 public:
  explicit EditLevelPopup(LevelDef& level);

  // Weights of goals as shares of a hundred; those of points and those without one stay as they are.
  static rt::Value correctPercentage(const rt::Value& goals);

 protected:
  void accept() override;
  void cancel() override;

 private:
  rt::Ref<DataGrid> grid(const char* dataTemplate, const rt::Value& rows);
  rt::Ref<EditPopupDataGrid> boosters(const char* dataTemplate, const rt::Value& rows);

  rt::Ref<LevelDef> _level;
  // Title, limit and scores as they are typed.
  rt::Value _texts;
  rt::Ref<DataGrid> _goals, _colors, _conditions, _mostSpawned, _box, _expiredBox;
  rt::Ref<SpawnTableDataGrid> _spawns;
  rt::Ref<EditPopupDataGrid> _pregameBoosters, _boosters, _data, _queue;
};

// The colours of a level or a spawner, and when they change.
struct ColorGrids {
  static rt::Ref<DataGrid> rows();
  static rt::Ref<DataGrid> conditions();
};

}  // namespace match
