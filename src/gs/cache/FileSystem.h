#pragma once

#include "gs/core/Logger.h"
#include "gs/system/Runtime.h"
#include "runtime/core/EventDispatcher.h"

namespace gs {

// How something ended that was asked of a file. The data are its "path", its "size" and its "data", or why
// not: "error".
struct FileEvent {
  using Name = std::string_view;
  static constexpr Name FILE_READ_SUCCESS = "gsFileReadSuccess", FILE_READ_FAILURE = "gsFileReadFailure",
                        FILE_WRITE_SUCCESS = "gsFileWriteSuccess", FILE_WRITE_FAILURE = "gsFileWriteFailure",
                        FILE_DELETE_SUCCESS = "gsFileDeleteSuccess",
                        FILE_DELETE_FAILURE = "gsFileDeleteFailure";
};

// Files in the app's own folder. Nobody waits for them: each order ends in one FileEvent, and some do before
// the call returns.
class FileSystem : public rt::EventDispatcher {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.file.FileSystem";

  // Web pages have none.
  virtual bool enabled() const = 0;
  // In bytes; what is free leaves out a reserve, and is below 0 when less than that is free.
  virtual double size() const = 0;
  virtual double spaceAvailable() const = 0;
  virtual bool exists(std::string_view path) const = 0;
  virtual void del(std::string_view path) = 0;
  virtual void read(std::string_view path) = 0;
  virtual void write(std::string_view path, const std::string& data) = 0;
};

class AIRFileSystem : public FileSystem {
 public:
  static constexpr double DISK_SPACE_MIN = 100000000;
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  explicit AIRFileSystem(rt::Ref<Runtime> runtime);

  bool enabled() const override { return _isEnabled; }
  double size() const override;
  double spaceAvailable() const override;
  bool exists(std::string_view path) const override;
  void del(std::string_view path) override;
  void read(std::string_view path) override;
  void write(std::string_view path, const std::string& data) override;

 private:
  void fail(FileEvent::Name event, std::string_view path, const std::string& reason);
  rt::Folder::Done telling(FileEvent::Name success, FileEvent::Name failure);

  rt::Ref<Runtime> _runtime;
  const bool _isEnabled;
};

}  // namespace gs
