/*
 * Offers a text line whose content runs as a game command on Enter, with a short history and an
 * answer below. The key listener sits on the stage only while the input has focus. onEnter() and
 * onFocusOut() share _goesOn, which brings the focus back after a command.
 */
#include "dev/Console.h"

#include "app/GameCommand.h"
#include "runtime/controls/Plain.h"
#include "runtime/stage/Stage.h"

namespace match {
namespace {

constexpr double LEAST_WIDTH = 160;

}  // namespace

Console::Console()
    : _paper(rt::make<rt::Quad>(1, 1, rt::plain::bright)),
      _output(rt::make<rt::TextField>(1, 1, "", "", rt::plain::fontSize, rt::plain::ink)) {
  setName("console");
  _input->setName("consoleInput");
  _output->setAutoSize("bothDirections");
  _output->setY(rt::plain::height);
  _paper->setY(rt::plain::height);
  addChild(_input);
  addChild(_paper);
  addChild(_output);
  setOutput("");
  fit();
  // Measured in pixels, it would be tiny on a phone.
  on("addedToStage", *this, [this](rt::Event&) { setScale(stage()->contentScale()); });
  _input->on<&Console::onEnter>("enter", *this);
  _input->on<&Console::fit>("change", *this);
  _input->on<&Console::onFocusIn>("focusIn", *this);
  _input->on<&Console::onFocusOut>("focusOut", *this);
}

void Console::setOutput(const std::string& text) {
  _output->setText(text);
  _output->setVisible(!text.empty());
  _paper->setVisible(!text.empty());
  // Measured after the text is set, since the field sizes itself to it.
  if (!text.empty()) _paper->setOwnSize(_output->width(), _output->height());
}

void Console::fit() {
  _input->setWidth(std::max(LEAST_WIDTH, _input->field().width() + 3 * rt::plain::padding));
}

void Console::onEnter() {
  const std::string line = _input->text();
  _history.unshift(line);
  // The sixth line pushes out the oldest.
  if (_history.length() > LONGEST_HISTORY) _history.pop();
  // Set to the oldest entry, so that the next Up wraps round to the newest: with three lines, 2 +
  // 1 becomes 0.
  _place = _history.length() - 1;
  setOutput("");
  _input->setText("");
  // The next line follows at once.
  _goesOn = true;
  // Runs last, because the command may set an answer that the clearing above would wipe out.
  GameCommandDispatcher::instance().executeCommandFromString(line);
}

// The input's own keys come first: they would put the caret elsewhere.
void Console::onFocusIn() {
  stage()->on<&Console::onKey>("keyDown", *this);
}

void Console::onFocusOut() {
  if (stage()) stage()->off<&Console::onKey>("keyDown", *this);
  // The flag is used up here, so the focus returns once after Enter and can otherwise be lost
  // normally.
  if (std::exchange(_goesOn, false)) _input->setFocus();
}

void Console::onKey(rt::Event& event) {
  const std::string& key = static_cast<rt::KeyEvent&>(event).key();
  if (key == "Up") show(_place + 1);
  if (key == "Down") show(_place - 1);
}

void Console::show(int place) {
  const int length = _history.length();
  if (length == 0) return;
  // Adding the length keeps the remainder from being negative: with three lines, Down from 0 gives
  // (-1 + 3) % 3 = 2.
  _place = (place + length) % length;
  const std::string line = _history.elementAt(_place).text();
  _input->setText(line);
  _input->select(line.size(), line.size());
}

}  // namespace match
