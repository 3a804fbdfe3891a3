#include "features/inbox/InboxManager.h"

#include <algorithm>
#include <utility>

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "features/profile/User.h"
#include "features/rewards/GrantLedger.h"
#include "features/social/GSInboxHelper.h"
#include "features/tracking/TrackingManager.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

// So many friends get a life back at once.
constexpr size_t MOST_FRIENDS = 50;

}  // namespace

InboxManager::InboxManager(const Services& services)
    : _services(services),
      _storage(rt::make<SocialMessageStorage>(services.user, services.ledger)),
      _data(rt::make<InboxDataManager>(services.user, services.rewards, services.ledger, *_storage)),
      _comeBackRewards(rt::make<ComeBackRewardsManager>(services.user, services.rewards)) {}

void InboxManager::onCreated() {
  EventDispatcher::onCreated();
  _data->on(COMPLETE, *this, [this](rt::Event&) { dispatchEventWith(COMPLETE); });
  const User::Services& player = _services.user.services();
  player.questions.updateInbox.answer(*this, [this] { updateInbox(); });
  // Friends may have written while a level was played, or before the player has joined them.
  for (const NotificationType::Name event :
       {NotificationType::MAP_READY, NotificationType::FB_CONNECT_POPUP_CLOSE})
    player.bus.on<&InboxManager::updateInbox>(event, *this);
}

InboxManager::Messages InboxManager::getLimitedMessage(int num) const {
  Messages messages;
  if (rt::Ref<AbstractMessage> first = _comeBackRewards->getInboxMessage()) messages.push_back(first);
  messages.insert(messages.end(), _data->data().begin(), _data->data().end());
  if (messages.size() > static_cast<size_t>(num)) messages.resize(static_cast<size_t>(num));
  return messages;
}

int InboxManager::count() const {
  return static_cast<int>(getLimitedMessage(GameConfig::MAX_INBOX).size());
}

// All gifts are given in one go, and their messages go when that is on the disk.
void InboxManager::acceptLimitedMessages(const Messages& messages) {
  const GameQuestions& questions = _services.user.services().questions;
  int room = questions.missingLives();
  _reachFullLives = false;
  _refusal = {};
  Messages accepted;
  std::vector<RewardsManager::Gift> gifts;
  for (const rt::Ref<AbstractMessage>& message : messages) {
    if (message->type == ComeBackRewardsManager::COME_BACK_REWARDS) {
      _refusal = _comeBackRewards->tryGetRewards(_services.isOnline());
      continue;
    }
    if (!message->isWaiting()) continue;
    if (message->giftType == AbstractMessage::LIFE && room-- <= 0) {
      _reachFullLives = true;
    } else {
      accepted.push_back(message);
      gifts.push_back({message->grantId(), message->gift,
                       [this, &message](const RewardDef& reward) { return recordOf(*message, reward.type); },
                       "inbox"});
    }
  }
  Balances balances = balancesOf(accepted);
  const std::vector<RewardsManager::Rewards> given = _services.rewards.grantAll(gifts);
  Messages wishes;
  Friends givers;
  for (size_t i = 0; i < accepted.size(); ++i) {
    AbstractMessage& message = *accepted[i];
    // There is no room for it: it waits.
    if (given[i].empty() && !message.gift.empty()) continue;
    const bool isWish = message.giftType == AbstractMessage::REQUEST_LIFE;
    // The player may still close the dialog, and then the wish has to be there.
    if (isWish && _services.isSendingLife(message.sender)) continue;
    const bool earnsLife = message.earnsLife() && questions.canSendLife(message.sender);
    if (earnsLife && isWish) {
      wishes.push_back(accepted[i]);
      continue;
    }
    writeDown(message, given[i], balances);
    finish(message);
    if (earnsLife) givers.push_back(message.sender);
  }
  sendLives(wishes, givers);
  updateInbox();
}

// Who has asked for one comes before those who are only thanked. For thanks alone nobody has to hear that
// there is no network.
void InboxManager::sendLives(const Messages& wishes, const Friends& givers) {
  Friends friends;
  const auto add = [&friends](const std::string& id) {
    if (friends.size() < MOST_FRIENDS && std::ranges::count(friends, id) == 0) friends.push_back(id);
  };
  for (const rt::Ref<AbstractMessage>& wish : wishes) add(wish->sender);
  for (const std::string& giver : givers) add(giver);
  if (friends.empty() || (wishes.empty() && !_services.isOnline())) return;
  _services.sendLives(friends, [self = rt::Weak<InboxManager>(this), wishes](const Friends& sent) {
    if (!self) return;
    for (const rt::Ref<AbstractMessage>& wish : wishes)
      if (wish->isWaiting() && std::ranges::count(sent, wish->sender) > 0) self->finish(*wish);
    self->updateInbox();
  });
}

void InboxManager::writeDown(const AbstractMessage& message, const RewardsManager::Rewards& given,
                             Balances& balances) {
  for (const RewardDef& reward : given) {
    const auto balance = balances.find(reward.content);
    if (balance == balances.end()) continue;
    const int before = std::exchange(balance->second, balance->second + reward.amount);
    GSInboxHelper::claimGift(message.giftType, message.sender, before, balance->second);
  }
}

// Of coins, lives and boosters, as the ledger names them.
InboxManager::Balances InboxManager::balancesOf(const Messages& messages) const {
  Balances balances;
  for (const rt::Ref<AbstractMessage>& message : messages) {
    for (const RewardDef& reward : message->gift) {
      if (reward.content == "coins")
        balances[reward.content] = _services.user.lollipops();
      else if (reward.content == AbstractMessage::LIFE)
        balances[reward.content] = GameConfig::MAX_LIFE - _services.user.services().questions.missingLives();
      else if (reward.amount > 0 && reward.content.find("booster:") != std::string::npos)
        balances[reward.content] = _services.rewards.balance(reward);
    }
  }
  return balances;
}

void InboxManager::finish(AbstractMessage& message) {
  User& user = _services.user;
  const GameQuestions& questions = user.services().questions;
  message.discard();
  if (!message.gift.empty()) questions.trackEvent(TrackingManager::GAME_BALANCE, {});
  if (message.giftType == AbstractMessage::SOMBRERO_STREAK) {
    user.setCurrentStreak(std::max(user.currentStreak(), message.amount()));
    user.store();
    questions.trackEvent(TrackingManager::GAME_BONUS, recordOf(message, message.giftType));
  }
  // It may be written as a text. One that names no land has nothing to open.
  const int land = rt::toInt(rt::toNumber(message.data["episode"]));
  if (message.giftType == AbstractMessage::UNLOCK_NEXT_EPISODE && land > 0)
    questions.helpUnlockEpisode(message.sender, land);
  if (!message.isFromFriend()) return;
  rt::Value received = rt::Value::object({{"gift_id", message.giftType},
                                          {"from", message.sender},
                                          {"request_id", questions.socialId()},
                                          {"amount", 1}});
  if (message.data["data"]) received.set("data", message.data["data"]);
  questions.trackEvent(TrackingManager::SOCIAL_RECEIVEGIFT, received);
  user.services().record.receiveGifts(1);
}

rt::Value InboxManager::recordOf(const AbstractMessage& message, std::string_view gift) const {
  User& user = _services.user;
  const bool isCoins = gift == "coins", isLocal = !message.isSocial(),
             isStreak = gift == AbstractMessage::SOMBRERO_STREAK;
  if (!isLocal && !isCoins && !isStreak && gift != "unlimited_lives") return {};
  return rt::Value::object({{"item_id", isCoins && !isLocal ? "cs_coins" : gift},
                            {"item_qty", 1},
                            {"currency_cd", isStreak || (isCoins && !isLocal) ? "coins"
                                            : isCoins                         ? "lollipops"
                                                                              : ""},
                            {"amount", isCoins || (isLocal && !isStreak) ? message.amount() : 0},
                            {"room_id", user.currentLevel()},
                            {"level_cd", user.unlockedLevelId()},
                            {"round_id", _services.rewards.roundId()},
                            {"hc_bal", std::to_string(user.lollipops())}});
}

}  // namespace match
