/*
 * Owns a FreeType outline, changes it in place and renders it to a coverage map. Lengths come in
 * as pixels and are kept as 64ths. An empty shape has no points and no memory; it passes through
 * growing and drawing as empty. Thickness is added in pixels of the current size, so scaling has
 * to come before `embolden` and `grown`.
 */
#include "runtime/text/letters/LetterShape.h"

#include FT_STROKER_H

#include <cmath>
#include <stdexcept>
#include <string>
#include <utility>

namespace rt {
namespace {

constexpr double unit = 64;  // FreeType counts in parts of a pixel

FT_Pos pos(double pixels) {
  return std::lround(pixels * unit);
}

void check(FT_Error error, const char* what) {
  if (error) throw std::runtime_error(std::string(what) + " failed with error " + std::to_string(error));
}

}  // namespace

LetterShape::LetterShape(FT_Library library, const FT_Outline& source) : _library(library) {
  if (source.n_points == 0) return;
  *this = blank(source.n_points, source.n_contours);
  check(FT_Outline_Copy(&source, &_outline), "copying a letter");
}

// The source is left with an empty outline, so that the memory is freed once.
LetterShape::LetterShape(LetterShape&& other) noexcept
    : _library(other._library), _outline(std::exchange(other._outline, {})) {}

// The old outline goes to `other`, which frees it with its own library handle. The handles are not
// swapped, so both shapes must come from the same library.
LetterShape& LetterShape::operator=(LetterShape&& other) noexcept {
  std::swap(_outline, other._outline);
  return *this;
}

LetterShape::~LetterShape() {
  if (_outline.points) FT_Outline_Done(_library, &_outline);
}

LetterShape LetterShape::blank(int points, int contours) const {
  LetterShape made(_library);
  check(FT_Outline_New(_library, static_cast<FT_UInt>(points), contours, &made._outline), "making a shape");
  return made;
}

FT_BBox LetterShape::box() const {
  // The box encloses the control points too, so it can be larger than the visible curve but never
  // cuts it.
  FT_BBox box{};
  if (!isEmpty()) FT_Outline_Get_CBox(&_outline, &box);
  return box;
}

void LetterShape::move(double x, double y) {
  FT_Outline_Translate(&_outline, pos(x), pos(y));
}

void LetterShape::scale(double factor) {
  const FT_Fixed fixed = std::lround(factor * 0x10000);
  const FT_Matrix matrix{fixed, 0, 0, fixed};
  FT_Outline_Transform(&_outline, &matrix);
}

void LetterShape::lean(double share) {
  // Each point moves right by its height times the share: with 0.2, one at height 100 moves by 20,
  // and those on the ground stay. 0x10000 is 1 in FreeType's fixed numbers.
  const FT_Matrix matrix{0x10000, std::lround(share * 0x10000), 0, 0x10000};
  FT_Outline_Transform(&_outline, &matrix);
}

void LetterShape::embolden(double pixels) {
  if (isEmpty() || pixels == 0) return;
  FT_Outline_Embolden(&_outline, pos(pixels));
  // FreeType thickens to the right and upward; going back by half spreads the gain evenly to both
  // sides.
  move(-pixels / 2, -pixels / 2);
}

LetterShape LetterShape::grown(double pixels) const {
  if (isEmpty()) return LetterShape(_library);
  FT_Stroker stroker = nullptr;
  check(FT_Stroker_New(_library, &stroker), "making an outline");
  FT_Stroker_Set(stroker, pos(pixels), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
  auto& outline = const_cast<FT_Outline&>(_outline);
  FT_Stroker_ParseOutline(stroker, &outline, false);
  const FT_StrokerBorder side = FT_Outline_GetOutsideBorder(&outline);
  FT_UInt points = 0, contours = 0;
  FT_Stroker_GetBorderCounts(stroker, side, &points, &contours);
  LetterShape border = blank(static_cast<int>(points), static_cast<int>(contours));
  // The export appends behind the points already counted, so the counts start at 0 while the room
  // stays reserved.
  border._outline.n_points = 0;
  border._outline.n_contours = 0;
  FT_Stroker_ExportBorder(stroker, side, &border._outline);
  FT_Stroker_Done(stroker);
  return border;
}

Coverage LetterShape::cover() const {
  Coverage covered;
  if (isEmpty()) return covered;
  const FT_BBox around = box();
  // Edges are rounded outward to whole pixels: xMin = -10 and xMax = 130 give left = -1, right = 3
  // and a width of 4.
  const FT_Pos left = around.xMin >> 6, bottom = around.yMin >> 6;
  covered.left = static_cast<int>(left);
  covered.top = static_cast<int>((around.yMax + 63) >> 6);
  covered.width = static_cast<int>(((around.xMax + 63) >> 6) - left);
  covered.height = covered.top - static_cast<int>(bottom);
  covered.pixels.resize(static_cast<size_t>(covered.width) * static_cast<size_t>(covered.height));
  FT_Bitmap bitmap{};
  bitmap.width = static_cast<unsigned>(covered.width);
  bitmap.rows = static_cast<unsigned>(covered.height);
  bitmap.pitch = covered.width;
  bitmap.buffer = covered.pixels.data();
  bitmap.num_grays = 256;
  bitmap.pixel_mode = FT_PIXEL_MODE_GRAY;
  auto& outline = const_cast<FT_Outline&>(_outline);
  // The bitmap begins at 0, so the shape is moved there for drawing. It is moved back before the
  // error check, so that a throw leaves it unchanged too.
  FT_Outline_Translate(&outline, -left * 64, -bottom * 64);
  const FT_Error error = FT_Outline_Get_Bitmap(_library, &outline, &bitmap);
  FT_Outline_Translate(&outline, left * 64, bottom * 64);
  check(error, "drawing a letter");
  return covered;
}

}  // namespace rt
