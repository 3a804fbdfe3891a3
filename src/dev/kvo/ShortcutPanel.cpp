/*
 * Draws the list of labelled shortcuts as an overlay that is built anew at each opening and
 * dropped at closing. The trigger at the edge and the ctrl and space shortcut both lead to open,
 * the latter also to close. A Cell runs its shortcut when touched and rewrites its option text
 * when the shortcut sends "change". Rows are taken from the registry at opening, so a shortcut
 * added later shows up the next time.
 */
#include "dev/kvo/ShortcutPanel.h"

#include <algorithm>

#include "runtime/stage/Quad.h"
#include "runtime/text/TextField.h"

namespace match::kvo {
namespace {

constexpr double HOLD = 1, MARGIN = 28, TEXT_HEIGHT = 50, FONT_SIZE = 34, ROW_HEIGHT = 88, LINE_Y = 128;
constexpr uint32_t PAPER = 0xF4F4F4, LINE = 0xC8C8C8, OPTION = 0x7F7F7F, BLUE = 0x0A60FF;

rt::Ref<rt::TextField> text(std::string words, double width, const char* align, uint32_t color) {
  const auto field = rt::make<rt::TextField>(width, TEXT_HEIGHT, std::move(words), "", FONT_SIZE, color);
  field->setHAlign(align);
  field->setAutoScale(true);
  return field;
}

void put(rt::Container& parent, rt::Ref<rt::DisplayObject> child, double x, double y) {
  child->setPosition(x, y);
  parent.addChild(std::move(child));
}

// A shortcut, and how it stands. Each tap darkens it for a moment.
class Cell : public rt::Container {
 public:
  Cell(Shortcut& shortcut, double width)
      : _background(rt::make<rt::Quad>(width, ROW_HEIGHT)),
        _option(text(shortcut.optionLabel(), width - 2 * MARGIN, "right", OPTION)) {
    const double y = (ROW_HEIGHT - TEXT_HEIGHT) / 2;
    addChild(_background);
    put(*this, text(shortcut.label, width - 2 * MARGIN, "left", 0), MARGIN, y);
    put(*this, _option, MARGIN, y);
    put(*this, rt::make<rt::Quad>(width, 2.0, LINE), 30, ROW_HEIGHT - 2);
    // The text follows the shortcut and not the tap, so a change made by key shows here as well.
    shortcut.on("change", *this, [this, &shortcut](rt::Event&) { _option->setText(shortcut.optionLabel()); });
    on("touch", *this, [this, &shortcut](rt::Event& event) {
      const rt::Touch* touch = rt::Touch::on(event, *this);
      if (!touch || touch->phase() != rt::TouchPhase::began) return;
      _background->setColor(LINE);
      // Starts the fade from the beginning, also when the last one is still under way.
      _elapsed = 0;
      on<&Cell::fade>("enterFrame", *this);
      shortcut.execute();
    });
  }

 private:
  // Stays dark for a quarter of a second, then goes to white in another. The grey runs from 200,
  // which is the 0xC8 of LINE, to 255, and the factor 0x010101 copies it into all three channels:
  // after 0.375 seconds done is 0.5 and the colour 0xE3E3E3.
  void fade(rt::Event& event) {
    constexpr double STAYS = 0.25, FADES = 0.25;
    _elapsed += event.data().number();
    const double done = std::clamp((_elapsed - STAYS) / FADES, 0.0, 1.0);
    _background->setColor(0x010101u * static_cast<uint32_t>(200 + 55 * done));
    if (done == 1) off<&Cell::fade>("enterFrame", *this);
  }

  rt::Ref<rt::Quad> _background;
  rt::Ref<rt::TextField> _option;
  double _elapsed = 0;
};

rt::Ref<rt::Container> backButton() {
  const auto button = rt::make<rt::Container>();
  button->setName("shortcutsBack");
  const auto word = text("Back", 100, "left", BLUE);
  const auto reach = rt::make<rt::Quad>(40 + word->width(), 60.0);
  // Unseen, it stretches the button over the arrow and the word.
  reach->setAlpha(0);
  put(*button, reach, 0, 0);
  // Two bars that start at the same point and turn up and down by about 45 degrees make an
  // arrowhead pointing left.
  for (const double turn : {-0.785, 0.785}) {
    const auto bar = rt::make<rt::Quad>(20.0, 4.0, BLUE);
    bar->setPivot(0, 2);
    bar->setRotation(turn);
    put(*button, bar, 14, 30);
  }
  put(*button, word, 40, 5);
  return button;
}

}  // namespace

ShortcutPanel::ShortcutPanel(rt::Stage& stage, rt::Timers& timers)
    : _stage(stage), _trigger(rt::make<EasterEggTrigger>(stage, timers)) {
  _trigger->delay = HOLD;
  _trigger->on<&ShortcutPanel::open>("triggered", *this);
  // The registry keeps this function, perhaps for longer than the panel lives, so it holds the
  // panel weakly. The shortcut has no label and so isn't listed in the panel itself.
  const rt::Weak<ShortcutPanel> self(this);
  Shortcuts::add({"^ ", rt::Value::Function([self](const rt::Value::List&) {
                    if (self) self->isOpen() ? self->close() : self->open();
                    return rt::Value();
                  })});
}

void ShortcutPanel::open() {
  // Opening twice would lay a second overlay over the first, and without a registry there is
  // nothing to list.
  if (isOpen() || !Shortcuts::instance()) return;
  const double width = _stage.stageWidth();
  _overlay = rt::make<rt::Container>();
  _overlay->setName("shortcutPanel");
  _overlay->addChild(rt::make<rt::Quad>(width, _stage.stageHeight(), PAPER));
  put(*_overlay, text("Shortcuts", width, "center", 0), 0, 48);
  const rt::Ref<rt::Container> back = backButton();
  // A plain pointer, because a counted one in the button's own listener would keep the button
  // alive for good.
  back->on("touch", *this, [this, button = back.get()](rt::Event& event) {
    const rt::Touch* touch = rt::Touch::on(event, *button);
    if (touch && touch->phase() == rt::TouchPhase::began) close();
  });
  put(*_overlay, back, 20, 43);
  put(*_overlay, rt::make<rt::Quad>(width, 1.0, LINE), 0, LINE_Y);
  // The first row lies right below the line, at 129, the second at 217. Shortcuts without a label
  // take no room.
  double y = LINE_Y + 1;
  for (const rt::Ref<Shortcut>& shortcut : Shortcuts::instance()->shortcuts()) {
    if (shortcut->label.empty()) continue;
    put(*_overlay, rt::make<Cell>(*shortcut, width), 0, y);
    y += ROW_HEIGHT;
  }
  _stage.addChild(_overlay);
}

void ShortcutPanel::close() {
  // The member is emptied before the overlay goes, so the panel counts as closed during the
  // removal, and closing it again does nothing.
  if (const rt::Ref<rt::Container> overlay = std::exchange(_overlay, nullptr))
    overlay->removeFromParent(true);
}

}  // namespace match::kvo
