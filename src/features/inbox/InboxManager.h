#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "features/inbox/ComeBackRewardsManager.h"
#include "features/inbox/InboxDataManager.h"
#include "features/inbox/SocialMessageStorage.h"

namespace match {

// The player's inbox: gifts and wishes, which are taken one by one or all at once. A gift is on the disk
// before it's seen, and given once.
//
// Whoever wants to give something that the player has to pick up writes a message into the profile
// (`User::addMessage`): {id, type: "notification", giftType: "coins", body, data: {"amount": 50}}. The id
// must never come again; the time in milliseconds will do.
class InboxManager : public rt::EventDispatcher {
 public:
  using Messages = InboxDataManager::Messages;
  using Friends = std::vector<std::string>;
  // The list has been made anew.
  static constexpr std::string_view COMPLETE = InboxDataManager::COMPLETE;

  struct Services {
    User& user;
    RewardsManager& rewards;
    GrantLedger& ledger;
    std::function<bool()> isOnline;
    // To all of these friends in one go. `sent` hears whom a life is on its way to, or nothing.
    std::function<void(const Friends& friends, std::function<void(const Friends& sent)> sent)> sendLives;
    // Whether the dialog in which the player sends them one is still open.
    std::function<bool(const std::string& friendId)> isSendingLife;
  };
  explicit InboxManager(const Services& services);

  void keepIn(gs::Persistence& persistence) { _storage->keepIn(persistence); }
  void updateInbox() { _data->refresh(); }
  // At most so many; the coins for coming back lead.
  Messages getLimitedMessage(int num) const;
  int count() const;
  // Lives beyond those that are missing stay; `reachFullLives` then says so. A friend's wish for a life stays
  // until that life is on its way.
  void acceptLimitedMessages(const Messages& messages);
  bool reachFullLives() const { return _reachFullLives; }
  // The key of the text that says why the coins for coming back stay; empty when they don't.
  std::string_view refusal() const { return _refusal; }
  ComeBackRewardsManager& comeBackRewards() const { return *_comeBackRewards; }

 protected:
  void onCreated() override;

 private:
  using Balances = std::map<std::string, int, std::less<>>;
  Balances balancesOf(const Messages& messages) const;
  // In the log, with what the player had before, and what they have now.
  static void writeDown(const AbstractMessage& message, const RewardsManager::Rewards& given,
                        Balances& balances);
  void finish(AbstractMessage& message);
  void sendLives(const Messages& wishes, const Friends& givers);
  // Absent for what the analysts aren't told of.
  rt::Value recordOf(const AbstractMessage& message, std::string_view gift) const;

  Services _services;
  const rt::Ref<SocialMessageStorage> _storage;
  const rt::Ref<InboxDataManager> _data;
  const rt::Ref<ComeBackRewardsManager> _comeBackRewards;
  bool _reachFullLives = false;
  std::string_view _refusal;
};

}  // namespace match
