/*
 * Saves several files as one step that can be finished or undone after the run was cut off. write
 * puts new contents beside the old ones, decide writes a list with a sum for each, and settle
 * renames the files into place. At the next start recover compares the files with that list,
 * completes what is left to do, or goes back to former copies where something is damaged. One
 * worker thread does the writing; _gate keeps it apart from repairs, from clearing and from
 * handing over. Results are given out by update.
 */
#include "runtime/system/SavedFiles.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <filesystem>
#include <functional>
#include <memory>
#include <sstream>
#include <thread>

#include "runtime/core/Log.h"
#include "runtime/system/Answers.h"
#include "runtime/system/Compression.h"

namespace rt {
namespace {

constexpr const char* current = ".dat";
constexpr const char* former = ".old";
// Written before the list and renamed after it, so its worth depends on whether the list names it
// with the same sum.
constexpr const char* inTheMaking = ".tmp";
constexpr const char* listName = "+saved";
constexpr const char* clearedName = "+cleared";
// Fills the place of a sum in the list, which is read word by word. sumOf gives an empty text for
// a missing file, so the two never match.
constexpr const char* noSum = "-";

// Renamed files may reach the disk in any order, also after those of the next save.
void flush(const std::string& folder) {
  const int handle = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (handle < 0) return;
  // The renames live in the folder's entries, so it is the folder that gets synced.
  fsync(handle);
  ::close(handle);
}

}  // namespace

// What the list of a save says of one file. "name.dat" is what it holds now, "name.old" what it held one save
// ago, changed or not: so the files of either ending are one whole save.
struct SavedFiles::Mark {
  // These characters stand in lists on the disk, so changing one would make earlier lists
  // unreadable.
  enum Kind : char {
    added = '+',
    replaced = '=',
    removed = '-',
    // Was changed by the save before this one: its former state is the same by now.
    kept = '~',
    // Became its former state again.
    restored = '<'
  };
  Kind kind;
  std::string name;
  // Of what the file now holds; none for one that is gone.
  std::string sum;
  // For these ".dat" and ".old" should be equal, so either can be mended from the other.
  bool isSameAsBefore() const { return kind == kept || kind == restored; }
};

// What a file held one save ago and where that lies: nowhere when there was no such file.
struct SavedFiles::Former {
  std::string name;
  // Must point to one of the constants above, as putBack compares the pointer and not the text.
  const char* ending = nullptr;
  std::string packed;
};

struct SavedFiles::Worker {
  struct Task {
    uint64_t id;
    Save save;
  };

  explicit Worker(SavedFiles& files) : thread([this, &files] { work(files); }) {}
  ~Worker() {
    {
      std::lock_guard lock(gate);
      ending = true;
    }
    changed.notify_all();
    thread.join();
  }

  void add(Task task) {
    {
      std::lock_guard lock(gate);
      tasks.push_back(std::move(task));
      // Counted until the answer, so finish also waits for a save that has already left the queue.
      ++unanswered;
    }
    changed.notify_all();
  }

  void work(SavedFiles& files) {
    while (true) {
      std::unique_lock lock(gate);
      changed.wait(lock, [this] { return ending || !tasks.empty(); });
      // Comes true only when ending is set; saves still queued by then are written first, and the
      // destructor waits for them.
      if (tasks.empty()) return;
      Task task = std::move(tasks.front());
      tasks.pop_front();
      lock.unlock();
      // Held until the renames are done, though the answer is posted earlier, from inside write.
      std::lock_guard moving(files._gate);
      files.write(task.save, [&] { answer(task); });
    }
  }

  void answer(Task& task) {
    // Posted before the count falls, so whoever wakes from finish finds the answer ready for
    // update.
    answers.post(task.id, std::move(task.save));
    {
      std::lock_guard lock(gate);
      --unanswered;
    }
    changed.notify_all();
  }

  Answers<Save> answers;
  std::mutex gate;
  std::condition_variable changed;
  std::deque<Task> tasks;
  int unanswered = 0;
  bool ending = false;
  // The last member: it needs all the others.
  std::thread thread;
};

SavedFiles::SavedFiles(const std::string& path, std::string kept) : _folder(path), _kept(std::move(kept)) {
  // Goes before recover, as a clearing that was cut off may still have to bring the kept file
  // back.
  finishClearing();
  recover();
}

SavedFiles::~SavedFiles() = default;

std::optional<std::string> SavedFiles::read(std::string_view name) {
  const std::string file(name);
  // The usual case needs no lock.
  if (std::optional<std::string> bytes = readFile(file + current)) return bytes;
  // While settle replaces a file there is a moment when only ".old" exists; that must not count as
  // absent.
  if (!_folder.exists(file + current) && !_folder.exists(file + former)) return std::nullopt;
  std::lock_guard lock(_gate);
  // It may have been on its way to its place.
  if (std::optional<std::string> bytes = readFile(file + current)) return bytes;
  // A removed file leaves its ".old" behind, and without this look at the marks it would come back
  // from there.
  const bool isGone = std::any_of(_last.begin(), _last.end(),
                                  [&](const Mark& mark) { return mark.name == file && mark.sum == noSum; });
  if (isGone) return std::nullopt;
  logError("save: ", file, current, " is damaged and kept aside; its copy is used");
  // If the copy can't be read either, ending stays null and putBack lists the file as gone.
  Former copy{file};
  std::optional<std::string> bytes = readPacked(file + former);
  if (bytes) copy = {file, former, std::move(*bytes)};
  if (_folder.exists(file + current)) _folder.keepAside(file + current);
  putBack({copy});
  return readFile(file + current);
}

void SavedFiles::keepAside(std::string_view name) {
  std::lock_guard lock(_gate);
  logError("save: ", name, current, " can't be understood and is kept aside");
  _folder.keepAside(std::string(name) + current);
}

void SavedFiles::save(std::vector<Change> changes, Object& owner, Done done) {
  if (!_worker) _worker = std::make_unique<Worker>(*this);
  // The owner is registered before the task is queued, since the worker may answer at once.
  uint64_t id = _worker->answers.expect(owner, [done = std::move(done)](Save& save) { done(save); });
  _worker->add({id, {std::move(changes), {}}});
}

void SavedFiles::update() {
  if (_worker) _worker->answers.deliver();
}

void SavedFiles::finish() {
  if (!_worker) return;
  std::unique_lock lock(_worker->gate);
  // Waits for the saves to be decided; giving out their answers is left to update.
  _worker->changed.wait(lock, [this] { return _worker->unanswered == 0; });
}

void SavedFiles::handOver() {
  finish();
  // finish returns once the last list stands or has failed; taking the mutex then waits for the
  // renames that follow.
  std::lock_guard lock(_gate);
}

void SavedFiles::clear() {
  finish();
  std::lock_guard lock(_gate);
  std::error_code error;
  // One step decides: a folder that is only half empty would be a mixture.
  std::filesystem::rename(_folder.path(), _folder.path() + clearedName, error);
  // Marks of the cleared folder must not carry over into the next list.
  _last.clear();
  finishClearing();
}

void SavedFiles::finishClearing() {
  namespace fs = std::filesystem;
  const std::string gone = _folder.path() + clearedName;
  std::error_code error;
  // The presence of this folder is the sign that a clearing isn't done, so the next start takes it
  // up again.
  if (!fs::exists(gone, error)) return;
  // The kept file is moved back before the rest is deleted, or a cut-off in between could take it
  // along.
  if (!_kept.empty() && fs::exists(gone + '/' + _kept, error) && _folder.create()) {
    fs::rename(gone + '/' + _kept, _folder.pathOf(_kept), error);
  }
  fs::remove_all(gone, error);
  if (error) logError("save: what was cleared is still there: ", error.message());
}

// Nothing unless the file is whole.
std::optional<std::string> SavedFiles::readPacked(const std::string& file) const {
  FileError error;
  std::optional<std::string> packed = _folder.read(file, &error);
  // Returned still packed, so that a copy has the same bytes and the same sum.
  return packed && zlibUnpack(*packed) ? packed : std::nullopt;
}

std::optional<std::string> SavedFiles::readFile(const std::string& file) const {
  FileError error;
  std::optional<std::string> packed = _folder.read(file, &error);
  return packed ? zlibUnpack(*packed) : std::nullopt;
}

// The sum is that of the packed bytes. A file that can't be read gives an empty text, which equals
// no mark's sum.
std::string SavedFiles::sumOf(const std::string& file) const {
  FileError error;
  std::optional<std::string> packed = _folder.read(file, &error);
  return packed ? md5(*packed) : std::string();
}

// A link in its place would lead the bytes elsewhere, and a folder would be in the way for ever.
bool SavedFiles::writePlain(const std::string& file, const std::string& packed, FileError* error) {
  namespace fs = std::filesystem;
  const fs::path path = _folder.pathOf(file);
  std::error_code none;
  // Looks at the link itself and not at its target, so a link to a folder is removed and not kept
  // aside.
  const fs::file_status found = fs::symlink_status(path, none);
  if (fs::is_symlink(found)) fs::remove(path, none);
  if (fs::is_directory(found)) _folder.keepAside(file);
  return _folder.write(file, packed, error);
}

// A failed rename is only logged; the sums in the list show at the next start that it is still
// due.
void SavedFiles::move(const std::string& from, const std::string& to) {
  std::error_code error;
  std::filesystem::rename(_folder.pathOf(from), _folder.pathOf(to), error);
  if (error) logError("save: ", from, " can't become ", to, ": ", error.message());
}

SavedFiles::Marks SavedFiles::readList() const {
  Marks marks;
  if (!_folder.exists(listName)) return marks;
  std::optional<std::string> text = readFile(listName);
  if (!text) logError("save: the list of the last save is damaged");
  std::istringstream lines(text.value_or(""));
  char kind;
  // The name comes last and runs to the end of the line, so it may hold blanks: "- - a b" is a
  // removed file "a b" without a sum.
  for (Mark mark; lines >> kind >> mark.sum >> std::ws && std::getline(lines, mark.name);) {
    mark.kind = static_cast<Mark::Kind>(kind);
    marks.push_back(mark);
  }
  return marks;
}

void SavedFiles::recover() {
  Marks due, damaged;
  _last = readList();
  for (const Mark& mark : _last) {
    // Ready means that the new content still waits as ".tmp", done that it is in place. Going by
    // sums, a half-written file counts as neither.
    const bool isReady = sumOf(mark.name + inTheMaking) == mark.sum;
    const bool isDone = sumOf(mark.name + current) == mark.sum;
    // Removals and second copies can be finished at once. Other renames wait in due until it is
    // known whether anything is damaged, since then the whole save may have to go back.
    if (mark.sum == noSum || (mark.kind == Mark::kept && isReady)) {
      settle({mark});
      // A kept file goes on: its ".old" is settled now, but its ".dat" may still be damaged.
      if (mark.sum == noSum) continue;
    }
    if (!isDone) {
      (isReady && mark.kind != Mark::kept ? due : damaged).push_back(mark);
    } else if (mark.isSameAsBefore() && sumOf(mark.name + former) != mark.sum) {
      // Renews the second copy from the file itself, whose sum was right.
      if (auto packed = readPacked(mark.name + current)) writePlain(mark.name + former, *packed);
    }
  }
  if (damaged.empty()) {
    settle(due);
  } else {
    goBack(due, damaged);
  }
  dropUnfinished();
}

// Say a save replaced a and b, and "a.dat" can't be unpacked: both go back to their ".old", to
// stay in step. Had a been marked kept, it alone would be put back and b would stay as saved.
void SavedFiles::goBack(const Marks& due, const Marks& damaged) {
  auto isDamaged = [&](const Mark& mark) {
    return std::any_of(damaged.begin(), damaged.end(),
                       [&](const Mark& other) { return other.name == mark.name; });
  };
  // Where a file was the same in both saves, nothing else need go back with it.
  bool isAlone = std::all_of(damaged.begin(), damaged.end(), std::mem_fn(&Mark::isSameAsBefore));
  std::vector<Former> all, alone;
  for (const Mark& mark : _last) {
    // An undamaged file that was the same in both saves already is what it would go back to.
    if (mark.isSameAsBefore() && !isDamaged(mark)) continue;
    Former file;
    // What is left of the last save is better than nothing.
    if (!findFormer(mark, file)) isAlone = true;
    if (isDamaged(mark)) alone.push_back(file);
    all.push_back(std::move(file));
  }
  // The former contents are in memory by now, so renaming can't lose them. If everything goes
  // back, the waiting files are dropped below instead.
  if (isAlone) settle(due);
  for (const Mark& mark : damaged) {
    logError("save: ", mark.name, current, " is damaged; ",
             isAlone ? "it alone goes back" : "all that was saved with it goes back to the save before");
    // A readable file whose sum merely differs, such as one not yet replaced, isn't kept aside.
    if (_folder.exists(mark.name + current) && !readFile(mark.name + current)) {
      _folder.keepAside(mark.name + current);
    }
  }
  // Has to come before putBack, which writes ".tmp" files of its own.
  dropUnfinished();
  putBack(isAlone ? alone : all);
}

// False when nobody can tell any more.
bool SavedFiles::findFormer(const Mark& mark, Former& found) const {
  found.name = mark.name;
  // True with no ending says that there was no such file one save ago.
  if (mark.kind == Mark::added || (mark.isSameAsBefore() && mark.sum == noSum)) return true;
  // The save may have been cut off before this file took its place.
  const bool isWaiting = !mark.isSameAsBefore() && sumOf(mark.name + current) != mark.sum;
  for (const char* ending : {current, former}) {
    // While the new content waits, ".dat" still holds the former state and ".old" an even earlier
    // one, so ".dat" is tried first. If it has already been moved away, ".old" is the right one.
    if (ending == current && !isWaiting) continue;
    std::optional<std::string> packed = readPacked(mark.name + ending);
    if (!packed) continue;
    found.ending = ending;
    found.packed = std::move(*packed);
    return true;
  }
  return false;
}

// Going back is itself a save, with ".tmp" files, a list and then the renames, so it can be cut
// off and resumed like any other.
void SavedFiles::putBack(const std::vector<Former>& formers) {
  Marks marks;
  FileError error;
  for (const Former& file : formers) {
    if (!file.ending) {
      marks.push_back({Mark::kept, file.name, noSum});
    } else if (writePlain(file.name + inTheMaking, file.packed, &error)) {
      // What came from ".old" has only to become ".dat" again; what came from ".dat" is in place
      // and lacks its second copy.
      marks.push_back({file.ending == former ? Mark::restored : Mark::kept, file.name, md5(file.packed)});
    }
  }
  if (error.kind == FileError::Kind::none && decide(marks, error)) {
    settle(_last);
  } else {
    logError("save: ", error.text);
  }
}

// From the moment that the list is there the save stands.
bool SavedFiles::decide(Marks& marks, FileError& error) {
  if (!keepOthers(marks, error)) return false;
  std::string list;
  for (const Mark& mark : marks) {
    list += join(static_cast<char>(mark.kind), ' ', mark.sum, ' ', mark.name, '\n');
  }
  if (!writePlain(listName, zlibPack(list), &error)) return false;
  // Set only once the list is written; until then _last must go on describing the files that are
  // there. The move empties marks, which is why callers settle _last.
  _last = std::move(marks);
  return true;
}

// What changed with the last save but not with this one gets a second copy.
bool SavedFiles::keepOthers(Marks& marks, FileError& error) {
  // Say the last save replaced a and this one changes only b: "a.old" would now be two saves back.
  // So a is marked kept, and a copy of its ".dat" waits as ".tmp" to become the new "a.old".
  for (const Mark& mark : _last) {
    const bool isNamed =
        std::any_of(marks.begin(), marks.end(), [&](const Mark& other) { return other.name == mark.name; });
    // A file that was already the same in both saves drops out of the list, as nothing is left to
    // do for it.
    if (mark.isSameAsBefore() || isNamed) continue;
    if (mark.sum != noSum) {
      FileError unreadable;
      std::optional<std::string> packed = _folder.read(mark.name + current, &unreadable);
      // Copying a file that no longer has its listed sum would carry the damage into the second
      // copy.
      if (!packed || md5(*packed) != mark.sum) continue;
      if (!writePlain(mark.name + inTheMaking, *packed, &error)) {
        // A full disk ends the whole save; after another failure the file merely goes without a
        // new copy.
        if (error.kind == FileError::Kind::full) return false;
        error = {};
        continue;
      }
    }
    // A file that the last save removed is passed on without a sum, and settle then deletes what
    // was left of it.
    marks.push_back({Mark::kept, mark.name, mark.sum});
  }
  return true;
}

void SavedFiles::write(Save& save, const std::function<void()>& safe) {
  Marks marks;
  for (Change& change : save.changes) {
    const bool isNew = !_folder.exists(change.name + current);
    if (!change.bytes) {
      // Removing a file that isn't there needs no mark.
      if (!isNew) marks.push_back({Mark::removed, change.name, noSum});
      continue;
    }
    const std::string packed = zlibPack(*change.bytes);
    if (writePlain(change.name + inTheMaking, packed, &change.error)) {
      const std::string sum = md5(packed);
      // Writing the same content again counts as kept: ".dat" isn't touched, and the new file
      // becomes its second copy.
      const Mark::Kind kind = isNew                                 ? Mark::added
                              : sumOf(change.name + current) == sum ? Mark::kept
                                                                    : Mark::replaced;
      marks.push_back({kind, change.name, sum});
    } else if (change.error.kind == FileError::Kind::full) {
      // A full disk fails the save as a whole; another error stays with its own change and the
      // rest goes on.
      save.error = change.error;
      break;
    } else {
      logError("save: ", change.error.text);
    }
  }
  const bool isSafe = save.error.kind == FileError::Kind::none && decide(marks, save.error);
  // Only without a list: once it is written, the ".tmp" files are part of the save.
  if (!isSafe) dropUnfinished();
  // The worker's callback moves the save away, so nothing after this may use it.
  if (safe) safe();
  if (isSafe) settle(_last);
}

// recover runs this again for marks that were cut off, so each case must bear finding part of its
// work done.
void SavedFiles::settle(const Marks& marks) {
  for (const Mark& mark : marks) {
    const std::string now = mark.name + current, old = mark.name + former, fresh = mark.name + inTheMaking;
    switch (mark.kind) {
      case Mark::added:
        // The file didn't exist one save ago, so an ".old" from earlier would pass for a former
        // state that never was.
        _folder.remove(old);
        move(fresh, now);
        break;
      case Mark::replaced:
        // After a cut-off the file may already have become ".old", and only the second rename is
        // left.
        if (_folder.exists(now)) move(now, old);
        move(fresh, now);
        break;
      case Mark::removed:
        // Moved and not deleted, so that the save before stays whole.
        if (_folder.exists(now)) move(now, old);
        break;
      case Mark::kept:
        if (mark.sum != noSum) {
          move(fresh, old);
          break;
        }
        // The file belongs neither to this state nor to the one before, so its copy goes too.
        _folder.remove(now);
        _folder.remove(old);
        break;
      case Mark::restored:
        // The content came from ".old", which stays where it is.
        move(fresh, now);
        break;
    }
  }
  flush(_folder.path());
}

// Takes whatever still ends in ".tmp" for unwanted, so callers must have moved or given up the
// listed files first.
void SavedFiles::dropUnfinished() {
  for (const std::string& file : _folder.list()) {
    if (file.ends_with(inTheMaking)) _folder.remove(file);
  }
}

}  // namespace rt
