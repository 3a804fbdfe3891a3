/*
 * Joins, compares and walks trees of rt::Value. The joining functions build a new list or object,
 * and in an object a later key replaces an earlier one. dynamicDrillDown instead writes into the
 * tree it was given. It shares step() with validPath, so both read a path in the same way.
 */
#include "app/ObjectUtil.h"

#include <algorithm>

#include "app/Logging.h"
#include "runtime/core/Json.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

constexpr size_t DEEPEST = 7;

// A list is entered by whole number, anything else by the key's text: the key 2 means place 2 of a
// list, but the member "2" of an object.
const rt::Value& step(const rt::Value& container, const rt::Value& key) {
  return container.isList() ? container[key.integer(-1)] : container[rt::toText(key)];
}

}  // namespace

rt::Value ObjectUtil::merge(const rt::Value& base, const rt::Value& added) {
  rt::Value merged = base.clone();
  // Only `base` is cloned; lists and objects from `added` stay shared with it.
  for (const auto& [key, value] : added.members()) merged.set(key, value);
  return merged;
}

ObjectUtil::List ObjectUtil::objectToArray(const rt::Value& object) {
  List values;
  for (const auto& [key, value] : object.members()) {
    if (value) values.push_back(value);
  }
  return values;
}

ObjectUtil::List ObjectUtil::objectKeyToArray(const rt::Value& object) {
  List keys;
  for (const auto& [key, value] : object.members()) keys.emplace_back(key);
  return keys;
}

ObjectUtil::List ObjectUtil::concatObjectsToArray(const List& objects) {
  List all;
  for (const rt::Value& object : objects) {
    const List values = objectToArray(object);
    all.insert(all.end(), values.begin(), values.end());
  }
  return all;
}

rt::Value ObjectUtil::concatObjectsToObject(const List& objects) {
  rt::Value all = rt::Value::object();
  for (const rt::Value& object : objects) {
    for (const auto& [key, value] : object.members()) all.set(key, value);
  }
  return all;
}

ObjectUtil::List ObjectUtil::concatArrayWithoutDuplicate(const std::vector<List>& arrays) {
  List all;
  for (const List& array : arrays) {
    for (const rt::Value& value : array) {
      // Compared with the result so far, so repeats within one array go as well: [1, 2, 2] and [2,
      // 3] give [1, 2, 3].
      if (!inArray(value, all)) all.push_back(value);
    }
  }
  return all;
}

bool ObjectUtil::inArray(const rt::Value& needle, const List& array) {
  return std::any_of(array.begin(), array.end(),
                     [&](const rt::Value& value) { return value.isSame(needle); });
}

// An object without members counts as true.
bool ObjectUtil::isNullValuesObject(const rt::Value& object) {
  return std::all_of(object.members().begin(), object.members().end(),
                     [](const rt::Value::Member& member) { return member.second.isNull(); });
}

// An empty path is valid whatever `object` holds.
bool ObjectUtil::validPath(const rt::Value& object, const List& path) {
  const rt::Value* reached = &object;
  for (const rt::Value& key : path) {
    reached = &step(*reached, key);
    if (!*reached) return false;
  }
  return true;
}

rt::Value ObjectUtil::dynamicDrillDown(const rt::Value& object, const List& path, const rt::Value& data) {
  if (path.empty()) return data;
  if (path.size() > DEEPEST) {
    Logging::trace("CANNOT GO OUT THIS FAR");
    return object;
  }
  rt::Value container = object;
  // Stops one key early: for the path "a", "b" it enters "a", and "b" is the key written below.
  // The copied Value shares its content with `object`, so the write shows in what is returned.
  for (size_t i = 0; i + 1 < path.size(); ++i) container = step(container, path[i]);
  if (container.isList())
    container.set(static_cast<size_t>(path.back().integer()), data);
  else
    container.set(rt::toText(path.back()), data);
  return object;
}

bool ObjectUtil::limitedEqual(const rt::Value& a, const rt::Value& b) {
  // Asked before the kinds are compared, so two values of nothing are equal even if their kinds
  // differ.
  if (a.isNone() && b.isNone()) return true;
  if (a.kind() != b.kind() || a.isInstance() || a.isFunction()) return false;
  if (a.isList()) {
    return std::equal(a.items().begin(), a.items().end(), b.items().begin(), b.items().end(), limitedEqual);
  }
  if (!a.isObject()) return a == b;
  // With equal sizes, finding each key of `a` in `b` proves that the keys are the same, in
  // whatever order. has() keeps a missing key apart from one that holds nothing.
  return a.size() == b.size() &&
         std::all_of(a.members().begin(), a.members().end(), [&](const rt::Value::Member& member) {
           return b.has(member.first) && limitedEqual(member.second, b[member.first]);
         });
}

bool ObjectUtil::validJSON(std::string_view text) {
  return !rt::parseJson(text).isAbsent();
}

}  // namespace match
