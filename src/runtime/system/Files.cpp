/*
 * Reads, writes, renames and removes files below one folder, at once or on a worker thread.
 * `pathOf` turns names into paths and gives an empty path for a name that it refuses. What is
 * asked for later goes through `doLater` into the `Queue`, whose thread runs the tasks in order
 * and posts outcomes that `update` hands out. The direct operations on names first call `waitFor`,
 * which blocks until queued tasks with overlapping names are done. A write fills a fresh file
 * beside its target and renames it into place.
 */
#include "runtime/system/Files.h"

#include <fcntl.h>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <condition_variable>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <deque>
#include <filesystem>
#include <memory>
#include <thread>

#include "runtime/core/Log.h"
#include "runtime/system/Answers.h"

namespace rt {
namespace {

namespace fs = std::filesystem;

constexpr const char* unfinished = ".tmp";

// Text from outside goes into one line of a message.
std::string quoted(std::string_view name) {
  std::string text(name.substr(0, 200));
  for (char& letter : text) {
    if (static_cast<unsigned char>(letter) < 0x20) letter = '?';
  }
  return text.empty() ? "(no name)" : text;
}

// Sorts `errno` codes into the kinds that callers can tell apart. ENOTDIR counts as missing, since
// "a/b" can't exist when "a" is a plain file. EDQUOT and EFBIG count as full: the disk may have
// room, but not for this file.
FileError errorOf(std::string_view name, int code) {
  std::string file = quoted(name);
  switch (code) {
    case ENOENT:
    case ENOTDIR:
      return {FileError::Kind::missing, file + ": there is no such file"};
    case ENOSPC:
    case EDQUOT:
    case EFBIG:
      return {FileError::Kind::full, file + ": no space is left for it"};
    default:
      return {FileError::Kind::refused, file + ": " + std::strerror(code)};
  }
}

FileError leadsOut(std::string_view name) {
  return {FileError::Kind::refused, quoted(name) + ": not a name within the game's folder"};
}

// Called for failures alone, so a success leaves the caller's `FileError` as it was. Whoever uses
// one error for several operations must clear it in between.
void tell(FileError* taker, FileError error) {
  if (taker) {
    *taker = std::move(error);
  } else {
    logError(error.text);
  }
}

// An open file that is closed whatever happens.
class OpenFile {
 public:
  explicit OpenFile(int handle) : _handle(handle) {}
  OpenFile(const std::string& path, int flags) : OpenFile(::open(path.c_str(), flags | O_CLOEXEC)) {}
  ~OpenFile() { close(); }
  OpenFile(const OpenFile&) = delete;
  OpenFile& operator=(const OpenFile&) = delete;

  bool isOpen() const { return _handle >= 0; }
  int handle() const { return _handle; }
  // The disk may tell only now that it couldn't take everything.
  bool close() { return _handle < 0 || ::close(std::exchange(_handle, -1)) == 0; }

 private:
  // -1 when nothing is open. `close` sets that before it calls the system, so the destructor can't
  // close the same number again once another file may have it.
  int _handle;
};

// Reads until the system reports the end, because the size from `fstat` is just a first guess: a
// file may grow meanwhile, and some special files claim to have 0 bytes. On Linux a folder can be
// opened this way too, but reading it fails and ends as `refused`.
std::optional<std::string> readFile(const std::string& path, std::string_view name, FileError& error) {
  OpenFile file(path, O_RDONLY);
  struct stat facts {};
  if (!file.isOpen() || fstat(file.handle(), &facts) != 0) {
    error = errorOf(name, errno);
    return std::nullopt;
  }
  std::string bytes;
  bytes.resize(facts.st_size > 0 ? static_cast<size_t>(facts.st_size) : 0);
  size_t filled = 0;
  while (true) {
    // Makes room whenever the buffer is full, also to find out that nothing more comes. For a file
    // of 10 bytes the first read fills 10, the buffer grows to 4106, the next read gives 0, and
    // the text is cut back to 10.
    if (filled == bytes.size()) bytes.resize(filled + 4096);
    ssize_t got = ::read(file.handle(), bytes.data() + filled, bytes.size() - filled);
    if (got < 0 && errno == EINTR) continue;
    if (got < 0) {
      error = errorOf(name, errno);
      return std::nullopt;
    }
    if (got == 0) break;
    filled += static_cast<size_t>(got);
  }
  bytes.resize(filled);
  return bytes;
}

bool writeAll(int handle, std::string_view bytes) {
  while (!bytes.empty()) {
    ssize_t written = ::write(handle, bytes.data(), bytes.size());
    if (written < 0 && errno == EINTR) continue;
    if (written < 0) return false;
    if (written == 0) {
      errno = ENOSPC;
      return false;
    }
    bytes.remove_prefix(static_cast<size_t>(written));
  }
  return true;
}

// A renamed file is safe only when its folder has reached the disk as well. Some file systems can't say so.
void flushFolder(const fs::path& path) {
  const std::string above = path.parent_path().string();
  OpenFile folder(above.empty() ? "." : above, O_RDONLY | O_DIRECTORY);
  if (folder.isOpen()) fsync(folder.handle());
}

// Climbs until it meets a folder that exists, then makes the missing ones on the way back: for
// "a/b/c" with just "a" there, first "b", then "c". `code` means something only when the result is
// false.
bool makeFolder(const fs::path& path, int& code) {
  std::error_code error;
  if (fs::is_directory(path, error)) return true;
  if (path.has_parent_path() && path.parent_path() != path && !makeFolder(path.parent_path(), code))
    return false;
  if (::mkdir(path.c_str(), 0700) == 0) {
    // Brings the new entry in the folder above to the disk. Without it a crash could lose the
    // folder together with a file already flushed within it.
    flushFolder(path);
    return true;
  }
  code = errno;
  // Another thread or program may have made it between the check and `mkdir`, so "already there"
  // counts as success.
  return code == EEXIST;
}

// Players may keep a save elsewhere and leave a link in its place: then what it leads to is written, and the
// link stays. None when it leads in a circle.
std::string behindLinks(const std::string& path) {
  constexpr int most = 20;
  std::error_code error;
  fs::path end = path;
  for (int i = 0; i < most; ++i) {
    const fs::path next = fs::read_symlink(end, error);
    if (error) return end.string();
    // A relative link counts from the folder that holds it: "/s/a" leading to "b" gives "/s/b". An
    // absolute one replaces the whole path, as `/` does for paths.
    end = end.parent_path() / next;
  }
  return {};
}

// A new file beside the one that it is to replace. What a run that broke off has left there goes; what can't
// go, such as a folder, is passed by.
int openFresh(const std::string& path, std::string& fresh) {
  // For "x" the names are "x.tmp", "x.tmp2" and so on up to "x.tmp9". The next one is tried only
  // when something still has the name after `unlink`; any other error returns at once, with the
  // reason in `errno`.
  constexpr int most = 9;
  for (int i = 1;; ++i) {
    fresh = path + unfinished + (i > 1 ? std::to_string(i) : "");
    ::unlink(fresh.c_str());
    // O_EXCL makes the call fail rather than open what has appeared there since, be it a link.
    // 0600 lets the owner alone read and write.
    const int handle = ::open(fresh.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
    if (handle >= 0 || errno != EEXIST || i == most) return handle;
  }
}

// The old file isn't touched before the `rename`, so a failure at an earlier step leaves its
// content and takes the fresh file away again. Links are followed first, so that the fresh file
// lies beside the real target, in the same file system, as `rename` needs.
bool writeFile(const std::string& given, std::string_view name, std::string_view bytes, FileError& error) {
  int code = 0;
  const std::string path = behindLinks(given);
  if (path.empty()) {
    error = errorOf(name, ELOOP);
    return false;
  }
  if (!makeFolder(fs::path(path).parent_path(), code)) {
    error = errorOf(name, code);
    return false;
  }
  std::string fresh;
  OpenFile file(openFresh(path, fresh));
  if (!file.isOpen()) {
    error = errorOf(name, errno);
    return false;
  }
  auto fail = [&](int why) {
    error = errorOf(name, why);
    ::unlink(fresh.c_str());
    return false;
  };
  // The bytes must reach the disk before the `rename`. Otherwise a crash could leave the new file
  // under the old name with its content missing.
  if (!writeAll(file.handle(), bytes) || fsync(file.handle()) != 0) return fail(errno);
  struct stat facts {};
  if (fstat(file.handle(), &facts) != 0) return fail(errno);
  if (static_cast<size_t>(facts.st_size) != bytes.size()) return fail(ENOSPC);
  if (!file.close()) return fail(errno);
  if (::rename(fresh.c_str(), path.c_str()) != 0) return fail(errno);
  flushFolder(path);
  return true;
}

int64_t sizeOf(const std::string& path) {
  std::error_code error;
  if (fs::is_regular_file(path, error)) return static_cast<int64_t>(fs::file_size(path, error));
  int64_t sum = 0;
  for (fs::recursive_directory_iterator file(path, error), end; !error && file != end;
       file.increment(error)) {
    // Has its own code, since a file that vanishes between listing and asking is to be left out of
    // the sum, not to end the walk.
    std::error_code gone;
    if (!file->is_regular_file(gone)) continue;
    auto size = file->file_size(gone);
    if (!gone) sum += static_cast<int64_t>(size);
  }
  return sum;
}

// `remove_all` reports no error for a path that doesn't exist, so removing twice succeeds. It
// takes away a link itself and leaves what the link points to, unlike `writeFile`, which follows
// it.
bool removeFile(const std::string& path, std::string_view name, FileError& error) {
  std::error_code code;
  fs::remove_all(path, code);
  if (!code) return true;
  error = errorOf(name, code.value());
  return false;
}

// True for the same file, and for a folder and what it holds.
bool overlap(std::string_view a, std::string_view b) {
  // With the shorter name as `a`, the order of the arguments doesn't matter. "saves" overlaps
  // "saves/one", where "/" follows the shared part, but not "saves2", where "2" does. An empty
  // name overlaps everything, which `finish` relies on.
  if (a.size() > b.size()) std::swap(a, b);
  return b.substr(0, a.size()) == a && (a.empty() || a.size() == b.size() || b[a.size()] == '/');
}

std::string_view plain(std::string_view name) {
  if (!name.empty() && name.back() == '/') name.remove_suffix(1);
  return name;
}

std::string programFolder() {
  std::error_code error;
  return fs::read_symlink("/proc/self/exe", error).parent_path().string();
}

// The variable counts only when it holds an absolute path; otherwise `below` in the home folder is
// taken. With HOME as "/home/u" and `below` as ".config", the app "g" gets "/home/u/.config/g".
std::string homePath(const char* variable, const char* below, std::string_view appName) {
  const char* base = std::getenv(variable);
  if (base && base[0] == '/') return join(base, '/', appName);
  const char* home = std::getenv("HOME");
  if (!home || !*home) {
    // Without HOME the system's list of users is asked, and the current folder is the last resort.
    const passwd* user = getpwuid(getuid());
    home = user ? user->pw_dir : ".";
  }
  return join(home, '/', below, '/', appName);
}

}  // namespace

// The tasks and the one thread that runs them. `gate` guards `tasks` and `ending`, but `worker` is
// looked at without it, so `add` and the destructor must be called from one thread.
struct Folder::Queue {
  struct Task {
    uint64_t id;
    Action action;
    std::string path;
    FileOutcome outcome;
  };

  // `work` returns only when `tasks` is empty, so this blocks until everything queued has been
  // tried, even a write asked for just before the end.
  ~Queue() {
    {
      std::lock_guard lock(gate);
      ending = true;
    }
    changed.notify_all();
    if (worker.joinable()) worker.join();
  }

  void add(Task task) {
    {
      std::lock_guard lock(gate);
      tasks.push_back(std::move(task));
    }
    if (!worker.joinable()) worker = std::thread([this] { work(); });
    changed.notify_all();
  }

  // A task stays in the list until it is done.
  void work() {
    std::unique_lock lock(gate);
    while (true) {
      changed.wait(lock, [this] { return ending || !tasks.empty(); });
      if (tasks.empty()) return;
      // The reference holds without the lock: `push_back` on a deque leaves references to its
      // elements valid, and this thread alone removes any. The disk is used unlocked, or `add`
      // would have to wait for it.
      Task& task = tasks.front();
      lock.unlock();
      run(task.action, task.path, task.outcome);
      // Nobody may be left to hear of it, and a lost write must not go unnoticed.
      if (!task.outcome.isDone() && task.action != Action::read) logError(task.outcome.error.text);
      lock.lock();
      // Posted before the task leaves the list, so that once `waitFor` returns, the outcome is
      // there for the next `update`.
      answers.post(task.id, std::move(task.outcome));
      tasks.pop_front();
      changed.notify_all();
    }
  }

  static void run(Action action, const std::string& path, FileOutcome& outcome) {
    if (path.empty()) {
      outcome.error = leadsOut(outcome.name);
    } else if (action == Action::read) {
      if (auto bytes = readFile(path, outcome.name, outcome.error)) outcome.bytes = std::move(*bytes);
      outcome.size = static_cast<int64_t>(outcome.bytes.size());
    } else if (action == Action::write) {
      writeFile(path, outcome.name, outcome.bytes, outcome.error);
      // Asked after a failed write as well; then it is the size of the old file, or 0 when there
      // is none.
      outcome.size = sizeOf(path);
    } else {
      outcome.size = sizeOf(path);
      removeFile(path, outcome.name, outcome.error);
    }
  }

  void waitFor(std::string_view name) {
    std::unique_lock lock(gate);
    changed.wait(lock, [&] {
      return std::none_of(tasks.begin(), tasks.end(),
                          [&](const Task& task) { return overlap(task.outcome.name, name); });
    });
  }

  Answers<FileOutcome> answers;
  std::mutex gate;
  std::condition_variable changed;
  std::deque<Task> tasks;
  bool ending = false;
  std::thread worker;
};

Folder::Folder(std::string path) : _path(std::move(path)), _queue(std::make_unique<Queue>()) {
  while (_path.size() > 1 && _path.back() == '/') _path.pop_back();
}

Folder::~Folder() = default;

std::string Folder::findContent(std::string_view given, const char* variable) {
  if (!given.empty()) return std::string(given);
  if (const char* told = std::getenv(variable); told && *told) return told;
  std::string beside = programFolder();
  std::error_code error;
  // The folder above counts only when it has "content" and the program's own folder hasn't. With
  // neither, the path beside the program is returned although nothing is there.
  if (fs::is_directory(beside + "/../content", error) && !fs::is_directory(beside + "/content", error)) {
    return beside + "/../content";
  }
  return beside + "/content";
}

// An empty name, or "/" alone, means the folder itself. Each part between slashes is checked, so
// "a/../b" is refused, and so is "/a", whose first part is empty.
std::string Folder::pathOf(std::string_view name) const {
  name = plain(name);
  if (name.empty()) return _path;
  // System calls stop at a null byte, so the name that is opened would differ from the one checked
  // here.
  if (name.find('\0') != std::string_view::npos) return {};
  // `<=` lets an empty last part be seen: for "a//", cut to "a/" above, `start` becomes 2, the
  // same as the size, and the empty part is refused.
  for (size_t start = 0; start <= name.size();) {
    size_t end = std::min(name.find('/', start), name.size());
    std::string_view part = name.substr(start, end - start);
    if (part.empty() || part == "." || part == "..") return {};
    start = end + 1;
  }
  return join(_path, '/', name);
}

bool Folder::exists(std::string_view name) const {
  waitFor(name);
  std::string path = pathOf(name);
  std::error_code error;
  return !path.empty() && fs::exists(path, error);
}

int64_t Folder::size(std::string_view name) const {
  waitFor(name);
  std::string path = pathOf(name);
  return path.empty() ? 0 : sizeOf(path);
}

std::vector<std::string> Folder::list(std::string_view name) const {
  waitFor(name);
  std::vector<std::string> names;
  std::string path = pathOf(name);
  if (path.empty()) return names;
  std::error_code error;
  for (fs::directory_iterator file(path, error), end; !error && file != end; file.increment(error)) {
    std::error_code gone;
    names.push_back(file->path().filename().string() + (file->is_directory(gone) ? "/" : ""));
  }
  std::sort(names.begin(), names.end());
  return names;
}

std::optional<std::string> Folder::read(std::string_view name, FileError* error) const {
  waitFor(name);
  std::string path = pathOf(name);
  FileError why = path.empty() ? leadsOut(name) : FileError();
  std::optional<std::string> bytes;
  if (!path.empty()) bytes = readFile(path, name, why);
  if (!bytes) tell(error, std::move(why));
  return bytes;
}

Value Folder::readJson(std::string_view name, FileError* error) const {
  // `read` has already told of its own failure, so below only a text that can't be parsed is told
  // of.
  std::optional<std::string> text = read(name, error);
  if (!text) return {};
  ParseError why;
  Value value = parseJson(*text, &why);
  if (value.isAbsent()) tell(error, {FileError::Kind::broken, why.at(quoted(name))});
  return value;
}

std::optional<XmlElement> Folder::readXml(std::string_view name, FileError* error) const {
  std::optional<std::string> text = read(name, error);
  if (!text) return std::nullopt;
  ParseError why;
  std::optional<XmlElement> root = parseXml(*text, &why);
  if (!root) tell(error, {FileError::Kind::broken, why.at(quoted(name))});
  return root;
}

void Folder::readLater(std::string_view name, Object& owner, Done done) {
  doLater(Action::read, name, {}, owner, std::move(done));
}

// An empty name would mean the folder as a whole, so it gets an empty path. `run` reports that
// like a refused name, and the error arrives through `update` in its turn.
void Folder::doLater(Action action, std::string_view name, std::string bytes, Object& owner, Done done) {
  std::string path = plain(name).empty() ? std::string() : pathOf(name);
  FileOutcome outcome{std::string(name), std::move(bytes), 0, {}};
  Answers<FileOutcome>::Call call;
  if (done) call = [done = std::move(done)](FileOutcome& got) { done(got); };
  // The id must be expected before the task is added, since the thread may post the outcome at
  // once.
  uint64_t id = _queue->answers.expect(owner, std::move(call));
  _queue->add({id, action, std::move(path), std::move(outcome)});
}

void Folder::update() {
  _queue->answers.deliver();
}

void Folder::finish() {
  waitFor({});
}

void Folder::waitFor(std::string_view name) const {
  _queue->waitFor(plain(name));
}

std::string AppFolder::dataPath(std::string_view appName) {
  return homePath("XDG_DATA_HOME", ".local/share", appName);
}

std::string AppFolder::settingsPath(std::string_view appName) {
  return homePath("XDG_CONFIG_HOME", ".config", appName);
}

bool AppFolder::create() {
  int code = 0;
  return makeFolder(path(), code);
}

bool AppFolder::write(std::string_view name, std::string_view bytes, FileError* error) {
  waitFor(name);
  std::string path = plain(name).empty() ? std::string() : pathOf(name);
  FileError why = path.empty() ? leadsOut(name) : FileError();
  if (!path.empty() && writeFile(path, name, bytes, why)) return true;
  tell(error, std::move(why));
  return false;
}

bool AppFolder::remove(std::string_view name, FileError* error) {
  waitFor(name);
  std::string path = plain(name).empty() ? std::string() : pathOf(name);
  FileError why = path.empty() ? leadsOut(name) : FileError();
  if (!path.empty() && removeFile(path, name, why)) return true;
  tell(error, std::move(why));
  return false;
}

bool AppFolder::rename(std::string_view from, std::string_view to, FileError* error) {
  waitFor(from);
  waitFor(to);
  std::string source = plain(from).empty() ? std::string() : pathOf(from);
  std::string target = plain(to).empty() ? std::string() : pathOf(to);
  FileError why;
  int code = 0;
  if (source.empty() || target.empty()) {
    why = leadsOut(source.empty() ? from : to);
  } else if (!makeFolder(fs::path(target).parent_path(), code)) {
    why = errorOf(to, code);
  } else if (::rename(source.c_str(), target.c_str()) != 0) {
    why = errorOf(from, errno);
  } else {
    flushFolder(target);
    return true;
  }
  tell(error, std::move(why));
  return false;
}

bool AppFolder::keepAside(std::string_view name, FileError* error) {
  constexpr int most = 9;
  // For "save" this tries "save.bad", then "save.bad2" and so on. When all up to "save.bad8"
  // exist, "save.bad9" is taken, and a file of that name is replaced.
  std::string aside = join(plain(name), ".bad");
  // What was put aside first is the likeliest to hold real progress.
  for (int i = 2; i <= most && exists(aside); ++i) aside = join(plain(name), ".bad", i);
  return rename(name, aside, error);
}

int64_t AppFolder::freeSpace() const {
  // The folder may not exist before the first write.
  std::error_code error;
  fs::path path = this->path();
  while (!path.empty() && !fs::exists(path, error) && path.has_relative_path()) path = path.parent_path();
  fs::space_info space = fs::space(path.empty() ? "." : path, error);
  // `available` is what this user may still fill, which can be less than what the disk has free. 0
  // also stands for "can't be told".
  return error ? 0 : static_cast<int64_t>(space.available);
}

void AppFolder::writeLater(std::string_view name, std::string bytes, Object& owner, Done done) {
  doLater(Action::write, name, std::move(bytes), owner, std::move(done));
}

void AppFolder::removeLater(std::string_view name, Object& owner, Done done) {
  doLater(Action::remove, name, {}, owner, std::move(done));
}

// "%" itself becomes "%25", so two different texts can't end up as the same name. "a/b" gives
// "a%2Fb", and ".." gives "%2E.".
std::string fileNameOf(std::string_view text) {
  std::string name;
  bool onlyDots = text == "." || text == "..";
  for (size_t i = 0; i < text.size(); ++i) {
    unsigned char letter = static_cast<unsigned char>(text[i]);
    bool safe = (letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z') ||
                (letter >= '0' && letter <= '9') || std::strchr("._-:", letter);
    // `strchr` also finds the null byte that closes its list, so without the first test a null
    // letter would pass as allowed.
    if (letter && safe && !(onlyDots && i == 0)) {
      name += static_cast<char>(letter);
      continue;
    }
    char code[4];
    std::snprintf(code, sizeof code, "%%%02X", letter);
    name += code;
  }
  return name;
}

}  // namespace rt
