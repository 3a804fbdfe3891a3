/*
 * Shows a text as textured quads that are kept from frame to frame. A setter only marks the layout
 * as stale; whoever asks for a size or draws has it done again, which also happens after fonts
 * have changed. A new layout clears the density that the quads were built for, so the next drawing
 * builds them anew. Building sorts glows, letters and underlines into sheets of one texture each,
 * in layers that are painted in the order they were made.
 */
#include "runtime/text/TextField.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>

#include "runtime/core/Utf8.h"
#include "runtime/stage/Stage.h"
#include "runtime/text/Fonts.h"
#include "runtime/text/LetterPages.h"
#include "runtime/text/ShadedLetters.h"

namespace rt {
namespace {

// Letters larger than this are drawn from smaller ones.
constexpr double largestDrawn = 400;

// The share of the free room that lies before the text. Any word not listed here counts as
// centred.
double shareOf(const std::string& align) {
  if (align == "left" || align == "top") return 0;
  return align == "right" || align == "bottom" ? 1 : 0.5;
}

// How many pixels a unit of a text is drawn with. Texts that are smaller than usual, mostly because they pop
// in, are drawn as for their full size; larger ones go in steps, so that a pulse doesn't draw them anew at
// every frame.
double densityFor(double pixels, double usual) {
  const double ratio = pixels / usual;
  // Written as a negation so that a ratio that isn't a number also gives the usual density. Steps
  // begin right at the limit: ratios above 1.12 and up to 1.62 are drawn at 1.5, those up to 2.12
  // at 2.
  if (!(ratio > 1.12)) return usual;
  return usual * std::ceil(ratio * 2 - 0.24) / 2;
}

bool isVector(const TextLayout::Letter& letter) {
  return dynamic_cast<const VectorFont*>(letter.font) != nullptr;
}

bool canGlow(const TextLayout::Letter& letter) {
  return isVector(letter) && !letter.isLent;
}

}  // namespace

// Corners that lie on one texture.
struct TextField::Sheet {
  Ref<Texture> texture;  // none: plain colour
  std::shared_ptr<LetterPage> page;
  // The page's edition when the corners were made. Once the page has another one, the corners no
  // longer fit it and drawing builds them again.
  uint32_t edition = 0;
  std::vector<Vertex> corners;

  // The corners go top left, top right, bottom left, bottom right, and the points on the texture
  // must come in the same order.
  void add(const Rect& place, const Point on[4], uint32_t color, double alpha) {
    const double x[] = {place.x, place.right()}, y[] = {place.y, place.bottom()};
    for (int i = 0; i < 4; ++i) {
      corners.push_back({static_cast<float>(x[i % 2]), static_cast<float>(y[i / 2]),
                         static_cast<float>(on[i].x), static_cast<float>(on[i].y), color,
                         static_cast<float>(alpha)});
    }
  }
};

const Class& TextField::type() {
  static const Class& type =
      Class::define<TextField>("rt.TextField", DisplayObject::type())
          .constructor<double, double, std::string, std::string, double, uint32_t>()
          .property<&TextField::text, &TextField::setText>("text")
          .property<&TextField::fontName, &TextField::setFontName>("fontName")
          .property<&TextField::fontSize, &TextField::setFontSize>("fontSize")
          .property<&TextField::color, &TextField::setColor>("color")
          .property<&TextField::isBold, &TextField::setBold>("bold")
          .property<&TextField::isItalic, &TextField::setItalic>("italic")
          .property<&TextField::isUnderlined, &TextField::setUnderlined>("underline")
          .property<&TextField::hAlign, &TextField::setHAlign>("hAlign")
          .property<&TextField::vAlign, &TextField::setVAlign>("vAlign")
          .property<&TextField::leading, &TextField::setLeading>("leading")
          .property<&TextField::letterSpacing, &TextField::setLetterSpacing>("letterSpacing")
          .property<&TextField::isAutoScale, &TextField::setAutoScale>("autoScale")
          .property<&TextField::autoSize, &TextField::setAutoSize>("autoSize")
          .property<&TextField::isHtmlText, &TextField::setHtmlText>("isHtmlText");
  return type;
}
RT_CLASS(TextField)

TextField::TextField(double width, double height, std::string text, std::string fontName, double fontSize,
                     uint32_t color, bool bold)
    : _text(std::move(text)),
      _style{std::move(fontName), fontSize >= 1 ? fontSize : 1.0, color, bold},
      _width(width),
      _height(height) {}

// Stands here because the header only declares Sheet, and destroying the vector needs the whole
// type.
TextField::~TextField() = default;

void TextField::onDispose() {
  _sheets.clear();
  DisplayObject::onDispose();
}

template <class T>
void TextField::change(T& value, T wanted) {
  // Setting the same value again costs no layout and sends no event.
  if (value == wanted) return;
  value = std::move(wanted);
  _fontChanges = 0;
  // Comes after the value is set and the layout marked, so that a listener that reads the size
  // gets the new one.
  if (_autoSize != "none" && hasEventListener("resize")) dispatchEventWith("resize");
}

void TextField::setText(std::string text) {
  change(_text, std::move(text));
}
void TextField::setFontName(std::string name) {
  change(_style.font, std::move(name));
}
void TextField::setFontSize(double size) {
  // The comparison also turns a size that isn't a number into 1.
  change(_style.size, size >= 1 ? size : 1.0);
}
void TextField::setColor(uint32_t color) {
  change(_style.color, color);
}
void TextField::setBold(bool bold) {
  change(_style.isBold, bold);
}
void TextField::setItalic(bool italic) {
  change(_style.isItalic, italic);
}
void TextField::setUnderlined(bool underlined) {
  change(_style.isUnderlined, underlined);
}
void TextField::setHAlign(std::string align) {
  change(_hAlign, std::move(align));
}
void TextField::setVAlign(std::string align) {
  change(_vAlign, std::move(align));
}
void TextField::setLeading(double leading) {
  change(_settings.leading, leading);
}
void TextField::setLetterSpacing(double spacing) {
  change(_settings.spacing, spacing);
}
void TextField::setGlows(std::vector<Glow> glows) {
  change(_glows, std::move(glows));
}
void TextField::setAutoScale(bool shrinks) {
  change(_settings.shrinks, shrinks);
}
void TextField::setAutoSize(std::string autoSize) {
  change(_autoSize, std::move(autoSize));
}
void TextField::setHtmlText(bool isHtml) {
  change(_isHtml, isHtml);
}
void TextField::setWidth(double width) {
  // An infinite width, or one that isn't a number, is replaced by the present one, so nothing
  // changes.
  change(_width, std::isfinite(width) ? width : _width);
}
void TextField::setHeight(double height) {
  change(_height, std::isfinite(height) ? height : _height);
}

double TextField::width() const {
  return fits("horizontal") ? layout().bounds().width : _width;
}

double TextField::height() const {
  return fits("vertical") ? layout().bounds().height : _height;
}

Rect TextField::bounds(const DisplayObject* space) const {
  return clipped(matrixTo(space).bounds({0, 0, width(), height()}), space);
}

const TextLayout& TextField::layout() const {
  if (_fontChanges != Fonts::changes()) {
    TextLayout::Settings settings = _settings;
    // In a direction that fits the text there is no edge to break or shrink at; the size then
    // comes from the lines.
    settings.width = fits("horizontal") ? TextLayout::endless : _width;
    settings.height = fits("vertical") ? TextLayout::endless : _height;
    settings.hAlign = shareOf(_hAlign), settings.vAlign = shareOf(_vAlign);
    std::vector<TextRun> runs;
    if (_isHtml) {
      runs = readMarkup(_text, _style);
    } else {
      runs.push_back({fromUtf8(_text), _style});
    }
    // Line ends written as "\r\n" must count as one break, and a '\r' left in would be looked up
    // as a letter.
    for (TextRun& run : runs) std::erase(run.letters, U'\r');
    _layout = TextLayout(std::move(runs), settings);
    _fontChanges = Fonts::changes();
    // No density that is drawn with equals 0, so the next drawing can't keep quads of the old
    // layout.
    _density = 0;
  }
  return _layout;
}

void TextField::draw(Painter& painter) {
  if (_text.empty()) return;
  const Stage* stage = this->stage();
  const double pixels = painter.pixels();
  // Must come before the densities are compared, because a new layout resets the one that is kept.
  layout();
  const double density = densityFor(pixels, stage ? stage->contentScale() : pixels);
  const bool isWiped = std::any_of(_sheets.begin(), _sheets.end(), [](const Sheet& each) {
    return each.page && each.page->edition != each.edition;
  });
  const bool isNew = density != _density || isWiped;
  if (isNew) build(density);

  // A text at rest stands on whole pixels; one that moves would tremble there.
  const Matrix& matrix = painter.matrix();
  const Point at{matrix.tx, matrix.ty};
  const bool rests = _drawnAt == at || isNew;
  // Rounding helps only where a pixel of the texture falls on one of the screen: at exactly the
  // density built for, neither turned nor slanted.
  const bool isTrue = std::abs(matrix.a - density) < 1e-3 && std::abs(matrix.d - density) < 1e-3 &&
                      matrix.b == 0 && matrix.c == 0;
  _drawnAt = at;
  if (rests && isTrue) {
    // The shift is given in the text's units. At a density of 2 and a place of 10.3 it is -0.15,
    // which the matrix turns back into -0.3 pixels.
    painter.push({1, 0, 0, 1, (std::round(at.x) - at.x) / density, (std::round(at.y) - at.y) / density});
  }
  for (const Sheet& sheet : _sheets) {
    if (sheet.texture && sheet.texture->isDisposed()) continue;
    painter.quads(sheet.texture.get(), sheet.corners.data(), static_cast<int>(sheet.corners.size() / 4));
  }
  if (rests && isTrue) painter.pop();
}

TextField::Sheet& TextField::sheet(Texture* texture, const std::shared_ptr<LetterPage>& page) {
  // Looks only through the current layer. Joining a sheet of an earlier one would save a draw call
  // but put the quad beneath things it has to cover. The reference given back holds only until the
  // next sheet is added.
  for (size_t i = _layer; i < _sheets.size(); ++i) {
    if (_sheets[i].texture == texture) return _sheets[i];
  }
  _sheets.push_back({texture, page, page ? page->edition : 0, {}});
  return _sheets.back();
}

// Each call opens a new layer, so what it adds lies above all that was added before. Letters
// without a font, such as line breaks, are passed over.
template <class T>
void TextField::eachLetter(const T& call) {
  _layer = _sheets.size();
  for (const TextLayout::Line& line : _layout.lines()) {
    for (size_t i = line.first; i < line.end; ++i) {
      if (_layout.letters()[i].font) call(_layout.letters()[i], line.ground);
    }
  }
}

void TextField::build(double density) {
  // The old ones hold their pages until the new ones have theirs.
  const std::vector<Sheet> before = std::move(_sheets);
  _sheets.clear();
  _density = density;
  const bool isShaded = std::any_of(_glows.begin(), _glows.end(), std::mem_fn(&Glow::changesLetters));
  // Glows lie below all letters, so that none darkens its neighbour. A lent letter has the outline of those
  // that it stands among.
  eachLetter([&](const TextLayout::Letter& letter, double ground) {
    const auto stroke = letter.isLent ? Lettering::of(_layout.style(letter).font).stroke : std::nullopt;
    if (!stroke) return;
    const Glow outline = Glow::outline(*stroke, _layout.style(letter).size * _layout.scale() * 0.08);
    addLetter(letter, ground, density, &outline);
  });
  if (isShaded) {
    addShaded(density);
  } else {
    // One pass for each glow keeps their order: the first gets the lowest layer.
    for (const Glow& glow : _glows) {
      eachLetter([&](const TextLayout::Letter& letter, double ground) {
        if (canGlow(letter)) addLetter(letter, ground, density, &glow);
      });
    }
  }
  eachLetter([&](const TextLayout::Letter& letter, double ground) {
    if (!isVector(letter)) {
      addBitmapLetter(letter, ground);
    } else if (!isShaded || !canGlow(letter)) {
      addLetter(letter, ground, density, nullptr);
    }
  });
  // The shaded picture has the underlines in it, so that the glows change them too.
  if (isShaded) return;
  eachUnderline([this](const Rect& place, uint32_t color) {
    const Point nowhere[4];
    sheet(nullptr, nullptr).add(place, nowhere, color, 1);
  });
}

void TextField::addShaded(double density) {
  // Any graphics card takes a picture of that size.
  constexpr double LONGEST_SIDE = 2000;
  const Rect bounds = _layout.bounds();
  const double side = std::max(bounds.width, bounds.height) + 2 * ShadedLetters::reachOf(_glows);
  // A large text gets a coarser picture that its quad stretches: a side of 1500 units allows at
  // most 2000 / 1500 = 1.33 pixels for each. The lower limit of 1 avoids a division by zero.
  const double fineness = std::min(density, LONGEST_SIDE / std::max(side, 1.0));
  const auto inPixels = [fineness](double length) {
    return static_cast<int>(std::lround(length * fineness));
  };
  ShadedLetters letters;
  eachLetter([&](const TextLayout::Letter& letter, double ground) {
    if (!canGlow(letter)) return;
    const TextStyle& style = _layout.style(letter);
    Coverage shape =
        static_cast<const VectorFont&>(*letter.font)
            .draw(letter.code, {style.size * _layout.scale() * fineness, 0, style.isBold, style.isItalic});
    // The shape's own place is relative to the pen on the ground line. Its top counts upwards
    // while the text counts downwards, hence the minus.
    shape.left += inPixels(letter.x), shape.top -= inPixels(ground);
    letters.add(std::move(shape), style.color);
  });
  eachUnderline([&](const Rect& place, uint32_t color) {
    // At least one pixel high, or a thin line would vanish from a small text.
    const int width = inPixels(place.width), height = std::max(inPixels(place.height), 1);
    letters.add({inPixels(place.x), -inPixels(place.y), width, height,
                 std::vector<uint8_t>(static_cast<size_t>(width * height), 255)},
                color);
  });
  const Bitmap picture = letters.draw(_glows, fineness);
  if (picture.isEmpty()) return;
  const Ref<Texture> texture = Texture::fromBitmap(picture);
  // The handler needs a copy of its own, since the picture is gone when this method returns and
  // the texture may be lost much later.
  texture->onRestore([picture](Texture& lost) { lost.upload(picture); });
  sheet(texture.get(), nullptr)
      .add({letters.left() / fineness, -letters.top() / fineness, picture.width / fineness,
            picture.height / fineness},
           texture->corners(), 0xFFFFFF, 1);
}

void TextField::addBitmapLetter(const TextLayout::Letter& letter, double ground) {
  const auto& font = static_cast<const BitmapFont&>(*letter.font);
  const BitmapFont::Letter* picture = font.letter(letter.code);
  if (!picture || picture->place.isEmpty() || !font.texture()) return;
  const TextStyle& style = _layout.style(letter);
  // Bitmap fonts measure in shares of the font size: with a size of 20 and a baseline of 0.8, a
  // ground of 30 puts the letter's top at 14.
  const double size = style.size * _layout.scale(), top = ground - font.baseline() * size;
  const Rect& place = picture->place;
  Point on[4];
  for (int i = 0; i < 4; ++i) {
    on[i] = font.texture()->onPage(
        {i % 2 ? picture->on.right() : picture->on.x, i / 2 ? picture->on.bottom() : picture->on.y});
  }
  sheet(font.texture(), nullptr)
      .add({letter.x + place.x * size, top + place.y * size, place.width * size, place.height * size}, on,
           style.color, 1);
}

void TextField::addLetter(const TextLayout::Letter& letter, double ground, double density, const Glow* glow) {
  const auto& font = static_cast<const VectorFont&>(*letter.font);
  const TextStyle& style = _layout.style(letter);
  const double size = style.size * _layout.scale();
  // At a density of 2 a letter of 500 units would need 1000 pixels; it is drawn with 400 / 500 =
  // 0.8 for each unit instead and stretched by its quad.
  const double fineness = std::min(density, largestDrawn / size);
  // Lent letters are bold whatever their style says, and the layout has counted that in their
  // widths.
  LetterLook look{size * fineness, 0, style.isBold || letter.isLent, style.isItalic};
  Point place{letter.x, ground};
  uint32_t color = style.color;
  double alpha = 1;
  if (glow) {
    // What a blur of that width and strength does along a straight edge.
    const double reach = glow->blur / 2 * fineness, strength = std::max(glow->strength, 1.0);
    // An outline 1.6 wide has a blur of 3.56 and a strength of 10: half the blur times 0.9 gives
    // 1.6 again, rounded to 1.625. Steps of an eighth keep the number of different drawings small.
    look.reach = std::round(reach * (1 - 1 / strength) * 8) / 8;
    look.softness = std::round(2 * reach / strength * 8) / 8;
    place = place + glow->offset;
    color = glow->color;
    // A strength below 1 can't make the edge any firmer, so it dims the glow instead.
    alpha = glow->alpha * std::min(glow->strength, 1.0);
  } else if (letter.isLent) {
    // The colours of the others lie on their picture.
    const uint32_t own = Lettering::of(style.font).color.value_or(0xFFFFFF);
    color = 0;
    // Multiplies channel by channel, as a tint does: 0xFF8000 under 0x808080 becomes 0x804000.
    for (const int shift : {0, 8, 16})
      color |= (own >> shift & 255) * (style.color >> shift & 255) / 255 << shift;
  }
  const double pen = place.x * fineness;
  // Small letters would stand unevenly on whole pixels.
  look.shift = look.size < 24 ? std::floor((pen - std::floor(pen)) * 4) / 4 : 0;
  const LetterPages::Letter& drawn = LetterPages::get().letter(font, letter.code, look);
  if (!drawn.page) return;
  constexpr double page = LetterPage::size;
  const double x[] = {drawn.x / page, (drawn.x + drawn.width) / page},
               y[] = {drawn.y / page, (drawn.y + drawn.height) / page};
  const Point on[] = {{x[0], y[0]}, {x[1], y[0]}, {x[0], y[1]}, {x[1], y[1]}};
  const Rect where{((look.size < 24 ? std::floor(pen) : std::round(pen)) + drawn.left) / fineness,
                   (std::round(place.y * fineness) - drawn.top) / fineness, drawn.width / fineness,
                   drawn.height / fineness};
  // The sheet holds the page, so it lasts at least as long as the corners that point into it.
  sheet(drawn.page->texture.get(), LetterPages::get().hold(*drawn.page)).add(where, on, color, alpha);
}

// Calls once for each stretch of one run within a line, so that the line also goes on under the
// blanks between words. At a size of 20 it lies 2 below the ground and is 1.2 high.
void TextField::eachUnderline(const std::function<void(const Rect&, uint32_t color)>& call) const {
  const auto& letters = _layout.letters();
  for (const TextLayout::Line& line : _layout.lines()) {
    for (size_t i = line.first; i < line.end;) {
      const TextStyle& style = _layout.style(letters[i]);
      size_t end = i + 1;
      while (end < line.end && letters[end].run == letters[i].run) ++end;
      if (style.isUnderlined) {
        const double size = style.size * _layout.scale(), right = letters[end - 1].x + letters[end - 1].width;
        call({letters[i].x, line.ground + size * 0.1, right - letters[i].x, size * 0.06}, style.color);
      }
      i = end;
    }
  }
}

}  // namespace rt
