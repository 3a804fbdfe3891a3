#include "gs/id/AsyncOpDisplayManager.h"

#include "gs/core/GSEvent.h"
#include "gs/di/Service.h"

namespace gs {

const rt::Class& AsyncOpDisplayManager::type() {
  static const rt::Class& type =
      service<AsyncOpDisplayManager, AsyncOpManager, Backend, DeviceOnlyPersistence, StateManager,
              SystemServices, Environment>("com.orvo.gs.display.AsyncOpDisplayManager");
  return type;
}
RT_CLASS(AsyncOpDisplayManager)

AsyncOpDisplayManager::AsyncOpDisplayManager(rt::Ref<AsyncOpManager> manager, rt::Ref<Backend> backend,
                                             rt::Ref<DeviceOnlyPersistence> persistence,
                                             rt::Ref<StateManager> state, rt::Ref<SystemServices> system,
                                             rt::Ref<Environment> environment)
    : _manager(std::move(manager)),
      _backend(std::move(backend)),
      _persistence(std::move(persistence)),
      _system(std::move(system)),
      _defaultImage(environment->startupInfo()["display"]["image"].text()) {
  _persistence->registerSource(*this);
  // Another account may show itself in another way.
  for (const std::string_view event : {GSEvent::SOCIAL_CONNECT, GSEvent::SOCIAL_DISCONNECT}) {
    state->on(event, *this,
              [this](rt::Event&) { refreshDisplay([](const rt::Value&) {}, [](const APIError&) {}); });
  }
}

std::optional<std::string> AsyncOpDisplayManager::displayName() const {
  if (_name) return rt::toText(_name);
  const std::string id = _backend->clientId();
  if (id.empty()) return {};
  return "orvo" + id.substr(1);
}

void AsyncOpDisplayManager::change(std::string_view operation, const rt::Value& parameters, Success success,
                                   Failure failure) {
  rt::make<AsyncOpHelper>(_manager, std::move(success), std::move(failure), _system)
      ->asyncOp(operation, parameters,
                [self = rt::Weak<AsyncOpDisplayManager>(this)](const rt::Value& answer) {
                  return self ? self->internalSetDisplay(answer) : answer;
                });
}

void AsyncOpDisplayManager::refreshDisplay(Success success, Failure failure) {
  change("id.refresh", rt::Value::object(), std::move(success), std::move(failure));
}

void AsyncOpDisplayManager::changeDisplayName(std::string_view name, Success success, Failure failure) {
  change("id.name", rt::Value::object({{"n", name}}), std::move(success), std::move(failure));
}

void AsyncOpDisplayManager::changeDisplayImage(std::string_view url, Success success, Failure failure) {
  change("id.image", rt::Value::object({{"i", url}}), std::move(success), std::move(failure));
}

void AsyncOpDisplayManager::changeDisplayData(const rt::Value& data, Success success, Failure failure) {
  change("id.data", rt::Value::object({{"d", data}}), std::move(success), std::move(failure));
}

void AsyncOpDisplayManager::changeDisplay(std::string_view name, std::string_view url, const rt::Value& data,
                                          Success success, Failure failure) {
  change("id.setDisplay", rt::Value::object({{"n", name}, {"i", url}, {"d", data}}), std::move(success),
         std::move(failure));
}

void AsyncOpDisplayManager::getDisplayInfo(const std::vector<std::string>& ids, Success success,
                                           Failure failure) {
  const auto helper = rt::make<AsyncOpHelper>(_manager, std::move(success), std::move(failure), _system);
  if (ids.empty()) return helper->callSuccess(rt::Value::object({{"info", rt::Value::object()}}));
  rt::Value list = rt::Value::list();
  for (const std::string& id : ids) list.push(id);
  helper->asyncOp("id.display", rt::Value::object({{"ids", list}}), [](const rt::Value& answer) {
    return rt::Value::object({{"info", answer["d"]}});
  });
}

rt::Value AsyncOpDisplayManager::internalSetDisplay(const rt::Value& answer) {
  recover({}, persistableVersion(), answer);
  _persistence->persist(*this);
  dispatchEventWith(DISPLAY_CHANGE);
  return answer;
}

void AsyncOpDisplayManager::recover(std::string_view, uint32_t, const rt::Value& blob) {
  _name = blob["n"];
  _image = blob["i"];
  _data = blob["d"];
}

rt::Value AsyncOpDisplayManager::persist(std::string_view) {
  rt::Value record = rt::Value::object();
  for (const auto& [name, value] : {std::pair("n", _name), {"i", _image}, {"d", _data}})
    if (value) record.set(name, value);
  return record;
}

}  // namespace gs
