#pragma once

#include <string_view>

#include "gs/persist/Persistence.h"

namespace gs {

// A few values that are kept together, and whether they have changed since they were.
class StateRecord : public rt::Object, public Persistable {
 public:
  StateRecord(Persistence& persistence, std::string_view name) : _persistence(persistence), _name(name) {}

  const rt::Value& operator[](std::string_view key) const { return _values[key]; }
  void set(std::string_view key, const rt::Value& value) {
    _values.set(key, value);
    _isDirty = true;
  }
  void setDirty() { _isDirty = true; }
  void flush() {
    if (_isDirty) _persistence.persist(*this);
  }

  std::string_view persistableName() const override { return _name; }
  uint32_t persistableVersion() const override { return 0; }
  void recover(std::string_view, uint32_t, const rt::Value& blob) override {
    if (blob.isObject()) _values = blob;
  }
  rt::Value persist(std::string_view) override {
    _isDirty = false;
    return _values;
  }

 protected:
  void onCreated() override { _persistence.registerSource(*this); }

 private:
  Persistence& _persistence;
  const std::string_view _name;
  rt::Value _values = rt::Value::object();
  bool _isDirty = false;
};

}  // namespace gs
