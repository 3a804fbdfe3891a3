/*
 * Keeps one file a key and writes the changed keys in batches. A change goes into the map and its
 * key into _dirty, and didUpdateStore sets a timer; save then moves _dirty to _saving and hands
 * the packed bytes to _files, and awaitSave polls until onSaved has told the callbacks and put
 * failed keys back into _dirty. Reading works on demand: hasValue brings a file into the map when
 * its key is first asked for. commit takes the same path but waits for the result.
 */
#include "gs/persist/FileStore.h"

#include <algorithm>

#include "gs/core/GSEvent.h"
#include "gs/di/Service.h"
#include "gs/persist/FileStoreV1.h"
#include "runtime/core/Failure.h"
#include "runtime/system/PackedValue.h"

namespace gs {
namespace {

// That the older save has been taken over stays true for a store that was cleared.
constexpr const char* keptFile = "migrationStatus.dat";

}  // namespace

const rt::Class& FileStore::type() {
  static const rt::Class& type =
      service<FileStore, Environment, SystemServices, Runtime>("com.orvo.gs.store.FileStore");
  return type;
}
RT_CLASS(FileStore)

rt::Value FileStore::readSaved(const rt::AppFolder& data, std::string_view key) {
  rt::SavedFiles files(data.path() + '/' + std::string(FOLDER), keptFile);
  const std::optional<std::string> bytes = files.read(rt::fileNameOf(key));
  return bytes ? rt::unpackValue(*bytes).value_or(rt::Value()) : rt::Value();
}

// Members are built in the order of their declaration, so _logger must stay declared before
// _context, and _data before _files, which takes its path from there.
FileStore::FileStore(rt::Ref<Environment> environment, rt::Ref<SystemServices> system,
                     rt::Ref<Runtime> runtime)
    : AbstractStore(environment, &Current::debug()),
      _system(std::move(system)),
      _logger("com.orvo.gs.store.FileStore"),
      _context(_logger, [this] { return sprintf("diskFree=%s", _files.folder().freeSpace()); }),
      _data(runtime->system.data),
      _olderName(environment->qualify(FileStoreV1::NAME)),
      _files(_data.path() + '/' + environment->qualify(FOLDER), keptFile) {}

void FileStore::onCreated() {
  _system->on<&FileStore::activate>(SystemEvent::ACTIVATE, *this);
  for (SystemEvent::Name leaving : SystemEvent::LEAVING) {
    _system->on<&FileStore::leave>(leaving, *this);
  }
  initStore(takeOver());
  // What takeOver marks as due has no timer of its own, since initStore takes the values without a
  // call to setValue. If initStore has cleared the store, the mark was set anew there and is saved
  // here as well.
  if (_dirty.contains(MIGRATION_STATUS)) save();
}

AbstractStore::Values FileStore::takeOver() {
  // The file of the migration mark outlives a clear and counts for isEmpty, so a player who has
  // begun anew doesn't get the older save back.
  if (!FileStoreV1::isThere(_data, _olderName) || !isEmpty()) return {};
  const rt::Value older = FileStoreV1::readSaved(_data, _olderName);
  if (older.isAbsent()) return {};
  Values values;
  for (const auto& [key, value] : older.members()) {
    // Its server may have moved since, and that is no reason to begin anew.
    if (key == IDENTIFIERS || key == RESET_SENTRY) continue;
    values.emplace(key, rt::packValue(value));
  }
  values.emplace(MIGRATION_STATUS, rt::packValue(true));
  // Indexing makes an entry without callbacks, which is enough to make the key due.
  for (const auto& [key, value] : values) _dirty[key];
  _logger.info("The store of an older release is taken over");
  return values;
}

bool FileStore::isEmpty() const {
  return std::ranges::none_of(_files.folder().list(),
                              [](const std::string& file) { return file.ends_with(".dat"); });
}

void FileStore::onDispose() {
  commit();
  _files.handOver();
  AbstractStore::onDispose();
}

// Loads as well as asks: a file that can be unpacked goes into the map, where getValue then finds
// it.
bool FileStore::hasValue(std::string_view key) {
  if (AbstractStore::hasValue(key)) return true;
  // Taken away, though its file may still be there.
  if (_dirty.contains(key) || _saving.contains(key)) return false;
  const std::string file = rt::fileNameOf(key);
  // One that can't be understood makes room for its copy.
  for (int i = 0; i < 2; ++i) {
    std::optional<std::string> bytes = _files.read(file);
    if (!bytes) return false;
    if (rt::unpackValue(*bytes)) {
      values().emplace(key, std::move(*bytes));
      return true;
    }
    _files.keepAside(file);
  }
  return false;
}

rt::Value FileStore::getValue(std::string_view key) {
  return hasValue(key) ? AbstractStore::getValue(key) : rt::Value(nullptr);
}

void FileStore::setValue(std::string_view key, const rt::Value& value, Done callback) {
  // Two calls for one key before the next save share one write of the later value, and both
  // callbacks hear of it.
  std::vector<Done>& waiting = _dirty[std::string(key)];
  if (callback) waiting.push_back(std::move(callback));
  AbstractStore::setValue(key, value);
}

void FileStore::delValue(std::string_view key, Done callback) {
  // The entry tells hasValue that the key is gone while its file still exists, and makes save hand
  // over the key without bytes.
  _dirty[std::string(key)];
  AbstractStore::delValue(key, std::move(callback));
}

void FileStore::clear() {
  _logger.error("Clearing Store Files That Are Saved On Disk");
  // Asked before the files and the map are emptied. The finish and update below settle a save in
  // progress first, so keys that onSaved puts back into _dirty are dropped with the rest.
  const bool isMigrated = hasValue(MIGRATION_STATUS);
  _files.finish();
  _files.update();
  _files.clear();
  _dirty.clear();
  AbstractStore::clear();
  if (isMigrated) setValue(MIGRATION_STATUS, true);
}

// The first finish and update end a save in progress, because save only sets a timer while _saving
// holds keys. Keys that failed there are due again and go with the new save, which the second pair
// waits for. With nothing due, the result is that of the last save.
bool FileStore::commit() {
  _files.finish();
  _files.update();
  save();
  _files.finish();
  _files.update();
  _logger.info("Forced committing changes to store files");
  return _isLastSaved;
}

void FileStore::didUpdateStore(std::string_view) {
  // Nobody knows how long the system lets the game run there; what changes in one step still goes together.
  if (_isInBackground) return setTimer(0);
  const double now = _system->runtimeInMilliseconds();
  // Each change moves the timer until the burst is 5000 ms old. After changes at 0 and 900 ms the
  // flush is due at 1900; in a steady stream, one at 4900 sets it to 5900, and one at 5000 leaves
  // it there.
  if (_burstStart && now - *_burstStart >= FLUSH_DELAY_MAX && _timer) {
    _logger.debug("flush() has been called multiple times and flush delay has exceeded its max time");
    return;
  }
  setTimer(FLUSH_DELAY);
  if (!_burstStart) _burstStart = now;
}

void FileStore::setTimer(double delay) {
  _system->clearTimeout(_timer);
  _timer = _system->setTimeout(*this, delay, [this] { flush(); });
}

void FileStore::leave() {
  // Several events count as leaving; only the first of them commits.
  if (std::exchange(_isInBackground, true)) return;
  commit();
}

void FileStore::activate() {
  if (!std::exchange(_isInBackground, false) || !_isDeactivated) return;
  // Not flush, which refuses to write while the store is deactivated.
  save();
}

void FileStore::flush() {
  _timer = 0;
  if (_isDeactivated) {
    _logger.warn(
        "Attempting to save when our store is in failure (no write) mode, player should have been warned");
    return;
  }
  save();
}

void FileStore::save() {
  _system->clearTimeout(std::exchange(_timer, 0));
  _burstStart.reset();
  // One batch at a time, since _saving has room for one and onSaved matches its keys with the
  // changes by position.
  if (!_saving.empty()) return setTimer(0);
  if (_dirty.empty()) return;
  _system->clearTimeout(std::exchange(_retryTimer, 0));
  // _saving is empty here, so _dirty becomes empty and collects what changes while this batch is
  // written.
  _saving.swap(_dirty);
  std::vector<rt::SavedFiles::Change> changes;
  for (const auto& [key, waiting] : _saving) {
    auto found = values().find(key);
    std::optional<std::string> bytes;
    if (found != values().end()) bytes = found->second;
    changes.push_back({rt::fileNameOf(key), std::move(bytes), {}});
  }
  _files.save(std::move(changes), *this, [this](const rt::SavedFiles::Save& saved) { onSaved(saved); });
  awaitSave();
}

void FileStore::awaitSave() {
  _system->setTimeout(*this, 0, [this] {
    _files.update();
    if (!_saving.empty()) awaitSave();
  });
}

void FileStore::onSaved(const rt::SavedFiles::Save& saved) {
  using Kind = rt::FileError::Kind;
  const bool isNothingSaved = saved.error.kind != Kind::none;
  _isLastSaved = !isNothingSaved;
  // In the order of the keys, as they were handed over.
  Keys keys;
  keys.swap(_saving);
  auto change = saved.changes.begin();
  for (auto& [key, waiting] : keys) {
    // The iterator moves on only when the save as a whole went through. With keys "a" and "b" of
    // which "b" fails, the callbacks of "a" get true, those of "b" get false, and "b" alone is due
    // again.
    const bool success = !isNothingSaved && (change++)->error.kind == Kind::none;
    invokeCallbacks(waiting, success);
    if (success) continue;
    _isLastSaved = false;
    // It stays due, and those who wait hear of the next attempt too.
    std::vector<Done>& next = _dirty[key];
    // In front, so they are called before those that setValue has added during the save.
    next.insert(next.begin(), waiting.begin(), waiting.end());
  }
  // Only a save that failed as a whole deactivates the store. A single failed key just waits for
  // the retry, and doesn't keep a deactivated store from being reactivated.
  if (isNothingSaved) {
    deactivate(saved.error);
  } else if (_isDeactivated) {
    reactivate();
  }
  if (!_isLastSaved) retryLater();
}

void FileStore::invokeCallbacks(const std::vector<Done>& callbacks, bool success) {
  for (const Done& callback : callbacks) {
    // Without the catch, one throwing callback would end onSaved, and the keys after it would be
    // neither told nor put back.
    try {
      callback(success);
    } catch (const std::exception& error) {
      _logger.error("Error in callback: %s", error);
    }
  }
}

void FileStore::deactivate(const rt::FileError& error) {
  _context.push("writeStore(%s)", error.text);
  _context.report("deactivating");
  _context.pop();
  dispatchEventWith(GSEvent::STORAGE_FAILURE);
  // STORAGE_FAILURE goes out at each failed save, STORE_DEACTIVATED only at the first until the
  // store is reactivated.
  if (std::exchange(_isDeactivated, true)) return;
  _logger.error("Store was deactivated");
  dispatchEventWith(GSEvent::STORE_DEACTIVATED);
}

void FileStore::reactivate() {
  _isDeactivated = false;
  _logger.warn("Store was reactivated");
  dispatchEventWith(GSEvent::STORE_REACTIVATED);
}

void FileStore::retryLater() {
  _system->clearTimeout(_retryTimer);
  _retryTimer = _system->setTimeout(*this, RETRY_DELAY, [this] {
    _retryTimer = 0;
    save();
  });
}

}  // namespace gs
