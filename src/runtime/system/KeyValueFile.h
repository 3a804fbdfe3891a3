#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "runtime/core/Value.h"
#include "runtime/system/Files.h"

namespace rt {

class Vault;

// A small named store of values that outlives the run, such as the language that the player chose. It is read
// once and changed in memory; `flush` brings it to the disk. With a vault the file can be read on this device
// only. A file that can't be understood counts as empty and is kept aside before it would be overwritten.
class KeyValueFile {
 public:
  KeyValueFile(AppFolder& folder, std::string_view name, Vault* vault = nullptr);

  // Absent when there is none.
  const Value& get(std::string_view key) const { return _values[key]; }
  bool has(std::string_view key) const { return _values.has(key); }
  void set(std::string_view key, Value value) { _values.set(key, std::move(value)); }
  void remove(std::string_view key) { _values.remove(key); }
  void clear() { _values.clear(); }
  const Value& values() const { return _values; }

  bool flush(FileError* error = nullptr);
  // The same by a thread, for what may also be written a moment later.
  void flushLater(Object& owner);
  // Takes it off the disk.
  void removeLater(Object& owner) { _folder.removeLater(_file, owner); }

 private:
  // As it lies on the disk; none when there is no key to seal it with.
  std::optional<std::string> packed() const;

  AppFolder& _folder;
  std::string _file;
  Vault* _vault;
  Value _values = Value::object();
  bool _isBroken = false;
};

}  // namespace rt
