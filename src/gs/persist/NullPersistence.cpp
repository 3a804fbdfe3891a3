#include "gs/persist/NullPersistence.h"

#include "gs/di/Service.h"

namespace gs {
namespace {

class NullHandle : public PersistenceHandle {
 public:
  explicit NullHandle(std::string_view key) : _key(key) {}
  bool ok() const override { return true; }
  const std::string& key() const override { return _key; }
  void persist(Done) override {}
  void unregister() override {}

 private:
  std::string _key;
};

}  // namespace

const rt::Class& NullPersistence::type() {
  static const rt::Class& type = service<NullPersistence>("com.orvo.gs.persist.NullPersistence");
  return type;
}
RT_CLASS(NullPersistence)

rt::Ref<PersistenceHandle> NullPersistence::registerSource(Persistable& source, std::string_view key) {
  return rt::make<NullHandle>(key.empty() ? source.persistableName() : key);
}

}  // namespace gs
