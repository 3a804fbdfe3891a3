#include "fonts/baker/Face.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_STROKER_H
#include <hb-ft.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace fonts {

namespace {

constexpr float unit = 64;  // FreeType counts in parts of a pixel

FT_Pos pos(float pixels) {
  return std::lround(pixels * unit);
}

void check(FT_Error error, const char* what) {
  if (error) throw std::runtime_error(std::string(what) + " failed with error " + std::to_string(error));
}

// A shape of curves that can be joined with others and drawn.
class Shape {
 public:
  explicit Shape(FT_Library library) : _library(library) {}
  Shape(FT_Library library, const FT_Outline& source) : _library(library) {
    if (source.n_points == 0) return;
    make(source.n_points, source.n_contours);
    check(FT_Outline_Copy(&source, &_outline), "copying a letter");
  }
  Shape(Shape&& other) noexcept : _library(other._library), _outline(other._outline) { other._outline = {}; }
  Shape& operator=(Shape&& other) noexcept {
    std::swap(_outline, other._outline);
    return *this;
  }
  ~Shape() { clear(); }

  FT_Outline& outline() { return _outline; }
  bool empty() const { return _outline.n_points == 0; }

  void make(unsigned points, int contours) {
    clear();
    check(FT_Outline_New(_library, points, contours, &_outline), "making a shape");
  }

  FT_BBox box() {
    FT_BBox box{};
    if (!empty()) FT_Outline_Get_CBox(&_outline, &box);
    return box;
  }

  void embolden(float pixels) {
    if (empty() || pixels == 0) return;
    FT_Outline_Embolden(&_outline, pos(pixels));
    FT_Outline_Translate(&_outline, -pos(pixels / 2), -pos(pixels / 2));
  }

  void move(FT_Pos x, FT_Pos y) { FT_Outline_Translate(&_outline, x, y); }

  // Takes the dot off an "i" to make room for an accent.
  void dropAbove(FT_Pos height) {
    Shape rest(_library);
    std::vector<int> kept;
    int points = 0;
    for (int c = 0, first = 0; c < _outline.n_contours; first = _outline.contours[c++] + 1) {
      FT_Pos lowest = _outline.points[first].y;
      for (int i = first; i <= _outline.contours[c]; ++i) lowest = std::min(lowest, _outline.points[i].y);
      if (lowest >= height) continue;
      kept.push_back(c);
      points += _outline.contours[c] - first + 1;
    }
    if (static_cast<int>(kept.size()) == _outline.n_contours) return;
    rest.make(points, static_cast<int>(kept.size()));
    int at = 0;
    for (std::size_t k = 0; k < kept.size(); ++k) {
      const int first = kept[k] == 0 ? 0 : _outline.contours[kept[k] - 1] + 1;
      for (int i = first; i <= _outline.contours[kept[k]]; ++i, ++at) {
        rest._outline.points[at] = _outline.points[i];
        rest._outline.tags[at] = _outline.tags[i];
      }
      rest._outline.contours[k] = static_cast<short>(at - 1);
    }
    rest._outline.flags = (rest._outline.flags & FT_OUTLINE_OWNER) | (_outline.flags & ~FT_OUTLINE_OWNER);
    *this = std::move(rest);
  }

  void join(Shape& other) {
    Shape both(_library);
    both.make(_outline.n_points + other._outline.n_points, _outline.n_contours + other._outline.n_contours);
    int point = 0, contour = 0;
    for (const FT_Outline* part : {&_outline, &other._outline}) {
      for (int i = 0; i < part->n_contours; ++i) {
        both._outline.contours[contour++] = static_cast<short>(part->contours[i] + point);
      }
      for (int i = 0; i < part->n_points; ++i, ++point) {
        both._outline.points[point] = part->points[i];
        both._outline.tags[point] = part->tags[i];
      }
    }
    both._outline.flags = (both._outline.flags & FT_OUTLINE_OWNER) | (_outline.flags & ~FT_OUTLINE_OWNER);
    *this = std::move(both);
  }

  Shape grown(float pixels) {
    FT_Stroker stroker = nullptr;
    check(FT_Stroker_New(_library, &stroker), "making an outline");
    FT_Stroker_Set(stroker, pos(pixels), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    FT_Stroker_ParseOutline(stroker, &_outline, false);
    const FT_StrokerBorder side = FT_Outline_GetOutsideBorder(&_outline);
    FT_UInt points = 0, contours = 0;
    FT_Stroker_GetBorderCounts(stroker, side, &points, &contours);
    Shape border(_library);
    border.make(points, static_cast<int>(contours));
    border._outline.n_points = 0;
    border._outline.n_contours = 0;
    FT_Stroker_ExportBorder(stroker, side, &border._outline);
    FT_Stroker_Done(stroker);
    return border;
  }

  Coverage cover() {
    Coverage covered;
    if (empty()) return covered;
    const FT_BBox around = box();
    const FT_Pos left = around.xMin >> 6, bottom = around.yMin >> 6;
    covered.left = static_cast<int>(left);
    covered.top = static_cast<int>((around.yMax + 63) >> 6);
    covered.width = static_cast<int>(((around.xMax + 63) >> 6) - left);
    covered.height = covered.top - static_cast<int>(bottom);
    covered.pixels.resize(static_cast<std::size_t>(covered.width) * static_cast<std::size_t>(covered.height));
    FT_Bitmap bitmap{};
    bitmap.width = static_cast<unsigned>(covered.width);
    bitmap.rows = static_cast<unsigned>(covered.height);
    bitmap.pitch = covered.width;
    bitmap.buffer = covered.pixels.data();
    bitmap.num_grays = 256;
    bitmap.pixel_mode = FT_PIXEL_MODE_GRAY;
    move(-left * 64, -bottom * 64);
    check(FT_Outline_Get_Bitmap(_library, &_outline, &bitmap), "drawing a letter");
    move(left * 64, bottom * 64);
    return covered;
  }

 private:
  void clear() {
    if (_outline.points) FT_Outline_Done(_library, &_outline);
    _outline = {};
  }

  FT_Library _library;
  FT_Outline _outline{};
};

Drawn finish(Shape& shape, float advance, float edge) {
  Drawn drawn;
  drawn.advance = advance;
  drawn.fill = shape.cover();
  if (edge > 0 && !shape.empty()) drawn.edge = shape.grown(edge).cover();
  return drawn;
}

}  // namespace

struct Face::Parts {
  FT_Library library = nullptr;
  FT_Face face = nullptr;
  hb_font_t* shaper = nullptr;

  Shape shapeOf(char32_t letter, float ground, float heavier) const {
    if (FT_Load_Char(face, letter, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP)) return Shape(library);
    Shape shape(library, face->glyph->outline);
    shape.move(0, -pos(ground));
    shape.embolden(heavier);
    return shape;
  }

  float lengthOf(const char32_t* letters, int count) const {
    hb_buffer_t* buffer = hb_buffer_create();
    hb_buffer_add_utf32(buffer, reinterpret_cast<const std::uint32_t*>(letters), count, 0, count);
    hb_buffer_guess_segment_properties(buffer);
    const hb_feature_t apart{HB_TAG('l', 'i', 'g', 'a'), 0, 0, HB_FEATURE_GLOBAL_END};
    hb_shape(shaper, buffer, &apart, 1);
    unsigned glyphs = 0;
    const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &glyphs);
    float length = 0;
    for (unsigned i = 0; i < glyphs; ++i) length += static_cast<float>(places[i].x_advance) / unit;
    hb_buffer_destroy(buffer);
    return length;
  }

  ~Parts() {
    if (shaper) hb_font_destroy(shaper);
    if (face) FT_Done_Face(face);
    if (library) FT_Done_FreeType(library);
  }
};

Face::Face(const std::filesystem::path& file, int pixels) : _parts(std::make_unique<Parts>()) {
  check(FT_Init_FreeType(&_parts->library), "FreeType");
  check(FT_New_Face(_parts->library, file.c_str(), 0, &_parts->face), ("opening " + file.string()).c_str());
  check(FT_Set_Pixel_Sizes(_parts->face, 0, static_cast<unsigned>(pixels)), "choosing a size");
  _parts->shaper = hb_ft_font_create_referenced(_parts->face);
  hb_ft_font_set_load_flags(_parts->shaper, FT_LOAD_NO_HINTING);
  const FT_BBox box = _parts->shapeOf(U'H', 0, 0).box();
  _ground = static_cast<float>(box.yMin) / unit;
  _capitals = static_cast<float>(box.yMax - box.yMin) / unit;
}

Face::~Face() = default;

bool Face::has(char32_t letter) const {
  if (FT_Get_Char_Index(_parts->face, letter) == 0) return false;
  return letter == U' ' || letter == U'\u00a0' || !_parts->shapeOf(letter, 0, 0).empty();
}

float Face::kerning(char32_t left, char32_t right) const {
  const char32_t pair[] = {left, right};
  return _parts->lengthOf(pair, 2) - _parts->lengthOf(pair, 1) - _parts->lengthOf(pair + 1, 1);
}

Drawn Face::draw(char32_t letter, float heavier, float edge) const {
  Shape shape = _parts->shapeOf(letter, _ground, heavier);
  return finish(shape, static_cast<float>(_parts->face->glyph->metrics.horiAdvance) / unit, edge);
}

Drawn Face::draw(char32_t letter, const Face& other, char32_t accent, float heavier, float edge) const {
  Shape shape = _parts->shapeOf(letter, _ground, 0);
  const float advance = static_cast<float>(_parts->face->glyph->metrics.horiAdvance) / unit;
  if (letter == U'i' || letter == U'j') shape.dropAbove(_parts->shapeOf(U'x', _ground, 0).box().yMax);
  Shape mark = other._parts->shapeOf(accent, other._ground, heavier);
  const FT_BBox under = shape.box(), over = mark.box();
  const FT_Pos gap = pos(_capitals * 0.08f);
  const FT_Pos up = accent == U'\u00b8' ? under.yMin - over.yMax + gap / 2 : under.yMax + gap - over.yMin;
  mark.move((under.xMin + under.xMax - over.xMin - over.xMax) / 2, up);
  shape.join(mark);
  return finish(shape, advance, edge);
}

}  // namespace fonts
