#pragma once

#include <string>
#include <vector>

#include "runtime/controls/LayoutGroup.h"
#include "runtime/core/Value.h"

namespace match {

// A table of records: a column for each of their fields, and a text to type in each cell. With "+" comes a
// row of the template, with "-" one goes. It works on a copy of its own.
//
// What is typed is a number, JSON or else a text, and counts when the cell loses the focus; an empty cell has
// no field.
class DataGrid : public rt::LayoutGroup {
 public:
  struct Settings {
    // By name, what "+" offers and adds.
    rt::Value dataTemplate = {};
    // By column, the values to choose from instead of typing.
    rt::Value optionsTemplate = {};
    // The columns that are shown, in their order; else all there are, sorted.
    std::vector<std::string> fixedList = {};
    // At least; what stands in it may need more.
    double columnWidth = 120;
  };

  explicit DataGrid(Settings settings);

  virtual rt::Value data() const { return _rows.clone(); }
  void setData(const rt::Value& rows);

 protected:
  virtual std::vector<std::string> getSortedKeys() const;
  // Whether a row has a cell there at all.
  virtual bool hasCell(const rt::Value& /*row*/, const std::string& /*column*/) const { return true; }
  // After each change, whoever made it.
  virtual void onRowsChanged() {}
  const rt::Value& rows() const { return _rows; }

 private:
  void reloadData();
  double widthOf(const std::string& column) const;
  rt::Ref<rt::DisplayObject> cellFor(size_t row, const std::string& column, double width);
  void store(size_t row, const std::string& column, const rt::Value& value);
  void onAddButton(rt::Event& event);

  const Settings _settings;
  rt::Value _rows = rt::Value::list();
};

}  // namespace match
