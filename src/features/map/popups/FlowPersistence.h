#pragma once

#include <string_view>

#include "app/AbstractPersistableObject.h"

namespace match {

// What events remember of their popups from one run to the next: whether an introduction was shown, and in
// which occurrence.
class FlowPersistence final : public AbstractPersistableObject<FlowPersistence> {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.persistence.FlowPersistence";

  const rt::Value& savedData() const { return _savedData; }
  // What says nothing (false, 0, "") is no data.
  bool hasData(std::string_view key) const { return static_cast<bool>(_savedData[key]); }
  void saveData(std::string_view key, rt::Value value) {
    _savedData.set(key, std::move(value));
    store();
  }

  rt::Value persist(std::string_view) override { return rt::Value::object({{"savedData", _savedData}}); }
  void recover(std::string_view, uint32_t, const rt::Value& blob) override {
    if (blob["savedData"].isObject()) _savedData = blob["savedData"].clone();
  }

 private:
  rt::Value _savedData = rt::Value::object();
};

}  // namespace match
