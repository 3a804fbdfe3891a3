#pragma once

#include <functional>
#include <string_view>

#include "app/Record.h"
#include "runtime/core/Object.h"
#include "runtime/core/Value.h"

namespace match {

// Reads the file of a named config into its model. Before that the changes of the server and of the
// experiments that are on are laid over it. Whatever is wrong with a file is logged with its place; the model
// then keeps what it had.
class JSONParser {
 public:
  // What a model holds of a file. Most take its "data" as it is; a subsystem with records of its own says how
  // they are made from it.
  using Reader = std::function<rt::Value(const rt::Value& file)>;
  static void setReader(std::string_view config, Reader reader);

  // Members that lie over every load of the config for this run; without any, none do.
  static void setOverride(std::string_view config, const rt::Value& members);

  // `file` names the text in complaints. False when it could not be read.
  static bool parse(std::string_view config, std::string_view text, std::string_view file = {});
  static bool store(std::string_view config, const rt::Value& file, bool skipDelta = false);

  // A changed copy, or the data itself when nobody changes it, as without services.
  static rt::Value applyDelta(std::string_view config, const rt::Value& data);
};

// The entries of a list as records of one type, by the field `key`, or by their places without one.
template <class T>
rt::Value readRecords(const rt::Value& list, std::string_view key = {}) {
  rt::Value records = rt::Value::object();
  size_t place = 0;
  for (const rt::Value& entry : list.items()) {
    if (entry.size() == 0) continue;
    auto record = rt::make<T>();
    readRecord(*record, entry);
    records.set(key.empty() ? std::to_string(place) : rt::toText(entry[key]), record);
    ++place;
  }
  return records;
}

}  // namespace match
