#pragma once

#include <functional>
#include <string>
#include <vector>

#include "model/level/LevelDef.h"
#include "runtime/controls/List.h"
#include "runtime/controls/TextInput.h"

namespace match {

// The levels of the library, to choose one of them. What is typed above the list leaves only those whose
// names hold it.
class LevelListPanel : public rt::Control {
 public:
  LevelListPanel();

  void setLevels(const std::vector<rt::Ref<LevelDef>>& levels);
  // Names have changed.
  void refresh() { _list->refresh(); }
  // Its id; empty while there is none.
  std::string selected() const { return _list->selectedItem()["id"].text(); }
  // Nothing is told of it. None for a level that isn't shown.
  void select(const std::string& id);
  // Until the level is seen.
  void scrollTo(const std::string& id);
  // As the arrow keys do it: the next one, or as far as it goes.
  void move(int steps);
  void setFilter(const std::string& filter);
  double scrollPosition() const { return _list->scrollY(); }
  void setScrollPosition(double position) { _list->scrollTo(0, position); }

  // The designer has chosen another level.
  std::function<void(const std::string& id)> chosen;

 protected:
  void onValidate() override;

 private:
  void fill();
  int rowOf(const std::string& id) const;

  rt::Ref<rt::TextInput> _search = rt::make<rt::TextInput>();
  rt::Ref<rt::List> _list = rt::make<rt::List>();
  std::vector<rt::Ref<LevelDef>> _levels;
  bool _isSilent = false;
};

}  // namespace match
