#include "features/inbox/InboxView.h"

#include <algorithm>

#include "assets/Sounds.h"
#include "config/GameConfig.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/inbox/MailPrompt.h"
#include "features/inbox/MailRowItemRenderer.h"
#include "features/social/ConnectPlace.h"
#include "features/social/SocialManager.h"
#include "ui/popup/DynamicPopUp.h"

namespace match {
namespace {

// How long a gift rises.
constexpr double RISE = 0.6;

void tellOfFullLives() {
  const TextManager texts;
  rt::make<DynamicPopUp>(DynamicPopUp::Message{.title = texts.getText("notification_1_gp_title"),
                                               .body = texts.getText("life_element_full_tooltip")})
      ->displayPopUp();
}

void tellWhyNot(std::string_view reason) {
  rt::make<DynamicPopUp>(DynamicPopUp::Message{.body = TextManager().getText(reason)})->displayPopUp();
}

}  // namespace

InboxView::InboxView(Parts parts, std::function<void(int count)> shown)
    : _parts(std::move(parts)), _shown(std::move(shown)), _inbox(*Singleton::instance().inboxManager()) {}

void InboxView::onCreated() {
  Object::onCreated();
  _parts.list->setRowFactory([] { return rt::make<MailRowItemRenderer>(); });
  _parts.list->setSelectable(false);
  _parts.list->on<&InboxView::onRow>("triggered", *this);
  _parts.acceptAll->on("triggered", *this, [this](rt::Event&) { acceptAll(); });
  _inbox.on<&InboxView::reload>(InboxManager::COMPLETE, *this);
  if (SocialManager* friends = SocialManager::current()) {
    friends->on<&InboxView::reload>(SocialEventType::READY, *this);
    friends->on<&InboxView::reload>(SocialEventType::LOGOUT, *this);
  }
  reload();
}

// In the side panel coins for coming back have a button of their own.
void InboxView::acceptAll() {
  InboxManager::Messages messages = _messages;
  if (!_parts.invite) std::erase_if(messages, [](const auto& message) { return message->giftType.empty(); });
  accept(messages);
}

InboxManager::Messages InboxView::prompts() const {
  if (ConnectPlace::isOpen()) return {rt::make<MailPrompt>(MailPrompt::FB_CONNECT, _parts.source)};
  if (!_parts.invite || !ConnectPlace::isThere()) return {};
  return {rt::make<MailPrompt>(MailPrompt::FB_INVITE_FRIEND), rt::make<MailPrompt>(MailPrompt::FB_SEND_LIFE)};
}

void InboxView::reload() {
  _messages = _inbox.getLimitedMessage(GameConfig::MAX_INBOX);
  const bool isEmpty = _messages.empty();
  if (isEmpty) _messages = prompts();
  _parts.acceptAll->setVisible(!isEmpty);
  _parts.picture->setVisible(isEmpty);
  _parts.connect->setVisible(isEmpty && ConnectPlace::isOpen());
  if (_parts.invite) _parts.invite->setVisible(isEmpty && !ConnectPlace::isOpen());
  rt::Value rows = rt::Value::list();
  for (const rt::Ref<AbstractMessage>& message : _messages) rows.push(message);
  // Who takes one from the middle stays there.
  const double place = _parts.list->scrollY();
  _parts.list->setData(rows);
  _parts.list->setScrollY(place);
  _parts.mail->setVisible(count() > 0);
  _parts.empty->setVisible(count() == 0);
  if (_shown) _shown(count());
}

void InboxView::onRow(rt::Event& event) {
  for (auto* at = dynamic_cast<rt::DisplayObject*>(event.target()); at; at = at->parent()) {
    const auto* row = dynamic_cast<MailRowItemRenderer*>(at);
    if (!row) continue;
    if (const auto* prompt = row->data().instance<MailPrompt>()) return prompt->accept();
    return accept({row->data().instance<AbstractMessage>()});
  }
}

std::vector<InboxView::Flight> InboxView::flightsOf(const InboxManager::Messages& messages) const {
  std::vector<Flight> flights;
  for (int i = 0; i < count(); ++i) {
    const auto* row = dynamic_cast<MailRowItemRenderer*>(_parts.list->rowOf(i));
    const rt::Ref<AbstractMessage>& message = _messages[static_cast<size_t>(i)];
    if (!row || std::find(messages.begin(), messages.end(), message) == messages.end()) continue;
    const rt::Image& shown = row->giftPicture();
    const auto picture = rt::make<rt::Image>(shown.texture());
    picture->setPivot(shown.pivotX(), shown.pivotY());
    picture->setScale(shown.scaleX());
    const rt::Point place = shown.localToGlobal({shown.pivotX(), shown.pivotY()});
    const rt::Point here = _parts.mail->parent()->globalToLocal(place);
    picture->setPosition(here.x, here.y);
    picture->setTouchable(false);
    flights.push_back({message, picture});
  }
  return flights;
}

void InboxView::start(const Flight& flight, double delay) const {
  constexpr double HEIGHT = 110, GROWTH = 1.7, FADE = 0.25;
  rt::Image& picture = *flight.picture;
  _parts.mail->parent()->addChild(flight.picture);
  rt::Tweens& tweens = UiKit::tweens();
  tweens.tween(picture, RISE)
      .delay(delay)
      .by("y", -HEIGHT)
      .to("scale", picture.scaleX() * GROWTH)
      .ease(rt::Ease::cubicOut);
  tweens.tween(picture, FADE).delay(delay + RISE - FADE).to("alpha", 0).then([&picture] {
    picture.removeFromParent(true);
  });
}

void InboxView::accept(const InboxManager::Messages& messages) {
  const std::vector<Flight> flights = flightsOf(messages);
  _inbox.acceptLimitedMessages(messages);
  // The list may be as long as before: where the last gift lay there is an invitation now.
  const auto isTaken = [](const rt::Ref<AbstractMessage>& message) { return !message->isWaiting(); };
  if (std::any_of(messages.begin(), messages.end(), isTaken))
    Sounds::playSound(Sounds::SOUND_BOOSTER_RECEIVE);
  double delay = 0;
  for (const Flight& flight : flights) {
    if (!flight.message->isWaiting()) start(flight, std::exchange(delay, delay + 0.08));
  }
  if (!_inbox.refusal().empty()) return tellWhyNot(_inbox.refusal());
  if (_inbox.reachFullLives()) UiKit::tweens().after(delay > 0 ? RISE : 0, *this, [] { tellOfFullLives(); });
}

}  // namespace match
