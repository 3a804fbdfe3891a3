/*
 * Holds a value as a kind and a small union. Kinds from text on point to something counted: a box
 * made here, or an Object with its own count. Copying a value only raises the count, so a write
 * through one copy of a list or object shows in the others. Lookups that find nothing hand out one
 * constant absent value, and methods such as `set` and `push` do nothing on a value of the wrong
 * kind.
 */
#include "runtime/core/Value.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "runtime/core/Numbers.h"

namespace rt {

struct Value::Shared {
  // Starts at 1 for the value that makes the box, so the constructors don't retain.
  uint32_t count = 1;
};

struct Value::TextBox : Shared {
  std::string text;
};

struct Value::ListBox : Shared {
  List items;
};

struct Value::FunctionBox : Shared {
  Function function;
};

namespace {

struct KeyHash {
  using is_transparent = void;
  size_t operator()(std::string_view key) const { return std::hash<std::string_view>()(key); }
};

// Up to this many members a straight search beats the hash.
constexpr size_t searchedMembers = 8;

const Value absentValue;
const std::string emptyText;

}  // namespace

// Members stand in the order of their adding. `places` maps keys to positions in `members` and is
// filled only above eight members; `find`, `add` and `index` must keep to that same limit.
struct Value::ObjectBox : Shared {
  std::vector<Member> members;
  std::unordered_map<std::string, size_t, KeyHash, std::equal_to<>> places;

  size_t find(std::string_view key) const {
    if (members.size() <= searchedMembers) {
      for (size_t i = 0; i < members.size(); ++i) {
        if (members[i].first == key) return i;
      }
      // The size stands for "not found"; callers compare against it.
      return members.size();
    }
    auto place = places.find(key);
    return place == places.end() ? members.size() : place->second;
  }

  // The key must be new, as nothing here looks for an old one. The ninth member indexes all nine,
  // the tenth and later ones only themselves.
  void add(std::string_view key, Value value) {
    members.emplace_back(std::string(key), std::move(value));
    if (members.size() == searchedMembers + 1) {
      index();
    } else if (members.size() > searchedMembers) {
      places.emplace(key, members.size() - 1);
    }
  }

  void erase(size_t place) {
    members.erase(members.begin() + static_cast<std::ptrdiff_t>(place));
    // Later members have moved down by one, so their stored positions are wrong until rebuilt.
    index();
  }

  void index() {
    places.clear();
    if (members.size() <= searchedMembers) return;
    for (size_t i = 0; i < members.size(); ++i) places.emplace(members[i].first, i);
  }
};

Value::Value(std::string text) : _kind(Kind::text) {
  _data.text = new TextBox{{}, std::move(text)};
}

Value::Value(List items) : _kind(Kind::list) {
  _data.list = new ListBox{{}, std::move(items)};
}

Value::Value(Function function) : _kind(Kind::function) {
  _data.function = new FunctionBox{{}, std::move(function)};
}

Value::Value(Object* instance) : _kind(instance ? Kind::instance : Kind::null) {
  _data.instance = instance;
  // Takes a reference and leaves it with the value; `dropShared` adopts it again to release it.
  if (instance) Ref<Object>(instance).detach();
}

Value Value::list(std::initializer_list<Value> items) {
  return Value(List(items));
}

Value Value::object(std::initializer_list<Member> members) {
  Value made;
  made._kind = Kind::object;
  made._data.object = new ObjectBox;
  // Through `set`, a key given twice keeps its first place and takes the later value, and absent
  // values are left out.
  for (const Member& member : members) made.set(member.first, member.second);
  return made;
}

void Value::retainShared() {
  if (_kind == Kind::instance) {
    Ref<Object>(_data.instance).detach();
  } else {
    ++_data.shared->count;
  }
}

void Value::dropShared() {
  if (_kind == Kind::instance) {
    Ref<Object>::adopt(_data.instance);
    return;
  }
  if (--_data.shared->count > 0) return;
  // Shared has no virtual destructor, so a box must be deleted as its own type.
  switch (_kind) {
    case Kind::text:
      delete _data.text;
      break;
    case Kind::list:
      delete _data.list;
      break;
    case Kind::object:
      delete _data.object;
      break;
    case Kind::function:
      delete _data.function;
      break;
    default:
      break;
  }
}

Value::operator bool() const {
  switch (_kind) {
    case Kind::absent:
    case Kind::null:
      return false;
    case Kind::boolean:
      return _data.boolean;
    case Kind::number:
      return _data.number != 0 && !std::isnan(_data.number);
    case Kind::text:
      return !_data.text->text.empty();
    default:
      return true;
  }
}

int32_t Value::integer(int32_t fallback) const {
  return isNumber() ? toInt(_data.number) : fallback;
}

const std::string& Value::text() const& {
  return isText() ? _data.text->text : emptyText;
}

std::string Value::text() && {
  return std::as_const(*this).text();
}

std::string Value::text(std::string_view fallback) const {
  return isText() ? _data.text->text : std::string(fallback);
}

Value Value::call(const List& arguments) const {
  if (!isFunction()) return {};
  // The function may overwrite the very value it was called through; the copy keeps its box alive.
  Value keep = *this;
  return keep._data.function->function(arguments);
}

size_t Value::size() const {
  if (isList()) return _data.list->items.size();
  if (isObject()) return _data.object->members.size();
  return 0;
}

const Value::List& Value::items() const& {
  static const List none;
  return isList() ? _data.list->items : none;
}

Value::List Value::items() && {
  return std::as_const(*this).items();
}

const std::vector<Value::Member>& Value::members() const& {
  static const std::vector<Member> none;
  return isObject() ? _data.object->members : none;
}

std::vector<Value::Member> Value::members() && {
  return std::as_const(*this).members();
}

const Value& Value::operator[](std::string_view key) const& {
  if (!isObject()) return absentValue;
  size_t place = _data.object->find(key);
  return place < _data.object->members.size() ? _data.object->members[place].second : absentValue;
}

const Value& Value::at(size_t index) const {
  return isList() && index < _data.list->items.size() ? _data.list->items[index] : absentValue;
}

Value::ObjectBox& Value::ownObject() {
  // Only this value becomes the new object: copies made while it was null stay null.
  if (!isObject()) *this = object();
  return *_data.object;
}

Value::ListBox& Value::ownList() {
  if (!isList()) *this = list();
  return *_data.list;
}

void Value::set(std::string_view key, Value value) {
  if (!isNone() && !isObject()) return;
  // Comes before `ownObject`, so that setting absent on a null value leaves it null.
  if (value.isAbsent()) {
    remove(key);
    return;
  }
  ObjectBox& box = ownObject();
  size_t place = box.find(key);
  if (place < box.members.size()) {
    box.members[place].second = std::move(value);
  } else {
    box.add(key, std::move(value));
  }
}

void Value::set(size_t index, Value value) {
  if (!isNone() && !isList()) return;
  List& items = ownList().items;
  // With two items, index 5 makes six: 2 to 4 are null, 5 takes the value.
  if (index >= items.size()) items.resize(index + 1, Value(nullptr));
  items[index] = std::move(value);
}

void Value::push(Value value) {
  if (!isNone() && !isList()) return;
  ownList().items.push_back(std::move(value));
}

bool Value::remove(std::string_view key) {
  if (!isObject()) return false;
  size_t place = _data.object->find(key);
  if (place == _data.object->members.size()) return false;
  _data.object->erase(place);
  return true;
}

void Value::removeAt(size_t index) {
  if (isList() && index < _data.list->items.size()) {
    _data.list->items.erase(_data.list->items.begin() + static_cast<std::ptrdiff_t>(index));
  }
}

void Value::clear() {
  if (isList()) _data.list->items.clear();
  if (isObject()) {
    _data.object->members.clear();
    // The two go together, since `places` holds positions in `members`.
    _data.object->places.clear();
  }
}

Value Value::clone() const {
  if (isList()) {
    List copy;
    copy.reserve(size());
    for (const Value& item : items()) copy.push_back(item.clone());
    return Value(std::move(copy));
  }
  if (isObject()) {
    Value copy = object();
    copy._data.object->members.reserve(size());
    // The keys are known to be distinct, so `add` can do without the search in `set`.
    for (const Member& member : members()) copy._data.object->add(member.first, member.second.clone());
    return copy;
  }
  // Texts can stay shared because nothing changes one in place; functions and instances stay
  // shared too.
  return *this;
}

bool Value::isSame(const Value& other) const {
  if (_kind != other._kind) return false;
  // From list on, the pointers decide; below that, equal content is enough, so two separate texts
  // "a" are the same.
  return _kind >= Kind::list ? _data.shared == other._data.shared : *this == other;
}

bool Value::operator==(const Value& other) const {
  if (_kind != other._kind) return false;
  switch (_kind) {
    case Kind::absent:
    case Kind::null:
      return true;
    case Kind::boolean:
      return _data.boolean == other._data.boolean;
    case Kind::number:
      return _data.number == other._data.number;
    case Kind::text:
      return _data.text->text == other._data.text->text;
    case Kind::list:
      return _data.list == other._data.list || items() == other.items();
    case Kind::object:
      // An object with a NaN inside thus equals itself, though not its clone.
      if (_data.object == other._data.object) return true;
      // Keys are unique, so with equal sizes it is enough to look from one side.
      return size() == other.size() &&
             std::all_of(members().begin(), members().end(), [&](const Member& member) {
               const Value& twin = other[member.first];
               return !twin.isAbsent() && twin == member.second;
             });
    default:
      return _data.shared == other._data.shared;
  }
}

}  // namespace rt
