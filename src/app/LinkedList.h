/*
 * Wraps a `std::list` of values behind places counted from 0. Work at the ends is cheap, but
 * reaching a place means walking there from the front, so long lists are better read with
 * `begin()` and `end()` than by index. `slice`, `filter`, `map` and `concat` return new lists;
 * `splice`, `reverse` and `sort` change this one.
 */
#pragma once

#include <algorithm>
#include <iterator>
#include <list>
#include <string>

#include "runtime/core/Numbers.h"
#include "runtime/core/Value.h"

namespace match {

// A list that grows and shrinks cheaply at both ends, for histories such as a crash report's last clicks.
// Places count from 0; what lies outside reads as absent.
class LinkedList {
 public:
  using Item = rt::Value;
  // Means "to the last item": `slice` and `lastIndexOf` cut it down to the length.
  static constexpr int END = 16777215;

  LinkedList() = default;
  LinkedList(std::initializer_list<Item> items) : _items(items) {}

  int length() const { return static_cast<int>(_items.size()); }
  Item elementAt(int index) const { return index >= 0 && index < length() ? *place(index) : Item(); }

  void push(Item item) { _items.push_back(std::move(item)); }
  void unshift(Item item) { _items.push_front(std::move(item)); }
  // An empty list gives an absent value, which looks the same as an absent item; ask `length()` to
  // tell them apart.
  Item pop() {
    if (_items.empty()) return {};
    Item last = std::move(_items.back());
    _items.pop_back();
    return last;
  }
  Item shift() {
    if (_items.empty()) return {};
    Item first = std::move(_items.front());
    _items.pop_front();
    return first;
  }

  LinkedList concat(const LinkedList& other) const {
    LinkedList all = *this;
    all._items.insert(all._items.end(), other._items.begin(), other._items.end());
    return all;
  }
  // `end` is not included: `slice(1, 3)` of 10, 20, 30, 40 gives 20, 30. A negative start counts
  // as 0, not from the back, and an end before the start gives an empty list.
  LinkedList slice(int start = 0, int end = END) const {
    LinkedList part;
    start = std::clamp(start, 0, length());
    end = std::clamp(end, start, length());
    part._items.assign(place(start), place(end));
    return part;
  }
  // Takes items out and gives them back.
  LinkedList splice(int start, int count) {
    LinkedList taken;
    // Worked out before `start` is clamped, so places before the list use up the count:
    // `splice(-1, 3)` takes two items. The items move over without being copied.
    const int end = std::clamp(start + count, 0, length());
    start = std::clamp(start, 0, end);
    taken._items.splice(taken._items.end(), _items, place(start), place(end));
    return taken;
  }
  LinkedList& reverse() {
    _items.reverse();
    return *this;
  }
  // `compare` gives below 0, 0 or above 0; equal items keep their order.
  template <class Compare>
  void sort(Compare compare) {
    _items.sort([&](const Item& a, const Item& b) { return compare(a, b) < 0; });
  }

  int indexOf(const Item& item, int from = 0) const {
    const auto found = std::find(place(std::clamp(from, 0, length())), _items.end(), item);
    return found == _items.end() ? -1 : static_cast<int>(std::distance(_items.begin(), found));
  }
  int lastIndexOf(const Item& item, int from = END) const {
    // Walks from the front again for each place, so the cost grows with the square of the length.
    // A negative `from` finds nothing.
    for (int i = std::min(from, length() - 1); i >= 0; --i) {
      if (*place(i) == item) return i;
    }
    return -1;
  }

  template <class Test>
  bool every(Test test) const {
    return std::all_of(_items.begin(), _items.end(), test);
  }
  template <class Test>
  bool some(Test test) const {
    return std::any_of(_items.begin(), _items.end(), test);
  }
  template <class Test>
  LinkedList filter(Test test) const {
    LinkedList chosen;
    std::copy_if(_items.begin(), _items.end(), std::back_inserter(chosen._items), test);
    return chosen;
  }
  template <class Change>
  LinkedList map(Change change) const {
    LinkedList changed;
    std::transform(_items.begin(), _items.end(), std::back_inserter(changed._items), change);
    return changed;
  }
  template <class Call>
  void forEach(Call call) const {
    std::for_each(_items.begin(), _items.end(), call);
  }
  auto begin() const { return _items.begin(); }
  auto end() const { return _items.end(); }

  std::string join(std::string_view separator = ",") const {
    std::string text;
    for (const Item& item : _items) {
      // Compares addresses, not values, so that an item equal to the first still gets its
      // separator.
      if (&item != &_items.front()) text += separator;
      text += rt::toText(item);
    }
    return text;
  }
  // "[key=value, key=value], […]"
  std::string objsToString() const {
    return map([](const Item& item) {
             std::string text = "[";
             for (const auto& [key, value] : item.members()) {
               // A text longer than "[" has a pair already, so a comma is due. An object without
               // members gives "[]".
               text += (text.size() > 1 ? ", " : "") + key + '=' + rt::toText(value);
             }
             return Item(text + ']');
           })
        .join(", ");
  }

 private:
  // Checks nothing: callers must keep the index within 0 and `length()`, where the latter gives
  // the end.
  std::list<Item>::const_iterator place(int index) const {
    auto at = _items.begin();
    for (int i = 0; i < index; ++i) ++at;
    return at;
  }

  std::list<Item> _items;
};

}  // namespace match
