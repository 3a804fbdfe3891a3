#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Value.h"
#include "runtime/text/BitmapFont.h"
#include "runtime/text/VectorFont.h"

namespace rt {

// All fonts by name, whatever its case. Texts look here each time that something has changed, so a font may
// come after the texts that are written with it.
//
// The plain fonts write where no font is named or known, and by the name "_sans"; they also lend what other
// fonts lack, the first that has a letter giving it.
class Fonts {
 public:
  // Takes the place of a font of that name.
  static void add(std::string_view name, Ref<Font> font);
  static void remove(std::string_view name);
  // None when there is no font of just that name.
  static Font* find(std::string_view name);
  static BitmapFont* findBitmap(std::string_view name);
  // As they were given.
  static std::vector<std::string> names();

  static void setPlain(std::vector<Ref<Font>> fonts);
  static const std::vector<Ref<Font>>& plain();
  // The font of that name, or the first plain one; none before there is any.
  static Font* get(std::string_view name);

  // Fonts from files: {"name": "file", …}, with a list of names for the plain ones under "_sans". `read` is
  // called when a font is first needed.
  static void addFiles(const Value& list, std::function<std::string(const std::string& file)> read);

  // Grows whenever a font comes or goes.
  static uint64_t changes();
};

// What the name of a font sheet tells about its letters: "Headline_Size46_StrokeB75750F" has an outline in
// 0xB75750.
struct Lettering {
  std::optional<uint32_t> color, stroke, shadow;

  static Lettering of(std::string_view fontName);
};

}  // namespace rt
