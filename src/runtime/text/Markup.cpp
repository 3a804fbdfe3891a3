/*
 * Turns text with simple HTML tags into runs of equally styled letters. One pass over the bytes
 * collects letters; a tag that opens or closes a style first ends the run collected so far, and a
 * stack holds the style of each open tag with that of the whole text at its bottom. Input that
 * doesn't parse is no error: a sign that begins neither a tag nor an entity stays in the text.
 */
#include <algorithm>
#include <cstdlib>

#include "runtime/core/Numbers.h"
#include "runtime/core/Utf8.h"
#include "runtime/text/TextLayout.h"

namespace rt {
namespace {

// The attributes are a view into the markup, so a tag must not outlive the text that it was read
// from.
struct Tag {
  std::string name;
  bool isEnd = false;
  std::string_view attributes;

  explicit Tag(std::string_view text) {
    if (text.starts_with('/')) isEnd = true, text.remove_prefix(1);
    // Without a separator the search gives npos, at which the later substr would throw; the
    // smaller of both is then the text's length. "br/" ends at the slash, which stays in the
    // attributes and marks the tag as closed.
    const size_t end = std::min(text.find_first_of(" \t\n/"), text.size());
    name = std::string(text.substr(0, end));
    std::transform(name.begin(), name.end(), name.begin(), [](unsigned char c) { return std::tolower(c); });
    attributes = text.substr(end);
  }

  // "" when there is none.
  std::string attribute(std::string_view wanted) const {
    for (size_t at = attributes.find(wanted); at != std::string_view::npos;
         at = attributes.find(wanted, at + 1)) {
      const std::string_view rest = attributes.substr(at + wanted.size());
      if (rest.size() < 2 || rest[0] != '=' || (rest[1] != '"' && rest[1] != '\'')) continue;
      // For size="20" the rest is ="20" with its second quote at 4, so 4 - 2 letters are taken.
      // Without a closing quote the count stays huge and everything to the end is taken.
      return std::string(rest.substr(2, rest.find(rest[1], 2) - 2));
    }
    return {};
  }
};

// What stands at "&…;", or the sign itself when that is nothing known.
std::string entity(std::string_view text, size_t& at) {
  const size_t end = text.find(';', at);
  if (end != std::string_view::npos && end - at < 10) {
    const std::string_view name = text.substr(at + 1, end - at - 1);
    constexpr std::pair<std::string_view, const char*> known[] = {
        {"lt", "<"}, {"gt", ">"}, {"amp", "&"}, {"quot", "\""}, {"apos", "'"}, {"nbsp", "\u00a0"}};
    for (const auto& [word, meaning] : known) {
      if (name == word) return at = end + 1, meaning;
    }
    if (name.size() > 1 && name[0] == '#') {
      const bool isHex = name[1] == 'x' || name[1] == 'X';
      const unsigned long code =
          std::strtoul(std::string(name.substr(isHex ? 2 : 1)).c_str(), nullptr, isHex ? 16 : 10);
      // Digits that can't be read give 0, which ends like an unknown name below: only the sign is
      // passed, and the letters after it are read as plain text.
      if (code > 0 && code < 0x110000)
        return at = end + 1, toUtf8(std::u32string(1, static_cast<char32_t>(code)));
    }
  }
  ++at;
  return "&";
}

void apply(const Tag& tag, TextStyle& style) {
  if (tag.name == "b") style.isBold = true;
  if (tag.name == "i") style.isItalic = true;
  if (tag.name == "u") style.isUnderlined = true;
  if (tag.name != "font") return;
  if (const std::string face = tag.attribute("face"); !face.empty()) style.font = face;
  if (const auto size = leadingNumber(tag.attribute("size")); size && *size > 0) style.size = *size;
  if (const std::string color = tag.attribute("color"); color.starts_with('#')) {
    // The mask keeps the last six digits, so "#FF112233" gives 0x112233.
    style.color = static_cast<uint32_t>(std::strtoul(color.c_str() + 1, nullptr, 16)) & 0xFFFFFF;
  }
}

}  // namespace

std::vector<TextRun> readMarkup(std::string_view text, const TextStyle& style) {
  std::vector<std::pair<std::string, TextStyle>> open{{"", style}};
  std::vector<TextRun> runs;
  std::string letters;
  // Has to run before the stack changes, because the run takes the style that is on top now.
  const auto flush = [&] {
    if (!letters.empty()) runs.push_back({fromUtf8(letters), open.back().second});
    letters.clear();
  };
  bool mustBreak = false;
  for (size_t at = 0; at < text.size();) {
    const size_t end = text[at] == '<' ? text.find('>', at) : std::string_view::npos;
    const bool isTag = end != std::string_view::npos && at + 1 < end &&
                       (std::isalpha(static_cast<unsigned char>(text[at + 1])) || text[at + 1] == '/');
    if (!isTag) {
      // A paragraph's break waits for the next letter. "<p>a</p><p>b</p>" becomes "a\nb": the end
      // and the start between them ask for one break, and the last end finds no letter to put it
      // before.
      if (std::exchange(mustBreak, false)) letters += '\n';
      if (text[at] == '&') {
        letters += entity(text, at);
      } else {
        letters += text[at++];
      }
      continue;
    }
    const Tag tag(text.substr(at + 1, end - at - 1));
    at = end + 1;
    if (tag.name == "br") {
      letters += '\n';
    } else if (tag.name == "p") {
      // A paragraph stands on lines of its own, without an empty one before the first or behind the last.
      mustBreak = !runs.empty() || !letters.empty();
    } else if (tag.isEnd) {
      flush();
      const auto start = std::find_if(open.rbegin(), open.rend() - 1,
                                      [&](const auto& each) { return each.first == tag.name; });
      // Tags left open inside the closed one go with it: in "<b><i>x</b>y" the y is plain. The
      // search leaves out the bottom entry, so an end without a start changes nothing.
      if (start != open.rend() - 1) open.erase(start.base() - 1, open.end());
    } else if (!tag.attributes.ends_with('/')) {
      flush();
      open.emplace_back(tag.name, open.back().second);
      apply(tag, open.back().second);
    }
  }
  flush();
  if (runs.empty()) runs.push_back({{}, style});
  return runs;
}

}  // namespace rt
