/*
 * Keeps the whole store as one gzipped JSON object and rewrites all of it at each flush. load
 * tries the current file, then the former one, then the shared object, whose values it writes in
 * the present form. A change sets a short timer, or flushes at once in the background; flush
 * remembers a failure in _hasFailed, and activate tries again after one. The static readers need
 * no open store, which is how FileStore takes over an older save.
 */
#include "gs/persist/FileStoreV1.h"

#include "gs/core/GSEvent.h"
#include "gs/di/Service.h"
#include "runtime/core/Json.h"
#include "runtime/system/Compression.h"
#include "runtime/system/KeyValueFile.h"
#include "runtime/system/PackedValue.h"

namespace gs {
namespace {

constexpr const char *CURRENT = ".dat", *FORMER = ".bak", *UNFINISHED = ".new";
constexpr int LOW_STORAGE_MULTIPLIER = 2;
// Where a desktop kept it all before.
constexpr std::string_view SHARED_OBJECT = "com.orvo.gs.persist";

// Absent both for a missing file and for one that doesn't hold a JSON object; only the second is
// logged.
rt::Value readFile(const rt::Folder& folder, const std::string& file) {
  if (!folder.exists(file)) return {};
  rt::FileError error;
  const std::optional<std::string> packed = folder.read(file, &error);
  const std::optional<std::string> text = packed ? rt::gzipUnpack(*packed) : std::nullopt;
  rt::Value content = text ? rt::parseJson(*text) : rt::Value();
  if (content.isObject()) return content;
  getLogger("com.orvo.gs.store.FileStoreV1")
      .error("Unable to read %s: %s", file, error.text.empty() ? "it is damaged" : error.text);
  return {};
}

}  // namespace

const rt::Class& FileStoreV1::type() {
  static const rt::Class& type =
      service<FileStoreV1, Environment, SystemServices, Runtime>("com.orvo.gs.store.FileStoreV1");
  return type;
}
RT_CLASS(FileStoreV1)

FileStoreV1::FileStoreV1(rt::Ref<Environment> environment, rt::Ref<SystemServices> system,
                         rt::Ref<Runtime> runtime)
    : AbstractStore(environment, &Current::debug()),
      _system(std::move(system)),
      _folder(runtime->system.data),
      _name(environment->qualify(NAME)),
      _sharedName(environment->qualify(SHARED_OBJECT)) {}

void FileStoreV1::onCreated() {
  _system->on<&FileStoreV1::activate>(SystemEvent::ACTIVATE, *this);
  for (SystemEvent::Name leaving : SystemEvent::LEAVING) _system->on<&FileStoreV1::leave>(leaving, *this);
  initStore(load());
}

void FileStoreV1::onDispose() {
  commit();
  AbstractStore::onDispose();
}

// An unfinished ".new" doesn't count, since load and readSaved don't look at it.
bool FileStoreV1::isThere(const rt::Folder& folder, const std::string& name) {
  return folder.exists(name + CURRENT) || folder.exists(name + FORMER);
}

rt::Value FileStoreV1::readSaved(const rt::Folder& folder, const std::string& name) {
  rt::Value content = readFile(folder, name + CURRENT);
  return content.isObject() ? content : readFile(folder, name + FORMER);
}

AbstractStore::Values FileStoreV1::load() {
  rt::Value content = readFile(_folder, _name + CURRENT);
  if (content.isAbsent()) {
    content = readFile(_folder, _name + FORMER);
    // Takes the place of the missing or damaged current file. Left in place, a damaged one would
    // be renamed over this good copy by the next write.
    if (content.isObject()) _folder.rename(_name + FORMER, _name + CURRENT);
  }
  if (content.isObject()) {
    Values kept;
    for (const auto& [key, value] : content.members()) kept.emplace(key, rt::packValue(value));
    return kept;
  }
  rt::KeyValueFile shared(_folder, _sharedName);
  // Straight into the map, because write takes its content from there; initStore gets the same
  // values back from the return below.
  for (const auto& [key, value] : shared.values().members()) values().emplace(key, rt::packValue(value));
  rt::FileError error;
  if (values().empty()) return {};
  // The shared object is emptied only once the new file stands. After a failure it stays for the
  // next start, and this run still goes on with its values.
  if (write(error)) {
    shared.clear();
    shared.flush();
  } else {
    _logger.error("Unable to migrate object store. Keeping old store");
  }
  return std::move(values());
}

// ---- Writing

bool FileStoreV1::commit() {
  flush();
  return !_hasFailed;
}

void FileStoreV1::leave() {
  _isInBackground = true;
  flush();
}

void FileStoreV1::activate() {
  _isInBackground = false;
  if (_hasFailed) flush();
}

void FileStoreV1::didUpdateStore(std::string_view) {
  if (_isInBackground) return flush();
  const double now = _system->runtimeInMilliseconds();
  // Each change moves the flush by 100 ms until the burst is 5000 ms old. A change at 4960 sets it
  // to 5060, and one at 5040 leaves it there.
  if (_burstStart && now - *_burstStart >= FLUSH_DELAY_MAX && _timer) {
    _logger.warn("flush() has been called multiple times and flush delay has been exceed its max time");
    return;
  }
  if (!_burstStart) _burstStart = now;
  _system->clearTimeout(_timer);
  _timer = _system->setTimeout(*this, FLUSH_DELAY, [this] { flush(); });
}

void FileStoreV1::flush() {
  _system->clearTimeout(std::exchange(_timer, 0));
  _burstStart.reset();
  rt::FileError error;
  if (write(error)) {
    // STORAGE_AVAILABLE answers an earlier failure, so an ordinary flush sends nothing. The log
    // below gets the first failure of a row, while STORAGE_FAILURE goes out for each.
    if (std::exchange(_hasFailed, false)) dispatchEventWith(GSEvent::STORAGE_AVAILABLE);
    return;
  }
  if (!std::exchange(_hasFailed, true))
    _logger.error("Unable to write to store (%s bytes available): %s", _folder.freeSpace(), error.text);
  dispatchEventWith(GSEvent::STORAGE_FAILURE);
}

// One of the two files is whole at any time.
bool FileStoreV1::write(rt::FileError& error) {
  rt::Value content = rt::Value::object();
  for (const auto& [key, value] : values()) content.set(key, rt::unpackValue(value).value_or(nullptr));
  // The new content is complete under ".new" before the other two are touched. If it all stops
  // between the two renames, ".dat" is missing and load goes on with ".bak".
  if (!_folder.write(_name + UNFINISHED, rt::gzipPack(rt::writeJson(content)), &error)) return false;
  if (_folder.exists(_name + CURRENT)) {
    // Before the rename, since it measures the file under its current name.
    checkSpace();
    if (!_folder.rename(_name + CURRENT, _name + FORMER, &error)) return false;
  }
  return _folder.rename(_name + UNFINISHED, _name + CURRENT, &error);
}

// Told once, until there is more again.
void FileStoreV1::checkSpace() {
  // With a current file of 3 MB the need is 6 MB. At 5 MB free the event goes out and 5 is
  // remembered; at 6 MB it stays quiet, and at 7 MB the memory is reset, so a later fall to 6 MB
  // is told again.
  const int64_t free = _folder.freeSpace(), need = _folder.size(_name + CURRENT) * LOW_STORAGE_MULTIPLIER;
  if (_lowSpace) {
    if (free > *_lowSpace && free > need) _lowSpace.reset();
  } else if (free <= need) {
    _lowSpace = free;
    dispatchEventWith(GSEvent::STORAGE_LOW);
  }
}

}  // namespace gs
