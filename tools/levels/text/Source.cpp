/*
 * Keeps the level files of a folder in memory, as text and as the values read from it, and works
 * changed levels into the text. take() compares the old and the new level in the same plain form,
 * edits a copy of the file, reads that copy again and keeps it only if the level comes out as
 * intended. A refusal at any point therefore leaves the files in memory as they were. Nothing
 * reaches the disk before save().
 */
#include "levels/text/Source.h"

#include <algorithm>
#include <cstdio>
#include <sstream>

#include "levels/text/Goals.h"
#include "levels/text/Rewriter.h"
#include "model/level/stored/LevelFaults.h"
#include "runtime/core/Json.h"

namespace levels {

namespace {

using Rows = std::vector<std::string>;

// NO_YEAR begins the stamps that stampOf makes from a hash, and withVersion keeps versions with
// that beginning out of the text.
constexpr const char *UNDATED = "000000000000", *NO_YEAR = "0000";

Rows rowsOf(const std::string& text) {
  Rows rows;
  std::istringstream in(text);
  for (std::string row; std::getline(in, row);) rows.push_back(row);
  return rows;
}

// The rows of one level, from its first line to the last one that says something.
struct Block {
  std::string level;
  std::ptrdiff_t from = 0, to = 0;
};

// The end is one past the last row that says something, so blank rows between two levels belong to
// neither. With levels at rows 2 and 11 and row 10 blank, the first block is 2 to 10. Rows above
// the first level are in no block.
std::vector<Block> blocksOf(const Rows& rows) {
  std::vector<Block> blocks;
  for (size_t i = 0; i < rows.size(); ++i) {
    workshop::Line line({}, 0, rows[i]);
    if (line.done()) continue;
    const auto at = static_cast<std::ptrdiff_t>(i);
    if (!line.indented() && line.word("a word") == "level") blocks.push_back({line.word("a level"), at, at});
    if (!blocks.empty()) blocks.back().to = at + 1;
  }
  return blocks;
}

// Without what lies elsewhere or goes without saying.
rt::Value asWritten(const rt::Value& level, const Offers& offers, const rt::Value& before = {}) {
  // Works on a clone, so that taking out the offers doesn't change the caller's level.
  rt::Value own(level.clone());
  offers.takeFrom(own);
  rt::Value plain = plainLevel(own);
  unsettleGoals(plain, before);
  return plain;
}

// It tells versions of a level apart, but is no difference itself.
rt::Value withVersion(const rt::Value& plain, const rt::Value& level) {
  const std::string version = level["version"].text(UNDATED);
  rt::Value dated = plain.clone();
  if (!version.starts_with(NO_YEAR)) dated.set("version", version);
  return dated;
}

// Names the first key whose values differ, or gives an empty text. Both sides are searched, since
// a key may be missing in one of them.
std::string differenceOf(const rt::Value& one, const rt::Value& other) {
  for (const rt::Value* each : {&one, &other}) {
    for (const auto& [key, value] : each->members()) {
      if (!(one[key] == other[key])) return key;
    }
  }
  return "";
}

// Below the level before it.
void insert(Rows& rows, const rt::Value& level, const Legend& legend) {
  std::ptrdiff_t at = 0;
  for (const Block& block : blocksOf(rows)) {
    int episode = 0, game = 0;
    std::sscanf(block.level.c_str(), "%d_%d", &episode, &game);
    // A block ends at 1 or later, so 0 means that none has been seen. With 3_1, 3_2 and 3_5 in the
    // file, 3_4 goes below 3_2.
    if (at == 0 || numericId(episode, game) < numericId(level["episode"].integer(), level["game"].integer()))
      at = block.to;
  }
  Rows written = rowsOf(writeLevel(level, legend));
  // Sets the level off from the one above it; in a file without levels it starts at the top.
  if (at > 0) written.insert(written.begin(), "");
  rows.insert(rows.begin() + at, written.begin(), written.end());
}

}  // namespace

// The same JSON gives the same stamp: NO_YEAR and the last eight decimal digits of the hash,
// filled up with zeros. Different levels may share one.
std::string stampOf(const rt::Value& level) {
  uint64_t hash = 14695981039346656037u;
  for (const char letter : rt::writeJson(level))
    hash = (hash ^ static_cast<unsigned char>(letter)) * 1099511628211u;
  char digits[16];
  std::snprintf(digits, sizeof digits, "%08d", static_cast<int>(hash % 100000000));
  return NO_YEAR + std::string(digits);
}

Source::Source(const workshop::fs::path& folder)
    : _folder(folder),
      _offers(workshop::linesOf(folder / "boosters.table", workshop::readFile(folder / "boosters.table"))) {
  const workshop::fs::path legend = folder / "legend.txt";
  // Comes before the files, because read() starts each of them with a copy of these common signs.
  _common.read(workshop::linesOf(legend, workshop::readFile(legend)));
  for (const workshop::fs::path& file : workshop::filesBelow(folder, ".txt")) {
    if (file == legend) continue;
    _files.push_back(read({file, workshop::readFile(file)}));
  }
}

// Works on a copy of the common reader, so that signs from one file don't reach another. take()
// calls it again with the edited text to renew levels and legend.
Source::File Source::read(File file) const {
  Reader reader = _common;
  file.levels = reader.read(workshop::linesOf(file.path, file.text), Reader::Form::WRITTEN);
  file.legend = reader.legend();
  return file;
}

rt::Value Source::File::find(const std::string& level) const {
  for (const rt::Value& each : levels) {
    if (nameOf(each) == level) return each;
  }
  return {};
}

// Where the level stands, or else its neighbours.
Source::File Source::fileFor(const rt::Value& level) const {
  // A file that has the level wins at once. Otherwise it is the one with the most levels of the
  // same episode, the first of them on a tie, and failing that a new empty file, which joins
  // _files only through keep().
  const File* best = nullptr;
  std::ptrdiff_t most = 0;
  for (const File& file : _files) {
    if (!file.find(nameOf(level)).isAbsent()) return file;
    const auto near = std::count_if(file.levels.begin(), file.levels.end(), [&](const rt::Value& other) {
      return other["episode"] == level["episode"];
    });
    if (near > most) best = &file, most = near;
  }
  if (best) return *best;
  return read({_folder / ("episode_" + std::to_string(level["episode"].integer()) + ".txt"), ""});
}

void Source::keep(const File& file) {
  const auto old =
      std::find_if(_files.begin(), _files.end(), [&](const File& each) { return each.path == file.path; });
  if (old == _files.end())
    _files.push_back(file);
  else
    *old = file;
}

Source::Change Source::take(const rt::Value& level) {
  const std::string name = nameOf(level);
  const auto refuse = [&](const std::string& why) { throw std::runtime_error("level " + name + ": " + why); };
  if (level["episode"].integer() < 1 || level["game"].integer() < 1) refuse("there is no such number");
  if (level["event"].integer() != 0) refuse("it belongs to an event");
  if (const std::string fault = match::levelFault(level); !fault.empty()) refuse(fault);

  File file = fileFor(level);
  const rt::Value before = file.find(name);
  rt::Value whole = level.clone();
  // Files do without empty lists.
  for (const char* key : {"boosters", "pregame_boosters"}) {
    if (whole[key].isNone()) whole.set(key, rt::Value::list());
  }
  // The old level comes first, because the goals of the new one are written with a view to it.
  // Versions are not in yet, so a level that differs only in its version counts as unchanged.
  const rt::Value was = asWritten(before, _offers), now = asWritten(whole, _offers, was);
  if (was == now) return Change::NONE;

  Rows rows = rowsOf(file.text);
  if (before.isAbsent()) {
    insert(rows, withVersion(now, level), file.legend);
  } else {
    const std::vector<Block> blocks = blocksOf(rows);
    const Block& block =
        *std::find_if(blocks.begin(), blocks.end(), [&](const Block& each) { return each.level == name; });
    const auto from = rows.begin() + block.from, to = rows.begin() + block.to;
    // Built before the erase, which makes from and to invalid.
    const Rows written = rewrite({from, to}, withVersion(was, before), withVersion(now, level), file.legend);
    rows.insert(rows.erase(from, to), written.begin(), written.end());
  }
  file.text.clear();
  for (const std::string& row : rows) file.text += row + "\n";
  file.isChanged = true;
  // What the text can't express shows up as a difference after reading. refuse() throws a plain
  // runtime_error, which the catch for a Fault lets through.
  try {
    file = read(file);
    const rt::Value again = asWritten(file.find(name), _offers);
    if (!(again == now)) refuse("there are no words for its " + differenceOf(now, again));
  } catch (const workshop::Fault& fault) {
    // The line that it names was never written.
    const std::string message = fault.what();
    refuse(message.substr(message.find(": ") + 2));
  }
  keep(file);
  return before.isAbsent() ? Change::ADDED : Change::CHANGED;
}

void Source::save() const {
  for (const File& file : _files) {
    if (file.isChanged) workshop::writeFile(file.path, file.text);
  }
}

}  // namespace levels
