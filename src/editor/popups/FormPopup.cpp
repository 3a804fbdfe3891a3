/*
 * Lays out a popup with a row of buttons, a message and a scrolling form, and turns failures into
 * that message. "OK" goes through onOk() to the subclass's accept(); an exception from there is
 * caught and shown, and the popup stays open. fit() works out sizes from the stage and from the
 * room that a subclass asked for.
 */
#include "editor/popups/FormPopup.h"

#include <algorithm>
#include <stdexcept>

#include "runtime/controls/Plain.h"

namespace match {
namespace {

// The frames of inputs reach over their edges.
constexpr double FRAME = 4, MOST = 0.9;

}  // namespace

FormPopup::FormPopup() {
  _buttons = rt::make<FieldTable>(FieldTable::Rows{
      {TableField::button("OK", [this] { onOk(); }), TableField::button("Cancel", [this] { cancel(); })}});
  _message->setName("complaint");
  _message->field().setColor(0xC02020);
  addChild(_buttons);
  static_cast<rt::VerticalLayout*>(_form->layout())->setPadding(FRAME);
  _form->addChild(_table);
  addChild(_message);
  addChild(_form);
}

void FormPopup::setRows(const FieldTable::Rows& rows, double labelWidth) {
  _table->setRows(rows);
  _table->setLabelWidth(labelWidth);
}

void FormPopup::setMessage(const std::string& text) {
  _message->setText(text);
  // The message takes its height from the form, so the layout has to be done again.
  fit();
}

void FormPopup::onOk() {
  // accept() may remove the popup, which has to last until this call returns.
  const rt::Ref<FormPopup> keep(this);
  try {
    accept();
  } catch (const std::exception& error) {
    setMessage(std::string("Invalid Data: ") + error.what());
  }
}

void FormPopup::fit() {
  // On a stage 1000 wide, a room of 800 gives 800, and no room gives 900.
  const double width = std::min(_room > 0 ? _room : stage().stageWidth(), stage().stageWidth() * MOST);
  const double inner = width - 2 * MARGIN, top = 2 * MARGIN + rt::plain::height;
  _buttons->setPosition(MARGIN, MARGIN);
  _buttons->setWidth(inner);
  _table->setWidth(inner);
  // The table's height is read below and depends on the width just set, so it is laid out first.
  _table->validate();
  const double most = stage().stageHeight() * MOST;
  const double height =
      _room > 0 ? std::min(top + 2 * FRAME + _table->height() + rt::plain::height + MARGIN, most) : most;
  _message->setPosition(MARGIN, top);
  _message->setWidth(inner);
  _message->validate();
  const double said = _message->text().empty() ? 0 : _message->height() + FRAME;
  _form->setPosition(MARGIN - FRAME, top + said);
  _form->setWidth(inner + 2 * FRAME);
  _form->setHeight(height - top - said - MARGIN);
  setSize(width, height);
}

}  // namespace match
