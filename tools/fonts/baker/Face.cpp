/*
 * Draws single characters of a font file, alone or joined with an accent that another face may
 * lend. The constructor measures the "H" once; shapeOf moves each outline by that foot, so both
 * draw methods work from the same ground line and end in finish, which renders the fill and the
 * wider outline. Boxes and points count in 64ths of a pixel, while moves are given in pixels.
 */
#include "fonts/baker/Face.h"

#include <algorithm>
#include <cmath>

#include "common/Files.h"

namespace fonts {

namespace {

using rt::LetterShape;

constexpr float unit = 64;  // FreeType counts in parts of a pixel

// Takes the dot off an "i" to make room for an accent.
LetterShape withoutDot(LetterShape shape, FT_Pos height) {
  const FT_Outline& from = shape.outline();
  std::vector<int> kept;
  int points = 0;
  for (int c = 0, first = 0; c < from.n_contours; first = from.contours[c++] + 1) {
    FT_Pos lowest = from.points[first].y;
    for (int i = first; i <= from.contours[c]; ++i) lowest = std::min(lowest, from.points[i].y);
    // FreeType's y grows upwards, so a contour goes only when even its lowest point is at or above
    // `height`. The stem begins lower and stays.
    if (lowest >= height) continue;
    kept.push_back(c);
    points += from.contours[c] - first + 1;
  }
  if (static_cast<int>(kept.size()) == from.n_contours) return shape;
  LetterShape rest = shape.blank(points, static_cast<int>(kept.size()));
  FT_Outline& to = rest.outline();
  int at = 0;
  for (std::size_t k = 0; k < kept.size(); ++k) {
    // FreeType keeps the index of each contour's last point. With ends at 3 and 9, the second
    // contour starts at 4.
    const int first = kept[k] == 0 ? 0 : from.contours[kept[k] - 1] + 1;
    for (int i = first; i <= from.contours[kept[k]]; ++i, ++at) {
      to.points[at] = from.points[i];
      to.tags[at] = from.tags[i];
    }
    to.contours[k] = static_cast<short>(at - 1);
  }
  // The owner flag tells FreeType whose arrays these are, so it must stay the new outline's own;
  // the other flags come from the source.
  to.flags = (to.flags & FT_OUTLINE_OWNER) | (from.flags & ~FT_OUTLINE_OWNER);
  return rest;
}

LetterShape joined(const LetterShape& letter, const LetterShape& mark) {
  const FT_Outline* parts[] = {&letter.outline(), &mark.outline()};
  LetterShape both =
      letter.blank(parts[0]->n_points + parts[1]->n_points, parts[0]->n_contours + parts[1]->n_contours);
  FT_Outline& to = both.outline();
  int point = 0, contour = 0;
  for (const FT_Outline* part : parts) {
    for (int i = 0; i < part->n_contours; ++i) {
      // `point` still counts only the parts before this one. After a letter of 10 points, a mark's
      // contour that ends at 3 ends at 13.
      to.contours[contour++] = static_cast<short>(part->contours[i] + point);
    }
    for (int i = 0; i < part->n_points; ++i, ++point) {
      to.points[point] = part->points[i];
      to.tags[point] = part->tags[i];
    }
  }
  to.flags = (to.flags & FT_OUTLINE_OWNER) | (parts[0]->flags & ~FT_OUTLINE_OWNER);
  return both;
}

Drawn finish(const LetterShape& shape, double advance, float edge) {
  Drawn drawn;
  drawn.advance = static_cast<float>(advance);
  drawn.fill = shape.cover();
  if (edge > 0 && !shape.isEmpty()) drawn.edge = shape.grown(edge).cover();
  return drawn;
}

}  // namespace

Face::Face(const std::filesystem::path& file, int pixels) : _file(workshop::readFile(file), pixels) {
  const FT_BBox box = _file.shape(U'H').box();
  _ground = static_cast<float>(box.yMin) / unit;
  _capitals = static_cast<float>(box.yMax - box.yMin) / unit;
}

LetterShape Face::shapeOf(char32_t letter, float heavier) const {
  LetterShape shape = _file.shape(letter);
  shape.move(0, -_ground);
  // In some of our lettering they hang, and read as commas in "1.5 h" and "$2.99".
  if (letter == U'.' || letter == U'\u2026') shape.move(0, -static_cast<double>(shape.box().yMin) / unit);
  shape.embolden(heavier);
  return shape;
}

Drawn Face::draw(char32_t letter, float heavier, float edge) const {
  return finish(shapeOf(letter, heavier), _file.advance(letter), edge);
}

Drawn Face::draw(char32_t letter, const Face& other, char32_t accent, float heavier, float edge) const {
  LetterShape shape = shapeOf(letter, 0);
  // The top of the "x" is the limit: the dot lies above it, the stem begins below.
  if (letter == U'i' || letter == U'j') shape = withoutDot(std::move(shape), shapeOf(U'x', 0).box().yMax);
  LetterShape mark = other.shapeOf(accent, heavier);
  const FT_BBox under = shape.box(), over = mark.box();
  // Capitals 50 pixels high give 50 * 0.08 * 64 = 256 units, a gap of 4 pixels.
  const auto gap = static_cast<FT_Pos>(std::lround(_capitals * 0.08f * unit));
  // A cedilla reaches half a gap into the letter's foot, so that the two touch; other marks stand
  // a whole gap above its top.
  const FT_Pos up = accent == U'\u00b8' ? under.yMin - over.yMax + gap / 2 : under.yMax + gap - over.yMin;
  const FT_Pos across = (under.xMin + under.xMax - over.xMin - over.xMax) / 2;
  mark.move(static_cast<double>(across) / unit, static_cast<double>(up) / unit);
  // The advance is the bare letter's, so an accent doesn't change the spacing.
  return finish(joined(shape, mark), _file.advance(letter), edge);
}

}  // namespace fonts
