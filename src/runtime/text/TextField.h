#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "runtime/stage/DisplayObject.h"
#include "runtime/text/TextLayout.h"

namespace rt {

struct LetterPage;

// Light or shade around the letters of vector fonts, drawn behind all of them. Lengths are in the field's own
// units, whatever the screen. `blur` is how far it reaches to both sides together; a strength of 10 makes a
// firm outline of it, 1 a soft shadow.
struct Glow {
  uint32_t color = 0;
  double alpha = 1;
  double blur = 2;
  double strength = 10;
  Point offset;
  // From the rim into the letters.
  bool isInner = false;
  // Without the letters' own colour: an outer one has holes in their place.
  bool isKnockout = false;
  // Whole, with nothing above it.
  bool isAlone = false;

  bool changesLetters() const { return isInner || isKnockout || isAlone; }
  static Glow outline(uint32_t color, double width) { return {color, 1, width / 0.45, 10, {}}; }
  bool operator==(const Glow&) const = default;
};

// A text in a box. Measuring needs no drawing: whatever was set last, size and bounds are right at once.
//
// A bitmap font shows its letters as they were drawn, tinted by the colour, white leaving them alone. Vector
// fonts take colour, glows, bold and italic, and are sharp at the resolution of the stage. Letters that the
// font lacks come from the plain ones.
//
// Alignments are "left", "center", "right" and "top", "center", "bottom". Centred, the capitals stand in the
// middle of the box, so nobody needs to move the field by the room for descenders.
class TextField : public DisplayObject {
 public:
  explicit TextField(double width = 100, double height = 40, std::string text = {}, std::string fontName = {},
                     double fontSize = 12, uint32_t color = 0, bool bold = false);
  ~TextField() override;
  static const Class& type();
  const Class& classInfo() const override { return type(); }

  const std::string& text() const { return _text; }
  const std::string& fontName() const { return _style.font; }
  double fontSize() const { return _style.size; }
  uint32_t color() const { return _style.color; }
  bool isBold() const { return _style.isBold; }
  bool isItalic() const { return _style.isItalic; }
  bool isUnderlined() const { return _style.isUnderlined; }
  const std::string& hAlign() const { return _hAlign; }
  const std::string& vAlign() const { return _vAlign; }
  double leading() const { return _settings.leading; }
  double letterSpacing() const { return _settings.spacing; }
  const std::vector<Glow>& glows() const { return _glows; }

  virtual void setText(std::string text);
  virtual void setFontName(std::string name);
  // At least 1, so that whoever tries smaller and smaller sizes comes to an end.
  virtual void setFontSize(double size);
  virtual void setColor(uint32_t color);
  void setBold(bool bold);
  void setItalic(bool italic);
  void setUnderlined(bool underlined);
  virtual void setHAlign(std::string align);
  virtual void setVAlign(std::string align);
  // Added between lines, and between letters.
  void setLeading(double leading);
  void setLetterSpacing(double spacing);
  // The first one lies at the bottom. They take the place of those set before.
  void setGlows(std::vector<Glow> glows);

  // Shrinks the text into its box and never enlarges it.
  bool isAutoScale() const { return _settings.shrinks; }
  void setAutoScale(bool shrinks);
  // "none", "horizontal", "vertical" or "bothDirections": along these the box takes the text's size.
  const std::string& autoSize() const { return _autoSize; }
  void setAutoSize(std::string autoSize);
  // The text holds tags; see readMarkup.
  bool isHtmlText() const { return _isHtml; }
  void setHtmlText(bool isHtml);

  // The box. A written size is taken as it is and leaves the scale alone. An auto-sized field sends "resize"
  // when its text changes.
  double width() const override;
  double height() const override;
  void setWidth(double width) override;
  void setHeight(double height) override;
  using DisplayObject::bounds;
  Rect bounds(const DisplayObject* space) const override;
  // Around the lines of the text, in the field's own space.
  Rect textBounds() const { return layout().bounds(); }
  // The size that it is written in after shrinking.
  double shownFontSize() const { return _style.size * layout().scale(); }
  const TextLayout& layout() const;

  // For subclasses that have something to settle once the text is laid out.
  virtual void redraw() { layout(); }
  void draw(Painter& painter) override;

 protected:
  void onDispose() override;

 private:
  struct Sheet;

  template <class T>
  void change(T& value, T wanted);
  bool fits(const char* direction) const { return _autoSize == direction || _autoSize == "bothDirections"; }
  template <class T>
  void eachLetter(const T& call);
  void build(double density);
  void addBitmapLetter(const TextLayout::Letter& letter, double ground);
  void addLetter(const TextLayout::Letter& letter, double ground, double density, const Glow* glow);
  void addShaded(double density);
  void eachUnderline(const std::function<void(const Rect&, uint32_t color)>& call) const;
  Sheet& sheet(Texture* texture, const std::shared_ptr<LetterPage>& page);

  std::string _text, _hAlign = "center", _vAlign = "center", _autoSize = "none";
  TextStyle _style;
  TextLayout::Settings _settings;
  double _width, _height;
  bool _isHtml = false;
  std::vector<Glow> _glows;

  mutable TextLayout _layout;
  mutable uint64_t _fontChanges = 0;  // at which it was laid out; 0 when it must be done again
  std::vector<Sheet> _sheets;
  size_t _layer = 0;            // the first sheet of those that may be drawn in any order
  mutable double _density = 0;  // for which the sheets are; 0 when there are none
  Point _drawnAt;
};

}  // namespace rt
