#include "features/inbox/SocialMessageStorage.h"

#include <algorithm>

#include "config/GameConfig.h"
#include "features/inbox/AbstractMessage.h"
#include "features/profile/User.h"
#include "features/rewards/GrantLedger.h"
#include "gs/core/MailTypes.h"

namespace match {
namespace {

constexpr std::string_view ADMIN_GIFT = "adminGift";
constexpr size_t MOST_FINISHED = 300;
// The server brings lives last, so whoever has no place for these needn't ask for many.
constexpr int ASKED_WHEN_FULL = 25;

// The server takes back no other than texts; "" for what is no id.
std::string idOf(const rt::Value& message) {
  const rt::Value& id = message["id"];
  return id.isText() || id.isNumber() ? rt::toText(id) : "";
}

// As it's kept, or absent: what a message claims to give counts only where its sender may give it. Nobody
// gets anything from themselves.
rt::Value checked(const rt::Value& message, std::string_view ownId) {
  const std::string sender = message["fromId"].isNone() ? "" : rt::toText(message["fromId"]);
  const bool isGift = message["type"] == ADMIN_GIFT;
  const bool isNobody = sender.empty() || sender == AbstractMessage::ADMIN;
  if (!message["data"].isObject() || idOf(message).empty() || isGift != isNobody ||
      (!isNobody && sender == ownId))
    return {};
  rt::Value kept = message.clone();
  rt::Value data = kept["data"];
  kept.set("id", idOf(message));
  kept.set("fromId", isGift ? AbstractMessage::ADMIN : sender);
  if (isGift) {
    data.set("type", data["subType"]);
    data.set("amount", data["quantity"]);
  } else {
    data.set("amount", 1);
  }
  const std::string& type = data["type"].text();
  const bool isKnown = isGift ? gs::MailTypes::isGift(type) : gs::MailTypes::isOfFriends(type);
  return isKnown ? kept : rt::Value();
}

// Players can take only a few at a time.
bool isLife(const rt::Value& message) {
  return message["type"] != ADMIN_GIFT && message["data"]["type"] == AbstractMessage::LIFE;
}

}  // namespace

bool SocialMessageStorage::isOwn(const rt::Value& message) const {
  return message["owner"].text() == _ledger.otherAccount();
}

rt::Value SocialMessageStorage::requests() const {
  rt::Value own = rt::Value::object();
  for (const auto& [id, message] : _requests.members())
    if (isOwn(message)) own.set(id, message.clone());
  return own;
}

int SocialMessageStorage::roomFor(bool areLives) const {
  const auto count = std::ranges::count_if(_requests.members(), [&](const auto& each) {
    return isOwn(each.second) && (areLives || !isLife(each.second));
  });
  return GameConfig::MAX_INBOX - static_cast<int>(count);
}

void SocialMessageStorage::populate(std::function<void()> changed) {
  const GameQuestions& questions = _user.services().questions;
  const int room = std::max(roomFor(true), std::min(roomFor(false), ASKED_WHEN_FULL));
  if (_isAsking || room <= 0 || !questions.fetchMessages.isAnswered()) return;
  _isAsking = true;
  questions.fetchMessages(room,
                          [self = rt::Weak<SocialMessageStorage>(this), changed](const rt::Value& messages) {
                            if (!self) return;
                            self->_isAsking = false;
                            if (messages.size() == 0) return;
                            self->take(messages);
                            changed();
                          });
}

void SocialMessageStorage::take(const rt::Value& messages) {
  rt::Value ids = rt::Value::list();
  for (const rt::Value& message : messages.items())
    if (const std::string id = idOf(message); !id.empty() && takeOne(id, message)) ids.push(id);
  if (ids.size() > 0 && storeNow()) _user.services().questions.forgetMessages(ids);
}

bool SocialMessageStorage::takeOne(const std::string& id, const rt::Value& message) {
  const std::string own = _ledger.ownId(id), owner = _ledger.otherAccount();
  if (has(own) || std::ranges::count(_finished, own) > 0) return true;
  rt::Value kept = checked(message, _user.services().questions.socialId());
  if (!kept) return true;
  kept.set("id", own);
  if (!owner.empty()) kept.set("owner", owner);
  if (kept["data"]["type"] != AbstractMessage::HELP_UNLOCK_NEXT_EPISODE) {
    if (roomFor(isLife(kept)) <= 0) return false;
    _requests.set(own, kept);
    return true;
  }
  // Three are enough.
  const int times = std::clamp(kept["data"]["amount"].integer(), 1, 3);
  for (int i = 0; i < times; ++i) _user.addUnlockEpisodeHelper(kept);
  remember(own);
  return true;
}

void SocialMessageStorage::remember(std::string_view id) {
  _finished.emplace_back(id);
  if (_finished.size() > MOST_FINISHED) _finished.erase(_finished.begin());
}

bool SocialMessageStorage::remove(std::string_view id) {
  if (!_requests.remove(id)) return false;
  remember(id);
  store();
  return true;
}

rt::Value SocialMessageStorage::persist(std::string_view) {
  return rt::Value::object({{"requests", _requests}, {"finished", storedValue(_finished)}});
}

void SocialMessageStorage::recover(std::string_view, uint32_t, const rt::Value& blob) {
  if (blob["requests"].isObject()) _requests = blob["requests"].clone();
  _finished = fieldValue<std::vector<std::string>>(blob["finished"]);
}

}  // namespace match
