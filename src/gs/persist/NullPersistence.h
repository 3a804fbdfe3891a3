#pragma once

#include "gs/persist/Persistence.h"

namespace gs {

// Keeps nothing: every object has its defaults at each start.
class NullPersistence : public MandatoryPersistence {
 public:
  rt::Ref<PersistenceHandle> registerSource(Persistable& source, std::string_view key = {}) override;
  using Persistence::persist;
  void persist() override {}
  void persist(std::string_view) override {}
  void commit() override {}
  bool saveNow() override { return true; }
  bool isSupported() const override { return false; }

  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
};

}  // namespace gs
