#include "fonts/baker/Licence.h"

#include <vector>

namespace fonts {
namespace {

constexpr std::string_view common = "/usr/share/common-licenses/";

std::vector<std::string> paragraphsOf(const std::string& text) {
  std::vector<std::string> paragraphs;
  for (std::size_t at = 0, end; at < text.size(); at = end + 2) {
    end = std::min(text.find("\n\n", at), text.size());
    if (end > at) paragraphs.push_back(text.substr(at, end - at) + "\n");
  }
  return paragraphs;
}

// What stands behind "License:".
std::string nameIn(const std::string& paragraph) {
  // The newline in front lets the key match on the first line too, yet never in the middle of a
  // line.
  const std::string text = "\n" + paragraph, key = "\nLicense: ";
  const std::size_t at = text.find(key);
  if (at == std::string::npos) return {};
  return text.substr(at + key.size(), text.find('\n', at + key.size()) - at - key.size());
}

}  // namespace

workshop::fs::path copyrightOf(const std::string& package) {
  return workshop::fs::path("/usr/share/doc") / package / "copyright";
}

std::string licenceOf(const std::string& package) {
  std::string text, name;
  for (const std::string& paragraph : paragraphsOf(workshop::readFile(copyrightOf(package)))) {
    // Leaves before `name` is set, so a licence that only the packaging names is dropped by the
    // test below.
    if (paragraph.starts_with("Files: debian")) continue;
    if (paragraph.starts_with("Files:")) name = nameIn(paragraph);
    if (paragraph.starts_with("License:") && nameIn(paragraph) != name) continue;
    text += (text.empty() ? "" : "\n") + paragraph;
  }
  const std::size_t at = text.find(common);
  if (at == std::string::npos) return text;
  const std::size_t end = text.find_first_of("'`\"\n ", at);
  return text + "\n" + workshop::readFile(text.substr(at, end - at));
}

}  // namespace fonts
