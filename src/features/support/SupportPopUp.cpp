#include "features/support/SupportPopUp.h"

#include <algorithm>

#include "app/device/PlatformUtil.h"
#include "assets/Fonts.h"
#include "config/TextManager.h"
#include "runtime/stage/Image.h"
#include "runtime/stage/Quad.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

constexpr double WIDEST = 390, PADDING = 18, FONT_SIZE = 28, FACES = 88, TOP = 60;
// Room for a question with all that belongs to it.
constexpr int LONGEST = 400;

}  // namespace

const rt::Class& SupportPopUp::type() {
  using Me = SupportPopUp;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.SupportPopUp", BaseGamePopup::type())
          .fields<&Me::_messageList, &Me::_textInput, &Me::_sendButton>();
  return type;
}
RT_CLASS(SupportPopUp)
USES_LAYOUT(SupportPopUp, "SupportLayout")

void SupportPopUp::init(bool refresh) {
  // What was being written stays when the screen is turned.
  const std::string draft = _textInput ? _textInput->text() : _conversation->prefill();
  buildLayout("SupportLayout");
  _textInput->setText(draft);
  _textInput->setPrompt(TextManager().getText("support_prompt"));
  _textInput->setMaxLetters(LONGEST);
  _textInput->on<&SupportPopUp::onSend>("enter", *this);
  _sendButton->on<&SupportPopUp::onSend>("triggered", *this);
  _conversation->on<&SupportPopUp::showNew>(SupportConversation::CHANGED, *this);
  showNew();
  BaseGamePopup::init(refresh);
}

// High up, where no keyboard covers what is being written.
void SupportPopUp::centerPopUp() {
  BaseGamePopup::centerPopUp();
  setY(std::min(y(), TOP + NotchUtil::Y_OFFSET() / LayoutUtils::contentScaleFactor() + height() / 2));
}

void SupportPopUp::onSend() {
  const std::string text = _textInput->text();
  _textInput->setText("");
  _conversation->write(text);
}

void SupportPopUp::onClosed() {
  _conversation->finish();
  BaseGamePopup::onClosed();
}

void SupportPopUp::showNew() {
  const auto& messages = _conversation->messages();
  for (size_t i = static_cast<size_t>(_messageList->childCount()); i < messages.size(); ++i)
    _messageList->addChild(bubble(messages[i]));
  // To the end, wherever that will be.
  _messageList->setScrollY(1e6);
}

// Support has a face and speaks on the left, the player on the right.
rt::Ref<rt::Container> SupportPopUp::bubble(const SupportConversation::Message& message) const {
  auto row = rt::make<rt::Container>();
  const auto add = [&row](const rt::Ref<rt::DisplayObject>& object, double x, double y) {
    object->setPosition(x, y);
    row->addChild(object);
  };
  const auto text =
      rt::make<VSTextField>(WIDEST - 2 * PADDING, 40.0, message.text,
                            std::string(Fonts::Caption_Size46_Color84253F), FONT_SIZE, 0xFFFFFFu);
  text->setHAlign("left");
  text->setAutoSize("vertical");
  const double width = _messageList->width(), height = std::max(FACES, text->height() + 2 * PADDING);
  const auto room = rt::make<rt::Quad>(width, height);
  room->setAlpha(0);
  add(room, 0, 0);
  const double left = message.isPlayers ? width - WIDEST : FACES;
  if (!message.isPlayers) add(rt::make<rt::Image>(_assetManager.getTexture("friends_icon")), 0, 4);
  const rt::Ref<rt::SlicedImage> paper =
      LayoutUtils::createScaleImageByName(message.isPlayers ? "generic_box_white_dark" : "generic_box_white");
  paper->setOwnSize(WIDEST, height);
  add(paper, left, 0);
  add(text, left + PADDING, (height - text->height()) / 2);
  return row;
}

}  // namespace match
