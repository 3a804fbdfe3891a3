#include "ui/workbench/TabBar.h"

#include "runtime/controls/Plain.h"
#include "runtime/controls/TextButton.h"

namespace match {

const rt::Class& TabBar::type() {
  static const rt::Class& type =
      rt::Class::define<TabBar>("match.TabBar", LayoutGroup::type())
          .property<&TabBar::selectedIndex, &TabBar::setSelectedIndex>("selectedIndex");
  return type;
}
RT_CLASS(TabBar)

TabBar::TabBar(const std::vector<std::string>& tabs) {
  const auto layout = rt::make<rt::HorizontalLayout>();
  layout->setShared(true);
  layout->setGap(4);
  setLayout(layout);
  for (const std::string& tab : tabs) {
    const auto button = rt::make<rt::TextButton>(tab);
    button->setName(tab);
    button->on("triggered", *this, [this, index = childCount()](rt::Event&) { setSelectedIndex(index); });
    addChild(button);
  }
  showSelected();
}

void TabBar::setSelectedIndex(int index) {
  if (index == _selected || index < 0 || index >= childCount()) return;
  _selected = index;
  showSelected();
  dispatchEventWith("change");
}

void TabBar::showSelected() {
  for (int i = 0; i < childCount(); ++i) {
    const bool isSelected = i == _selected;
    static_cast<rt::TextButton*>(childAt(i))
        ->setColors(isSelected ? rt::plain::chosen : rt::plain::faint, rt::plain::ink);
  }
}

}  // namespace match
