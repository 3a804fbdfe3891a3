#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <unordered_map>

#include "runtime/text/Font.h"
#include "runtime/text/letters/Coverage.h"

namespace rt {

class FontFile;

// How a letter is drawn, in pixels.
struct LetterLook {
  double size = 12;
  double shift = 0;  // to the right, less than a pixel
  bool isBold = false, isItalic = false;
  // A border all around the letter, which it fills too, and how wide that fades out.
  double reach = 0, softness = 0;

  bool operator==(const LetterLook&) const = default;
};

// Letters from a font file, sharp at every size. The file is read when the first of them is needed.
class VectorFont : public Font {
 public:
  // The name is for messages.
  explicit VectorFont(std::function<std::string()> read, std::string name = "a font");
  ~VectorFont() override;

  bool has(char32_t letter) const override { return know(letter).isThere; }
  double advance(char32_t letter) const override { return know(letter).advance; }
  double kerning(char32_t left, char32_t right) const override;
  double lineHeight() const override { return 1.2; }
  double baseline() const override;
  double boldness() const override { return 0.05; }

  Coverage draw(char32_t letter, const LetterLook& look) const;
  // Tells it from every other one, also from those that are gone.
  uint32_t serial() const { return _serial; }

 private:
  struct Known {
    bool isThere = false;
    double advance = 0;
  };

  const FontFile* file() const;
  const Known& know(char32_t letter) const;

  mutable std::function<std::string()> _read;
  std::string _name;
  mutable std::unique_ptr<FontFile> _file;
  mutable double _capitals = 0;
  mutable std::unordered_map<char32_t, Known> _known;
  mutable std::unordered_map<uint64_t, double> _kernings;
  uint32_t _serial;
};

}  // namespace rt
