#include "features/social/GSInboxHelper.h"

#include <algorithm>

#include "app/MathUtil.h"
#include "gs/core/Logger.h"

namespace match {

std::span<const Field<GSInboxHelper>> GSInboxHelper::fields() {
  static constexpr Field<GSInboxHelper> ALL[] = {field<&GSInboxHelper::_letters>("letters")};
  return ALL;
}

void GSInboxHelper::send(const rt::Value& recipients, std::string_view type, std::string_view subject,
                         const rt::Value& data) {
  std::string names = recipients.text();
  for (const rt::Value& each : recipients.items()) names += (names.empty() ? "" : ",") + each.text();
  gs::getLogger("audit.gift").info("sendGift(%s, [%s])", type, names);
  // A count would begin anew with a save that was lost, and the server would take a letter for a repeat.
  const std::string id = rt::join(_services.timers.clock().epochMilliseconds(), '-',
                                  static_cast<int>(MathUtil::random(false) * 1e9));
  _letters.push_back(rt::Value::object({{"id", id},
                                        {"from", _services.socialId()},
                                        {"to", recipients},
                                        {"type", type},
                                        {"subject", subject},
                                        {"data", data}}));
  store();
  sendWaiting();
}

void GSInboxHelper::sendWaiting() {
  _wait = SHORTEST_WAIT;
  sendNext();
}

// The server puts the name of whoever is connected under a letter, so each waits for the one who wrote it.
void GSInboxHelper::sendNext() {
  if (_isUnderWay) return;
  _services.timers.cancel(std::exchange(_next, 0));
  const auto letter = std::ranges::find_if(_letters, [me = _services.socialId()](const rt::Value& each) {
    return each["from"].text().empty() || each["from"] == me;
  });
  if (letter == _letters.end()) return;
  _isUnderWay = true;
  // The list may change before the call comes back.
  const rt::Value sent = *letter;
  _services.post(sent, [self = rt::Weak<GSInboxHelper>(this), id = sent["id"].text()](bool hasCome) {
    if (self) self->onAnswer(id, hasCome);
  });
}

// One that doesn't arrive lets the others pass.
void GSInboxHelper::onAnswer(const std::string& id, bool hasCome) {
  _isUnderWay = false;
  if (hasCome)
    std::erase_if(_letters, [&id](const rt::Value& each) { return each["id"] == id; });
  else
    std::ranges::stable_partition(_letters, [&id](const rt::Value& each) { return each["id"] != id; });
  store();
  if (hasCome) return sendWaiting();
  _next = _services.timers.after(_wait, *this, [this] { sendNext(); });
  _wait = std::min(2 * _wait, LONGEST_WAIT);
}

void GSInboxHelper::claimGift(std::string_view type, std::string_view sender, int balanceBefore,
                              int balanceAfter) {
  gs::getLogger("audit.gift").info("claimGift(%s, %s, %s, %s)", type, sender, balanceBefore, balanceAfter);
}

}  // namespace match
