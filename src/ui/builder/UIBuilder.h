#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "ui/builder/Interfaces.h"
#include "ui/builder/UIElementFactory.h"

namespace match {

// Turns a layout, a document of nodes, into a display tree: makes it, moves it to (0, 0), writes its texts in
// the player's language, and gives each object whose name begins with "_" to the field of that name of
// whoever asked. Throws a std::runtime_error that names what is missing.
class UIBuilder : public rt::Object {
 public:
  struct Loaded {
    rt::Ref<rt::DisplayObject> object;
    LayoutNodes params;
    rt::Value data;
  };

  explicit UIBuilder(std::unique_ptr<IAssetMediator> assetMediator,
                     std::unique_ptr<ILocalization> localization = nullptr,
                     std::unique_ptr<ITweenBuilder> tweenBuilder = nullptr, bool forEditor = false);

  // The document is a value or its JSON. It is never written.
  Loaded load(const rt::Value& data, bool trimLeadingSpace = true, rt::Object* binder = nullptr);
  rt::Ref<rt::DisplayObject> create(const rt::Value& data, bool trimLeadingSpace = true,
                                    rt::Object* binder = nullptr) {
    return load(data, trimLeadingSpace, binder).object;
  }
  // One node alone: no children, no texts.
  rt::Ref<rt::Object> createUIElement(const rt::Value& node) { return _factory.create(node); }
  // Again, after the language has changed.
  void localizeTexts(const rt::DisplayObject& root, const LayoutNodes& nodes);

  // "panel.okButton.text", each a direct child of the one before. None when there is none.
  static rt::DisplayObject* find(rt::DisplayObject& container, std::string_view path);
  static void bind(rt::Object& view, const LayoutNodes& nodes);
  static std::vector<rt::DisplayObject*> findByTag(std::string_view tag, const LayoutNodes& nodes);

  // None where the builder was given none.
  ITweenBuilder* tweenBuilder() const { return _tweenBuilder.get(); }
  ILocalization* localization() const { return _localization.get(); }
  ILocalizationHandler& localizationHandler() const { return *_localizationHandler; }
  void setLocalizationHandler(std::unique_ptr<ILocalizationHandler> handler);
  // For texts that code writes itself: dresses them like those of the layouts.
  ILocalizationHandler& customLocalizationHandler() const { return *_customLocalizationHandler; }
  void setDisplayObjectHandler(std::unique_ptr<IDisplayObjectHandler> handler);

 private:
  rt::Ref<rt::DisplayObject> loadTree(const rt::Value& node, LayoutNodes& nodes);

  std::unique_ptr<IAssetMediator> _assetMediator;
  std::unique_ptr<ILocalization> _localization;
  std::unique_ptr<ITweenBuilder> _tweenBuilder;
  std::unique_ptr<ILocalizationHandler> _localizationHandler, _customLocalizationHandler;
  std::unique_ptr<IDisplayObjectHandler> _displayObjectHandler;
  UIElementFactory _factory;
  const bool _forEditor;
};

}  // namespace match
