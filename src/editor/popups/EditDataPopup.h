#pragma once

#include "editor/popups/EditPopupDataGrid.h"
#include "editor/popups/FormPopup.h"

namespace match {

// One record of a level's mechanics as a form, with a list of its own for each list in it.
class EditDataPopup : public FormPopup {
 public:
  // `done` gets the changed record.
  static void open(const rt::Value& record, EditPopupDataGrid::Done done);

  EditDataPopup(const rt::Value& record, EditPopupDataGrid::Done done);

 protected:
  void accept() override;

 private:
  std::vector<std::string> fieldNames() const;
  TableField fieldFor(const std::string& name);
  TableField listFor(const std::string& name);

  rt::Value _record;
  EditPopupDataGrid::Done _done;
};

}  // namespace match
