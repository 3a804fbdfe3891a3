#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Xml.h"
#include "runtime/render/Texture.h"

namespace rt {

// Many pictures on one texture, found by name; upper and lower case are the same. Disposing the atlas
// disposes the texture too.
class TextureAtlas : public Object {
 public:
  // The description is an element "TextureAtlas" with a "SubTexture" for each picture, measured in pixels.
  TextureAtlas(Ref<Texture> page, const XmlElement& description);

  // None when there is no such picture.
  Texture* texture(std::string_view name) const;
  // All whose names begin so, sorted as text: the order of frames.
  std::vector<std::string> names(std::string_view prefix = {}) const;
  std::vector<Ref<Texture>> textures(std::string_view prefix = {}) const;
  Texture& page() const { return *_page; }

 protected:
  void onDispose() override;

 private:
  Ref<Texture> _page;
  std::map<std::string, Ref<Texture>, std::less<>> _regions;
};

}  // namespace rt
