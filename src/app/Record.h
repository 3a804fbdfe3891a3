#pragma once

#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Value.h"

namespace match {

// A value as a field's type takes it: whole numbers are cut and wrapped, anything but nothing is true, what
// is no number gives 0 in a whole one.
template <class T>
T fieldValue(const rt::Value& value) {
  if constexpr (std::is_same_v<T, rt::Value>)
    return value;
  else if constexpr (std::is_same_v<T, bool>)
    return static_cast<bool>(value);
  else if constexpr (std::is_integral_v<T>)
    return static_cast<T>(rt::toInt(rt::toNumber(value)));
  else if constexpr (std::is_floating_point_v<T>)
    return static_cast<T>(rt::toNumber(value));
  else if constexpr (std::is_same_v<T, std::string>)
    return value.isNone() ? std::string() : rt::toText(value);
  else {
    T items;
    for (const rt::Value& item : value.items()) items.push_back(fieldValue<typename T::value_type>(item));
    return items;
  }
}

template <class T>
rt::Value storedValue(const T& field) {
  if constexpr (std::is_constructible_v<rt::Value, T>)
    return rt::Value(field);
  else {
    rt::Value list = rt::Value::list();
    for (const auto& item : field) list.push(storedValue(item));
    return list;
  }
}

// One field of a record under the name that it has in files.
template <class T>
struct Field {
  std::string_view name;
  void (*set)(T& record, const rt::Value& value);
  rt::Value (*get)(const T& record);
  // Takes text as it stands; in files, other fields may be written as JSON in a text.
  bool isText = false;
};

namespace detail {
template <class M>
struct MemberOf;
template <class T, class C>
struct MemberOf<T C::*> {
  using Type = T;
  using Record = C;
};
}  // namespace detail

template <auto Member>
constexpr auto field(std::string_view name) {
  using Type = typename detail::MemberOf<decltype(Member)>::Type;
  using Record = typename detail::MemberOf<decltype(Member)>::Record;
  return Field<Record>{
      name, [](Record& record, const rt::Value& value) { record.*Member = fieldValue<Type>(value); },
      [](const Record& record) { return storedValue(record.*Member); }, std::is_same_v<Type, std::string>};
}

// A record states its fields once, in `static std::span<const Field<T>> fields()`. Keys that it doesn't know
// are passed over, fields without a key keep what they hold; lists and objects in a field stay shared with
// the source.
template <class T>
void fillRecord(T& record, const rt::Value& object) {
  for (const Field<T>& field : T::fields()) {
    const rt::Value& value = object[field.name];
    if (!value.isAbsent()) field.set(record, value);
  }
}

// As files are read: what says nothing (0, "", an empty list) leaves the field as it is, and a field that
// isn't text may be written as JSON in one.
template <class T>
void readRecord(T& record, const rt::Value& data) {
  for (const Field<T>& field : T::fields()) {
    rt::Value value = data[field.name];
    if (!value || (value.isList() && value.size() == 0)) continue;
    if (value.isText() && !field.isText) {
      rt::Value parsed = rt::parseJson(value.text());
      if (parsed.isAbsent()) {
        rt::logError(field.name, ": \"", value.text(), "\" can't be read");
        continue;
      }
      value = std::move(parsed);
    }
    field.set(record, value);
  }
}

template <class T>
rt::Value recordObject(const T& record) {
  rt::Value object = rt::Value::object();
  for (const Field<T>& field : T::fields()) object.set(field.name, field.get(record));
  return object;
}

}  // namespace match
