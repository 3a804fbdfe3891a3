#include "features/inbox/AbstractMessage.h"

#include <algorithm>

#include "features/inbox/SocialMessageStorage.h"
#include "features/profile/User.h"
#include "model/types/BoosterType.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

// In minutes, whatever a message says.
constexpr int LONGEST_UNLIMITED_LIVES = 24 * 60;

}  // namespace

// The device may hand it over as text.
int AbstractMessage::amount() const {
  const int amount = rt::toInt(rt::toNumber(data["amount"]));
  return giftType == "unlimited_lives" ? std::min(amount, LONGEST_UNLIMITED_LIVES) : amount;
}

void AbstractMessage::readGift(RewardsManager& rewards) {
  int amount = this->amount();
  std::string name = giftType;
  const bool isBooster = giftType == "booster" || giftType == "pregame_booster";
  if (isBooster || giftType == "unlimited_booster") {
    name = data["booster_name"].text();
    // Of which kind it is, the booster itself says best.
    const std::string_view kind = BoosterType::boosterKind(name);
    const bool isCounted = kind == "booster" || kind == "pregame_booster";
    if (isBooster ? !isCounted : kind != name) return;
  }
  if ((isBooster || giftType == LIFE) && amount == 0) amount = 1;
  rt::Value reward = amount;
  // -1 is all of it.
  if (giftType == "costume")
    reward = rt::join(data["id"].text(), '_', amount < 0 ? std::string("all") : std::to_string(amount));
  gift =
      rewards.generateRewardsArray(rt::Value::object({{name, reward}}), RewardsManager::LivesUnit::MINUTES);
}

LocalMessage::LocalMessage(User& user, RewardsManager& rewards, const UserMessageVO& message) : _user(user) {
  id = message.id;
  sender = message.sender;
  type = message.type;
  giftType = message.giftType;
  body = message.body;
  data = message.data;
  readGift(rewards);
}

bool LocalMessage::isWaiting() const {
  return _user.getMessages().count(id);
}

void LocalMessage::discard() {
  _user.removeMessage(id);
}

SocialMessage::SocialMessage(SocialMessageStorage& storage, RewardsManager& rewards, const rt::Value& message)
    : _storage(storage) {
  id = message["id"].text();
  sender = message["fromId"].text();
  type = message["type"].text();
  body = message["subject"].text();
  data = message["data"];
  giftType = data["type"].text();
  readGift(rewards);
}

bool SocialMessage::isWaiting() const {
  return _storage.has(id);
}

void SocialMessage::discard() {
  _storage.remove(id);
}

}  // namespace match
