#include "gs/di/DefaultInjector.h"

#include "gs/core/APIError.h"
#include "gs/core/ServiceMaker.h"
#include "runtime/core/Class.h"
#include "runtime/core/Failure.h"

namespace gs {

DefaultInjector::DefaultInjector(const rt::Value& serviceMap) {
  for (const auto& [key, value] : serviceMap.members()) _map.emplace(key, value);
}

void DefaultInjector::initService(std::string_view key, rt::Ref<rt::Object> service) {
  _services.insert_or_assign(std::string(key), std::move(service));
}

bool DefaultInjector::providesService(std::string_view key) const {
  return _map.contains(key);
}

rt::Ref<rt::Object> DefaultInjector::getService(std::string_view key) {
  if (key == KEY) return this;
  const auto known = _services.find(key);
  return known == _services.end() ? build(std::string(key)) : known->second;
}

rt::Ref<rt::Object> DefaultInjector::build(const std::string& key) {
  if (isDisposed()) throw APIError("Service '%s' is asked for after the end", key);
  if (!_inProgress.insert(key).second) {
    throw APIError("Circular dependency detected while building service '%s'", key);
  }
  struct Progress {
    std::set<std::string, std::less<>>& keys;
    const std::string& key;
    ~Progress() { keys.erase(key); }
  } progress{_inProgress, key};

  const auto found = _map.find(key);
  const rt::Value value = found == _map.end() ? rt::Value() : found->second;
  if (const rt::Value& other = value["ref"]) return getService(other.text());
  const std::string name = value.isObject() ? value["class"].text() : value.text();
  if (name.empty()) throw APIError("Undefined service '%s'", key);
  if (value.isObject()) return construct(key, name, value["singleton"].boolean(true));
  if (_map.contains(name)) return getService(name);
  return construct(key, name, !name.starts_with('*'));
}

rt::Ref<rt::Object> DefaultInjector::construct(const std::string& key, std::string_view className,
                                               bool isSingleton) {
  rt::Ref<rt::Object> built = ServiceMaker::make(
      className, [this](const std::string& each) { return getService(each); }, key);
  // A listener's error must not keep a service from its work.
  if (auto* sender = dynamic_cast<rt::EventDispatcher*>(built.get())) sender->guardListeners();
  if (isSingleton) {
    _services[key] = built;
    _built.push_back(built);
    dispatchEventWith(SERVICE_CREATED, false, key);
  }
  return built;
}

std::vector<rt::Ref<rt::Object>> DefaultInjector::services() const {
  return _built;
}

void DefaultInjector::loadPrioritySingletons() {
  for (const auto& [key, value] : _map) {
    const rt::Class* type = rt::Class::find(ServiceMaker::getClassName(value.text()));
    if (type && type->implements(PriorityService::KEY)) getService(key);
  }
}

void DefaultInjector::onDispose() {
  while (!_built.empty()) {
    const rt::Ref<rt::Object> last = _built.back();
    _built.pop_back();
    rt::Failure::guard("the end of a service", [&] { last->dispose(); });
  }
  _services.clear();
  Injector::onDispose();
}

}  // namespace gs
