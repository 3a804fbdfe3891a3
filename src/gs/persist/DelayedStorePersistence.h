#pragma once

#include <set>

#include "gs/persist/StorePersistence.h"
#include "gs/system/SystemServices.h"

namespace gs {

// Writes on the next tick what was asked for in this one, each object once and all in one go, so that what
// changed together is saved together.
class DelayedStorePersistence : public StorePersistence {
 public:
  DelayedStorePersistence(rt::Ref<Store> store, rt::Ref<SystemServices> system)
      : StorePersistence(std::move(store)), _system(std::move(system)) {}

  using Persistence::persist;
  void persist() override;
  void persist(std::string_view key) override;
  bool saveNow() override;
  void hurry() override;

  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override;

 private:
  bool writeWaiting();
  void setTimer();

  rt::Ref<SystemServices> _system;
  std::set<std::string, std::less<>> _waiting;
  bool _isAllWaiting = false;
  SystemServices::TimerId _timer = 0;
};

}  // namespace gs
