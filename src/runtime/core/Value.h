#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "runtime/core/Object.h"

namespace rt {

// The one dynamic type: configs, saved state, event data and everything that is JSON at an edge.
// Absent differs from null. Lists and objects are shared by reference, `clone` copies deeply; objects keep
// the order of their keys. Reading never fails: what isn't there, or is of another kind, reads as absent or
// as the fallback given. Loaded configs are shared, so readers never write them.
class Value {
 public:
  enum class Kind : uint8_t { absent, null, boolean, number, text, list, object, instance, function };

  using List = std::vector<Value>;
  using Member = std::pair<std::string, Value>;
  using Function = std::function<Value(const List& arguments)>;

  Value() = default;
  Value(std::nullptr_t) : _kind(Kind::null) {}
  Value(bool value) : _kind(Kind::boolean) { _data.boolean = value; }
  template <class N, class = std::enable_if_t<std::is_arithmetic_v<N> && !std::is_same_v<N, bool>>>
  Value(N value) : _kind(Kind::number) {
    _data.number = static_cast<double>(value);
  }
  Value(std::string text);
  Value(std::string_view text) : Value(std::string(text)) {}
  Value(const char* text) : Value(std::string(text)) {}
  Value(List items);
  Value(Function function);
  Value(Object* instance);
  template <class T, class = std::enable_if_t<std::is_base_of_v<Object, T>>>
  Value(const Ref<T>& instance) : Value(static_cast<Object*>(instance.get())) {}
  Value(const Value& other) : _kind(other._kind), _data(other._data) { retain(); }
  Value(Value&& other) noexcept : _kind(std::exchange(other._kind, Kind::absent)), _data(other._data) {}
  ~Value() { drop(); }
  Value& operator=(Value other) noexcept {
    std::swap(_kind, other._kind);
    std::swap(_data, other._data);
    return *this;
  }

  static Value list(std::initializer_list<Value> items = {});
  static Value object(std::initializer_list<Member> members = {});

  Kind kind() const { return _kind; }
  bool isAbsent() const { return _kind == Kind::absent; }
  bool isNull() const { return _kind == Kind::null; }
  bool isNone() const { return _kind <= Kind::null; }
  bool isBoolean() const { return _kind == Kind::boolean; }
  bool isNumber() const { return _kind == Kind::number; }
  bool isText() const { return _kind == Kind::text; }
  bool isList() const { return _kind == Kind::list; }
  bool isObject() const { return _kind == Kind::object; }
  bool isInstance() const { return _kind == Kind::instance; }
  bool isFunction() const { return _kind == Kind::function; }

  // Absent, null, false, 0, NaN and "" are false, {} and [] are true.
  explicit operator bool() const;

  // Strict reads: the fallback unless the value is of just that kind. Numbers.h reads loosely.
  bool boolean(bool fallback = false) const { return isBoolean() ? _data.boolean : fallback; }
  double number(double fallback = 0) const { return isNumber() ? _data.number : fallback; }
  // Cut toward zero, wrapped at 32 bits.
  int32_t integer(int32_t fallback = 0) const;
  // What these hand out belongs to the value; of one that is about to go they hand out a copy.
  const std::string& text() const&;
  std::string text() &&;
  std::string text(std::string_view fallback) const;
  // The object that the value carries, or none when it carries another kind of thing.
  template <class T>
  T* instance() const {
    return isInstance() ? dynamic_cast<T*>(_data.instance) : nullptr;
  }
  Value call(const List& arguments = {}) const;

  // Lists and objects.
  size_t size() const;
  const List& items() const&;
  List items() &&;
  const std::vector<Member>& members() const&;
  std::vector<Member> members() &&;
  const Value& operator[](std::string_view key) const&;
  const Value& operator[](const char* key) const& { return (*this)[std::string_view(key)]; }
  const Value& operator[](const std::string& key) const& { return (*this)[std::string_view(key)]; }
  template <class N, class = std::enable_if_t<std::is_integral_v<N>>>
  const Value& operator[](N index) const& {
    return at(static_cast<size_t>(index));
  }
  template <class Key>
  Value operator[](const Key& key) && {
    return std::as_const(*this)[key];
  }
  bool has(std::string_view key) const { return !(*this)[key].isAbsent(); }

  // Writing changes the shared list or object. An absent or null value becomes a new one first. Setting an
  // absent value removes the key; setting an index past the end fills the gap with null.
  void set(std::string_view key, Value value);
  void set(size_t index, Value value);
  void push(Value value);
  bool remove(std::string_view key);
  void removeAt(size_t index);
  void clear();

  Value clone() const;
  // Same kind and content; lists and objects member by member, the order of keys aside.
  bool operator==(const Value& other) const;
  // The very same list, object or instance.
  bool isSame(const Value& other) const;

 private:
  struct Shared;
  struct TextBox;
  struct ListBox;
  struct ObjectBox;
  struct FunctionBox;
  union Data {
    bool boolean;
    double number;
    Object* instance;
    TextBox* text;
    ListBox* list;
    ObjectBox* object;
    FunctionBox* function;
    Shared* shared;
  };

  const Value& at(size_t index) const;
  ObjectBox& ownObject();
  ListBox& ownList();
  void retain() {
    if (_kind >= Kind::text) retainShared();
  }
  void drop() {
    if (_kind >= Kind::text) dropShared();
  }
  void retainShared();
  void dropShared();

  Kind _kind = Kind::absent;
  Data _data{};
};

}  // namespace rt
