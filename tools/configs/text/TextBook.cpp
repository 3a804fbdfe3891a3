/*
 * Reads the game's texts from blocks: a key at the start of a line, and below it indented lines
 * that begin with one or more languages. Keys and blocks are two lists that grow in step, so a
 * text's place in one is its place in the other, and the files made from them fit together by
 * position. read closes a block through finish, which demands a text in each language with the
 * same places to fill in. texts relies on that and must not be called after a read has thrown.
 * checkCode looks up the names that source files ask for.
 */
#include "configs/text/TextBook.h"

#include <algorithm>
#include <set>

#include "config/LocalizationUtil.h"

namespace configs {
namespace {

using workshop::Fault;
constexpr auto& LOCALES = match::LocalizationUtil::ALL_LANGUAGE_LOCALE;
constexpr std::string_view MASTER = "en_us";

// Takes the next word off a line.
std::string_view nextWord(std::string_view& line) {
  line.remove_prefix(std::min(line.find_first_not_of(' '), line.size()));
  const std::string_view word = line.substr(0, line.find(' '));
  line.remove_prefix(word.size());
  return word;
}

// Also takes off a carriage return, for files with Windows line ends.
std::string trimmed(std::string_view text) {
  const size_t first = text.find_first_not_of(' ');
  if (first == std::string_view::npos) return {};
  return std::string(text.substr(first, text.find_last_not_of(" \r") - first + 1));
}

// "\n" breaks the line.
std::string broken(std::string text) {
  for (size_t at = text.find("\\n"); at != std::string::npos; at = text.find("\\n", at))
    text.replace(at, 2, "\n");
  return text;
}

bool isLocale(std::string_view word) {
  return std::find(std::begin(LOCALES), std::end(LOCALES), word) != std::end(LOCALES);
}

// What the game fills in: "%v0", "%v1".
std::set<std::string> placeholders(std::string_view text) {
  std::set<std::string> found;
  for (size_t at = text.find("%v"); at != std::string_view::npos; at = text.find("%v", at + 1)) {
    const std::string_view number =
        text.substr(at + 2, text.find_first_not_of("0123456789", at + 2) - at - 2);
    if (!number.empty()) found.emplace(number);
  }
  return found;
}

// The whole names in a call, which begins with its bracket: one, or those that are chosen from by "?" and
// ":".
std::vector<std::string> namesIn(std::string_view call) {
  std::vector<std::string> names;
  int depth = 0;
  char before = 0;
  for (size_t at = 0; at < call.size(); at = call.find_first_not_of(" \n", at + 1)) {
    const char letter = call[at];
    if (letter == '"') {
      const size_t from = at + 1;
      at = std::min(call.find('"', from), call.size());
      const size_t next = call.find_first_not_of(" \n", at + 1);
      // A text followed by "+" is just a piece of a name and is left out. (won ? "win" : "lose")
      // gives both names, while the text in (pick("x")) belongs to the inner call, at depth 2.
      const bool isWhole = next < call.size() && (call[next] == ')' || call[next] == ':'),
                 isAskedFor = before == '?' || before == ':' || (before == '(' && depth == 1);
      if (isWhole && isAskedFor) names.emplace_back(call.substr(from, at - from));
    }
    depth += (letter == '(') - (letter == ')');
    if (depth == 0) break;
    before = letter;
  }
  return names;
}

}  // namespace

void TextBook::read(const workshop::fs::path& file, std::string_view text) {
  int number = 0;
  int blockLine = 0;
  while (!text.empty()) {
    const size_t end = std::min(text.find('\n'), text.size());
    std::string_view line = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    // Counts blank lines and # lines as well, so that faults name the right line.
    ++number;
    if (trimmed(line).empty() || line.front() == '#') continue;

    if (line.front() != ' ') {
      // The block before has to be checked now, as finish looks at the last one.
      if (blockLine > 0) finish(file, blockLine);
      blockLine = number;
      const std::string key = trimmed(line);
      if (isLocale(key.substr(0, key.find(' '))))
        throw Fault(file, number, "a text is written further in than its key");
      // The places are shared by all files read into this book, so a key repeated in another file
      // is found too.
      if (!_places.emplace(key, _keys.size()).second)
        throw Fault(file, number, key + " stands in two places");
      _keys.push_back(key);
      _blocks.emplace_back();
      continue;
    }
    if (blockLine == 0) throw Fault(file, number, "there is no key above this text");
    std::vector<std::string> locales;
    std::string_view rest = line;
    // `line` follows `rest` after a language has been recognized, so the first other word stays in
    // the text. "  en_us de_de Hello you" gives two languages and "Hello you".
    for (std::string_view word = nextWord(rest); isLocale(word); word = nextWord(rest)) {
      locales.emplace_back(word);
      line = rest;
    }
    if (locales.empty()) throw Fault(file, number, "a text begins with its language, such as en_us");
    const std::string written = broken(trimmed(line));
    if (written.empty()) throw Fault(file, number, "there is no text");
    for (const std::string& locale : locales) {
      if (!_blocks.back().emplace(locale, written).second) throw Fault(file, number, locale + " comes twice");
    }
  }
  if (blockLine > 0) finish(file, blockLine);
}

void TextBook::finish(const workshop::fs::path& file, int line) const {
  const Block& block = _blocks.back();
  std::string missing;
  for (std::string_view locale : LOCALES) {
    if (!block.contains(locale)) missing += " " + std::string(locale);
  }
  if (!missing.empty()) throw Fault(file, line, _keys.back() + " has no" + missing);
  // Every language is known to be there by now, so the results of find can be used unchecked.
  for (std::string_view locale : LOCALES) {
    const auto text = block.find(locale);
    if (placeholders(text->second) != placeholders(block.find(MASTER)->second)) {
      throw Fault(file, line,
                  _keys.back() + " has other places to fill in " + std::string(locale) + " than in en_us");
    }
  }
}

void TextBook::checkCode(const workshop::fs::path& file, std::string_view code) const {
  for (const std::string_view call : {"TextManager().getText(", "texts.getText("}) {
    for (size_t at = code.find(call); at != code.npos; at = code.find(call, at + 1)) {
      // Starts at the call's own bracket, its last character, because namesIn counts depth from
      // there.
      for (const std::string& name : namesIn(code.substr(at + call.size() - 1)))
        if (!has(name)) throw Fault(file, workshop::lineAt(code, at), "there is no text " + name);
    }
  }
}

std::vector<std::string> TextBook::texts(std::string_view locale) const {
  std::vector<std::string> texts;
  // In the order of the keys. The language has to be one of LOCALES, since finish vouches for no
  // others.
  for (const Block& block : _blocks) texts.push_back(block.find(locale)->second);
  return texts;
}

}  // namespace configs
