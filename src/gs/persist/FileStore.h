#pragma once

#include <optional>
#include <vector>

#include "gs/core/Logger.h"
#include "gs/persist/AbstractStore.h"
#include "gs/system/Runtime.h"
#include "gs/system/SystemServices.h"
#include "runtime/system/SavedFiles.h"

namespace gs {

// The store of a phone, a tablet or a desktop: one compressed file a key. What has changed is written
// together, a second after the last change, by a thread; the frame only packs the values. Who can't go on
// before it is safe calls `commit`.
//
// What an older release has kept (FileStoreV1) is taken over once: all of it in one save, together with the
// mark that says so, and only by a player who hasn't begun anew.
//
// On a full disk it stops ("gsStorageFailure", "gsStoreDeactivated") and tries again when the game comes back
// to the front, and every half a minute.
class FileStore : public AbstractStore {
 public:
  static constexpr int FLUSH_DELAY = 1000;
  static constexpr int FLUSH_DELAY_MAX = 5000;
  static constexpr int RETRY_DELAY = 30000;
  static constexpr std::string_view FOLDER = "store";
  static constexpr std::string_view MIGRATION_STATUS = "migrationStatus";

  // What the game's own store has kept under that key, while it isn't open; absent for nothing.
  static rt::Value readSaved(const rt::AppFolder& data, std::string_view key);

  FileStore(rt::Ref<Environment> environment, rt::Ref<SystemServices> system, rt::Ref<Runtime> runtime);

  bool hasValue(std::string_view key) override;
  rt::Value getValue(std::string_view key) override;
  void setValue(std::string_view key, const rt::Value& value, Done callback = {}) override;
  void delValue(std::string_view key, Done callback = {}) override;
  void clear() override;
  bool commit() override;
  void hurry() override {
    if (!_isDeactivated) save();
  }

  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override;
  void onDispose() override;
  void didUpdateStore(std::string_view key) override;

 private:
  using Keys = std::map<std::string, std::vector<Done>, std::less<>>;

  Values takeOver();
  bool isEmpty() const;
  void leave();
  void activate();
  void flush();
  void save();
  void awaitSave();
  void onSaved(const rt::SavedFiles::Save& saved);
  void invokeCallbacks(const std::vector<Done>& callbacks, bool success);
  void deactivate(const rt::FileError& error);
  void reactivate();
  void retryLater();
  void setTimer(double delay);

  rt::Ref<SystemServices> _system;
  Logger _logger;
  ErrorContext _context;
  const rt::AppFolder& _data;
  const std::string _olderName;
  rt::SavedFiles _files;
  // What the disk doesn't have yet, and what is on its way there, with who waits for it.
  Keys _dirty, _saving;
  SystemServices::TimerId _timer = 0, _retryTimer = 0;
  std::optional<double> _burstStart;
  bool _isInBackground = false;
  bool _isDeactivated = false;
  bool _isLastSaved = true;
};

}  // namespace gs
