#include "gs/persist/SharedObjectStore.h"

#include "gs/core/DataUtils.h"
#include "gs/di/Service.h"
#include "runtime/core/Json.h"
#include "runtime/system/PackedValue.h"

namespace gs {

const rt::Class& SharedObjectStore::type() {
  static const rt::Class& type =
      service<SharedObjectStore, Environment, Runtime>("com.orvo.gs.store.SharedObjectStore");
  return type;
}
RT_CLASS(SharedObjectStore)

SharedObjectStore::SharedObjectStore(rt::Ref<Environment> environment, rt::Ref<Runtime> runtime)
    : AbstractStore(environment, &Current::debug()),
      _runtime(std::move(runtime)),
      _sharedObject(_runtime->system.data, environment->qualify(NAME)) {}

void SharedObjectStore::onCreated() {
  Values values;
  for (const auto& [key, value] : _sharedObject.values().members()) values.emplace(key, rt::packValue(value));
  initStore(std::move(values));
}

void SharedObjectStore::didUpdateStore(std::string_view key) {
  if (key.empty()) {
    _sharedObject.clear();
  } else if (const auto value = values().find(key); value != values().end()) {
    _sharedObject.set(key, rt::unpackValue(value->second).value_or(nullptr));
  } else {
    _sharedObject.remove(key);
  }
  flush();
}

bool SharedObjectStore::commit() {
  flush();
  return true;
}

void SharedObjectStore::flush() {
  rt::FileError error;
  if (_sharedObject.flush(&error)) return;
  if (_flushErrors < MAX_FLUSH_ERROR_LOG) {
    ++_flushErrors;
    _logger.error("The shared object can't be written: %s %s", error.text, diagnosis());
  }
  throw APIError("The shared object can't be written: %s", error.text);
}

// Names and sizes: what the player owns is nobody's business.
std::string SharedObjectStore::diagnosis() {
  rt::Value sizes = rt::Value::object(), strange = rt::Value::list();
  for (const auto& [key, value] : _sharedObject.values().members()) {
    sizes.set(key, rt::writeJson(value).size());
    try {
      DataUtils::validate(value);
    } catch (const DataError&) {
      strange.push(key);
    }
  }
  const rt::AppFolder& folder = _runtime->system.data;
  return rt::writeJson(
      rt::Value::object({{"storage", sizes},
                         {"complexObjects", strange},
                         {"spaceAvailable", folder.freeSpace()},
                         {"storagePath", folder.path()},
                         {"storagePathExists", folder.exists("")},
                         {"sharedObjectSize", rt::writeJson(_sharedObject.values()).size()}}));
}

}  // namespace gs
