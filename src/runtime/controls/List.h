#pragma once

#include <functional>
#include <vector>

#include "runtime/controls/ScrollContainer.h"
#include "runtime/core/Value.h"

namespace rt {

class List;

// Shows one record of a list, and another one once the first has left the screen. Its height may differ from
// record to record.
class ListRow : public Control {
 public:
  const Value& data() const { return _data; }
  int index() const { return _index; }
  List* list() const { return _list.get(); }
  bool isSelected() const { return _isSelected; }

 protected:
  // There is another record to show, or the same one has changed.
  virtual void onData() = 0;
  virtual void onSelected() {}

 private:
  friend class List;

  Value _data;
  int _index = -1;
  Weak<List> _list;
  bool _isSelected = false, _isStale = true;
};

// Scrolls through a list of records, from top to bottom, with no more rows than are seen at once. A tap
// selects a row; "change" says that another index is selected, or none (-1), by whomever.
class List : public ScrollContainer {
 public:
  using RowFactory = std::function<Ref<ListRow>()>;
  using LabelOf = std::function<std::string(const Value& record)>;

  List();
  static const Class& type();
  const Class& classInfo() const override { return type(); }

  // Without one, rows show a text.
  void setRowFactory(RowFactory factory);
  // What the text rows say; by default what the record looks like as text.
  void setLabelOf(LabelOf labelOf);
  std::string labelOf(const Value& record) const;
  double gap() const { return _gap; }
  void setGap(double gap);

  // A list. It starts at the top again, with nothing selected.
  const Value& data() const { return _data; }
  void setData(Value data);
  // The records have changed, or their number.
  void refresh();

  int selectedIndex() const { return _selected; }
  void setSelectedIndex(int index);
  const Value& selectedItem() const {
    return _data[_selected < 0 ? _data.size() : static_cast<size_t>(_selected)];
  }
  // Off, taps select nothing.
  void setSelectable(bool selectable) { _isSelectable = selectable; }

  // Until its row stands at the top, or the list at its end.
  void scrollToIndex(int index, double seconds = 0);
  // None while it isn't seen.
  ListRow* rowOf(int index) const;

 protected:
  Layout::Result arrangeContent(Point room) override;
  void onHeldChanged() override {}
  void onScrolled() override { invalidate("layout"); }
  void onTap(const Touch& touch) override;

 private:
  ListRow& rowFor(int index, int first, int last);
  void forgetHeights();
  double heightOf(int index) const;
  double topOf(int index) const;
  bool measure(int first, int last, double seen);
  void follow(double room);
  bool isFollowing() const;

  RowFactory _factory;
  LabelOf _labelOf;
  Value _data = Value::list();
  double _gap = 0;
  int _selected = -1;
  bool _isSelectable = true;
  // The row to go to, at once or by an animated scroll.
  int _goal = -1;
  double _aim = 0;  // where that was when last seen
  std::vector<Ref<ListRow>> _rows;
  std::vector<double> _heights;  // below 0 where no row has shown the record yet
  double _usualHeight = 0;       // taken for those; 0 until some are known
};

}  // namespace rt
