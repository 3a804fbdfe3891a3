#include "gs/core/ServiceMaker.h"

#include <algorithm>

#include "gs/core/APIError.h"
#include "runtime/core/Class.h"

namespace gs {
namespace {

std::string subject(const std::string& name, std::string_view key, bool beginsSentence) {
  if (key.empty()) return sprintf(beginsSentence ? "Class '%s'" : "class '%s'", name);
  return sprintf(beginsSentence ? "Service '%s' class '%s'" : "service '%s' class '%s'", key, name);
}

}  // namespace

std::string ServiceMaker::getClassName(std::string_view name) {
  if (name.starts_with('*')) name.remove_prefix(1);
  std::string key(name);
  if (const size_t colons = key.find("::"); colons != std::string::npos) key.replace(colons, 2, ".");
  return key;
}

rt::Ref<rt::Object> ServiceMaker::make(std::string_view className, const Provide& provide,
                                       std::string_view key) {
  const std::string name = getClassName(className);
  const std::string it = subject(name, key, true);
  const rt::Class* type = rt::Class::find(name);
  if (!type) throw APIError("%s not found (or not public)", it);
  if (!type->canCreate()) throw APIError("%s is an interface", it);
  const std::vector<std::string>& wanted = type->services();
  if (wanted.size() > MOST_ARGUMENTS) {
    throw APIError("%s constructor has too many arguments (%s)", it, wanted.size());
  }

  rt::Value::List arguments;
  for (const std::string& each : wanted) arguments.push_back(provide(each));
  try {
    return type->create(arguments);
  } catch (const WrongService& wrong) {
    const auto place = std::find(wanted.begin(), wanted.end(), wrong.wanted);
    throw APIError("Unable to coerce type %s to constructor argument #%s of type %s while constructing %s",
                   wrong.found ? wrong.found->classInfo().name() : "null", place - wanted.begin() + 1,
                   wrong.wanted, subject(name, key, false));
  } catch (const std::exception& error) {
    if (key.empty()) throw;
    throw APIError("%s constructor threw error: %s", it, error.what());
  }
}

}  // namespace gs
