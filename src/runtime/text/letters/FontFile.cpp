/*
 * Opens a font from memory with FreeType and measures pairs of letters with HarfBuzz, both on one
 * face at one fixed size. The face has a single glyph slot that each load overwrites, so a shape
 * gets its own copy of the outline. Shapes also keep the library handle and must be gone before
 * their FontFile is.
 */
#include "runtime/text/letters/FontFile.h"

#include <hb-ft.h>

#include <cmath>
#include <memory>
#include <stdexcept>

namespace rt {

struct FontFile::Parts {
  // The face reads from these bytes as long as it lives, so they must not change or go before it.
  std::string bytes;
  FT_Library library = nullptr;
  FT_Face face = nullptr;
  hb_font_t* shaper = nullptr;

  bool load(char32_t letter) const {
    return FT_Load_Char(face, letter, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) == 0;
  }

  double lengthOf(const char32_t* letters, int count) const {
    hb_buffer_t* buffer = hb_buffer_create();
    hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t*>(letters), count, 0, count);
    hb_buffer_guess_segment_properties(buffer);
    // With ligatures on, a pair could become one glyph, and `kerning` would then measure more than
    // the gap.
    const hb_feature_t apart{HB_TAG('l', 'i', 'g', 'a'), 0, 0, HB_FEATURE_GLOBAL_END};
    hb_shape(shaper, buffer, &apart, 1);
    unsigned glyphs = 0;
    const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &glyphs);
    double length = 0;
    for (unsigned i = 0; i < glyphs; ++i) length += places[i].x_advance / 64.0;
    hb_buffer_destroy(buffer);
    return length;
  }

  // Users go before what they use. The checks count when the constructor throws halfway, since
  // `_parts` is destroyed then too.
  ~Parts() {
    if (shaper) hb_font_destroy(shaper);
    if (face) FT_Done_Face(face);
    if (library) FT_Done_FreeType(library);
  }
};

FontFile::FontFile(std::string bytes, double pixels) : _parts(std::make_unique<Parts>()) {
  _parts->bytes = std::move(bytes);
  const auto* data = reinterpret_cast<const FT_Byte*>(_parts->bytes.data());
  if (FT_Init_FreeType(&_parts->library) ||
      FT_New_Memory_Face(_parts->library, data, static_cast<FT_Long>(_parts->bytes.size()), 0,
                         &_parts->face) ||
      FT_Set_Char_Size(_parts->face, 0, std::lround(pixels * 64), 0, 0)) {
    throw std::runtime_error("it is no font that can be used");
  }
  _parts->shaper = hb_ft_font_create_referenced(_parts->face);
  hb_ft_font_set_load_flags(_parts->shaper, FT_LOAD_NO_HINTING);
}

FontFile::~FontFile() = default;

bool FontFile::has(char32_t letter) const {
  if (FT_Get_Char_Index(_parts->face, letter) == 0) return false;
  // These blanks are empty by nature; any other letter without an outline counts as missing, even
  // if the file maps it.
  return letter == U' ' || letter == U'\u00a0' || letter == U'\u3000' || !shape(letter).isEmpty();
}

LetterShape FontFile::shape(char32_t letter) const {
  if (!_parts->load(letter)) return LetterShape(_parts->library);
  return LetterShape(_parts->library, _parts->face->glyph->outline);
}

double FontFile::advance(char32_t letter) const {
  return _parts->load(letter) ? static_cast<double>(_parts->face->glyph->metrics.horiAdvance) / 64 : 0;
}

double FontFile::kerning(char32_t left, char32_t right) const {
  const char32_t pair[] = {left, right};
  // If the letters are 170 and 165 wide alone and 320 together, the result is -15.
  return _parts->lengthOf(pair, 2) - _parts->lengthOf(pair, 1) - _parts->lengthOf(pair + 1, 1);
}

}  // namespace rt
