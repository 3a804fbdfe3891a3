#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Value.h"
#include "runtime/core/Xml.h"
#include "runtime/render/Texture.h"
#include "runtime/stage/Container.h"

namespace match {

// Everything that a load made, with the node that it was made from, parents before their children. Nodes
// belong to the layout, which many share: read them only.
class LayoutNodes {
 public:
  struct Entry {
    rt::Ref<rt::DisplayObject> object;
    rt::Value node;
  };
  std::vector<Entry> entries;

  // Absent for what no node made.
  const rt::Value& nodeOf(const rt::DisplayObject& object) const;
};

// Where the builder gets what layouts name. None, or an absent value, for what isn't there.
class IAssetMediator {
 public:
  virtual ~IAssetMediator() = default;
  virtual rt::Ref<rt::Texture> getTexture(std::string_view name) = 0;
  virtual std::vector<rt::Ref<rt::Texture>> getTextures(std::string_view prefix) = 0;
  // A layout to put into another one.
  virtual rt::Value getExternalData(std::string_view name) = 0;
  virtual const rt::XmlElement* getXml(std::string_view name) = 0;
  virtual rt::Value getObject(std::string_view name) = 0;
};

// Where it gets the texts.
class ILocalization {
 public:
  virtual ~ILocalization() = default;
  virtual std::string getLocalizedText(std::string_view key) = 0;
  virtual std::string locale() const = 0;
};

// Dresses what has got its text, in the way of the language. `nodes` is none when code calls.
class ILocalizationHandler {
 public:
  virtual ~ILocalizationHandler() = default;
  virtual void localize(rt::DisplayObject& object, std::string_view text, const LayoutNodes* nodes,
                        std::string_view locale) = 0;
};

// Hears of each object once all that lies in it is made.
class IDisplayObjectHandler {
 public:
  virtual ~IDisplayObjectHandler() = default;
  virtual void onCreate(rt::DisplayObject& object, const LayoutNodes& nodes) = 0;
};

// Plays the motions that nodes carry. With names, only those of the objects at these paths (see
// UIBuilder::find).
class ITweenBuilder {
 public:
  virtual ~ITweenBuilder() = default;
  using Names = std::vector<std::string>;
  virtual void start(rt::DisplayObject& root, const LayoutNodes& nodes, const Names& names = {}) = 0;
  virtual void stop(rt::DisplayObject& root, const Names& names = {}) = 0;
};

}  // namespace match
