/*
 * Blanks out the comments of a config and parses what is left as JSON. When the parser yields no
 * value, its line and message are thrown on as a Fault for that file.
 */
#include "configs/text/ConfigText.h"

#include "runtime/core/Json.h"

namespace configs {

std::string withoutComments(std::string text) {
  bool quoted = false;
  for (size_t i = 0; i < text.size(); ++i) {
    // Skips the escaped character, so that \" doesn't end the text. Two slashes inside quotes, as
    // in a web address, stay.
    if (quoted && text[i] == '\\') {
      ++i;
    } else if (text[i] == '"') {
      quoted = !quoted;
    } else if (!quoted && text.compare(i, 2, "//") == 0) {
      while (i < text.size() && text[i] != '\n') text[i++] = ' ';
    }
  }
  return text;
}

rt::Value readConfig(const workshop::fs::path& file) {
  return readConfig(file, workshop::readFile(file));
}

rt::Value readConfig(const workshop::fs::path& file, const std::string& text) {
  rt::ParseError error;
  rt::Value config = rt::parseJson(withoutComments(text), &error);
  if (config.isAbsent()) throw workshop::Fault(file, error.line, error.message);
  return config;
}

}  // namespace configs
