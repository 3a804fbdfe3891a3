/*
 * Shows a message with a row of buttons and reports which one was pressed. A press removes the
 * popup and then sends the button's index with "complete"; show() links that event to the
 * callback, if there is one, before it adds the popup. fit() sizes the popup to its text, up to
 * what the stage allows.
 */
#include "editor/popups/InfoPopup.h"

#include <algorithm>

#include "runtime/controls/Plain.h"
#include "runtime/controls/TextButton.h"

namespace match {
namespace {

// Stands between the buttons, and between the text and the buttons.
constexpr double GAP = 20;

// Fonts have none.
std::string withoutTabs(std::string text) {
  std::replace(text.begin(), text.end(), '\t', ' ');
  return text;
}

}  // namespace

InfoPopup::InfoPopup(const std::string& title, const Buttons& buttons, double width)
    : _widest(width), _title(rt::make<rt::Label>(withoutTabs(title))) {
  setName("infoPopup");
  const auto row = rt::make<rt::HorizontalLayout>();
  row->setGap(GAP);
  _buttons = rt::make<rt::LayoutGroup>(row);
  for (size_t i = 0; i < buttons.size(); ++i) {
    const auto button = rt::make<rt::TextButton>(buttons[i]);
    button->setName("info_" + buttons[i]);
    button->on("triggered", *this, [this, i](rt::Event&) {
      // The popup is removed before it reports, so it is held until complete() is done.
      const rt::Ref<InfoPopup> keep(this);
      remove();
      complete(i);
    });
    _buttons->addChild(button);
  }
  _title->setName("message");
  _text->addChild(_title);
  addChild(_text);
  addChild(_buttons);
}

rt::Ref<InfoPopup> InfoPopup::show(const std::string& title, const Buttons& buttons, Answered answered,
                                   double width) {
  const auto popup = rt::make<InfoPopup>(title, buttons, width);
  if (answered) {
    popup->on("complete", *popup,
              [answered = std::move(answered)](rt::Event& event) { answered(event.data().integer()); });
  }
  popup->add();
  return popup;
}

// As high as its text, which scrolls where there is no room for it.
void InfoPopup::fit() {
  const double width = std::min(_widest, stage().stageWidth() - 2 * MARGIN), inner = width - 2 * MARGIN;
  _title->setWidth(inner);
  // The heights and widths read below hold only after a layout with the new width.
  _title->validate();
  _buttons->validate();
  const double below = _buttons->childCount() > 0 ? GAP + rt::plain::height : 0;
  // Text that is too long gets just this room and scrolls. The popup then comes to the stage's
  // height less 2 * MARGIN.
  const double room = stage().stageHeight() - 4 * MARGIN - below;
  const double height = std::min(_title->height(), room);
  _text->setPosition(MARGIN, MARGIN);
  _text->setWidth(inner);
  _text->setHeight(height);
  _buttons->setPosition((width - _buttons->width()) / 2, MARGIN + height + GAP);
  setSize(width, 2 * MARGIN + height + below);
}

}  // namespace match
