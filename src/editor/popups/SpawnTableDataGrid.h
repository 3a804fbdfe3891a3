#pragma once

#include "editor/popups/DataGrid.h"

namespace match {

// A table of what falls in, and how often: the shares that hold from one part of the goals on must not be
// more than all. Sends "data_reloaded" when that may have changed.
class SpawnTableDataGrid : public DataGrid {
 public:
  static constexpr std::string_view DATA_RELOADED = "data_reloaded";

  using DataGrid::DataGrid;

  rt::Value data() const override;
  // How the shares of the chosen part add up, in words.
  std::string status() const;
  // The next part of the goals that some row names.
  void goalInc();

 protected:
  std::vector<std::string> getSortedKeys() const override;
  bool hasCell(const rt::Value& row, const std::string& column) const override;
  void onRowsChanged() override { dispatchEventWith(DATA_RELOADED); }

 private:
  std::vector<double> goals() const;
  double goalPct() const;
  double leftPercent() const;

  size_t _goal = 0;
};

}  // namespace match
