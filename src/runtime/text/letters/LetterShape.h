#pragma once

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include "runtime/text/letters/Coverage.h"

namespace rt {

// The curves of a letter, in pixels, with y growing upward. They can be thickened, surrounded and at last
// drawn.
class LetterShape {
 public:
  explicit LetterShape(FT_Library library) : _library(library) {}
  LetterShape(FT_Library library, const FT_Outline& source);
  LetterShape(LetterShape&& other) noexcept;
  LetterShape& operator=(LetterShape&& other) noexcept;
  ~LetterShape();

  bool isEmpty() const { return _outline.n_points == 0; }
  FT_BBox box() const;
  // What FreeType works on, in parts of a pixel.
  FT_Outline& outline() { return _outline; }
  const FT_Outline& outline() const { return _outline; }
  // An outline with room for so many points, to be filled by the caller.
  LetterShape blank(int points, int contours) const;

  void move(double x, double y);
  void scale(double factor);
  // Leans to the right by that share of its height.
  void lean(double share);
  void embolden(double pixels);
  // The same with a border of that width around it, as one shape.
  LetterShape grown(double pixels) const;
  Coverage cover() const;

 private:
  FT_Library _library;
  FT_Outline _outline{};
};

}  // namespace rt
