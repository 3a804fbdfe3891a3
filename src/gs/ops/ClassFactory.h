#pragma once

#include <map>
#include <string>
#include <string_view>

#include "gs/system/Environment.h"
#include "runtime/core/Class.h"

namespace gs {

// Finds classes by the names that the descriptor uses; one that begins with "." lies in its "package".
class TypeResolver {
 public:
  explicit TypeResolver(const Environment& environment);
  const std::string& ns() const { return _namespace; }
  // Raises an APIError when there is none.
  const rt::Class& findType(std::string_view name) const;

 private:
  std::string _namespace;
};

// Turns names of operations into operations, as the descriptor's "syncOps" or "asyncOps" says. Whatever is
// wrong there shows when the factory is made.
class ClassFactory {
 public:
  using Expects = bool (*)(const rt::Object& made);

  // `T` is SyncOp or AsyncOp, `name` "syncOp" or "asyncOp".
  template <class T>
  static ClassFactory of(std::string_view name, rt::Ref<Environment> environment,
                         bool mustHaveImplementations = true) {
    return ClassFactory(
        {T::INTERFACE, [](const rt::Object& made) { return dynamic_cast<const T*>(&made) != nullptr; }}, name,
        std::move(environment), mustHaveImplementations);
  }

  // Null for an unknown name.
  const rt::Value& specFor(std::string_view name) const;
  bool canInstantiate(std::string_view name) const;
  // A new one each time.
  rt::Ref<rt::Object> instantiate(std::string_view name) const;
  template <class T>
  rt::Ref<T> instantiate(std::string_view name) const {
    return dynamic_cast<T*>(instantiate(name).get());
  }
  // Adds or replaces; "class" in the entry names the class.
  void addFactory(std::string_view name, const rt::Value& spec);

 private:
  struct Interface {
    std::string_view name;
    Expects isMetBy;
  };
  struct Factory {
    rt::Value spec;
    const rt::Class* type = nullptr;
  };

  ClassFactory(Interface expected, std::string_view name, rt::Ref<Environment> environment,
               bool mustHaveImplementations);
  rt::Ref<rt::Object> make(const rt::Class& type) const;

  Interface _expected;
  std::string _name;
  rt::Ref<Environment> _environment;
  bool _mustHaveImplementations;
  std::map<std::string, Factory, std::less<>> _factories;
};

}  // namespace gs
