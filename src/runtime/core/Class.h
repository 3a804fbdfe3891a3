#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <vector>

#include "runtime/core/EventDispatcher.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Object.h"
#include "runtime/core/Value.h"

namespace rt {

// A value as the type that a setter or a constructor asks for, converted as loosely as layouts and saved data
// need.
template <class T>
struct FromValue {
  static T get(const Value& value) {
    using Plain = std::decay_t<T>;
    if constexpr (std::is_same_v<Plain, Value>)
      return value;
    else if constexpr (std::is_same_v<Plain, bool>)
      return value.isText() ? value.text() == "true" : bool(value);
    else if constexpr (std::is_integral_v<Plain>)
      return static_cast<Plain>(toInt(toNumber(value)));
    else if constexpr (std::is_arithmetic_v<Plain>)
      return static_cast<Plain>(toNumber(value));
    else if constexpr (std::is_enum_v<Plain>)
      return static_cast<Plain>(toInt(toNumber(value)));
    else if constexpr (std::is_same_v<Plain, std::string>)
      return value.isNone() ? std::string() : toText(value);
    else if constexpr (std::is_pointer_v<Plain>)
      return value.instance<std::remove_pointer_t<Plain>>();
    else
      return Plain(value.instance<std::remove_reference_t<decltype(*std::declval<Plain>())>>());
  }
};

// Members that are something else are left out.
template <class T>
struct FromValue<std::vector<Ref<T>>> {
  static std::vector<Ref<T>> get(const Value& value) {
    std::vector<Ref<T>> list;
    for (const Value& item : value.items()) {
      if (T* instance = item.instance<T>()) list.emplace_back(instance);
    }
    return list;
  }
};

namespace detail {

template <class M>
struct Signature;
template <class R, class C, class... A>
struct Signature<R (C::*)(A...)> {
  using Result = R;
  using Arguments = std::tuple<std::decay_t<A>...>;
};
template <class R, class C, class... A>
struct Signature<R (C::*)(A...) const> : Signature<R (C::*)(A...)> {};
template <class T, class C>
struct Signature<T C::*> {
  using Type = T;
};

// "_glow" of &Popup::_glow, as the compiler writes it into this function's own name.
template <auto Member>
constexpr auto memberName() {
  std::string_view name = __PRETTY_FUNCTION__;
  name.remove_suffix(1);
  return name.substr(name.rfind(':') + 1);
}
struct Probe {
  int _member;
};
static_assert(memberName<&Probe::_member>() == "_member");

template <class T>
Value toValue(const T& got) {
  if constexpr (std::is_enum_v<T>)
    return Value(static_cast<int>(got));
  else
    return Value(got);
}

}  // namespace detail

// What the names in layouts, tweens, saved objects and configs mean for one class: how to make one, its
// properties, its handlers, its fields for named children. Written once, beside the class:
//
//   const rt::Class& Clerk::type() {
//     static const rt::Class& type = rt::Class::define<Clerk>("store.Clerk", rt::Sprite::type())
//                                        .constructor<std::string>()
//                                        .property<&Clerk::mood, &Clerk::setMood>("mood")
//                                        .fields<&Clerk::_arm, &Clerk::_hat>()
//                                        .handler<&Clerk::onTap>("onTap");
//     return type;
//   }
//   RT_CLASS(Clerk)
//
// The dotted name is a literal that saved data rely on: it never follows a renaming. "::" reads as ".".
class Class {
 public:
  using Arguments = Value::List;

  struct Property {
    std::string name;
    std::function<Value(const Object&)> get;
    std::function<void(Object&, const Value&)> set;
    // The same without a Value between, for numbers: what tweens use.
    double (*number)(const Object&) = nullptr;
    void (*setNumber)(Object&, double) = nullptr;
  };
  struct Handler {
    EventDispatcher::Identity identity = nullptr;
    void (*call)(Object& owner, Event& event) = nullptr;
  };

  // Finds a class by its qualified name, or by the bare one when only one class has it.
  static const Class* find(std::string_view name);
  static std::vector<const Class*> all();

  const std::string& name() const { return _name; }
  // The part behind the last dot.
  std::string_view bareName() const;
  const Class* parent() const { return _parent; }
  bool isA(const Class& other) const;

  // Makes an object from positional values; none when the class can't be made at all. Where values are
  // missing, the constructor's own defaults hold; without those they count as null.
  Ref<Object> create(const Arguments& arguments = {}) const;
  bool canCreate() const { return static_cast<bool>(_create); }

  // Each of these looks in the parents too.
  const Property* property(std::string_view name) const;
  const Handler* handler(std::string_view name) const;
  std::vector<const Property*> properties() const;
  // Gives a named child to the field of that name: false when there is no such field or the child doesn't fit
  // it.
  bool bind(Object& owner, std::string_view field, Object* child) const;
  bool hasField(std::string_view field) const;
  std::vector<std::string> fields() const;
  // Runs a static operation, such as a popup's own test whether it is due. Absent when there is none.
  Value run(std::string_view operation, const Arguments& arguments = {}) const;
  bool hasOperation(std::string_view operation) const;
  // Free marks: interfaces by name, the services that a constructor wants.
  bool implements(std::string_view interface) const;
  const std::vector<std::string>& services() const { return _services; }

  template <class T>
  class Definition;
  template <class T>
  static Definition<T> define(std::string_view name, const Class& parent);

 private:
  struct NameOrder {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const { return a < b; }
  };
  template <class T>
  using Table = std::map<std::string, T, NameOrder>;
  using Bind = bool (*)(Object& owner, Object* child);

  friend class Object;
  Class(std::string_view name, const Class* parent);
  static Class& add(std::string_view name, const Class* parent);

  std::string _name;
  const Class* _parent;
  std::function<Ref<Object>(const Arguments&)> _create;
  Table<Property> _properties;
  Table<Handler> _handlers;
  Table<Bind> _fields;
  Table<Value::Function> _operations;
  std::vector<std::string> _interfaces;
  std::vector<std::string> _services;
};

template <class T>
class Class::Definition {
 public:
  explicit Definition(Class& target) : _class(target) {
    if constexpr (std::is_default_constructible_v<T> && !std::is_abstract_v<T>) constructor<>();
  }
  operator const Class&() const { return _class; }

  template <class... A>
  Definition& constructor() {
    _class._create = [](const Arguments& values) {
      return construct<std::tuple<A...>>(values, std::index_sequence_for<A...>());
    };
    return *this;
  }

  // Getter and setter, or the getter alone.
  template <auto Get, auto Set = nullptr>
  Definition& property(std::string_view name) {
    using Got = std::decay_t<typename detail::Signature<decltype(Get)>::Result>;
    Property property;
    property.name = name;
    property.get = [](const Object& object) {
      return detail::toValue<Got>((const_cast<T&>(static_cast<const T&>(object)).*Get)());
    };
    if constexpr (std::is_arithmetic_v<Got>) {
      property.number = [](const Object& object) {
        return static_cast<double>((const_cast<T&>(static_cast<const T&>(object)).*Get)());
      };
    }
    if constexpr (!std::is_same_v<decltype(Set), std::nullptr_t>) {
      using Given = std::tuple_element_t<0, typename detail::Signature<decltype(Set)>::Arguments>;
      property.set = [](Object& object, const Value& value) {
        (static_cast<T&>(object).*Set)(FromValue<Given>::get(value));
      };
      if constexpr (std::is_arithmetic_v<Given>) {
        property.setNumber = [](Object& object, double number) {
          if constexpr (std::is_same_v<Given, bool>)
            (static_cast<T&>(object).*Set)(number != 0);
          else if constexpr (std::is_integral_v<Given>) {
            (static_cast<T&>(object).*Set)(static_cast<Given>(toInt(number)));
          } else
            (static_cast<T&>(object).*Set)(static_cast<Given>(number));
        };
      }
    }
    _class._properties[std::string(name)] = std::move(property);
    return *this;
  }

  // Members that hold a Ref or Weak to the child of their own name.
  template <auto... Fields>
  Definition& fields() {
    (field<Fields>(detail::memberName<Fields>()), ...);
    return *this;
  }
  // To a child of another name.
  template <auto Field>
  Definition& field(std::string_view name) {
    _class._fields[std::string(name)] = [](Object& owner, Object* child) {
      auto& member = static_cast<T&>(owner).*Field;
      using Target = std::remove_reference_t<decltype(*member)>;
      Target* fitting = dynamic_cast<Target*>(child);
      if (child && !fitting) return false;
      member = fitting;
      return true;
    };
    return *this;
  }

  template <auto Member>
  Definition& handler(std::string_view name) {
    _class._handlers[std::string(name)] = {
        EventDispatcher::identityOf<Member>(),
        [](Object& owner, Event& event) { EventDispatcher::invoke<Member>(static_cast<T&>(owner), event); }};
    return *this;
  }

  Definition& operation(std::string_view name, Value::Function call) {
    _class._operations[std::string(name)] = std::move(call);
    return *this;
  }
  Definition& interface(std::string_view name) {
    _class._interfaces.emplace_back(name);
    return *this;
  }
  Definition& services(std::vector<std::string> names) {
    _class._services = std::move(names);
    return *this;
  }

 private:
  template <class Types, size_t... I>
  static constexpr bool takes(std::index_sequence<I...>) {
    return std::is_constructible_v<T, std::tuple_element_t<I, Types>...>;
  }
  template <class Types, size_t... I>
  static Ref<Object> construct(const Arguments& values, std::index_sequence<I...>) {
    if constexpr (sizeof...(I) > 0) {
      using Fewer = std::make_index_sequence<sizeof...(I) - 1>;
      if constexpr (takes<Types>(Fewer())) {
        if (values.size() < sizeof...(I)) return construct<Types>(values, Fewer());
      }
    }
    static const Value missing(nullptr);
    return make<T>(
        FromValue<std::tuple_element_t<I, Types>>::get(I < values.size() ? values[I] : missing)...);
  }

  Class& _class;
};

template <class T>
Class::Definition<T> Class::define(std::string_view name, const Class& parent) {
  return Definition<T>(add(name, &parent));
}

}  // namespace rt

// Makes the class known by name from the start of the program. At namespace scope, once, in the class's .cpp.
#define RT_CLASS(T)                                            \
  namespace {                                                  \
  [[maybe_unused]] const rt::Class& classKnown##T = T::type(); \
  }
