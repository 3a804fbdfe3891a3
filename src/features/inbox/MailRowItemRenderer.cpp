#include "features/inbox/MailRowItemRenderer.h"

#include "app/StringUtil.h"
#include "app/display/DisplayUtils.h"
#include "config/ModelManager.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/inbox/MailPrompt.h"
#include "ui/layout/LayoutUse.h"
#include "ui/widgets/BaseRewardElement.h"

namespace match {
namespace {

constexpr std::string_view ROW_LAYOUT = "SocialPanelMailRowLayout";
// The picture's frame.
constexpr double GIFT_SIZE = 60;

// Friends write "Ana has sent you a life!" in English, whatever either of them speaks.
std::string translated(const std::string& body) {
  const std::string clean = StringUtil::cleanSpecialChars(body);
  for (const auto& [request, config] :
       ModelManager::instance().data(ModelManager::SOCIAL_REQUEST).members()) {
    const std::string& message = config["message"].text();
    if (message.empty() || clean.find(message) == std::string::npos) continue;
    return StringUtil::replace(TextManager().getText(config["text_key"].text()),
                               {clean.substr(0, clean.find(' '))});
  }
  return clean;
}

std::string amountText(const RewardDef& gift) {
  return gift.time.count() ? BaseRewardElement::duration(static_cast<int>(gift.quantity()))
                           : std::to_string(gift.amount);
}

}  // namespace

const rt::Class& MailRowItemRenderer::type() {
  using Row = MailRowItemRenderer;
  static const rt::Class& type =
      rt::Class::define<Row>("com.vessoria.match.ui.popup.mail.MailRowItemRenderer", rt::Control::type())
          .fields<&Row::_giftPicture, &Row::_giftAmount, &Row::_senderPhoto, &Row::_bodyText,
                  &Row::_promptText, &Row::_buttonConnectText, &Row::_message, &Row::_prompt,
                  &Row::_button>();
  return type;
}
RT_CLASS(MailRowItemRenderer)
USES_LAYOUT(MailRowItemRenderer, ROW_LAYOUT, "picture")

void MailRowItemRenderer::onCreated() {
  ListRow::onCreated();
  const rt::Ref<rt::Container> content = UiKit::instance().create(ROW_LAYOUT, this);
  addChild(content);
  const rt::Rect frame = content->bounds(content.get());
  _width = frame.right();
  _height = frame.bottom();
}

void MailRowItemRenderer::onValidate() {
  setMeasured(_width, _height);
}

void MailRowItemRenderer::onData() {
  const auto& message = *data().instance<AbstractMessage>();
  const auto* prompt = dynamic_cast<const MailPrompt*>(&message);
  _message->setVisible(!prompt);
  _prompt->setVisible(prompt);
  if (prompt) return showPrompt(*prompt);
  const std::string body = message.isFromFriend() ? translated(message.body) : message.body;
  _bodyText->setText(body.empty() ? "Unknown" : body);
  showGift(message);
  showSender(message);
}

void MailRowItemRenderer::showPrompt(const MailPrompt& prompt) {
  _promptText->setText(prompt.body);
  _buttonConnectText->setText(prompt.buttonText);
}

// A wish is a letter.
void MailRowItemRenderer::showGift(const AbstractMessage& message) {
  const bool hasGift = !message.gift.empty();
  DisplayUtils::showInBox(
      GIFT_SIZE, *_giftPicture,
      UiKit::instance().assets.getTexture(hasGift ? message.gift.front().imageName : "generic_mail_icon"));
  _giftAmount->setText(hasGift ? amountText(message.gift.front()) : "");
}

void MailRowItemRenderer::showSender(const AbstractMessage& message) {
  _senderPhoto->setVisible(message.isFromFriend());
  if (!message.isFromFriend()) return;
  const GameQuestions& questions = Singleton::instance().questions();
  const auto picture = rt::Ref<rt::Image>(_senderPhoto->child<rt::Image>("picture"));
  picture->setTexture(UiKit::instance().assets.getTexture("generic_mugshot"));
  const std::string address = questions.friendById(message.sender)["photoUrl"].text();
  if (address.empty()) return;
  // The row may show another message when it comes.
  questions.friendPicture(address, [row = rt::Weak<MailRowItemRenderer>(this), picture,
                                    shown = rt::Ref<AbstractMessage>(data().instance<AbstractMessage>())](
                                       const rt::Value& texture) {
    if (row && row->data().instance<AbstractMessage>() == shown.get() && texture.instance<rt::Texture>())
      picture->setTexture(texture.instance<rt::Texture>());
  });
}

}  // namespace match
