#pragma once

#include <string>

#include "runtime/controls/Control.h"
#include "runtime/controls/Press.h"
#include "runtime/stage/Quad.h"
#include "runtime/stage/Shape.h"
#include "runtime/text/TextField.h"

namespace rt {

// A text that the player writes. A tap gives it the focus, and the keys are its own then; any touch elsewhere
// takes the focus away, before it does anything else there: whoever stores the text at "focusOut" has done so
// when the button that was tapped triggers.
//
// Events: "change" whenever the text becomes another, by whomever; "focusIn" and "focusOut", which bubble;
// "enter".
class TextInput : public Control, public Presser {
 public:
  explicit TextInput(std::string text = {});
  static const Class& type();
  const Class& classInfo() const override { return type(); }

  const std::string& text() const { return _field->text(); }
  void setText(const std::string& text);
  // Shown while there is no text.
  const std::string& prompt() const { return _prompt->text(); }
  void setPrompt(std::string prompt) { _prompt->setText(std::move(prompt)); }
  // 0 is as many as you like.
  void setMaxLetters(int count) { _maxLetters = count; }
  // Nobody can type or paste others; none named, all are allowed.
  void setAllowed(std::u32string letters) { _allowed = std::move(letters); }
  // Enter begins a new line, and long lines are broken.
  void setMultiline(bool multiline);
  // Off, it can have the focus, but nobody can write.
  void setEditable(bool editable) { _isEditable = editable; }
  TextField& field() const { return *_field; }

  // The one that has the focus, or none.
  static TextInput* focused();
  bool hasFocus() const { return focused() == this; }
  void setFocus();
  void clearFocus();
  // Where the tab key leads. Without it, to the next input that is seen.
  void setNextFocus(TextInput* next) { _nextFocus = next; }

  // In letters; the caret stands at the end.
  size_t selectionStart() const { return std::min(_anchor, _caret); }
  size_t selectionEnd() const { return std::max(_anchor, _caret); }
  void select(size_t from, size_t to);

  void losePress() override { _isPressed = false; }

 protected:
  void onValidate() override;
  void onRelease() override;

 private:
  void onTouch(Event& event);
  void onStageTouch(Event& event);
  void onKey(Event& event);
  void onText(Event& event);
  void onFrame(Event& event);

  void place(size_t letter, bool selects);
  void type(std::u32string_view letters);
  void write(std::u32string text, size_t caret);
  void erase(bool forward);
  void moveLine(int by, bool selects);
  TextInput* next() const;
  size_t letterAt(const Touch& touch) const;

  Ref<Shape> _plate;
  Ref<Container> _window, _marks;  // what shows the text, and what is chosen of it
  Ref<TextField> _field, _prompt;
  Ref<Quad> _line;  // the caret
  bool _isMultiline = false, _isEditable = true, _isPressed = false, _isSelecting = false;
  int _maxLetters = 0;
  std::u32string _allowed;
  size_t _anchor = 0, _caret = 0;
  double _blink = 0;
  Weak<TextInput> _nextFocus;
};

}  // namespace rt
