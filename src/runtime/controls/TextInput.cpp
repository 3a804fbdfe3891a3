/*
 * Lets one input at a time hold the focus and be written in. Touches and keys move the caret
 * through place() and select(), or change the text through type() and erase(), which both go on to
 * write() and setText(). setFocus() listens to the stage for keys, text and touches, and
 * clearFocus() stops that. Changes mostly just invalidate; onValidate() then places text, caret
 * and marks inside a clipped window. _anchor and _caret count letters, not bytes of UTF-8, and the
 * selection lies between them.
 */
#include "runtime/controls/TextInput.h"

#include <algorithm>
#include <cmath>

#include "runtime/controls/Plain.h"
#include "runtime/core/Utf8.h"
#include "runtime/stage/Stage.h"

namespace rt {
namespace {

constexpr double usualWidth = 240, caretWidth = 3, blinkTime = 0.5;

// One slot for all inputs. hasFocus() compares with it, so no input has a flag of its own that
// could disagree.
Weak<TextInput>& focus() {
  static Weak<TextInput> input;
  return input;
}

// Goes depth first and in child order, which gives next() its order. Something hidden or
// untouchable cuts off its whole branch; a disabled input is left out.
void findInputs(DisplayObject& top, std::vector<TextInput*>& inputs) {
  if (!top.isVisible() || !top.isTouchable()) return;
  if (auto* input = dynamic_cast<TextInput*>(&top)) {
    if (input->isEnabled()) inputs.push_back(input);
    return;
  }
  auto* container = dynamic_cast<Container*>(&top);
  for (int i = 0; container && i < container->childCount(); ++i) findInputs(*container->childAt(i), inputs);
}

}  // namespace

const Class& TextInput::type() {
  static const Class& type = Class::define<TextInput>("rt.TextInput", Control::type())
                                 .constructor<std::string>()
                                 .property<&TextInput::text, &TextInput::setText>("text")
                                 .property<&TextInput::prompt, &TextInput::setPrompt>("prompt");
  return type;
}
RT_CLASS(TextInput)

TextInput::TextInput(std::string text)
    : _plate(make<Shape>(usualWidth, plain::height, plain::corner)),
      _window(make<Container>()),
      _marks(make<Container>()),
      _field(make<TextField>(usualWidth, plain::height, std::move(text), "", plain::fontSize, plain::ink)),
      _prompt(make<TextField>(usualWidth, plain::height, "", "", plain::fontSize, plain::faint)),
      _line(make<Quad>(caretWidth, plain::fontSize, plain::ink)) {
  _plate->setFill(plain::paper);
  _plate->setLine(3, plain::rim);
  for (TextField* field : {_field.get(), _prompt.get()}) {
    field->setHAlign("left");
    field->setVAlign("top");
    field->setAutoSize("bothDirections");
  }
  _line->setVisible(false);
  addChild(_plate);
  addChild(_window);
  // The order matters: the marks lie behind the letters, the caret in front.
  for (const Ref<DisplayObject>& each : {Ref<DisplayObject>(_marks), Ref<DisplayObject>(_prompt),
                                         Ref<DisplayObject>(_field), Ref<DisplayObject>(_line)}) {
    _window->addChild(each);
  }
  on<&TextInput::onTouch>("touch", *this);
}

void TextInput::setText(const std::string& text) {
  if (text == this->text()) return;
  const size_t length = fromUtf8(text).size();
  // A shorter text pulls both ends in: 5 and 8 become 5 and 6 when six letters are left.
  _anchor = std::min(_anchor, length), _caret = std::min(_caret, length);
  _field->setText(text);
  invalidate("data");
  dispatchEventWith("change");
}

void TextInput::setMultiline(bool multiline) {
  _isMultiline = multiline;
  invalidate("size");
}

void TextInput::onValidate() {
  setMeasured(usualWidth, plain::height * (_isMultiline ? 3 : 1));
  const Rect room{plain::padding, plain::padding / 2, std::max(width() - 2 * plain::padding, 1.0),
                  std::max(height() - plain::padding, 1.0)};
  _plate->setFrame({0, 0, width(), height()}, std::min(plain::corner, height() / 2));
  _plate->setLine(hasFocus() ? 5 : 3, hasFocus() ? plain::go : plain::rim);
  _plate->setFill(isEnabled() ? plain::paper : plain::faint);
  // Leaves room for the caret behind the last letter of a full line.
  if (_isMultiline) _field->setWidth(room.width - caretWidth);
  _field->setAutoSize(_isMultiline ? "vertical" : "bothDirections");
  _prompt->setVisible(text().empty());

  // The text moves so that the caret can be seen, and shows its start when nobody writes.
  const Rect caret = _field->layout().caret(hasFocus() ? _caret : 0);
  _window->setPosition(room.x, room.y);
  const double lower = _isMultiline ? 0 : (room.height - caret.height) / 2;
  Point at{_field->x(), _isMultiline ? _field->y() : lower};
  const auto follow = [](double& place, double start, double end, double room, double length) {
    // Moves no further than the caret needs. With a room of 100 and a caret from 180 to 183, a
    // place of 0 becomes -83, so that the caret ends at the right edge. The inner max keeps the
    // upper bound from falling below the lower one, which std::clamp doesn't allow, when the caret
    // is larger than the room.
    place = std::clamp(place, -start, std::max(room - end, -start));
    // No gap opens behind the end of a long text, and a text shorter than the room goes back to 0.
    place = std::clamp(place, std::min(room - length, 0.0), 0.0);
  };
  follow(at.x, caret.x, caret.x + caretWidth, room.width, _field->width() + caretWidth);
  if (_isMultiline) follow(at.y, caret.y, caret.bottom(), room.height, _field->height());
  // A short text stands where its field wants it.
  const std::string& align = _field->hAlign();
  const double spare = std::max(room.width - _field->width() - caretWidth, 0.0);
  // Where there is room to spare, follow() has just brought the place back to 0, so the shift from
  // the last validation doesn't add up.
  at.x += align == "center" ? spare / 2 : align == "right" ? spare : 0;
  _field->setPosition(at.x, at.y);
  _prompt->setPosition(0, lower);
  _line->setOwnSize(caretWidth, caret.height);
  _line->setPosition(at.x + caret.x, at.y + caret.y);
  _window->setClip({0, 0, room.width, room.height});

  // The marks are made anew at each validation, one for each line that the selection touches.
  _marks->removeChildren(0, -1, true);
  if (!hasFocus()) return;
  for (const TextLayout::Line& line : _field->layout().lines()) {
    // The part of the selection on this line: 4 to 15 on a line from 0 to 10 gives 4 to 10. Empty
    // parts are skipped, so to - 1 below is at least from.
    const size_t from = std::max(line.first, selectionStart()), to = std::min(line.end, selectionEnd());
    if (from >= to) continue;
    const auto& last = _field->layout().letters()[to - 1];
    const double left = _field->layout().letters()[from].x;
    Ref<Quad> mark = make<Quad>(last.x + last.width - left, line.place.height, plain::chosen);
    mark->setPosition(at.x + left, at.y + line.place.y);
    _marks->addChild(mark);
  }
}

TextInput* TextInput::focused() {
  return focus().get();
}

void TextInput::setFocus() {
  if (hasFocus() || !isEnabled() || !stage()) return;
  // Listeners to the other input's "focusOut" may let go of this one while the method still runs.
  Ref<TextInput> keep(this);
  if (TextInput* other = focused()) other->clearFocus();
  // Those listeners may also have given the focus to somebody else or taken this input off the
  // stage.
  if (focused() || !stage()) return;
  focus() = this;
  _blink = 0;
  _line->setVisible(_isEditable);
  stage()->on<&TextInput::onStageTouch>("touch", *this);
  stage()->on<&TextInput::onKey>("keyDown", *this);
  stage()->on<&TextInput::onText>("textInput", *this);
  on<&TextInput::onFrame>("enterFrame", *this);
  on<&TextInput::clearFocus>("removedFromStage", *this);
  invalidate("state");
  dispatchEventWith("focusIn", true);
}

void TextInput::clearFocus() {
  if (!hasFocus()) return;
  Ref<TextInput> keep(this);
  // Emptied before the event, so that listeners see no focus here and another call returns at
  // once.
  focus() = nullptr;
  _line->setVisible(false);
  if (Stage* stage = this->stage()) {
    stage->off<&TextInput::onStageTouch>("touch", *this);
    stage->off<&TextInput::onKey>("keyDown", *this);
    stage->off<&TextInput::onText>("textInput", *this);
  }
  off<&TextInput::onFrame>("enterFrame", *this);
  invalidate("state");
  dispatchEventWith("focusOut", true);
}

void TextInput::onRelease() {
  clearFocus();
  Control::onRelease();
}

void TextInput::select(size_t from, size_t to) {
  const size_t length = _field->layout().letters().size();
  // The order is kept: select(5, 2) chooses the letters from 2 to 5 with the caret at 2, and Shift
  // goes on from there.
  _anchor = std::min(from, length);
  _caret = std::min(to, length);
  _blink = 0;
  invalidate("selection");
}

size_t TextInput::letterAt(const Touch& touch) const {
  return _field->layout().letterAt(touch.positionIn(*_field));
}

// The first tap gives the focus when the finger leaves, so that a list can be dragged by what it holds. From
// then on the caret follows the finger.
void TextInput::onTouch(Event& event) {
  const Touch* touch = Touch::on(event, *this);
  if (!touch || !isEnabled()) return;
  if (touch->phase() == TouchPhase::began) {
    _isPressed = true;
    // Settled when the finger comes down: with the focus, the touch moves the caret; without it,
    // the touch may yet become a drag of the list around.
    _isSelecting = hasFocus();
    if (_isSelecting) place(letterAt(*touch), false);
  } else if (touch->phase() == TouchPhase::moved && _isPressed && _isSelecting) {
    place(letterAt(*touch), true);
  } else if (touch->phase() == TouchPhase::ended && std::exchange(_isPressed, false)) {
    // losePress() has cleared _isPressed if something else took the finger, and then this branch
    // isn't reached. Otherwise the tap counts only if it ends within the input.
    if (_isSelecting || touch->isCancelled() || !bounds(nullptr).contains(touch->position())) return;
    place(letterAt(*touch), false);
    setFocus();
  }
}

void TextInput::onStageTouch(Event& event) {
  const Touch* touch = event.data().instance<Touch>();
  if (touch && touch->phase() == TouchPhase::began && !Touch::on(event, *this)) clearFocus();
}

void TextInput::onFrame(Event& event) {
  _blink += event.data().number();
  // Shown for the first half of each cycle: at 1.3 the remainder is 0.3 and the caret is seen, at
  // 1.7 it is 0.7 and it isn't. Setting _blink to 0 therefore shows it at once.
  _line->setVisible(_isEditable && std::fmod(_blink, 2 * blinkTime) < blinkTime);
}

void TextInput::place(size_t letter, bool selects) {
  // With selects the anchor stays and the selection stretches to the letter; without it both ends
  // meet there.
  select(selects ? _anchor : letter, letter);
}

void TextInput::onText(Event& event) {
  type(fromUtf8(event.data().text()));
}

void TextInput::type(std::u32string_view letters) {
  if (!_isEditable) return;
  std::u32string text = fromUtf8(this->text());
  const size_t from = std::min(selectionStart(), text.size()), to = std::min(selectionEnd(), text.size());
  // The selection goes first, so its letters don't count towards the maximum. With at most 5
  // letters and "bc" chosen in "abcd", typing "xyzw" gives "axyzd" and the caret at 4.
  text.erase(from, to - from);
  size_t caret = from;
  for (const char32_t letter : letters) {
    const bool isAllowed = _allowed.empty() || _allowed.find(letter) != std::u32string::npos;
    // Control characters are dropped, except a new line in a multiline input; that too must be
    // among the allowed letters if some are named.
    if (!isAllowed || (letter < U' ' && !(letter == U'\n' && _isMultiline))) continue;
    if (_maxLetters > 0 && text.size() >= static_cast<size_t>(_maxLetters)) break;
    text.insert(caret++, 1, letter);
  }
  write(std::move(text), caret);
}

void TextInput::write(std::u32string text, size_t caret) {
  // The caret is right before anybody hears of the change.
  _anchor = _caret = caret;
  _blink = 0;
  // Needed beside setText(), which returns early when a letter is replaced by the same one, though
  // the caret has moved.
  invalidate("selection");
  setText(toUtf8(text));
}

void TextInput::erase(bool forward) {
  if (!_isEditable) return;
  std::u32string text = fromUtf8(this->text());
  size_t from = selectionStart(), to = selectionEnd();
  // With nothing chosen, one letter beside the caret is taken. At 3 in "abcd", Backspace leaves
  // "abd" and the caret at 2, Delete leaves "abc" and the caret at 3.
  if (from == to) {
    if (forward ? to >= text.size() : from == 0) return;
    forward ? ++to : --from;
  }
  text.erase(from, to - from);
  write(std::move(text), from);
}

void TextInput::moveLine(int by, bool selects) {
  const Rect caret = _field->layout().caret(_caret);
  // Aims at the middle of the neighbouring line: a caret from 40 to 80 gives 20 upwards and 100
  // downwards. Outside the field, the caret goes to the start or end of the text.
  const double y = caret.centre().y + by * caret.height;
  const size_t end = _field->layout().letters().size();
  if (y < 0 || y > _field->height()) {
    place(by < 0 ? 0 : end, selects);
  } else {
    place(_field->layout().letterAt({caret.x, y}), selects);
  }
}

void TextInput::onKey(Event& event) {
  const auto& key = static_cast<const KeyEvent&>(event);
  const std::string& name = key.key();
  const bool selects = key.isShift();
  const size_t end = _field->layout().letters().size();
  if (name == "Left" || name == "Right") {
    const bool isLeft = name == "Left";
    // Without Shift, an arrow only closes the selection at its own side: from 2 to 5, Left goes to
    // 2 and Right to 5.
    if (!selects && _anchor != _caret) {
      place(isLeft ? selectionStart() : selectionEnd(), false);
    } else {
      // The caret has no sign, so taking 1 from 0 would wrap round to a huge number.
      place(isLeft ? _caret - (_caret > 0) : std::min(_caret + 1, end), selects);
    }
  } else if (name == "Up" || name == "Down") {
    moveLine(name == "Up" ? -1 : 1, selects);
  } else if (name == "Home") {
    place(0, selects);
  } else if (name == "End") {
    place(end, selects);
  } else if (name == "Backspace" || name == "Delete") {
    erase(name == "Delete");
  } else if (name == "A" && key.isCtrl()) {
    select(0, end);
  } else if (name == "Enter") {
    if (_isMultiline) {
      type(U"\n");
      return;
    }
    Ref<TextInput> keep(this);
    dispatchEventWith("enter");
    // Does nothing if a listener to "enter" has already moved the focus on.
    clearFocus();
  } else if (name == "Tab") {
    Ref<TextInput> to(next());
    if (!to) return;
    to->select(0, to->_field->layout().letters().size());
    to->setFocus();
  }
}

// Within the same popup or screen, in the order in which they are drawn.
TextInput* TextInput::next() const {
  if (_nextFocus) return _nextFocus.get();
  const Stage* stage = this->stage();
  const DisplayObject* top = this;
  while (top->parent() && top->parent() != stage) top = top->parent();
  std::vector<TextInput*> inputs;
  findInputs(const_cast<DisplayObject&>(*top), inputs);
  const auto found = std::find(inputs.begin(), inputs.end(), this);
  // Also none when this input is itself hidden, untouchable or disabled, as it isn't in the list
  // then.
  if (found == inputs.end() || inputs.size() < 2) return nullptr;
  return found + 1 == inputs.end() ? inputs.front() : found[1];
}

}  // namespace rt
