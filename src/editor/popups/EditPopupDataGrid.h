#pragma once

#include <functional>
#include <string>

#include "runtime/controls/LayoutGroup.h"
#include "runtime/core/Value.h"

namespace match {

// A list of records with a button each, which opens a window to change it. With "+" comes what the template
// has under a name, with "-" one goes. It works on a copy of its own, and sends "change" with all rows after
// each change.
class EditPopupDataGrid : public rt::LayoutGroup {
 public:
  using Done = std::function<void(const rt::Value& row)>;
  struct Settings {
    rt::Value dataTemplate = {};
    // What a row's button says; its type by default.
    std::function<std::string(const rt::Value& row)> labelFunction = {};
    // Opens the window for a copy of a row. Where there is none, rows can only come and go.
    std::function<void(const rt::Value& row, Done done)> edit = {};
    // The board takes pieces from the end of a queue: the next one is shown first, and new ones come last.
    bool isQueue = false;
    // How names of the template are shown.
    std::function<std::string(const std::string& name)> nameFunction = {};
  };

  explicit EditPopupDataGrid(Settings settings);

  rt::Value data() const { return _rows.clone(); }
  void setData(const rt::Value& rows);

 private:
  void reload();
  void tell();
  std::string getButtonLabel(const rt::Value& row) const;
  void onAddButton(rt::Event& event);

  const Settings _settings;
  rt::Value _rows = rt::Value::list();
};

}  // namespace match
