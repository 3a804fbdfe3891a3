#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/system/Files.h"

namespace rt {

// A folder of files that belong together: what one save changes is there whole after whatever happens, or not
// at all. All new files are written under another name first, then a list of them, and only then do they take
// the places of the old ones; a start finishes what a complete list names and drops the rest.
//
// The save before the last one stays as well, as "name.old". When a file of the last save turns out to be
// damaged, all that was saved with it goes back by that one save, so that two saves never mix. The damaged
// file is kept aside and named in the log.
class SavedFiles {
 public:
  struct Change {
    std::string name;
    // None takes the file away.
    std::optional<std::string> bytes;
    // Why this one was left out although the others were saved.
    FileError error;
  };
  // With an error nothing has been saved.
  struct Save {
    std::vector<Change> changes;
    FileError error;
  };
  using Done = std::function<void(const Save&)>;

  // Names are file names, without an ending. A file of the name `kept` outlives `clear`.
  explicit SavedFiles(const std::string& path, std::string kept = {});
  ~SavedFiles();

  // Doesn't wait for a save: of a file that is just being saved it may give what was there before.
  std::optional<std::string> read(std::string_view name);
  // For one that can be read but not understood.
  void keepAside(std::string_view name);
  // As a whole or, when the game ends meanwhile, with the next start.
  void clear();
  const AppFolder& folder() const { return _folder; }

  // Done by a thread of its own, in order. `done` hears with `update`, once the save is safe.
  void save(std::vector<Change> changes, Object& owner, Done done);
  void update();
  // Waits until all saves are safe or have failed. Outcomes still come with `update`.
  void finish();
  // Waits until another one may open the folder: what is safe may still be on its way to its place.
  void handOver();

 private:
  struct Mark;
  struct Former;
  struct Worker;
  using Marks = std::vector<Mark>;

  std::optional<std::string> readPacked(const std::string& file) const;
  std::optional<std::string> readFile(const std::string& file) const;
  std::string sumOf(const std::string& file) const;
  bool writePlain(const std::string& file, const std::string& packed, FileError* error = nullptr);
  void move(const std::string& from, const std::string& to);
  Marks readList() const;
  void recover();
  void goBack(const Marks& due, const Marks& damaged);
  bool findFormer(const Mark& mark, Former& found) const;
  void putBack(const std::vector<Former>& formers);
  bool decide(Marks& marks, FileError& error);
  void write(Save& save, const std::function<void()>& safe = {});
  bool keepOthers(Marks& marks, FileError& error);
  void settle(const Marks& marks);
  void dropUnfinished();
  void finishClearing();

  AppFolder _folder;
  std::string _kept;
  // Held by whoever moves files about.
  std::mutex _gate;
  Marks _last;
  std::unique_ptr<Worker> _worker;
};

}  // namespace rt
