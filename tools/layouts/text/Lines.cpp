/*
 * Reads a file into a tree of lines by how far in each is written. wordsOf cuts a line into words,
 * and lines without words are skipped but still counted. readLines keeps a stack of the lines that
 * the next one may lie in.
 */
#include "layouts/text/Lines.h"

#include <sstream>

namespace layouts {
namespace {

std::vector<std::string> wordsOf(const std::string& text, const Line& line) {
  std::vector<std::string> words;
  std::string word;
  bool isQuoted = false, hasWord = false;
  int braces = 0;
  for (const char letter : text) {
    const bool isBlank = letter == ' ' && !isQuoted && braces == 0;
    // Only at the start of a word, so "color=#FF8800" keeps its "#".
    if (letter == '#' && !hasWord && !isQuoted) break;
    if (letter == '{') ++braces;
    if (letter == '}') --braces;
    if (letter == '"' && braces == 0) isQuoted = !isQuoted;
    if (isBlank && hasWord) words.push_back(std::exchange(word, {}));
    hasWord = !isBlank;
    if (!isBlank && (letter != '"' || braces > 0)) word += letter;
  }
  if (isQuoted || braces != 0) line.fail("a quote or a brace is open");
  if (hasWord && !word.empty()) words.push_back(word);
  return words;
}

}  // namespace

std::vector<Line> readLines(const workshop::fs::path& file) {
  Line top;
  // Those that the next line may lie in, with how far in they are written.
  std::vector<std::pair<int, Line*>> open{{-1, &top}};
  std::istringstream text(workshop::readFile(file));
  int number = 0;
  for (std::string written; std::getline(text, written);) {
    Line line{file, ++number, {}, {}};
    if (written.find('\t') != std::string::npos) line.fail("indent with blanks, not with tabs");
    line.words = wordsOf(written, line);
    if (line.words.empty()) continue;
    const int depth = static_cast<int>(written.find_first_not_of(' '));
    while (open.back().first >= depth) open.pop_back();
    std::vector<Line>& siblings = open.back().second->children;
    siblings.push_back(std::move(line));
    // The pointer stays good: before siblings grows again, the loop above has taken this line off
    // the stack.
    open.emplace_back(depth, &siblings.back());
  }
  return std::move(top.children);
}

}  // namespace layouts
