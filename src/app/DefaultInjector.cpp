#include "app/DefaultInjector.h"

#include "gs/core/APIError.h"

namespace match {
namespace {

[[maybe_unused]] const rt::Class& DISPATCHER =
    rt::Class::define<rt::EventDispatcher>(DefaultInjector::DISPATCHER, rt::Object::type());

}  // namespace

std::string DefaultInjector::getClassName(std::string_view name) {
  if (name.starts_with('*')) name.remove_prefix(1);
  std::string key(name);
  if (const size_t colons = key.find("::"); colons != std::string::npos) key.replace(colons, 2, ".");
  return key;
}

bool DefaultInjector::hasService(std::string_view name) const {
  return _services.contains(getClassName(name));
}

rt::Ref<rt::Object> DefaultInjector::getService(std::string_view name) {
  const auto known = _services.find(getClassName(name));
  return known == _services.end() ? buildService(name) : known->second;
}

rt::Ref<rt::Object> DefaultInjector::buildService(std::string_view name) {
  const std::string key = getClassName(name);
  const rt::Class* type = rt::Class::find(key);
  if (!type) throw gs::APIError("Class '%s' not found (or not public)", key);
  if (!type->canCreate()) throw gs::APIError("Class '%s' is an interface", key);
  return constructService(key, *type);
}

rt::Ref<rt::Object> DefaultInjector::constructService(const std::string& name, const rt::Class& type) {
  const std::vector<std::string>& wanted = type.services();
  if (wanted.size() > MOST_ARGUMENTS) {
    throw gs::APIError("Class '%s' constructor has too many arguments (%s)", name, wanted.size());
  }
  rt::Value::List arguments;
  // Each is made by the class of its name, so it is what the constructor asks for.
  for (const std::string& each : wanted) arguments.push_back(getService(each));
  rt::Ref<rt::Object> built = type.create(arguments);
  _services[name] = built;
  return built;
}

}  // namespace match
