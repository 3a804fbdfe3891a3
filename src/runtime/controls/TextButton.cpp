/*
 * Keeps a label and the plate behind it at one size. The constructor and the setters for text,
 * width and height all end in refresh(), which measures the text, prefers a written size and fits
 * both parts to the result.
 */
#include "runtime/controls/TextButton.h"

#include <algorithm>

#include "runtime/controls/Plain.h"

namespace rt {

const Class& TextButton::type() {
  static const Class& type =
      Class::define<TextButton>("rt.TextButton", Button::type()).constructor<std::string>();
  return type;
}
RT_CLASS(TextButton)

TextButton::TextButton(std::string text) : _plate(make<Shape>(plain::height, plain::height, plain::corner)) {
  _plate->setFill(plain::go);
  addChild(_plate);
  label().setColor(plain::bright);
  label().setFontSize(plain::fontSize);
  TextButton::setText(std::move(text));
}

void TextButton::setText(std::string text) {
  Button::setText(std::move(text));
  refresh();
}

void TextButton::setColors(uint32_t plate, uint32_t text) {
  _plate->setFill(plate);
  label().setColor(text);
}

void TextButton::setWidth(double width) {
  // Kept in own units, before scaling: a width of 100 at scale 0.5 is written as 200. At scale 0
  // there is nothing to divide by, and the text decides again.
  _written.x = scaleX() != 0 ? width / std::abs(scaleX()) : 0;
  refresh();
}

void TextButton::setHeight(double height) {
  _written.y = scaleY() != 0 ? height / std::abs(scaleY()) : 0;
  refresh();
}

void TextButton::refresh() {
  TextField& field = label();
  // The field has to take the size of its text before it can be measured; the fixed size comes
  // after.
  field.setAutoSize("bothDirections");
  const Point text{field.width() + 2 * plain::padding, std::max(field.height(), plain::height)};
  _size = {_written.x > 0 ? _written.x : std::max(text.x, plain::height),
           _written.y > 0 ? _written.y : text.y};
  field.setAutoSize("none");
  field.setWidth(std::max(_size.x - plain::padding, 1.0));
  field.setHeight(_size.y);
  field.setPosition((_size.x - field.width()) / 2, 0);
  _plate->setFrame({0, 0, _size.x, _size.y}, plain::corner);
}

}  // namespace rt
