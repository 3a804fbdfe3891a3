/*
 * Looks services up by class name and builds what isn't there yet. `make()` asks for constructor
 * arguments through `getService()`, so services share them; they must not need each other in a
 * circle.
 */
#include "app/DefaultInjector.h"

#include "gs/core/ServiceMaker.h"

namespace match {
namespace {

using gs::ServiceMaker;

[[maybe_unused]] const rt::Class& DISPATCHER =
    rt::Class::define<rt::EventDispatcher>(DefaultInjector::DISPATCHER, rt::Object::type());

}  // namespace

bool DefaultInjector::hasService(std::string_view name) const {
  return _services.contains(ServiceMaker::getClassName(name));
}

rt::Ref<rt::Object> DefaultInjector::getService(std::string_view name) {
  const auto known = _services.find(ServiceMaker::getClassName(name));
  return known == _services.end() ? buildService(name) : known->second;
}

rt::Ref<rt::Object> DefaultInjector::buildService(std::string_view name) {
  const std::string key = ServiceMaker::getClassName(name);
  rt::Ref<rt::Object> built =
      ServiceMaker::make(key, [this](const std::string& each) { return getService(each); });
  // Stored only after it is built: when `make()` throws, an earlier one stays.
  _services[key] = built;
  return built;
}

}  // namespace match
