#include "runtime/text/Fonts.h"

#include <algorithm>
#include <map>

#include "runtime/core/Text.h"

namespace rt {
namespace {

struct Entry {
  std::string name;
  Ref<Font> font;
};

// Never destroyed: texts may outlive everything else.
struct Registry {
  std::map<std::string, Entry, std::less<>> fonts;
  std::vector<Ref<Font>> plain;
  // Of sheets that are drawn in another colour than their name says.
  std::map<std::string, uint32_t, std::less<>> rims;
  uint64_t changes = 1;
};

Registry& registry() {
  static Registry& all = *new Registry;
  return all;
}

// The first six digits; a word that is no number is one of the two colours that have names, or black.
uint32_t colorOf(std::string_view text) {
  if (text == "white") return 0xFFFFFF;
  if (text == "gray") return 0x808080;
  uint32_t color = 0;
  for (const char c : text.substr(0, 6)) {
    const size_t digit = std::string_view("0123456789abcdef").find(c);
    if (digit == std::string_view::npos) return 0;
    color = color << 4 | static_cast<uint32_t>(digit);
  }
  return color;
}

}  // namespace

void Fonts::add(std::string_view name, Ref<Font> font) {
  registry().fonts[lowerCase(name)] = {std::string(name), std::move(font)};
  ++registry().changes;
}

void Fonts::remove(std::string_view name) {
  registry().fonts.erase(lowerCase(name));
  ++registry().changes;
}

Font* Fonts::find(std::string_view name) {
  const auto found = registry().fonts.find(lowerCase(name));
  return found == registry().fonts.end() ? nullptr : found->second.font.get();
}

BitmapFont* Fonts::findBitmap(std::string_view name) {
  return dynamic_cast<BitmapFont*>(find(name));
}

std::vector<std::string> Fonts::names() {
  std::vector<std::string> names;
  for (const auto& [key, entry] : registry().fonts) names.push_back(entry.name);
  return names;
}

void Fonts::setPlain(std::vector<Ref<Font>> fonts) {
  registry().plain = std::move(fonts);
  ++registry().changes;
}

const std::vector<Ref<Font>>& Fonts::plain() {
  return registry().plain;
}

Font* Fonts::get(std::string_view name) {
  if (Font* font = find(name)) return font;
  return plain().empty() ? nullptr : plain().front().get();
}

void Fonts::addFiles(const Value& list, std::function<std::string(const std::string& file)> read) {
  std::map<std::string, Ref<Font>> byFile;
  for (const auto& [name, file] : list.members()) {
    if (!file.isText()) continue;
    Ref<Font>& font = byFile[file.text()];
    if (!font) font = make<VectorFont>([read, path = file.text()] { return read(path); }, file.text());
    add(name, font);
  }
  for (const auto& [name, color] : list["_rims"].members())
    registry().rims[lowerCase(name)] = static_cast<uint32_t>(color.integer());
  std::vector<Ref<Font>> chosen;
  for (const Value& name : list["_sans"].items()) {
    if (Font* font = find(name.text())) chosen.emplace_back(font);
  }
  if (!chosen.empty()) setPlain(std::move(chosen));
}

uint64_t Fonts::changes() {
  return registry().changes;
}

Lettering Lettering::of(std::string_view fontName) {
  Lettering told;
  const std::string name = lowerCase(fontName);
  for (size_t at = 0, end; at < name.size(); at = end + 1) {
    end = std::min(name.find('_', at), name.size());
    const std::string_view word = std::string_view(name).substr(at, end - at);
    const auto read = [&](std::string_view mark, std::optional<uint32_t>& color) {
      if (word.starts_with(mark)) color = colorOf(word.substr(mark.size()));
    };
    read("color", told.color);
    read("stroke", told.stroke);
    read("dropshadow", told.shadow);
  }
  if (const auto rim = registry().rims.find(name); rim != registry().rims.end()) told.stroke = rim->second;
  return told;
}

}  // namespace rt
