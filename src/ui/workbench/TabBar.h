#pragma once

#include <string>
#include <vector>

#include "runtime/controls/LayoutGroup.h"

namespace match {

// A row of tabs, one of which is selected. Sends "change" when another one is, by whomever.
class TabBar : public rt::LayoutGroup {
 public:
  // The first one is selected.
  explicit TabBar(const std::vector<std::string>& tabs);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  int selectedIndex() const { return _selected; }
  // Nothing happens when there is no such tab.
  void setSelectedIndex(int index);

 private:
  void showSelected();

  int _selected = 0;
};

}  // namespace match
