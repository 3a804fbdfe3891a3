/*
 * Turns values and phrases into the words of a line and back. Both writers try the matching reader
 * on the plain text and put it in quotes if it would come back different.
 */
#include "levels/text/Words.h"

#include "runtime/core/Json.h"

namespace levels {

using workshop::Line;

rt::Value readValue(Line& line, const char* what) {
  const std::string text = line.word(what);
  const rt::Value value = rt::parseJson(text);
  return value.isAbsent() ? rt::Value(text) : value;
}

std::string wordOf(const rt::Value& value) {
  if (!value.isText()) return rt::writeJson(value);
  Line line({}, 0, value.text());
  const bool isWord = !line.done() && line.peek() == value.text();
  // The text "5" would come back as a number, so it keeps its quotes.
  return isWord && readValue(line, "") == value ? value.text() : rt::writeJson(value);
}

std::string readPhrase(Line& line) {
  std::string text;
  while (!line.done()) text += (text.empty() ? "" : " ") + line.word("a word");
  const rt::Value quoted = rt::parseJson(text);
  return quoted.isText() ? quoted.text() : text;
}

std::string phraseOf(const std::string& text) {
  Line line({}, 0, text);
  // Words are joined by one space, so a text with two in a row needs quotes.
  return readPhrase(line) == text ? text : rt::writeJson(text);
}

}  // namespace levels
