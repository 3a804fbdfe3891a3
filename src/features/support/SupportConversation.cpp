#include "features/support/SupportConversation.h"

#include <algorithm>

#include "app/StringUtil.h"
#include "app/device/Helpshift.h"
#include "config/TextManager.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "runtime/core/Text.h"

namespace match {
namespace {

// In seconds; a word that comes at once looks like a fault.
constexpr double ANSWERS = 0.8;

// With its line breaks.
std::string textOf(std::string_view key) {
  return StringUtil::replace(TextManager().getText(key));
}

}  // namespace

SupportConversation::SupportConversation(rt::Timers& timers, rt::AppFolder& folder, const rt::Value& window,
                                         Tell tell)
    : _timers(timers), _folder(folder), _window(window), _tell(std::move(tell)) {
  const rt::Value::List& tags = _window["tags"].items();
  _isAboutDeletion = std::find(tags.begin(), tags.end(), rt::Value(DELETION_TAG)) != tags.end();
}

void SupportConversation::onCreated() {
  if (!_isAboutDeletion) _messages.push_back({false, textOf("support_hello")});
}

void SupportConversation::write(std::string_view text) {
  const std::string message(rt::trimmed(text));
  if (message.empty() || isDisposed()) return;
  const rt::Ref<SupportConversation> keep(this);
  add(true, message);
  // Before the player hears that something is done, it is.
  const bool isFirst = !std::exchange(_hasBegun, true);
  _timers.after(ANSWERS, *this,
                [this, answer = isFirst && _isAboutDeletion ? "support_delete_ask" : answerTo(message)] {
                  add(false, textOf(answer));
                });
  if (isFirst) {
    _tell(HelpshiftEvent::CONVERSATION_STARTED, message);
  } else {
    _tell(UserRepliedConversationWithMessageEvent::TYPE, message);
  }
}

std::string_view SupportConversation::answerTo(std::string_view text) {
  if (!_isAboutDeletion) return "support_noted";
  if (text == "1") return "support_delete_yes";
  if (text != "2") return "support_delete_ask";
  _isAboutDeletion = false;
  return "support_delete_no";
}

void SupportConversation::finish() {
  if (isDisposed()) return;
  if (std::exchange(_hasBegun, false)) _tell(HelpshiftEvent::CONVERSATION_FINISHED, "");
  _tell(HelpshiftEvent::SESSION_FINISHED, "");
}

void SupportConversation::add(bool isPlayers, std::string text) {
  _messages.push_back({isPlayers, std::move(text)});
  keep();
  dispatchEventWith(CHANGED);
}

// The last conversation is enough to look into, and a file that never grows.
void SupportConversation::keep() const {
  rt::Value messages = rt::Value::list();
  for (const Message& each : _messages)
    messages.push(rt::Value::object({{"from", each.isPlayers ? "player" : "support"}, {"text", each.text}}));
  rt::FileError error;
  const rt::Value log = rt::Value::object({{"about", _window}, {"messages", messages}});
  if (!_folder.write(LOG, rt::writeJson(log), &error)) rt::logError(error.text);
}

}  // namespace match
