#include "editor/LevelListPanel.h"

#include <algorithm>
#include <cstdlib>

#include "editor/EditorStatus.h"
#include "editor/LevelLibrary.h"
#include "runtime/controls/Plain.h"

namespace match {

LevelListPanel::LevelListPanel() {
  _search->setName("search");
  _search->setPrompt("Search...");
  _search->setText(EditorStatus::levelListFilter);
  _list->setName("levels");
  _list->setLabelOf([](const rt::Value& row) {
    const auto* level = row["level"].instance<LevelDef>();
    return level ? LevelLibrary::nameOf(*level) : std::string();
  });
  addChild(_search);
  addChild(_list);
  _search->on("change", *this, [this](rt::Event&) {
    EditorStatus::levelListFilter = _search->text();
    fill();
  });
  _list->on("change", *this, [this](rt::Event&) {
    if (!_isSilent && _list->selectedIndex() >= 0 && chosen) chosen(selected());
  });
}

void LevelListPanel::onValidate() {
  constexpr double GAP = 10;
  _search->setWidth(width());
  _list->setY(rt::plain::height + GAP);
  _list->setWidth(width());
  _list->setHeight(std::max(height() - _list->y(), rt::plain::height));
}

void LevelListPanel::setLevels(const std::vector<rt::Ref<LevelDef>>& levels) {
  _levels = levels;
  fill();
}

void LevelListPanel::setFilter(const std::string& filter) {
  _search->setText(filter);
}

void LevelListPanel::fill() {
  const std::string last = selected();
  rt::Value::List rows;
  for (const rt::Ref<LevelDef>& level : _levels) {
    if (LevelLibrary::nameOf(*level).find(EditorStatus::levelListFilter) != std::string::npos)
      rows.push_back(rt::Value::object({{"id", level->id()}, {"level", level}}));
  }
  _isSilent = true;
  _list->setData(std::move(rows));
  _isSilent = false;
  select(last);
}

int LevelListPanel::rowOf(const std::string& id) const {
  const rt::Value::List& rows = _list->data().items();
  const auto row =
      std::find_if(rows.begin(), rows.end(), [&](const rt::Value& each) { return each["id"].text() == id; });
  return row == rows.end() ? -1 : static_cast<int>(row - rows.begin());
}

void LevelListPanel::select(const std::string& id) {
  _isSilent = true;
  _list->setSelectedIndex(rowOf(id));
  _isSilent = false;
}

void LevelListPanel::scrollTo(const std::string& id) {
  if (const int row = rowOf(id); row >= 0) _list->scrollToIndex(row);
}

void LevelListPanel::move(int steps) {
  const int last = static_cast<int>(_list->data().size()) - 1, old = _list->selectedIndex();
  const int index = std::clamp(old + steps, 0, std::max(last, 0));
  if (last < 0 || index == old || (old < 0 && steps < 0)) return;
  _list->setSelectedIndex(index);
  _list->scrollToIndex(std::max(_list->selectedIndex(), 0));
}

}  // namespace match
