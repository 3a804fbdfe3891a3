#pragma once

#include <functional>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "gs/core/APIError.h"
#include "runtime/core/Value.h"

namespace gs {

// Something in a tree is neither text, number, boolean, null, list nor object.
class DataError : public APIError {
 public:
  explicit DataError(const std::string& message, const std::string& path = {})
      : APIError("%s", path.empty() ? message : message + " at path " + path), path(path) {}
  std::string path;
};

// Tools for trees of plain data, and the one definition of the delta between two of them.
//
// A path names a value inside a tree: "user.levels[3].score"; a backslash makes a dot or bracket part of a
// key.
//
// A delta is a list of changes in order: [path, value] sets (and makes what is missing on the way), [path]
// removes a key, [path] that ends in an index cuts the list to that length, [path + "<<", value] appends to a
// list.
class DataUtils {
 public:
  // One step of a path: a key, or a place in a list.
  struct Component {
    Component(std::string_view key) : key(key) {}
    Component(const char* key) : key(key) {}
    Component(int index) : index(static_cast<size_t>(index)), isIndex(true) {}
    Component(size_t index) : index(index), isIndex(true) {}
    std::string key;
    size_t index = 0;
    bool isIndex = false;
  };
  using Path = std::vector<Component>;
  // Tells whether to stop.
  using Visitor = std::function<bool(const rt::Value& value)>;
  using PathVisitor = std::function<bool(const rt::Value& value, const std::string& path)>;

  DataUtils() = delete;

  // A list longer than it was by more than this is no honest change.
  static constexpr size_t MOST_ADDED = 100000;

  // Deep copy; DataError for what isn't plain data, functions excepted.
  static rt::Value cloneData(const rt::Value& value);
  static const rt::Value& validate(const rt::Value& value);
  // Depth first, each value before those in it. True when the visitor stopped it.
  static bool visit(const rt::Value& value, const Visitor& visitor, bool validate = true);
  static bool visit(const rt::Value& value, const PathVisitor& visitor, bool validate = true);
  // Where that very value stands.
  static std::string findPath(const rt::Value& root, const rt::Value& target);
  static std::string toString(const rt::Value& value);
  // "Object", "Array", "String", …
  static std::string typeName(const rt::Value& value);

  static std::optional<Path> parsePath(std::string_view path);
  static const rt::Value& getProperty(const rt::Value& object, std::string_view path);
  static bool hasProperty(const rt::Value& object, std::string_view path,
                          std::optional<rt::Value::Kind> kind = {});
  // Writes only where everything on the way exists.
  static void setProperty(const rt::Value& object, std::string_view path, const rt::Value& value);
  static const rt::Value& getPropertyByKeyComponents(const rt::Value& object, const Path& path);
  static bool hasPropertyByKeyComponents(const rt::Value& object, const Path& path);
  static rt::Value opt(const rt::Value& object, const rt::Value& otherwise, const Path& path);

  // What turns the old object into the new one. Its values are the new tree's own.
  static rt::Value getDelta(const rt::Value& old, const rt::Value& fresh);
  static rt::Value applyDelta(const rt::Value& base, const rt::Value& delta);
  static rt::Value applyDeltaInPlace(const rt::Value& base, const rt::Value& delta);

  // Objects grow by missing keys, lists by elements; other values stay.
  static rt::Value mergeData(const rt::Value& value, const rt::Value& into);
  static size_t length(const rt::Value& object);
  // The value itself; in place of any other kind a new object, and in place of an absent one null.
  static rt::Value objectOr(const rt::Value& value) { return value.isObject() ? value : rt::Value::object(); }
  static rt::Value orNull(const rt::Value& value) { return value.isAbsent() ? rt::Value(nullptr) : value; }
};

}  // namespace gs
