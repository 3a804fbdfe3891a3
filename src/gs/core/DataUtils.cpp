/*
 * Compares, patches, copies, checks and searches trees of rt::Value. getDelta has Comparison walk
 * both trees and collect entries; applyDelta replays them through applyEntry, which reads the path
 * with parsePath, creates containers on the way with holding and writes with put, so both sides
 * must agree on what an entry means. The checks of visit and validate run inside walk. Copies of
 * an rt::Value share its list or object, which is why functions that take a const value can still
 * change the tree.
 */
#include "gs/core/DataUtils.h"

#include <algorithm>
#include <cmath>

#include "gs/core/Logger.h"
#include "runtime/core/Class.h"
#include "runtime/core/Numbers.h"

namespace gs {
namespace {

using Kind = rt::Value::Kind;
using Path = DataUtils::Path;
using Component = DataUtils::Component;

const Logger logger = getLogger("com.orvo.gs.util.DataUtils");
const rt::Value none;
constexpr size_t LONGEST_PATH = 100;

bool isPlain(const rt::Value& value) {
  return !value.isInstance() && !value.isFunction();
}

bool isBadNumber(const rt::Value& value) {
  return value.isNumber() && !std::isfinite(value.number());
}

// Makes "a.b" into "a\.b", which parsePath reads as one key instead of two.
std::string escaped(std::string_view key) {
  std::string text;
  for (char letter : key) {
    if (letter == '.' || letter == '[') text += '\\';
    text += letter;
  }
  return text;
}

std::string below(const std::string& path, const std::string& key) {
  return path.empty() ? key : path + '.' + key;
}

std::string element(const std::string& path, size_t index) {
  return path + '[' + std::to_string(index) + ']';
}

[[noreturn]] void refuse(std::string_view what, const rt::Value& root, const rt::Value& value) {
  throw DataError(sprintf("%s '%s'", what, DataUtils::typeName(value)), DataUtils::findPath(root, value));
}

// Builds the delta of two trees.
class Comparison {
 public:
  explicit Comparison(const rt::Value& fresh) : _fresh(fresh) {}

  // Goes to members and not to objects, as no path names the root, so it could not be replaced as
  // a whole.
  void roots(const rt::Value& old) { members("", old, _fresh); }

  rt::Value delta() { return rt::Value(std::move(_entries)); }

 private:
  // True when something below was an object, or a list, on both sides.
  bool members(const std::string& prefix, const rt::Value& old, const rt::Value& fresh) {
    bool nested = false;
    for (const auto& [key, value] : old.members()) {
      // Uses |= and not ||, for pair has to run for every key.
      nested |= pair(prefix + escaped(key), key, value, fresh[key]);
    }
    for (const auto& [key, value] : fresh.members()) {
      if (!old.has(key)) nested |= pair(prefix + escaped(key), key, none, value);
    }
    return nested;
  }

  // {a: 1, b: 2} becoming {a: 3, b: 4} gives two entries for two keys, which shrink to one [path,
  // object]; with only a changed, the single entry stays. Nested changes rule this out, as their
  // number doesn't tell how many keys changed.
  void objects(const std::string& path, const rt::Value& old, const rt::Value& fresh) {
    const size_t start = _entries.size();
    const bool nested = members(path + '.', old, fresh);
    // As many changes as there were keys: the whole object is shorter.
    if (nested || old.size() <= 1 || _entries.size() - start < old.size()) return;
    _entries.resize(start);
    _entries.push_back(rt::Value::list({path, fresh}));
  }

  // True when both are objects, or both lists.
  bool pair(const std::string& path, const std::string& key, const rt::Value& before,
            const rt::Value& fresh) {
    // A bad number in the fresh tree gives no entry, so the other side keeps its old value; one in
    // the old tree is compared as null.
    const rt::Value old = withoutBadNumber(before, "Detected invalid number in delta: %s", key);
    if (isBadNumber(fresh) || old.isSame(fresh)) return false;
    if (fresh.isAbsent()) {
      _entries.push_back(rt::Value::list({path}));
      return false;
    }
    return differ(path, key, old, fresh);
  }

  bool differ(const std::string& path, const std::string& key, const rt::Value& old, const rt::Value& fresh) {
    if (old.isObject() && fresh.isObject()) {
      objects(path, old, fresh);
      return true;
    }
    if (old.isList() && fresh.isList()) {
      lists(path, key, old, fresh);
      return true;
    }
    // The check of visit itself is off, since it would give a path from this value and not from
    // the root of the fresh tree.
    DataUtils::visit(
        fresh,
        [&](const rt::Value& value) {
          if (!isPlain(value)) refuse("Invalid data type", _fresh, value);
          return false;
        },
        false);
    _entries.push_back(rt::Value::list({path, fresh}));
    return false;
  }

  // [1, 2, 3] becoming [1, 5] yields [path[1], 5] and then [path[2]], which cuts the list to two.
  void lists(const std::string& path, const std::string& key, const rt::Value& before,
             const rt::Value& fresh) {
    for (size_t i = 0; i < fresh.size(); ++i) {
      const rt::Value old = withoutBadNumber(before[i], "Detected invalid number in delta array: %s", key);
      const rt::Value& value = fresh[i];
      // Past the old end even an absent element is written, as null, or the list could come out
      // too short.
      if (isBadNumber(value) || (old.isSame(value) && i < before.size())) continue;
      differ(element(path, i), key, old, value.isAbsent() ? rt::Value(nullptr) : value);
    }
    if (fresh.size() < before.size()) _entries.push_back(rt::Value::list({element(path, fresh.size())}));
  }

  static rt::Value withoutBadNumber(const rt::Value& value, std::string_view complaint,
                                    const std::string& key) {
    if (!isBadNumber(value)) return value;
    logger.error(complaint, key);
    return nullptr;
  }

  const rt::Value& _fresh;
  rt::Value::List _entries;
};

const rt::Value& child(const rt::Value& parent, const Component& component) {
  return component.isIndex ? parent[component.index] : parent[component.key];
}

// With 3 elements, index 100003 still passes and 100004 is refused. An index into anything but a
// list becomes a key, such as "2".
void put(rt::Value parent, const Component& component, const rt::Value& value) {
  if (component.isIndex && parent.isList()) {
    if (component.index > parent.size() + DataUtils::MOST_ADDED) {
      throw APIError("Refused to lengthen a list to %s elements", component.index + 1);
    }
    parent.set(component.index, value);
  } else {
    parent.set(component.isIndex ? std::to_string(component.index) : component.key, value);
  }
}

// The value itself when it can hold what comes next, else a new container that can.
rt::Value holding(const rt::Value& value, const Component& next) {
  if (!next.isIndex) return value.isObject() ? value : rt::Value::object();
  rt::Value list = value.isList() ? value : rt::Value::list();
  if (next.index >= list.size() + DataUtils::MOST_ADDED) {
    throw APIError("Refused to lengthen a list to %s elements", next.index + 1);
  }
  // [1] with index 3 becomes [1, null, null, null]; a new list is filled with absent values, which
  // length doesn't count.
  const rt::Value filler = value.isList() ? rt::Value(nullptr) : rt::Value();
  while (list.size() <= next.index) list.push(filler);
  return list;
}

void applyEntry(const rt::Value& root, const rt::Value& entry) {
  std::optional<Path> parsed = DataUtils::parsePath(entry[0].text());
  if (!parsed || !entry[0].isText()) throw APIError("Invalid path in delta: %s", entry);
  // What is nested that deep could neither be read again nor be freed.
  if (parsed->size() > LONGEST_PATH) throw APIError("Refused a path of %s parts", parsed->size());
  // [path, null] has two elements, so it writes null and doesn't remove.
  const bool writes = entry.size() > 1;
  Component& last = parsed->back();
  const size_t mark = last.isIndex ? std::string::npos : last.key.find("<<");
  const bool appends = writes && mark != std::string::npos;
  // "log<<" becomes "log"; in an entry without a value the mark stays part of the key.
  if (appends) last.key.erase(mark, 2);
  const size_t kept = last.index;
  const bool cuts = !writes && last.isIndex;
  // holding lengthens a list until the index exists, so a cut asks for one less: "a[2]" on five
  // elements needs only index 1, then elements are removed until 2 remain. For 0 an empty list
  // first gains an element, which the loop at the end removes again.
  if (cuts && last.index > 0) --last.index;

  rt::Value parent = root;
  for (size_t i = 0; i + 1 < parsed->size(); ++i) {
    rt::Value next = holding(child(parent, (*parsed)[i]), (*parsed)[i + 1]);
    // A new container belongs to the tree only once it is put into its parent. This happens for
    // removals too: ["a.b"] on {} leaves {a: {}}.
    put(parent, (*parsed)[i], next);
    parent = next;
  }
  if (appends) {
    rt::Value list = parent[last.key].isList() ? parent[last.key] : rt::Value::list();
    list.push(entry[1]);
    parent.set(last.key, list);
  } else if (writes) {
    put(parent, last, entry[1]);
  } else if (cuts) {
    while (parent.size() > kept) parent.removeAt(parent.size() - 1);
  } else {
    parent.remove(last.key);
  }
}

// The path is at hand here, so a failure needs no second search as in refuse. A tree must not
// contain itself, as nothing remembers the values already seen.
bool walk(const rt::Value& value, const std::string& path, const DataUtils::PathVisitor& visitor,
          bool validate) {
  if (validate && !isPlain(value)) {
    throw DataError(sprintf("Invalid data type '%s'", DataUtils::typeName(value)), path);
  }
  if (visitor(value, path)) return true;
  for (size_t i = 0; i < value.items().size(); ++i) {
    if (walk(value[i], element(path, i), visitor, validate)) return true;
  }
  for (const auto& [key, member] : value.members()) {
    if (walk(member, below(path, key), visitor, validate)) return true;
  }
  return false;
}

bool walk(const rt::Value& root, const rt::Value& value, const DataUtils::Visitor& visitor, bool validate) {
  if (validate && !isPlain(value)) refuse("Invalid data type", root, value);
  if (visitor(value)) return true;
  auto goesOn = [&](const rt::Value& each) { return walk(root, each, visitor, validate); };
  return std::any_of(value.items().begin(), value.items().end(), goesOn) ||
         std::any_of(value.members().begin(), value.members().end(),
                     [&](const rt::Value::Member& member) { return goesOn(member.second); });
}

// Absent list elements become null in the copy. Functions fall to the default and are handed on as
// they are, while an instance is refused.
rt::Value copied(const rt::Value& root, const rt::Value& value) {
  switch (value.kind()) {
    case Kind::list: {
      rt::Value::List items;
      items.reserve(value.size());
      for (const rt::Value& item : value.items())
        items.push_back(item.isAbsent() ? nullptr : copied(root, item));
      return rt::Value(std::move(items));
    }
    case Kind::object: {
      rt::Value object = rt::Value::object();
      for (const auto& [key, member] : value.members()) object.set(key, copied(root, member));
      return object;
    }
    case Kind::instance:
      refuse("Can't clone object with invalid data type", root, value);
    default:
      return value;
  }
}

}  // namespace

// The table follows the order of Kind, so both have to change together; an rt::Object answers with
// the name of its class before the table is read.
std::string DataUtils::typeName(const rt::Value& value) {
  constexpr std::string_view names[] = {"void",  "null",   "Boolean", "Number",  "String",
                                        "Array", "Object", "",        "Function"};
  if (const auto* object = value.instance<rt::Object>()) return object->classInfo().name();
  return std::string(names[static_cast<size_t>(value.kind())]);
}

rt::Value DataUtils::cloneData(const rt::Value& value) {
  return copied(value, value);
}

const rt::Value& DataUtils::validate(const rt::Value& value) {
  visit(value, [](const rt::Value&) { return false; });
  return value;
}

bool DataUtils::visit(const rt::Value& value, const Visitor& visitor, bool validate) {
  return walk(value, value, visitor, validate);
}

bool DataUtils::visit(const rt::Value& value, const PathVisitor& visitor, bool validate) {
  return walk(value, std::string(), visitor, validate);
}

std::string DataUtils::findPath(const rt::Value& root, const rt::Value& target) {
  std::string found;
  const auto isTarget = [&](const rt::Value& value, const std::string& path) {
    // Overwritten at each value, so it holds the right path when the walk stops.
    found = path;
    return value.isSame(target);
  };
  // Checking is off, because refuse looks for the very values that the check rejects.
  if (visit(root, PathVisitor(isTarget), false)) return found;
  throw DataError(sprintf("Unable to locate object %s in root %s", target, root));
}

std::string DataUtils::toString(const rt::Value& value) {
  return rt::toText(value);
}

// "a[3].b" gives the key a, the index 3 and the key b. A result has at least one component, even
// for "", which is one empty key; applyEntry and setProperty rely on that when they take the last.
std::optional<Path> DataUtils::parsePath(std::string_view path) {
  Path components;
  size_t at = 0;
  bool key = true;
  while (true) {
    if (key) {
      std::string name;
      while (at < path.size() && path[at] != '.' && path[at] != '[') {
        if (path[at] == '\\') ++at;
        if (at < path.size() && path[at] != '\\') name += path[at];
        ++at;
      }
      components.emplace_back(std::string_view(name));
    } else {
      const size_t first = at;
      size_t index = 0;
      for (; at < path.size() && path[at] >= '0' && path[at] <= '9'; ++at) {
        // Capped at 2147483648 after each digit, so that with a 64-bit size_t a long run of digits
        // can't wrap around to a small index.
        index = std::min<size_t>(index * 10 + static_cast<size_t>(path[at] - '0'), 1u << 31);
      }
      if (at == first) return std::nullopt;
      components.emplace_back(index);
      if (at < path.size() && path[at] == ']') ++at;
    }
    if (at >= path.size()) return components;
    if (path[at] != '.' && path[at] != '[') return std::nullopt;
    key = path[at++] == '.';
  }
}

const rt::Value& DataUtils::getProperty(const rt::Value& object, std::string_view path) {
  const std::optional<Path> parsed = parsePath(path);
  return parsed ? getPropertyByKeyComponents(object, *parsed) : none;
}

bool DataUtils::hasProperty(const rt::Value& object, std::string_view path, std::optional<Kind> kind) {
  const rt::Value& value = getProperty(object, path);
  return !value.isAbsent() && (!kind || value.kind() == *kind);
}

void DataUtils::setProperty(const rt::Value& object, std::string_view path, const rt::Value& value) {
  std::optional<Path> parsed = parsePath(path);
  if (!parsed) return;
  // A copy, since pop_back destroys the original.
  const Component last = parsed->back();
  parsed->pop_back();
  // For a single key the shortened path is empty and the parent is the object itself.
  const rt::Value& parent = getPropertyByKeyComponents(object, *parsed);
  if (parent.isAbsent()) return;
  if (!parent.isList() && !parent.isObject())
    throw APIError("Can't write '%s' into a %s", path, typeName(parent));
  put(parent, last, value);
}

const rt::Value& DataUtils::getPropertyByKeyComponents(const rt::Value& object, const Path& path) {
  const rt::Value* value = &object;
  for (const Component& component : path) value = &child(*value, component);
  return *value;
}

bool DataUtils::hasPropertyByKeyComponents(const rt::Value& object, const Path& path) {
  return !getPropertyByKeyComponents(object, path).isAbsent();
}

rt::Value DataUtils::opt(const rt::Value& object, const rt::Value& otherwise, const Path& path) {
  const rt::Value& value = getPropertyByKeyComponents(object, path);
  return value.isAbsent() ? otherwise : value;
}

rt::Value DataUtils::getDelta(const rt::Value& old, const rt::Value& fresh) {
  Comparison comparison(fresh);
  comparison.roots(old);
  return comparison.delta();
}

rt::Value DataUtils::applyDelta(const rt::Value& base, const rt::Value& delta) {
  return applyDeltaInPlace(cloneData(base), delta);
}

// Later entries see what earlier ones did, and an exception leaves those earlier changes in the
// base.
rt::Value DataUtils::applyDeltaInPlace(const rt::Value& base, const rt::Value& delta) {
  if (!base.isObject()) throw APIError("Invalid baseObject of type %s. Must be Object.", typeName(base));
  for (const rt::Value& entry : delta.items()) applyEntry(base, entry);
  return base;
}

// {n: 2, tags: ["b"], x: 3} merged into {n: 1, tags: ["a"]} gives n 1, tags ["a", "b"] and x 3. A
// null stays null whatever is added, but a list or object added to a number or text throws.
rt::Value DataUtils::mergeData(const rt::Value& value, const rt::Value& into) {
  rt::Value result = cloneData(into);
  for (const auto& [key, added] : value.members()) {
    const rt::Value present = result[key];
    if (present.isAbsent()) {
      result.set(key, added);
    } else if (present.isList()) {
      // Shares its list with result, so what is pushed needs no set.
      rt::Value list = present;
      if (!added.isList()) list.push(added);
      for (const rt::Value& item : added.items()) list.push(item);
    } else if (present.isObject()) {
      result.set(key, mergeData(added, present));
    } else if (!present.isNull() && (added.isList() || added.isObject())) {
      throw APIError("Can't merge a %s into the %s '%s'", typeName(added), typeName(present), key);
    }
  }
  return result;
}

// Writing "s[3]" into {} by a delta makes a list of size 4 with three absent elements, for which
// this gives 1.
size_t DataUtils::length(const rt::Value& object) {
  if (!object.isList()) return object.size();
  return static_cast<size_t>(std::count_if(object.items().begin(), object.items().end(),
                                           [](const rt::Value& item) { return !item.isAbsent(); }));
}

}  // namespace gs
