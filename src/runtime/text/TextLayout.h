#pragma once

#include <cstdint>
#include <limits>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Geometry.h"
#include "runtime/text/Font.h"

namespace rt {

struct TextStyle {
  std::string font;
  double size = 12;
  uint32_t color = 0;
  bool isBold = false, isItalic = false, isUnderlined = false;

  bool operator==(const TextStyle&) const = default;
};

// Letters in one style.
struct TextRun {
  std::u32string letters;
  TextStyle style;
};

// Reads <b>, <i>, <u>, <br>, <p> and <font face="" size="" color="#RRGGBB">, and entities. What is none of
// these tags is left out.
std::vector<TextRun> readMarkup(std::string_view text, const TextStyle& style);

// Where each letter of a text goes. A line is as high as its font says, and the capitals stand in the middle
// of it. Lines break at blanks, after hyphens and between ideographs, centred ones so that they are about as
// long; a word that is wider than the room is cut only if the text may not shrink.
class TextLayout {
 public:
  static constexpr double endless = std::numeric_limits<double>::infinity();

  struct Settings {
    double width = endless, height = endless;
    // 0 is left or top, 1 is right or bottom.
    double hAlign = 0.5, vAlign = 0.5;
    double leading = 0;  // added between lines
    double spacing = 0;  // added between letters
    // Takes a smaller size, down to 1, when the text doesn't fit.
    bool shrinks = false;

    bool operator==(const Settings&) const = default;
  };

  struct Letter {
    char32_t code;
    const Font* font;  // none for line breaks and for what no font has
    uint32_t run;
    bool isLent;  // to a bitmap font that lacks it
    double x, width;
  };
  struct Line {
    size_t first, end;  // letters
    Rect place;
    double ground;  // on which the letters stand
  };

  TextLayout() = default;
  TextLayout(std::vector<TextRun> runs, const Settings& settings);

  const std::vector<TextRun>& runs() const { return _runs; }
  const std::vector<Letter>& letters() const { return _letters; }
  const std::vector<Line>& lines() const { return _lines; }
  const TextStyle& style(const Letter& letter) const { return _runs[letter.run].style; }
  // How much smaller than asked for, 1 when it fits.
  double scale() const { return _scale; }
  // Around all lines.
  const Rect& bounds() const { return _bounds; }

  // A line at the left edge of a letter, or behind the last one.
  Rect caret(size_t letter) const;
  // The letter whose left edge is nearest.
  size_t letterAt(Point place) const;

 private:
  // What a style makes of a line.
  struct Height {
    double line, ground;
  };

  void measure(double spacing);
  bool isUnit(size_t index) const;
  // Puts the lines into `_lines`, one below the other. False when they don't fit or a word had to be cut.
  bool breakLines(double width, double height, double leading);
  void balance(const Settings& settings);
  void addLine(size_t first, size_t end, double leading);
  size_t withoutBlanks(size_t first, size_t end) const;
  void place(const Settings& settings);

  std::vector<TextRun> _runs;
  std::vector<Height> _heights;
  std::vector<Ref<const Font>> _fonts;
  std::vector<Letter> _letters;
  std::vector<Line> _lines;
  double _scale = 1;
  bool _isJapanese = false;
  Rect _bounds;
};

}  // namespace rt
