/*
 * Builds a table of named operations from the startup info and makes their objects on demand. The
 * constructor reads the section named after the factory, resolves the class names and tries each
 * class once, so wrong settings fail there and not at first use. Afterwards `specFor` and
 * `canInstantiate` answer from the table, and `instantiate` makes a new object.
 */
#include "gs/ops/ClassFactory.h"

#include <stdexcept>

#include "gs/core/APIError.h"
#include "gs/core/DataUtils.h"

namespace gs {

TypeResolver::TypeResolver(const Environment& environment)
    : _namespace(environment.startupInfo()["package"].text()) {}

const rt::Class& TypeResolver::findType(std::string_view name) const {
  // With the namespace `com.game`, `.Jump` is looked up as `com.game.Jump`; a name without the
  // leading dot is taken as complete.
  const std::string qualified = name.starts_with('.') ? _namespace + std::string(name) : std::string(name);
  const rt::Class* type = rt::Class::find(qualified);
  if (!type) throw APIError("Unable to locate type %s", qualified);
  return *type;
}

ClassFactory::ClassFactory(Interface expected, std::string_view name, rt::Ref<Environment> environment,
                           bool mustHaveImplementations)
    : _expected(expected),
      _name(name),
      _environment(std::move(environment)),
      _mustHaveImplementations(mustHaveImplementations) {
  if (_name.empty()) throw std::invalid_argument("name");
  if (!_environment) throw std::invalid_argument("env");
  const rt::Value& specs = _environment->startupInfo()[_name + "s"];
  // The section may be null; the table then stays empty.
  if (specs.isNull()) return;
  if (!specs.isObject()) {
    throw APIError("Invalid %s configuration '%ss', expected 'object' got '%s'", _name, _name,
                   DataUtils::typeName(specs));
  }
  for (const auto& [operation, spec] : specs.members()) {
    if (!spec.isObject()) throw APIError("Invalid spec for %s named '%s'", _name, operation);
    addFactory(operation, spec);
  }
}

void ClassFactory::addFactory(std::string_view name, const rt::Value& spec) {
  const rt::Value& className = spec["class"];
  const rt::Class* type =
      className.isText() ? &TypeResolver(*_environment).findType(className.text()) : nullptr;
  // A trial: the object is thrown away, and what counts is that `make` throws if the class can't
  // be created or lacks the interface.
  if (type) make(*type);
  if (!type && _mustHaveImplementations) throw APIError("Spec for '%s' missing class attribute", name);
  _factories.insert_or_assign(std::string(name), Factory{spec, type});
}

const rt::Value& ClassFactory::specFor(std::string_view name) const {
  // Static, as a reference to it is returned.
  static const rt::Value null = nullptr;
  const auto found = _factories.find(name);
  return found == _factories.end() ? null : found->second.spec;
}

bool ClassFactory::canInstantiate(std::string_view name) const {
  const auto found = _factories.find(name);
  // A spec without a class is in the table too, but can't be made.
  return found != _factories.end() && found->second.type;
}

rt::Ref<rt::Object> ClassFactory::instantiate(std::string_view name) const {
  const auto found = _factories.find(name);
  if (found == _factories.end()) throw APIError("%s named '%s' not found", _name, name);
  if (!found->second.type) throw APIError("Unable to instantiate SyncOp %s", "null");
  return make(*found->second.type);
}

rt::Ref<rt::Object> ClassFactory::make(const rt::Class& type) const {
  rt::Ref<rt::Object> made;
  try {
    made = type.create();
  } catch (const std::exception&) {
  }
  // An exception from the class and a null result end in the same error.
  if (!made) throw APIError("Unable to instantiate SyncOp %s", type.name());
  if (!_expected.isMetBy(*made)) {
    throw APIError("Class %s must implement interface %s", type.name(), _expected.name);
  }
  return made;
}

}  // namespace gs
