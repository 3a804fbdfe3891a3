/*
 * Expands the lines of a layout into items. art::fill puts the values into the words of a line,
 * read makes an Item of them, and a line that names a part is replaced by what the lines of that
 * part give. Parts::expand and expandAll call each other down the tree, while a Use carries what
 * holds at one level: the values, the slot and the depth. Items point to their lines, so the lines
 * and the Parts must live as long as the items.
 */
#include "layouts/text/Items.h"

#include <algorithm>
#include <cstdio>

#include "art/drawing/Expression.h"

namespace layouts {
namespace {

// Depth grows with each part inside a part, not with lines that are merely written further in.
// Depth 20 still passes; 21 is taken for a part that holds itself.
constexpr int DEEPEST = 20;

const art::Tables noTables;

// Writes 240 as "240" and 62.5 as "62.5", with at most six significant digits.
std::string number(double value) {
  char text[32];
  std::snprintf(text, sizeof text, "%g", value);
  return text;
}

// "240x88" or "@320,40": two numbers and nothing else.
bool readPair(const std::string& word, const char* format, double& one, double& other) {
  // %n stores how many letters were read and doesn't count in the result. "240x88px" stops at 6 of
  // 8 letters and so is no pair.
  int end = 0;
  return std::sscanf(word.c_str(), format, &one, &other, &end) == 2 && end == static_cast<int>(word.size());
}

Item read(const std::vector<std::string>& words, const Line& line) {
  Item item;
  item.kind = words[0];
  item.line = &line;
  bool hasPlace = false;
  for (size_t i = 1; i < words.size(); ++i) {
    const std::string& word = words[i];
    const size_t equals = word.find('=');
    if (readPair(word, "%lfx%lf%n", item.width, item.height)) continue;
    if (word[0] == '@') {
      if (!readPair(word, "@%lf,%lf%n", item.x, item.y)) line.fail("a place is written \"@320,40\"");
      hasPlace = true;
    } else if (equals != std::string::npos && equals > 0) {
      // "key=" with nothing behind it is dropped, as if the line didn't name the key.
      if (equals + 1 < word.size()) item.values.emplace_back(word.substr(0, equals), word.substr(equals + 1));
    } else {
      item.words.push_back(word);
    }
  }
  // Without a place it lies in the corner.
  if (!hasPlace) item.x = item.width / 2, item.y = item.height / 2;
  return item;
}

}  // namespace

// Blames the line of the layout itself and adds in brackets where the item is written in the part.
// If both are the same line, the first call has already thrown.
void Item::fail(const std::string& message) const {
  if (use == line) line->fail(message);
  use->fail(message + " (" + line->file.filename().string() + ":" + std::to_string(line->number) + ")");
}

std::string Item::word(size_t index, const char* what) const {
  if (index >= words.size()) fail(kind + " needs " + what);
  return words[index];
}

std::optional<std::string> Item::value(std::string_view key) const {
  for (const auto& [name, text] : values) {
    if (name == key) return text;
  }
  return {};
}

// Where a line is expanded: the values that hold there, and what the user of the part has put below its line.
struct Parts::Use {
  art::Scope scope;
  // Null in the layout itself, where a line "slot" gives nothing.
  const std::vector<Item>* slot = nullptr;
  // Mutable, because expand gets a const Use but must tell the caller that the slot was used.
  mutable bool isSlotFilled = false;
  int depth = 0;
  const Line* line = nullptr;  // of the layout itself
};

Parts::Parts(const std::vector<workshop::fs::path>& files) {
  for (const auto& file : files) {
    for (Line& line : readLines(file)) {
      if (line.words[0] != "part" || line.words.size() < 2)
        line.fail("here every line begins with \"part NAME\"");
      _parts.push_back(std::move(line));
    }
  }
}

std::vector<Item> Parts::expand(const std::vector<Line>& lines) const {
  std::vector<Item> items;
  expandAll(lines, Use(), items);
  return items;
}

void Parts::expandAll(const std::vector<Line>& lines, const Use& use, std::vector<Item>& items) const {
  for (const Line& line : lines) expand(line, use, items);
}

void Parts::expand(const Line& line, const Use& use, std::vector<Item>& items) const {
  if (use.depth > DEEPEST) line.fail("this part holds itself");
  std::vector<std::string> words;
  try {
    if (line.words[0] == "if") {
      if (line.words.size() != 2) line.fail("write \"if {condition}\"");
      // The lines below take the same Use and the same list, so they land where the "if" stands.
      if (art::isTrue(art::fill(line.words[1], use.scope, noTables))) expandAll(line.children, use, items);
      return;
    }
    for (const std::string& word : line.words) {
      std::string filled = art::fill(word, use.scope, noTables);
      // A word that is filled with nothing falls away. If no word is left, the line gives nothing,
      // and neither do the lines below it.
      if (!filled.empty()) words.push_back(std::move(filled));
    }
  } catch (const std::invalid_argument& error) {
    line.fail(error.what());
  }
  if (words.empty()) return;
  if (words[0] == "slot") {
    if (use.slot) items.insert(items.end(), use.slot->begin(), use.slot->end());
    use.isSlotFilled = true;
    return;
  }

  Item item = read(words, line);
  // Within a part this stays the layout's own line, handed on through every deeper part.
  item.use = use.line ? use.line : &line;
  // Expanded before the part is, and so with the values of the caller, not with those of the part.
  expandAll(line.children, use, item.children);
  const auto part = std::find_if(_parts.begin(), _parts.end(),
                                 [&](const Line& each) { return each.words[1] == item.kind; });
  if (part == _parts.end()) {
    items.push_back(std::move(item));
    return;
  }

  Use inner;
  inner.depth = use.depth + 1;
  inner.line = item.use;
  inner.slot = &item.children;
  std::map<std::string, std::string>& values = inner.scope.values;
  values = {
      {"w", number(item.width)}, {"h", number(item.height)}, {"x", number(item.x)}, {"y", number(item.y)}};
  // The words of the call fill the names of the part in their order; the rest keep what they have.
  for (size_t i = 2; i < part->words.size(); ++i) {
    // For "part row title gap=10" the call "row Hello" sets title to "Hello" and keeps gap at 10.
    // A bare "row" fails unless it says "title=Hello".
    const std::string& told = part->words[i];
    const std::string name = told.substr(0, told.find('='));
    if (i - 2 < item.words.size())
      values[name] = item.words[i - 2];
    else if (name != told)
      values[name] = told.substr(name.size() + 1);
    else if (!item.value(name))
      line.fail(item.kind + " needs a " + name);
  }
  if (item.words.size() + 2 > part->words.size()) line.fail(item.kind + " has too many words");
  for (const auto& [name, value] : item.values) {
    const auto isThis = [&](const std::string& told) { return told.substr(0, told.find('=')) == name; };
    if (std::none_of(part->words.begin() + 2, part->words.end(), isThis))
      line.fail(item.kind + " knows no \"" + name + "=\"");
    // Comes last, so a value given by its name wins over a word and over the default.
    values[name] = value;
  }
  // An index and not a pointer, since items may move in memory while the part adds to it.
  const size_t first = items.size();
  expandAll(part->children, inner, items);
  // If the part has no slot, what lies below the call goes into the first item that the part gave.
  if (item.children.empty() || inner.isSlotFilled) return;
  if (items.size() == first) line.fail("nothing can lie in a " + item.kind);
  std::vector<Item>& held = items[first].children;
  held.insert(held.end(), item.children.begin(), item.children.end());
}

}  // namespace layouts
