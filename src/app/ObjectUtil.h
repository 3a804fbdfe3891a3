#pragma once

#include <functional>
#include <map>
#include <source_location>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Value.h"

namespace match {

// What the game does with plain values beside what they can do themselves.
struct ObjectUtil {
  using List = rt::Value::List;

  static rt::Value cloneObject(const rt::Value& value) { return value.clone(); }
  // A copy of the first with all members of the second.
  static rt::Value merge(const rt::Value& base, const rt::Value& added);
  static size_t objectLength(const rt::Value& object) { return object.size(); }
  // The values that aren't falsy.
  static List objectToArray(const rt::Value& object);
  static List objectKeyToArray(const rt::Value& object);
  static List concatObjectsToArray(const List& objects);
  static rt::Value concatObjectsToObject(const List& objects);
  static List concatArrayWithoutDuplicate(const std::vector<List>& arrays);
  static bool inArray(const rt::Value& needle, const List& array);

  // Nothing at all, or without a single key or element.
  static bool isEmptyObject(const rt::Value& value) { return value.size() == 0; }
  static bool isNullValuesObject(const rt::Value& object);
  // Every step along the keys reaches something that isn't falsy.
  static bool validPath(const rt::Value& object, const List& path);
  // Writes where the containers exist; up to seven steps deep.
  static rt::Value dynamicDrillDown(const rt::Value& object, const List& path, const rt::Value& data);
  // Equal content, member by member. Records and functions are never equal.
  static bool limitedEqual(const rt::Value& a, const rt::Value& b);
  static bool validJSON(std::string_view text);

  // The function that asks.
  static std::string getCallee(std::source_location place = std::source_location::current()) {
    return place.function_name();
  }
};

// Members in the order of their keys, for lists that people read.
using AlphabeticallyOrderedObject = std::map<std::string, rt::Value, std::less<>>;

}  // namespace match
