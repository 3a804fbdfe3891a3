#pragma once

#include <string>
#include <vector>

#include "common/Files.h"

namespace workshop {

// One line of a recipe, taken apart word by word. A word that begins as JSON does may hold blanks between
// double quotes. Whatever can't be read is reported with file and line.
class Line {
 public:
  Line(const fs::path& file, int number, const std::string& text);

  bool done() const { return _at == _words.size(); }
  bool indented() const { return _indented; }
  const std::string& peek() const { return _words[_at]; }
  std::string word(const char* what);
  float number(const char* what);
  bool nextIsNumber() const;
  // With its "#"; empty where there is none.
  const std::string& comment() const { return _comment; }

  // "0.4" or "0.4>1": a value that may travel.
  std::pair<float, float> travel(const char* what);

  [[noreturn]] void fail(const std::string& message) const;

 private:
  fs::path _file;
  int _number;
  bool _indented;
  std::vector<std::string> _words;
  std::string _comment;
  std::size_t _at = 0;
};

// All lines that say something; a comment starts with "#" at the start of a word.
std::vector<Line> linesOf(const fs::path& file, const std::string& text);

}  // namespace workshop
