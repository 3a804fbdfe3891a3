/*
 * Turns orders for files in the runtime's data folder into FileEvents. del, read and write pass
 * the path on together with a callback from telling, which dispatches the success or the failure
 * event once the outcome is there. On the web _isEnabled is false for good: orders then fail
 * before the call returns, and both sizes are 0.
 */
#include "gs/cache/FileSystem.h"

#include "gs/di/Service.h"
#include "gs/system/PlatformUtils.h"

namespace gs {
namespace {

constexpr const char* DISABLED = "FileSystem not enabled";

}  // namespace

const rt::Class& AIRFileSystem::type() {
  static const rt::Class& type = service<AIRFileSystem, Runtime>("com.orvo.gs.file.AIRFileSystem");
  return type;
}
RT_CLASS(AIRFileSystem)

AIRFileSystem::AIRFileSystem(rt::Ref<Runtime> runtime)
    : _runtime(std::move(runtime)), _isEnabled(PlatformUtils::getPlatform() != PlatformUtils::PLATFORM_WEB) {}

double AIRFileSystem::size() const {
  return _isEnabled ? static_cast<double>(_runtime->system.data.size()) : 0;
}

double AIRFileSystem::spaceAvailable() const {
  // Isn't cut off at 0: with 250,000,000 bytes free this gives 150,000,000, with 40,000,000 it
  // gives -60,000,000.
  return _isEnabled ? static_cast<double>(_runtime->system.data.freeSpace()) - DISK_SPACE_MIN : 0;
}

bool AIRFileSystem::exists(std::string_view path) const {
  return _isEnabled && _runtime->system.data.exists(path);
}

void AIRFileSystem::fail(FileEvent::Name event, std::string_view path, const std::string& reason) {
  dispatchEventWith(event, false, rt::Value::object({{"path", path}, {"size", 0}, {"error", reason}}));
}

rt::Folder::Done AIRFileSystem::telling(FileEvent::Name success, FileEvent::Name failure) {
  // The names are views of the constants in FileEvent, so they still hold when the outcome comes,
  // long after this call has returned.
  return [this, success, failure](const rt::FileOutcome& outcome) {
    if (!outcome.isDone()) return fail(failure, outcome.name, outcome.error.text);
    dispatchEventWith(
        success, false,
        rt::Value::object({{"path", outcome.name}, {"size", outcome.size}, {"data", outcome.bytes}}));
  };
}

void AIRFileSystem::del(std::string_view path) {
  if (!_isEnabled) return fail(FileEvent::FILE_DELETE_FAILURE, path, DISABLED);
  // A file that isn't there counts as deleted, and the event goes out before del returns: whoever
  // wants to hear it must listen before calling.
  if (!exists(path)) {
    dispatchEventWith(FileEvent::FILE_DELETE_SUCCESS, false,
                      rt::Value::object({{"path", path}, {"size", 0}}));
    return;
  }
  _runtime->system.data.removeLater(path, *this,
                                    telling(FileEvent::FILE_DELETE_SUCCESS, FileEvent::FILE_DELETE_FAILURE));
}

void AIRFileSystem::read(std::string_view path) {
  if (!_isEnabled) return fail(FileEvent::FILE_READ_FAILURE, path, DISABLED);
  _runtime->system.data.readLater(path, *this,
                                  telling(FileEvent::FILE_READ_SUCCESS, FileEvent::FILE_READ_FAILURE));
}

void AIRFileSystem::write(std::string_view path, const std::string& data) {
  if (!_isEnabled) return fail(FileEvent::FILE_WRITE_FAILURE, path, DISABLED);
  _runtime->system.data.writeLater(path, data, *this,
                                   telling(FileEvent::FILE_WRITE_SUCCESS, FileEvent::FILE_WRITE_FAILURE));
}

}  // namespace gs
