#pragma once

#include <optional>

#include "runtime/controls/ScrollContainer.h"

namespace match {

// Makes what a list shows from its name.
class IScrollItemFactory : public rt::Object {
 public:
  virtual rt::Ref<rt::DisplayObject> createScrollItem(const std::string& name) = 0;
};

// A list of rows that may come by name. It knows whether a press that ends on a row was a drag.
class ScrollingContainer : public rt::ScrollContainer {
 public:
  explicit ScrollingContainer(rt::Ref<IScrollItemFactory> scrollItemFactory = nullptr);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void setScrollItemFactory(rt::Ref<IScrollItemFactory> factory) { _factory = std::move(factory); }
  // The row itself, or its name for the factory; what was added, none when nobody made anything.
  rt::DisplayObject* addScrollItem(const rt::Value& item);
  // Also true before anybody has touched it.
  bool scrolledSinceTouchBegin() const { return scrollY() != _touchedAt; }

 private:
  rt::Ref<IScrollItemFactory> _factory;
  std::optional<double> _touchedAt;
};

}  // namespace match
