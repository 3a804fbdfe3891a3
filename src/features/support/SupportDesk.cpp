#include "features/support/SupportDesk.h"

#include <memory>

#include "app/device/Helpshift.h"
#include "runtime/core/Log.h"

namespace match {

void SupportDesk::open(rt::System& system, rt::Timers& timers, Show show) {
  if (Helpshift::isAvailable()) return;
  system.modules.add(Helpshift::EXTENSION, rt::join(Helpshift::EXTENSION, '.', Helpshift::CONTEXT),
                     [&system, &timers, show = std::move(show)] {
                       return std::make_unique<SupportDesk>(timers, system.data, show);
                     });
  // It looks again.
  Helpshift::end();
}

rt::Value SupportDesk::call(std::string_view function, const rt::Value::List& arguments) {
  rt::Value result;
  if (function == "isAvailable") {
    result = true;
  } else if (function == "showConversation") {
    converse(arguments.at(0));
  } else if (function == "showFAQ") {
    // There are no questions and answers here, so the player writes at once.
    converse(arguments.at(1));
  } else if (function == "requestUnreadMessages" || function == "requestActiveConversationCheck") {
    arguments.at(0).call({0});
  }
  return rt::Value::object({{"status", 0}, {"result", result}});
}

void SupportDesk::converse(const rt::Value& config) {
  const auto tell = [this](std::string_view event, const std::string& message) {
    callGame("onHelpshiftEventReceived", {rt::Value::object({{"type", event}, {"message", message}})});
  };
  if (_conversation) _conversation->dispose();
  _conversation =
      rt::make<SupportConversation>(_timers, _folder, config["customData"]["conversationWindow"], tell);
  _show(*_conversation);
}

}  // namespace match
