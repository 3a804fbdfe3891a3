#pragma once

#include <optional>

#include "gs/core/Logger.h"
#include "gs/persist/AbstractStore.h"
#include "gs/system/Runtime.h"
#include "gs/system/SystemServices.h"

namespace gs {

// The store of older releases, which holds everything in one file, "gs-persist.dat", and the save before it
// in "gs-persist.bak". FileStore takes over what it finds there; a descriptor may still ask for this one.
class FileStoreV1 : public AbstractStore {
 public:
  static constexpr std::string_view NAME = "gs-persist";
  static constexpr int FLUSH_DELAY = 100;
  static constexpr int FLUSH_DELAY_MAX = 5000;

  FileStoreV1(rt::Ref<Environment> environment, rt::Ref<SystemServices> system, rt::Ref<Runtime> runtime);

  // All that such a store has kept under that name, in the newest file that can be read; absent for nothing.
  static rt::Value readSaved(const rt::Folder& folder, const std::string& name);
  static bool isThere(const rt::Folder& folder, const std::string& name);

  bool commit() override;

  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override;
  void onDispose() override;
  void didUpdateStore(std::string_view key) override;

 private:
  Values load();
  void leave();
  void activate();
  void flush();
  bool write(rt::FileError& error);
  void checkSpace();

  rt::Ref<SystemServices> _system;
  rt::AppFolder& _folder;
  const std::string _name, _sharedName;
  SystemServices::TimerId _timer = 0;
  std::optional<double> _burstStart;
  // What was free when it was told that this is little.
  std::optional<int64_t> _lowSpace;
  bool _isInBackground = false, _hasFailed = false;
  Logger _logger{"com.orvo.gs.store.FileStoreV1"};
};

}  // namespace gs
