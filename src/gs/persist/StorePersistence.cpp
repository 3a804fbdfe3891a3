#include "gs/persist/StorePersistence.h"

#include <vector>

#include "gs/core/DataUtils.h"
#include "gs/core/GSEvent.h"
#include "gs/core/Logger.h"
#include "gs/di/Service.h"

namespace gs {
namespace {

const Logger logger("com.orvo.gs.persist.StorePersistence");

bool isEntry(const rt::Value& value) {
  return value.isObject() && value["v"].isNumber() && value.has("d");
}

}  // namespace

class StorePersistence::Handle : public PersistenceHandle {
 public:
  Handle(StorePersistence& persistence, Persistable& source, std::string key)
      : _persistence(&persistence),
        _source(&source),
        _object(dynamic_cast<rt::Object*>(&source)),
        _isObject(_object),
        _key(std::move(key)) {}

  bool ok() const override { return _ok; }
  const std::string& key() const override { return _key; }
  void persist(Done callback = {}) override { write(std::move(callback)); }
  void unregister() override { owner("unregister").unregister(*this); }

  void end() { _persistence = nullptr; }
  bool isGone() const { return _isObject && !_object; }

  void recover(Store& store) {
    if (isGone()) return;
    const rt::Value stored = store.getValue(_key);
    const bool isFound = isEntry(stored);
    try {
      if (isFound) {
        _source->recover(_key, static_cast<uint32_t>(stored["v"].number()), stored["d"]);
      } else if (stored) {
        _lost = stored;
      }
      if (!isFound || stored["v"].number() != _source->persistableVersion()) owner("persist").persist(_key);
    } catch (const std::exception& error) {
      logger.error("recover(): k=%s v=%s e=%s", _key, stored["v"], error);
      _ok = false;
      _lost = stored;
    }
  }

  bool write(Done callback = {}) {
    StorePersistence& persistence = owner("persist");
    // The object may ask for its own write while it is being written.
    if (isGone() || _isWriting) return true;
    // What the store lacks when it comes is written then.
    if (!persistence._store->initialized() && !callback) return true;
    _isWriting = true;
    bool isDone = true;
    try {
      const rt::Value blob = _source->persist(_key);
      const rt::Value entry =
          rt::Value::object({{"v", _source->persistableVersion()}, {"d", DataUtils::validate(blob)}});
      keepLostAside(persistence);
      persistence.store(*this, entry, callback);
    } catch (const std::exception& error) {
      isDone = _ok = _isWriting = false;
      if (persistence.hasEventListener(ERROR)) {
        persistence.dispatchEventWith(
            ERROR, false,
            rt::Value::object({{"message", error.what()}, {"errorID", ErrorUtils::errorId(error)}}));
      }
      logger.error("persist(): k=%s e=%s", _key, error);
      if (callback) callback(false);
    }
    _isWriting = false;
    return isDone;
  }

 private:
  StorePersistence& owner(const char* operation) const {
    if (!_persistence)
      throw APIError("%s(): called on invalid (already unregistered) persistence handle", operation);
    return *_persistence;
  }

  // What nobody could make sense of may still hold progress.
  void keepLostAside(StorePersistence& persistence) {
    constexpr int most = 9;
    if (!_lost) return;
    Store& store = *persistence._store;
    std::string aside = _key + ".bad";
    for (int i = 2; i <= most && store.hasValue(aside); ++i) aside = _key + ".bad" + std::to_string(i);
    logger.error("persist(): k=%s could not be recovered and is kept as %s", _key, aside);
    store.setValue(aside, std::exchange(_lost, {}));
  }

  StorePersistence* _persistence;
  Persistable* _source;
  rt::Weak<rt::Object> _object;
  bool _isObject;
  std::string _key;
  bool _ok = true;
  bool _isWriting = false;
  rt::Value _lost;
};

const rt::Class& StorePersistence::type() {
  static const rt::Class& type = service<StorePersistence, Store>("com.orvo.gs.persist.StorePersistence");
  return type;
}
RT_CLASS(StorePersistence)

StorePersistence::StorePersistence(rt::Ref<Store> store) : _store(std::move(store)) {}
StorePersistence::~StorePersistence() = default;

void StorePersistence::onCreated() {
  if (_store->initialized()) return;
  _store->once(GSEvent::STORAGE_INITIALIZED, *this, [this](rt::Event&) { recoverAll(); });
}

rt::Ref<PersistenceHandle> StorePersistence::registerSource(Persistable& source, std::string_view given) {
  std::string key(given.empty() ? source.persistableName() : given);
  if (key.empty()) throw APIError("an object without a name needs a key");
  auto found = _registry.find(key);
  if (found != _registry.end() && !found->second->isGone())
    throw APIError("key %s is already registered", key);
  auto handle = rt::make<Handle>(*this, source, key);
  _registry.insert_or_assign(std::move(key), handle);
  if (_store->initialized()) handle->recover(*_store);
  return handle;
}

void StorePersistence::recoverAll() {
  const Registry registry = _registry;
  for (const auto& [key, handle] : registry) handle->recover(*_store);
}

void StorePersistence::persist() {
  writeAll();
}

void StorePersistence::persist(std::string_view key) {
  requireRegistered(key);
  write(key);
}

bool StorePersistence::write(std::string_view key) {
  auto found = _registry.find(key);
  if (found == _registry.end()) return true;
  rt::Ref<Handle> handle = found->second;
  return handle->write();
}

bool StorePersistence::writeAll() {
  bool isDone = true;
  const Registry registry = _registry;
  for (const auto& [key, handle] : registry) isDone = write(key) && isDone;
  return isDone;
}

void StorePersistence::requireRegistered(std::string_view key) const {
  if (!isRegistered(key)) throw APIError("key %s is not registered", key);
}

void StorePersistence::unregister(PersistenceHandle& handle) {
  auto found = _registry.find(handle.key());
  if (found == _registry.end() || found->second.get() != &handle) return;
  found->second->end();
  _registry.erase(found);
}

void StorePersistence::store(PersistenceHandle& handle, const rt::Value& entry,
                             PersistenceHandle::Done callback) {
  _store->setValue(handle.key(), entry, std::move(callback));
}

}  // namespace gs
