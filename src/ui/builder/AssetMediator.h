#pragma once

#include "assets/AssetManager.h"
#include "ui/builder/Interfaces.h"

namespace match {

// What layouts name comes from the game's pictures and documents. They can't put other layouts into
// themselves.
class AssetMediator : public IAssetMediator {
 public:
  explicit AssetMediator(AssetManager& assets) : _assets(assets) {}

  rt::Ref<rt::Texture> getTexture(std::string_view name) override { return _assets.getTexture(name); }
  std::vector<rt::Ref<rt::Texture>> getTextures(std::string_view prefix) override {
    return _assets.getTextures(prefix);
  }
  rt::Value getExternalData(std::string_view) override { throw std::runtime_error("Unsupported method!"); }
  const rt::XmlElement* getXml(std::string_view name) override { return _assets.getXml(name); }
  rt::Value getObject(std::string_view name) override { return _assets.getObject(name); }

 private:
  AssetManager& _assets;
};

}  // namespace match
