#pragma once

#include <vector>

#include "features/inbox/AbstractMessage.h"
#include "runtime/core/EventDispatcher.h"

namespace match {

class GrantLedger;

// Gathers the messages from the two places that have some, the profile and the server. What can't be given in
// this game yet waits unseen.
class InboxDataManager : public rt::EventDispatcher {
 public:
  using Messages = std::vector<rt::Ref<AbstractMessage>>;
  static constexpr std::string_view COMPLETE = "complete";

  InboxDataManager(User& user, RewardsManager& rewards, GrantLedger& ledger, SocialMessageStorage& storage)
      : _user(user), _rewards(rewards), _ledger(ledger), _storage(storage) {}

  // "complete" comes at once, and again when the server has brought something.
  void refresh();
  // Those of the game's own people first; at most as many as an inbox holds.
  const Messages& data() const { return _data; }

 private:
  void gather();
  void add(rt::Ref<AbstractMessage> message);

  User& _user;
  RewardsManager& _rewards;
  GrantLedger& _ledger;
  SocialMessageStorage& _storage;
  Messages _data;
};

}  // namespace match
