#pragma once

#include <string>
#include <string_view>

#include "ui/builder/Interfaces.h"

namespace match {

// The way back from a built tree to its layout, for whoever changes layouts by hand on the screen. A template
// says which properties each class has and what they are when nobody touches them: only what differs is
// written.
//
//   {"default_component": {"params": [...], "customParams": [...]}, "default_control": {"params": [...]},
//    "supported_components": [{"cls": "rt.Image", "params": [{"name": "alpha", "default_value": 1}],
//    "container": true}]}
//
// A class with the tag "ignore_default" has none of the common properties, one with "control" those of
// controls as well.
class LayoutSaver {
 public:
  explicit LayoutSaver(rt::Value componentTemplate) : _template(std::move(componentTemplate)) {}

  // The whole document: of the first thing in the container, as JSON. Throws a std::runtime_error without a
  // template.
  std::string save(const rt::Container& container, const LayoutNodes& nodes, const rt::Value& version,
                   const rt::Value& setting = {}) const;
  // One object alone, with all that lies in it.
  std::string copy(const rt::DisplayObject& object, const LayoutNodes& nodes) const;
  // Whether what lies in such an object is written with it.
  bool isContainer(const rt::Value& node) const;

 private:
  void checkTemplate() const;
  const rt::Value& componentOf(std::string_view cls) const;
  rt::Value::List paramsOf(const rt::Object& object) const;
  rt::Value elementOf(const rt::Object& object, const rt::Value& node) const;
  rt::Value treeOf(const rt::DisplayObject& object, const LayoutNodes& nodes) const;

  rt::Value _template;
};

}  // namespace match
