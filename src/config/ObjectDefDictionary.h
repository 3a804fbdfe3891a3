#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "runtime/core/Object.h"
#include "runtime/core/Value.h"

namespace match {

// What one named config says: its definitions by key. Managers hold on to the dictionary and see new contents
// when the config is loaded again. Definitions are plain values or, where the config has records, instances
// of them.
class ObjectDefDictionary : public rt::Object {
 public:
  // A later file of a config that ADDS leaves alone what it doesn't speak of.
  enum class Mode : uint8_t { REPLACES, ADDS };

  explicit ObjectDefDictionary(Mode mode = Mode::REPLACES) : _mode(mode) {}

  Mode mode() const { return _mode; }
  const rt::Value& objects() const { return _objects; }
  void setObjects(rt::Value objects) { _objects = std::move(objects); }
  // As a newly loaded file does it.
  void take(const rt::Value& data);

  const rt::Value& operator[](std::string_view name) const { return _objects[name]; }
  const rt::Value& getDef(std::string_view category, std::string_view id) const;
  template <class T>
  T* def(std::string_view name) const {
    return _objects[name].instance<T>();
  }
  // Every definition whose list holds the value, or whose text contains it.
  rt::Value::List getDefsByListItem(const rt::Value& value, std::string_view listName) const;
  void deleteDataByName(std::string_view name) { _objects.remove(name); }
  void clear() { _objects = rt::Value::object(); }

 private:
  Mode _mode;
  rt::Value _objects = rt::Value::object();
};

}  // namespace match
