/*
 * Keeps downloaded assets as files under "assets/", with their expiry, last reading and size in
 * _meta and the loaded ones in _assets. Orders go to the FileSystem, bindForFileEvent leads its
 * events back by path, and tell turns the outcome into a CacheEvent. Keys of open orders stand in
 * _currentWrites and _currentDeletes, which are persisted too, so that recover can clear up after
 * a run that was cut short. A write that would reach the high mark fails, and makeRoom then
 * deletes the assets read longest ago, down to the low mark.
 */
#include "gs/cache/LocalCacheManager.h"

#include <algorithm>

#include "gs/di/Service.h"
#include "runtime/core/Numbers.h"
#include "runtime/system/Http.h"

namespace gs {
namespace {

constexpr const char* NO_FILES = "FileSystem is currently disabled";
constexpr const char* FOLDER = "assets/";
// Signs that names of files have always had as they are.
constexpr std::string_view PLAIN = "!*'()";
// As file systems have it.
constexpr size_t LONGEST_NAME = 200;

rt::Value listOf(const std::set<std::string, std::less<>>& keys) {
  rt::Value list = rt::Value::list();
  for (const std::string& key : keys) list.push(key);
  return list;
}

}  // namespace

// Owns its data but holds the manager weakly, so it may outlive it: object() still answers then,
// del does nothing and ttl is -1.
class LocalCacheManager::LocalCacheAsset : public CacheAsset {
 public:
  LocalCacheAsset(LocalCacheManager& manager, std::string key, std::string data, rt::Value meta)
      : _manager(&manager), _key(std::move(key)), _data(std::move(data)), _meta(std::move(meta)) {}
  void del() override {
    if (_manager) _manager->deleteAsset(_key);
  }
  double ttl() const override {
    return _manager ? _meta["expireAt"].number() - _manager->_system->epochMilliseconds() : -1;
  }
  const std::string& object() const override { return _data; }

 private:
  rt::Weak<LocalCacheManager> _manager;
  const std::string _key, _data;
  const rt::Value _meta;
};

const rt::Class& LocalCacheManager::type() {
  static const rt::Class& type =
      service<LocalCacheManager, Configuration, DeviceOnlyPersistence, SystemServices, FileSystem>(
          "com.orvo.gs.cache.LocalCacheManager");
  return type;
}
RT_CLASS(LocalCacheManager)

LocalCacheManager::LocalCacheManager(rt::Ref<Configuration> configuration,
                                     rt::Ref<DeviceOnlyPersistence> persistence,
                                     rt::Ref<SystemServices> system, rt::Ref<FileSystem> files)
    : _configuration(std::move(configuration)),
      _persistence(std::move(persistence)),
      _system(std::move(system)),
      _files(std::move(files)) {
  _configuration->on<&LocalCacheManager::readSettings>(Configuration::CHANGE, *this);
  readSettings();
  _persistence->registerSource(*this);
}

// The limit counts the encoded name: "a b!" becomes "assets/a%20b!", while 70 spaces turn into 210
// signs and get no file. An empty key, or one of dots alone such as "..", would name a folder. All
// of these give an empty string, which cache refuses and deleteAsset takes as having no file.
std::string LocalCacheManager::fileOf(std::string_view key) {
  std::string name;
  for (const char letter : key)
    name += PLAIN.find(letter) == std::string_view::npos ? rt::percentEncode({&letter, 1})
                                                         : std::string(1, letter);
  if (name.size() > LONGEST_NAME || name.find_first_not_of('.') == std::string::npos) return {};
  return FOLDER + name;
}

// ---- Room

void LocalCacheManager::readSettings() {
  const rt::Value& settings = _configuration->data()["__gs"]["cache"];
  _enabled = static_cast<bool>(settings["enabled"]);
  _timeout = settings["timeout"] ? settings["timeout"].number() : DEFAULT_TIMEOUT;
  _maxUsage = settings["maxUsage"].number();
  if (!_files->enabled()) return;
  if (!_enabled) {
    // Gathered first, because deleteAsset changes _meta and _currentDeletes, which mustn't happen
    // while they are walked.
    Keys all = _currentWrites;
    all.insert(_currentDeletes.begin(), _currentDeletes.end());
    for (const auto& [key, meta] : _meta.members()) all.insert(key);
    for (const std::string& key : all) deleteAsset(key);
  }
  updateUsage();
  // What the cache holds counts as room, since it can be given up. With _maxUsage 1000, 400 bytes
  // available and 100 in use, the high mark is min(1000, 450) = 450 and the low one 360. Needs
  // updateUsage first.
  _highWaterMark = rt::rounded(std::min(_maxUsage, (_files->spaceAvailable() + _currentUsage) * 0.9));
  _lowWaterMark = rt::rounded(_highWaterMark * 0.8);
}

void LocalCacheManager::updateUsage() {
  _currentUsage = 0;
  for (const auto& [key, meta] : _meta.members()) _currentUsage += meta["size"].number();
}

// One after the other, until enough has gone.
void LocalCacheManager::makeRoom() {
  updateUsage();
  // Set before deleteAsset, which may reach tell before it returns; tell starts the next round
  // only if it finds this flag. The test of size() keeps min_element from an empty range.
  _isMakingRoom = _currentUsage > _lowWaterMark && _meta.size() > 0;
  if (!_isMakingRoom) return;
  const auto& all = _meta.members();
  const std::string oldest = std::min_element(all.begin(), all.end(), [](const auto& one, const auto& other) {
                               return one.second["readAt"].number() < other.second["readAt"].number();
                             })->first;
  deleteAsset(oldest);
}

// ---- Questions

bool LocalCacheManager::isFresh(std::string_view key) const {
  return _meta.has(key) && _meta[key]["expireAt"].number() >= _system->epochMilliseconds();
}

bool LocalCacheManager::hasAsset(std::string_view key) const {
  return _files->enabled() && isFresh(key) && _files->exists(fileOf(key));
}

void LocalCacheManager::tell(CacheEvent::Name event, std::string_view key, const rt::Value& error) {
  const auto asset = _assets.find(key);
  const bool hasAsset = event == CacheEvent::ASSET_FOUND || event == CacheEvent::ASSET_CACHE_SUCCESS;
  rt::Value data = rt::Value::object({{"key", key}});
  if (hasAsset && asset != _assets.end()) data.set("asset", asset->second);
  data.set("error", error);
  dispatchEventWith(event, false, data);
  const bool isDeleted =
      event == CacheEvent::ASSET_DELETE_SUCCESS || event == CacheEvent::ASSET_DELETE_FAILURE;
  // A failed deletion goes on as well: its key has left _meta, so the next round picks another.
  // The timer keeps rounds from nesting in each other when files are already missing and deletions
  // end at once.
  if (isDeleted && std::exchange(_isMakingRoom, false)) _system->setTimeout(*this, 0, [this] { makeRoom(); });
}

void LocalCacheManager::bindForFileEvent(const std::string& file, FileEvent::Name success, Done onSuccess,
                                         FileEvent::Name failure, Done onFailure) {
  // Listens for as long as the outcome hasn't come.
  const auto listener = rt::make<rt::EventDispatcher>();
  const auto listen = [&](FileEvent::Name event, Done done) {
    // Has to be in place before the order is given, since the FileSystem may send its event before
    // the call returns. Its events concern all files, hence the test of the path. The listener is
    // disposed of before the callback runs, which ends the wait for both outcomes and keeps later
    // orders for the same file from calling it again.
    _files->on(event, *listener,
               [self = rt::Weak<LocalCacheManager>(this), listener, file, done](rt::Event& outcome) {
                 if (outcome.data()["path"] != file) return;
                 // This ends with the listener.
                 const rt::Weak<LocalCacheManager> manager = self;
                 const Done call = done;
                 rt::Ref<rt::EventDispatcher>(listener)->dispose();
                 if (manager) call(outcome.data());
               });
  };
  listen(success, std::move(onSuccess));
  listen(failure, std::move(onFailure));
}

void LocalCacheManager::found(const std::string& key, const std::string& data) {
  rt::Value meta = _meta[key];
  // makeRoom chooses by readAt; reading doesn't put off expireAt. The data passed in count only
  // while no asset is loaded, so getAsset may give an empty string for one that is.
  meta.set("readAt", _system->epochMilliseconds());
  if (!_assets.contains(key)) _assets[key] = rt::make<LocalCacheAsset>(*this, key, data, meta);
  tell(CacheEvent::ASSET_FOUND, key);
  save();
}

void LocalCacheManager::getAsset(std::string_view name) {
  const std::string key(name), file = fileOf(key);
  if (!_files->enabled()) return tell(CacheEvent::ASSET_MISSING, key, NO_FILES);
  if (isFresh(key)) {
    if (_assets.contains(key)) return found(key, {});
    if (_files->exists(file)) {
      bindForFileEvent(
          file, FileEvent::FILE_READ_SUCCESS,
          [this, key](const rt::Value& outcome) {
            // The key may have been deleted while the file was being read; then it's a miss in
            // spite of the data.
            _meta.has(key) ? found(key, outcome["data"].text()) : tell(CacheEvent::ASSET_MISSING, key);
          },
          FileEvent::FILE_READ_FAILURE,
          [this, key](const rt::Value& outcome) {
            deleteAsset(key);
            tell(CacheEvent::ASSET_MISSING, key, outcome["error"]);
          });
      return _files->read(file);
    }
    // The file has gone without its record, which would otherwise still count in updateUsage.
    _meta.remove(key);
  }
  tell(CacheEvent::ASSET_MISSING, key);
}

void LocalCacheManager::deleteAsset(std::string_view name) {
  const std::string key(name), file = fileOf(key);
  if (!_files->enabled()) return tell(CacheEvent::ASSET_DELETE_FAILURE, key, NO_FILES);
  // Record and asset go before the file does, so a question in between already misses.
  _meta.remove(key);
  _assets.erase(key);
  if (file.empty() || !_files->exists(file)) {
    _currentDeletes.erase(key);
    return tell(CacheEvent::ASSET_DELETE_SUCCESS, key);
  }
  // Stays in the set if the deletion fails: persist then lists the key under "cd", and recover
  // tries again in a later run.
  _currentDeletes.insert(key);
  bindForFileEvent(
      file, FileEvent::FILE_DELETE_SUCCESS,
      [this, key](const rt::Value&) {
        _currentDeletes.erase(key);
        save();
        updateUsage();
        tell(CacheEvent::ASSET_DELETE_SUCCESS, key);
      },
      FileEvent::FILE_DELETE_FAILURE,
      [this, key](const rt::Value& outcome) {
        tell(CacheEvent::ASSET_DELETE_FAILURE, key, outcome["error"]);
      });
  _files->del(file);
}

void LocalCacheManager::cache(std::string_view name, const std::string& data) {
  const std::string key(name), file = fileOf(key);
  if (data.empty()) return tell(CacheEvent::ASSET_CACHE_FAILURE, key, "Object to be cached is Null");
  if (!_files->enabled()) return tell(CacheEvent::ASSET_CACHE_FAILURE, key, NO_FILES);
  if (file.empty()) return tell(CacheEvent::ASSET_CACHE_FAILURE, key, "There is no file of that name");
  // With a high mark of 450 and 400 in use, 49 bytes still fit and 50 don't. The room made here
  // helps later calls; this write isn't taken up again.
  if (_currentUsage + static_cast<double>(data.size()) >= _highWaterMark) {
    tell(CacheEvent::ASSET_CACHE_FAILURE, key, "FileSystem does not have enough space");
    return makeRoom();
  }
  _currentWrites.insert(key);
  bindForFileEvent(
      file, FileEvent::FILE_WRITE_SUCCESS,
      [this, key, data](const rt::Value& outcome) {
        // The lifetime starts when the write has ended, and only now does the key get a record, so
        // a half-written new file is never taken for fresh.
        const double now = _system->epochMilliseconds();
        _currentWrites.erase(key);
        const rt::Value meta =
            rt::Value::object({{"expireAt", now + _timeout}, {"readAt", now}, {"size", outcome["size"]}});
        _meta.set(key, meta);
        _assets[key] = rt::make<LocalCacheAsset>(*this, key, data, meta);
        tell(CacheEvent::ASSET_CACHE_SUCCESS, key);
        updateUsage();
        save();
      },
      FileEvent::FILE_WRITE_FAILURE,
      [this, key](const rt::Value& outcome) {
        // Drops an earlier record of the same key too, as its file may no longer be whole.
        // Listeners can hear of the deletion before they hear of the failed write.
        deleteAsset(key);
        _currentWrites.erase(key);
        tell(CacheEvent::ASSET_CACHE_FAILURE, key, outcome["error"]);
      });
  _files->write(file, data);
}

// ---- From run to run

void LocalCacheManager::recover(std::string_view, uint32_t storedVersion, const rt::Value& blob) {
  if (storedVersion < 1) return;
  _meta = blob["meta"].isObject() ? blob["meta"] : rt::Value::object();
  _currentWrites.clear();
  // Holds unfinished writes, open deletions and whatever expired between the runs. Collected
  // before deleting, as deleteAsset takes entries out of the _meta being walked.
  Keys gone;
  for (const char* half : {"cw", "cd"})
    for (const rt::Value& key : blob[half].items()) gone.insert(key.text());
  for (const auto& [key, meta] : _meta.members())
    if (meta["expireAt"].number() <= _system->epochMilliseconds()) gone.insert(key);
  for (const std::string& key : gone) deleteAsset(key);
  // The marks depend on the usage, which the recovered _meta has changed since the constructor
  // worked them out.
  readSettings();
}

rt::Value LocalCacheManager::persist(std::string_view) {
  return rt::Value::object(
      {{"meta", _meta}, {"cw", listOf(_currentWrites)}, {"cd", listOf(_currentDeletes)}});
}

}  // namespace gs
