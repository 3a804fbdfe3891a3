#pragma once

#include <functional>
#include <map>
#include <set>

#include "gs/cache/CacheManager.h"
#include "gs/cache/FileSystem.h"
#include "gs/persist/Persistence.h"
#include "gs/services/Configuration.h"
#include "gs/system/SystemServices.h"

namespace gs {

// The server's settings say whether there is a cache ("enabled"), how long something stays good ("timeout",
// in milliseconds) and how many bytes it may take ("maxUsage"): "cache" in "__gs". What wasn't read for the
// longest time makes room for others.
class LocalCacheManager : public CacheManager, public Persistable {
 public:
  static constexpr double DEFAULT_TIMEOUT = 604800000;
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  LocalCacheManager(rt::Ref<Configuration> configuration, rt::Ref<DeviceOnlyPersistence> persistence,
                    rt::Ref<SystemServices> system, rt::Ref<FileSystem> files);

  bool hasAsset(std::string_view key) const override;
  void getAsset(std::string_view key) override;
  void deleteAsset(std::string_view key) override;
  void cache(std::string_view key, const std::string& data) override;

  std::string_view persistableName() const override { return "com.orvo.gs.cache.LocalCacheManager"; }
  uint32_t persistableVersion() const override { return 1; }
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;
  rt::Value persist(std::string_view key) override;

 private:
  class LocalCacheAsset;
  using Keys = std::set<std::string, std::less<>>;
  using Done = std::function<void(const rt::Value& outcome)>;

  // "" for a key that names no file.
  static std::string fileOf(std::string_view key);
  void readSettings();
  void updateUsage();
  bool isFresh(std::string_view key) const;
  void tell(CacheEvent::Name event, std::string_view key, const rt::Value& error = {});
  void found(const std::string& key, const std::string& data);
  // Hears of the next outcome for that file, and of no other.
  void bindForFileEvent(const std::string& file, FileEvent::Name success, Done onSuccess,
                        FileEvent::Name failure, Done onFailure);
  void makeRoom();
  void save() { _persistence->persist(*this); }

  rt::Ref<Configuration> _configuration;
  rt::Ref<Persistence> _persistence;
  rt::Ref<SystemServices> _system;
  rt::Ref<FileSystem> _files;
  bool _enabled = false, _isMakingRoom = false;
  double _timeout = DEFAULT_TIMEOUT, _maxUsage = 0;
  double _currentUsage = 0, _highWaterMark = 0, _lowWaterMark = 0;
  // By key: "expireAt", "readAt" and "size".
  rt::Value _meta = rt::Value::object();
  std::map<std::string, rt::Ref<LocalCacheAsset>, std::less<>> _assets;
  // What an end of the game would leave half done.
  Keys _currentWrites, _currentDeletes;
};

}  // namespace gs
