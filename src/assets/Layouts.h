#pragma once

#include <string>
#include <string_view>

#include "assets/Layout.h"
#include "runtime/core/Value.h"
#include "runtime/core/Xml.h"
#include "runtime/system/Files.h"

namespace match {

// The layouts of everything that is shown, by name. There are two makes: places for entries, and whole
// display trees for the interface builder. Each is read when it is first asked for, and then kept. A file
// that can't be read raises a std::runtime_error with its place.
class Layouts {
 public:
  using Name = std::string_view;
#define LAYOUT(constant, name) static constexpr Name constant = name;
#define MISSING_LAYOUT(constant, name) static constexpr Name constant = name;
#include "assets/Layouts.def"

  // The variants of one layout; either may be missing.
  struct Orientations {
    rt::Ref<Layout> portrait, landscape;
  };

  // The game's start says where the files lie. What was read before is forgotten.
  static void start(const rt::Folder& content);

  // Whether there is a layout of just that name, of either make.
  static bool has(Name name);
  // By the name of a constant above, which is how maps name them; "" for an unknown one.
  static Name getByConstant(std::string_view constant);

  // ## Places for entries
  // Nothing happens when it was loaded before. `forceBoth` lets one variant stand for a missing one.
  static void loadLayouts(Name name, bool forceBoth = false);
  // None before it was loaded.
  static const Orientations* getLayouts(Name name);
  // "portrait", or anything else for the other one.
  static rt::Ref<Layout> getOrientationLayouts(Name name, std::string_view orientation);
  // Whoever still holds it finds it empty.
  static void unloadLayout(Name name);
  static rt::Ref<Layout> parseLayout(const rt::XmlElement& root);

  // ## Display trees
  // Absent when there is none.
  static const rt::Value& getUIBuilderLayout(Name name);
};

}  // namespace match
