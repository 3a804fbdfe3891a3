#pragma once

#include "app/Record.h"
#include "gs/persist/Persistence.h"

namespace match {

template <class Record>
concept HAS_FIELDS = requires {
  Record::fields();
};

// A record of the game that is kept from one run to the next, field by field:
//
//   class GameSetting : public AbstractPersistableObject<GameSetting>
//
// with its `fields()`, or its own `persist` and `recover`, and, as KEY, the name under which it is kept. That
// name stands in files on players' devices, so it never follows a renaming. Nothing is kept before `keepIn`
// or without services.
template <class Record>
class AbstractPersistableObject : public rt::Object, public gs::Persistable {
 public:
  // Brings back what was kept. For a whole object, since that may happen inside the call.
  void keepIn(gs::Persistence& persistence) {
    _persistence = &persistence;
    persistence.registerSource(*this);
  }
  bool isKept() const { return static_cast<bool>(_persistence); }
  void store() {
    if (_persistence && _persistence_enabled) _persistence->persist(*this);
  }

  // Waits until the disk has it: for what the player has paid for. False when it hasn't.
  bool storeNow() {
    store();
    if (!_persistence) return false;
    const bool isSaved = _persistence->saveNow();
    if (!isSaved) rt::logError(Record::KEY, " couldn't be saved");
    return isSaved;
  }

  std::string_view persistableName() const override { return Record::KEY; }
  uint32_t persistableVersion() const override { return 0; }
  void recover(std::string_view /*key*/, uint32_t /*storedVersion*/, const rt::Value& blob) override {
    if constexpr (HAS_FIELDS<Record>) fillRecord(static_cast<Record&>(*this), blob);
  }
  rt::Value persist(std::string_view /*key*/) override {
    if constexpr (HAS_FIELDS<Record>) return recordObject(static_cast<const Record&>(*this));
    return {};
  }

 protected:
  // Off: what was kept still comes back, but nothing is written any more.
  bool _persistence_enabled = true;

 private:
  rt::Weak<gs::Persistence> _persistence;
};

}  // namespace match
