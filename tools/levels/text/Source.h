#pragma once

#include "levels/text/LevelText.h"

namespace levels {

// A folder of levels as people write them, which takes levels back that were changed elsewhere. Whatever
// still says the same stays as it was written: comments, boosters that all levels share, "all", the way in
// which a board is drawn.
class Source {
 public:
  // Throws a workshop::Fault when something in there can't be read.
  explicit Source(const workshop::fs::path& folder);

  enum class Change { NONE, CHANGED, ADDED };
  // A level as the game's files hold it, its layers written out. Throws a std::runtime_error that says why
  // the text can't take it, and stays as it is then.
  Change take(const rt::Value& level);

  // Writes the files that have changed; until then nothing is written.
  void save() const;

 private:
  struct File {
    workshop::fs::path path;
    std::string text;
    bool isChanged = false;
    // What it says: the levels as written, and the signs of the whole file.
    std::vector<rt::Value> levels = {};
    Legend legend = {};

    rt::Value find(const std::string& level) const;
  };

  File read(File file) const;
  File fileFor(const rt::Value& level) const;
  void keep(const File& file);

  workshop::fs::path _folder;
  Reader _common;
  Offers _offers;
  std::vector<File> _files;
};

}  // namespace levels
