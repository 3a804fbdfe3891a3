/*
 * A "resize" from the text field invalidates the label, and the next validation reports the
 * field's size as the measured one.
 */
#include "runtime/controls/Label.h"

#include <cmath>

#include "runtime/controls/Plain.h"

namespace rt {

const Class& Label::type() {
  static const Class& type = Class::define<Label>("rt.Label", Control::type())
                                 .constructor<std::string>()
                                 .property<&Label::text, &Label::setText>("text");
  return type;
}
RT_CLASS(Label)

Label::Label(std::string text)
    : _field(make<TextField>(100.0, 40.0, std::move(text), "", plain::fontSize, plain::ink)) {
  _field->setHAlign("left");
  _field->setVAlign("top");
  _field->setAutoSize("bothDirections");
  _field->on<&Label::onContentResized>("resize", *this);
  addChild(_field);
}

void Label::setText(std::string text) {
  _field->setText(std::move(text));
}

void Label::onValidate() {
  const Point room = written();
  // No number means that no width was written, so the field may grow both ways. Otherwise the
  // width is set first, and only the height is left to the text.
  if (std::isnan(room.x)) {
    _field->setAutoSize("bothDirections");
  } else {
    _field->setWidth(room.x);
    _field->setAutoSize("vertical");
  }
  setMeasured(_field->width(), _field->height());
}

}  // namespace rt
