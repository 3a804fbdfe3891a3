#pragma once

#include <map>
#include <string>
#include <string_view>

#include "runtime/core/Class.h"
#include "ui/builder/Interfaces.h"

namespace match {

// An XML document, as a constructor gets it.
class XmlResource : public rt::Object {
 public:
  explicit XmlResource(const rt::XmlElement& root) : root(root) {}
  const rt::XmlElement& root;
};

// Makes one object from one node of a layout: whatever class the node names, or a texture or another
// resource.
class UIElementFactory {
 public:
  UIElementFactory(IAssetMediator& assetMediator, bool forEditor)
      : _assetMediator(assetMediator), _forEditor(forEditor) {}

  // Throws a std::runtime_error when it can't be made.
  rt::Ref<rt::Object> create(const rt::Value& node);

 private:
  // A texture, a list, a document: nothing to be shown by itself. Absent when the node is something else.
  rt::Value createResource(const rt::Value& node);
  rt::Value createValue(const rt::Value& node);
  rt::Value argument(const rt::Value& entry);
  const rt::Class& classOf(const rt::Value& node);
  void setDirectParams(rt::Object& object, const rt::Value& params);

  IAssetMediator& _assetMediator;
  const bool _forEditor;
  std::map<std::string, const rt::Class*, std::less<>> _classes;
};

}  // namespace match
