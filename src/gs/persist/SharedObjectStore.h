#pragma once

#include "gs/core/Logger.h"
#include "gs/persist/AbstractStore.h"
#include "gs/system/Runtime.h"
#include "runtime/system/KeyValueFile.h"

namespace gs {

// The store of a desktop where the library is at home by itself: one small file, written with each change. A
// change that doesn't reach the disk fails.
class SharedObjectStore : public AbstractStore {
 public:
  static constexpr std::string_view NAME = "com.orvo.gs.persist";
  static constexpr int MAX_FLUSH_ERROR_LOG = 2;

  SharedObjectStore(rt::Ref<Environment> environment, rt::Ref<Runtime> runtime);

  bool commit() override;

  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override;
  void didUpdateStore(std::string_view key) override;

 private:
  void flush();
  std::string diagnosis();

  rt::Ref<Runtime> _runtime;
  rt::KeyValueFile _sharedObject;
  int _flushErrors = 0;
  Logger _logger{"com.orvo.gs.store.SharedObjectStore"};
};

}  // namespace gs
