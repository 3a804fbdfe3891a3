#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Value.h"
#include "runtime/core/Xml.h"

namespace rt {

// Why a file could not be read or written, in a text that names the file and, in a broken one, the place.
// Operations take one to fill; an error that nobody takes goes to the log.
struct FileError {
  enum class Kind { none, missing, refused, full, broken };
  Kind kind = Kind::none;
  std::string text;
};

// How something that was asked of a file for later has ended. `bytes` is what was read or written, `size` the
// file's size, for a removed file the one it had.
struct FileOutcome {
  std::string name;
  std::string bytes;
  int64_t size = 0;
  FileError error;
  bool isDone() const { return error.kind == FileError::Kind::none; }
};

// A folder that the game reads from. Names are relative, with "/" between folders; a name that would lead out
// of the folder is refused. What is asked for later is done by a thread of its own, in order; every other
// operation on the same file waits for it, so that nobody reads or overwrites what is half done.
class Folder {
 public:
  using Done = std::function<void(const FileOutcome&)>;

  explicit Folder(std::string path);
  ~Folder();

  // Where the game's own files lie: the given path, else what the variable says, else "content" beside the
  // program or one folder up.
  static std::string findContent(std::string_view given, const char* variable);

  const std::string& path() const { return _path; }
  // For libraries that open files themselves; "" when the name leads out.
  std::string pathOf(std::string_view name) const;

  bool exists(std::string_view name) const;
  // In bytes, of a file or of all that a folder holds; 0 when there is none.
  int64_t size(std::string_view name = {}) const;
  // What a folder holds, sorted as text; names of folders end in "/".
  std::vector<std::string> list(std::string_view name = {}) const;

  std::optional<std::string> read(std::string_view name, FileError* error = nullptr) const;
  // Absent when the file can't be read or isn't JSON.
  Value readJson(std::string_view name, FileError* error = nullptr) const;
  std::optional<XmlElement> readXml(std::string_view name, FileError* error = nullptr) const;
  void readLater(std::string_view name, Object& owner, Done done);

  // Tells of what has been done meanwhile; once a frame.
  void update();
  // Waits until all that was asked for has been done. Outcomes still come with `update`.
  void finish();

 protected:
  struct Queue;
  enum class Action { read, write, remove };
  void doLater(Action action, std::string_view name, std::string bytes, Object& owner, Done done);
  void waitFor(std::string_view name) const;

 private:
  std::string _path;
  std::unique_ptr<Queue> _queue;
};

// The folder that holds what the player has achieved. A file is written whole under another name, checked,
// brought to the disk and only then put in the old one's place: whatever happens on the way, one of the two
// is there.
class AppFolder : public Folder {
 public:
  explicit AppFolder(std::string path) : Folder(std::move(path)) {}

  // Where the system wants an app of that name to keep its data, and its settings and keys.
  static std::string dataPath(std::string_view appName);
  static std::string settingsPath(std::string_view appName);

  // Makes the folder itself, for its owner alone; writing does so too.
  bool create();
  bool write(std::string_view name, std::string_view bytes, FileError* error = nullptr);
  // A file, or a folder with all that it holds. True when there was none.
  bool remove(std::string_view name, FileError* error = nullptr);
  // Replaces a file that has the new name.
  bool rename(std::string_view from, std::string_view to, FileError* error = nullptr);
  // Renames a file that can't be understood, so that writing it anew destroys nothing: "name.bad".
  bool keepAside(std::string_view name, FileError* error = nullptr);
  int64_t freeSpace() const;

  // A write goes on when its owner has gone; only the outcome is dropped.
  void writeLater(std::string_view name, std::string bytes, Object& owner, Done done = {});
  void removeLater(std::string_view name, Object& owner, Done done = {});
};

// A text of any kind as one safe file name: all but letters, digits and . _ - : is written as %XX, and so is
// the first dot of "." and "..".
std::string fileNameOf(std::string_view text);

}  // namespace rt
