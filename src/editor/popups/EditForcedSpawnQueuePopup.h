#pragma once

#include "editor/PickerRow.h"
#include "editor/popups/EditPopupDataGrid.h"
#include "editor/popups/FormPopup.h"

namespace match {

// One of the pieces that a level or a spawner brings first.
class EditForcedSpawnQueuePopup : public FormPopup {
 public:
  // `done` gets the changed piece.
  static void open(const rt::Value& piece, EditPopupDataGrid::Done done);
  // The list of such pieces, whose "+" offers all that can fall.
  static rt::Ref<EditPopupDataGrid> list();

  EditForcedSpawnQueuePopup(const rt::Value& piece, EditPopupDataGrid::Done done);

 protected:
  void accept() override;

 private:
  ToolPickers _pickers;
  EditPopupDataGrid::Done _done;
};

}  // namespace match
