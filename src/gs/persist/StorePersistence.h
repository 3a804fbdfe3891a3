#pragma once

#include <map>
#include <string>
#include <string_view>

#include "gs/persist/InternalPersistence.h"
#include "gs/persist/Store.h"

namespace gs {

// Keeps objects in a store, each as an entry of the version "v" and the data "d". It writes at once.
class StorePersistence : public InternalPersistence {
 public:
  explicit StorePersistence(rt::Ref<Store> store);
  ~StorePersistence() override;

  rt::Ref<PersistenceHandle> registerSource(Persistable& source, std::string_view key = {}) override;
  using Persistence::persist;
  void persist() override;
  void persist(std::string_view key) override;
  void commit() override { _store->commit(); }
  bool saveNow() override { return _store->commit(); }
  void hurry() override { _store->hurry(); }
  bool isSupported() const override { return true; }
  void unregister(PersistenceHandle& handle) override;
  void store(PersistenceHandle& handle, const rt::Value& entry, PersistenceHandle::Done callback) override;

  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override;
  // Raises an APIError for a key that isn't registered.
  void requireRegistered(std::string_view key) const;
  bool isRegistered(std::string_view key) const { return _registry.contains(key); }
  // False when the object couldn't be written.
  bool write(std::string_view key);
  bool writeAll();

 private:
  class Handle;
  using Registry = std::map<std::string, rt::Ref<Handle>, std::less<>>;

  void recoverAll();

  rt::Ref<Store> _store;
  Registry _registry;
};

}  // namespace gs
