/*
 * Shows a long list with a small pool of rows that are handed from record to record as it scrolls.
 * Changes of data, selection or scroll position invalidate the list; `arrangeContent` then finds
 * the records in view, has `rowFor` fill rows for them and `measure` note their real heights.
 * Heights of records not shown yet are guesses, so a wrong guess starts another round and shifts
 * the scroll position where needed. A scroll to an index keeps its goal, and `follow` corrects the
 * target as heights become known.
 */
#include "runtime/controls/List.h"

#include <algorithm>
#include <cmath>

#include "runtime/controls/Plain.h"
#include "runtime/core/Numbers.h"
#include "runtime/stage/Quad.h"
#include "runtime/text/TextField.h"

namespace rt {
namespace {

class TextRow : public ListRow {
 public:
  TextRow()
      : _plate(make<Quad>(1.0, plain::height, plain::paper)),
        _field(make<TextField>(1.0, plain::height, "", "", plain::fontSize, plain::ink)) {
    _field->setHAlign("left");
    _field->setAutoScale(true);
    _field->setX(plain::padding);
    addChild(_plate);
    addChild(_field);
  }

 protected:
  void onData() override { _field->setText(list()->labelOf(data())); }
  void onSelected() override { _plate->setColor(isSelected() ? plain::chosen : plain::paper); }
  void onValidate() override {
    // Stated first, because `width` below depends on it where no width was written: 240 leaves 240
    // - 2 * 16 = 208 for the text.
    setMeasured(240, plain::height);
    _plate->setOwnSize(width(), height());
    _field->setWidth(std::max(width() - 2 * plain::padding, 1.0));
  }

 private:
  Ref<Quad> _plate;
  Ref<TextField> _field;
};

}  // namespace

const Class& List::type() {
  static const Class& type = Class::define<List>("rt.List", ScrollContainer::type())
                                 .property<&List::gap, &List::setGap>("gap")
                                 .property<&List::selectedIndex, &List::setSelectedIndex>("selectedIndex");
  return type;
}
RT_CLASS(List)

List::List() {
  setHorizontalPolicy(ScrollPolicy::off);
}

void List::setRowFactory(RowFactory factory) {
  _factory = std::move(factory);
  // Rows of the old factory can't be reused, and their heights say nothing about the new ones.
  for (const Ref<ListRow>& row : _rows) row->dispose();
  _rows.clear();
  forgetHeights();
  refresh();
}

void List::setLabelOf(LabelOf labelOf) {
  _labelOf = std::move(labelOf);
  refresh();
}

std::string List::labelOf(const Value& record) const {
  return _labelOf ? _labelOf(record) : toText(record);
}

void List::setGap(double gap) {
  _gap = gap;
  invalidate("layout");
}

void List::setData(Value data) {
  // Anything but a list counts as an empty one, so the rest of the code can rely on size and
  // index.
  _data = data.isList() ? std::move(data) : Value::list();
  forgetHeights();
  refresh();
  stopScrolling();
  setScrollY(0);
  setSelectedIndex(-1);
}

void List::forgetHeights() {
  _heights.assign(_data.size(), -1);
  _usualHeight = 0;
}

void List::refresh() {
  // Makes `rowFor` fill a row again even if it keeps its index.
  for (const Ref<ListRow>& row : _rows) row->_isStale = true;
  if (_selected >= static_cast<int>(_data.size())) setSelectedIndex(-1);
  invalidate("data");
}

void List::setSelectedIndex(int index) {
  // Every index out of range becomes -1 before the comparison, so clearing an empty selection
  // sends nothing.
  if (index < 0 || index >= static_cast<int>(_data.size())) index = -1;
  if (_selected == index) return;
  _selected = index;
  // Rows learn of the selection at the next validation, so a listener to "change" sees the new
  // index but not yet the new look.
  invalidate("layout");
  dispatchEventWith("change");
}

void List::onTap(const Touch& touch) {
  if (!_isSelectable) return;
  for (DisplayObject* at = touch.target(); at && at != this; at = at->parent()) {
    // A button within a row has its own say.
    if (dynamic_cast<Presser*>(at)) return;
    const auto* row = dynamic_cast<ListRow*>(at);
    if (row && row->list() == this) {
      setSelectedIndex(row->index());
      return;
    }
  }
}

ListRow* List::rowOf(int index) const {
  const auto found = std::find_if(_rows.begin(), _rows.end(), [&](const Ref<ListRow>& row) {
    // Unused rows carry -1, which must not be found as a record.
    return index >= 0 && row->_index == index;
  });
  return found == _rows.end() ? nullptr : found->get();
}

double List::heightOf(int index) const {
  const double height = _heights[static_cast<size_t>(index)];
  // The measured height, else the average of the first rows shown, else the plain one.
  return height >= 0 ? height : _usualHeight > 0 ? _usualHeight : plain::height;
}

double List::topOf(int index) const {
  double top = 0;
  // Adds a gap after every record, the last one included. For the index after the last, callers
  // take one gap off: three rows of 60 with a gap of 10 give 210, and the content ends at 200.
  for (int i = 0; i < index; ++i) top += heightOf(i) + _gap;
  return top;
}

void List::scrollToIndex(int index, double seconds) {
  if (_data.size() == 0) return;
  // Pending changes come first, since `topOf` reads `_heights`, which `arrangeContent` brings to
  // the number of records.
  validate();
  index = std::clamp(index, 0, static_cast<int>(_data.size()) - 1);
  if (seconds > 0) {
    scrollTo(scrollX(), topOf(index), seconds);
  } else {
    setScrollY(topOf(index));
  }
  _goal = index;
  // Read back from the axis, as `isFollowing` compares it with exactly that value.
  _aim = axisDown().target();
}

// Until a finger or other code sends the list elsewhere.
bool List::isFollowing() const {
  const ScrollAxis& axis = axisDown();
  return axis.target() == _aim && (axis.isSent() || axis.hasArrived());
}

// The rows down there may be higher than they were thought to be, so the goal is found on the way.
void List::follow(double room) {
  if (_goal < 0 || _goal >= static_cast<int>(_data.size())) return;
  // The last position that still fills the room: ten rows of 60 without gaps in a room of 200 end
  // at 400, so record 8, whose top is at 480, is aimed at 400.
  const double end = topOf(static_cast<int>(_data.size())) - _gap - room;
  const double target = std::max(std::min(topOf(_goal), std::isnan(end) ? 0 : end), 0.0);
  ScrollAxis& axis = axisDown();
  if (axis.isSent()) {
    axis.correct(target);
  } else {
    axis.put(target);
  }
  // Must move along with the target, or `isFollowing` would take the correction for somebody
  // else's scroll and the goal would be dropped.
  _aim = target;
}

// A row that shows the record already, or one that isn't needed, or a new one.
ListRow& List::rowFor(int index, int first, int last) {
  ListRow* row = rowOf(index);
  for (size_t i = 0; !row && i < _rows.size(); ++i) {
    // Rows within the range are spared, since they show or are about to show a neighbour.
    if (_rows[i]->_index < first || _rows[i]->_index > last) row = _rows[i].get();
  }
  if (!row) {
    _rows.push_back(_factory ? _factory() : make<TextRow>());
    row = _rows.back().get();
    // Set before `onData`, which may ask the list for its label, as `TextRow` does.
    row->_list = this;
    addChild(row);
  }
  const bool isStale = std::exchange(row->_isStale, false);
  if (isStale || row->_index != index) {
    row->_index = index;
    row->_data = _data[index];
    row->invalidate("data");
    row->onData();
    row->_isSelected = index == _selected;
    row->onSelected();
  } else if (row->_isSelected != (index == _selected)) {
    row->_isSelected = index == _selected;
    row->onSelected();
  }
  return *row;
}

// Whether all heights were as expected.
bool List::measure(int first, int last, double seen) {
  bool isRight = true;
  double top = topOf(first);
  for (int i = first; i <= last; ++i) {
    ListRow& row = rowFor(i, first, last);
    // The width goes in before measuring, because a row's height may depend on it.
    if (!std::isnan(written().x)) row.setWidth(written().x);
    row.validate();
    const double before = heightOf(i), height = takenSize(row).y;
    _heights[static_cast<size_t>(i)] = height;
    if (height != before) {
      isRight = false;
      // A row that starts above the visible edge pushes everything below it. If 60 was expected
      // and it takes 90, the scroll position moves by 30 too and the picture stays still.
      if (top < seen) axisDown().shift(height - before);
    }
    // Goes on with the old height, since `seen` was taken before any of these corrections.
    top += before + _gap;
  }
  return isRight;
}

Layout::Result List::arrangeContent(Point room) {
  const int count = static_cast<int>(_data.size());
  _heights.resize(_data.size(), -1);
  int first = 0, last = -1;
  // A few rounds, since heights that weren't known bring other rows into view.
  if (!isFollowing()) _goal = -1;
  for (int round = 0; count > 0 && round < 5; ++round) {
    follow(room.y);
    // Without a written height there is no lower edge, so all records from the first on get a row.
    const double from = scrollY(), to = std::isnan(room.y) ? INFINITY : from + room.y;
    first = 0;
    double top = 0;
    while (first < count - 1 && top + heightOf(first) + _gap <= from) top += heightOf(first++) + _gap;
    // With rows of 60, a gap of 10 and a view from 150 to 350, records 0 and 1 end above it, and 2
    // to 4 are shown.
    last = first;
    double bottom = top + heightOf(first);
    while (last < count - 1 && bottom + _gap < to) bottom += heightOf(++last) + _gap;
    const bool isRight = measure(first, last, from);
    if (isRight) break;
  }

  double widest = 0, top = count > 0 ? topOf(first) : 0;
  for (const Ref<ListRow>& row : _rows) {
    const bool isSeen = row->_index >= first && row->_index <= last;
    row->setVisible(isSeen);
    // Frees the row for another record and keeps `rowOf` from finding it.
    if (!isSeen) row->_index = -1;
  }
  for (int i = first; i <= last; ++i) {
    ListRow* row = rowOf(i);
    if (!row) continue;
    row->setPosition(0, top);
    top += heightOf(i) + _gap;
    widest = std::max(widest, takenSize(*row).x);
  }
  // Rows that come into view next will most likely be like the first ones. Another guess later on would move
  // what is seen.
  if (_usualHeight <= 0 && last >= first) _usualHeight = (top - topOf(first)) / (last - first + 1) - _gap;

  Layout::Result result;
  result.content = result.view = {std::isnan(room.x) ? widest : room.x, count > 0 ? topOf(count) - _gap : 0};
  // The last round may have corrected heights after its own `follow`, so the target is set once
  // more.
  follow(room.y);
  if (!axisDown().isMoving()) _goal = -1;
  return result;
}

}  // namespace rt
