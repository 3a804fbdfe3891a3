/*
 * Draws a button's face as a box, a tick of two strokes and a text, and flips the tick on each
 * press. A press arrives in trigger, which changes the selection before the button's own event
 * goes out, so "change" comes before "triggered" and listeners to either see the new value.
 */
#include "runtime/controls/CheckBox.h"

#include "runtime/controls/Plain.h"
#include "runtime/stage/Shape.h"

namespace rt {
namespace {

constexpr double side = 40, edge = (plain::height - side) / 2;

Ref<Shape> stroke(double length, double turn) {
  Ref<Shape> shape = make<Shape>(length, 8.0, 4.0);
  // The pivot is half the stroke's thickness in from its end, so the stroke turns about the middle
  // of that end.
  shape->setPivot(4, 4);
  shape->setFill(plain::go);
  shape->setRotation(turn);
  return shape;
}

}  // namespace

const Class& CheckBox::type() {
  static const Class& type = Class::define<CheckBox>("rt.CheckBox", Button::type())
                                 .constructor<std::string, bool>()
                                 .property<&CheckBox::isSelected, &CheckBox::setSelected>("isSelected");
  return type;
}
RT_CLASS(CheckBox)

CheckBox::CheckBox(std::string text, bool isSelected) : _tick(make<Container>()), _isSelected(isSelected) {
  Ref<Shape> box = make<Shape>(side, side, plain::corner / 2);
  box->setFill(plain::paper);
  box->setLine(4, plain::rim);
  box->setPosition(edge, edge);
  addChild(box);
  _tick->addChild(stroke(16, 0.8));
  _tick->addChild(stroke(32, -0.95));
  _tick->childAt(1)->setPosition(8, 9);
  _tick->setPosition(edge + 11, edge + 21);
  _tick->setVisible(isSelected);
  addChild(_tick);
  // Where the text has no letters, the room that a finger needs is still there.
  TextField& field = label();
  field.setPosition(plain::height, 0);
  field.setHeight(plain::height);
  field.setAutoSize("horizontal");
  field.setColor(plain::ink);
  field.setFontSize(plain::fontSize);
  // label() makes its text ignore touches; here a press on the text has to count too.
  field.setTouchable(true);
  setText(std::move(text));
}

void CheckBox::setSelected(bool selected) {
  // Setting the same value sends nothing, so a listener may write the value back without a loop.
  if (_isSelected == selected) return;
  _isSelected = selected;
  _tick->setVisible(selected);
  dispatchEventWith("change");
}

void CheckBox::trigger() {
  setSelected(!_isSelected);
  Button::trigger();
}

}  // namespace rt
