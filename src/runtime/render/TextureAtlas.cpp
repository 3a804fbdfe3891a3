/*
 * Cuts one page into named regions as an XML description tells, and finds them again by name.
 * Names are put into lower case both when stored and when looked up, and the sorted map keeps
 * those with a common beginning side by side.
 */
#include "runtime/render/TextureAtlas.h"

#include "runtime/core/Text.h"

namespace rt {

TextureAtlas::TextureAtlas(Ref<Texture> page, const XmlElement& description) : _page(std::move(page)) {
  const double scale = _page->scale();
  // On a page with a scale of 2, an x of 64 pixels is 32 points.
  const auto box = [&](const XmlElement& element, const char* x, const char* y, const char* width,
                       const char* height) {
    return Rect{element.number(x) / scale, element.number(y) / scale, element.number(width) / scale,
                element.number(height) / scale};
  };
  for (const XmlElement* each : description.all("SubTexture")) {
    _regions[lowerCase(each->attribute("name"))] = Texture::region(
        *_page, box(*each, "x", "y", "width", "height"),
        box(*each, "frameX", "frameY", "frameWidth", "frameHeight"), each->attribute("clearRim") == "true");
  }
}

void TextureAtlas::onDispose() {
  for (const auto& [name, texture] : _regions) texture->dispose();
  _regions.clear();
  _page->dispose();
  Object::onDispose();
}

// The atlas keeps its reference; the pointer is merely lent.
Texture* TextureAtlas::texture(std::string_view name) const {
  const auto found = _regions.find(lowerCase(name));
  return found == _regions.end() ? nullptr : found->second.get();
}

std::vector<std::string> TextureAtlas::names(std::string_view prefix) const {
  std::vector<std::string> found;
  const std::string start = lowerCase(prefix);
  // Starts at the first name not below the prefix and ends at the first that begins otherwise. An
  // empty prefix gives all names; "walk10" comes before "walk2".
  for (auto at = _regions.lower_bound(start); at != _regions.end() && at->first.starts_with(start); ++at) {
    found.push_back(at->first);
  }
  return found;
}

std::vector<Ref<Texture>> TextureAtlas::textures(std::string_view prefix) const {
  std::vector<Ref<Texture>> found;
  for (const std::string& name : names(prefix)) found.emplace_back(texture(name));
  return found;
}

}  // namespace rt
