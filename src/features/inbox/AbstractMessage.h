#pragma once

#include <string>
#include <string_view>

#include "features/rewards/RewardsManager.h"

namespace match {

struct UserMessageVO;
class SocialMessageStorage;

// A message in the player's inbox, with a gift or a wish. It shows what it will give.
class AbstractMessage : public rt::Object {
 public:
  // Who writes for the game itself.
  static constexpr std::string_view ADMIN = "admin";
  // Kinds of gifts that are more than things.
  static constexpr std::string_view LIFE = "life", REQUEST_LIFE = "request_life",
                                    UNLOCK_NEXT_EPISODE = "unlock_next_episode",
                                    HELP_UNLOCK_NEXT_EPISODE = "help_unlock_next_episode",
                                    SOMBRERO_STREAK = "sombrero_streak";

  std::string id, sender, type, giftType, body;
  rt::Value data;
  RewardsManager::Rewards gift;

  // What the message says; a day of unlimited lives is the most.
  int amount() const;
  // Somebody else has sent it, not the game.
  bool isFromFriend() const { return isSocial() && sender != ADMIN; }
  virtual bool isSocial() const { return false; }
  // A friend who sends a life, or asks for one, gets one.
  bool earnsLife() const { return isFromFriend() && (giftType == LIFE || giftType == REQUEST_LIFE); }
  // Under which the GrantLedger remembers it.
  std::string grantId() const { return (isSocial() ? "mail/" : "inbox/") + id; }
  // Until it's discarded.
  virtual bool isWaiting() const { return true; }
  virtual void discard() {}

 protected:
  // By what is in `data`. Whatever doesn't fit together gives nothing.
  void readGift(RewardsManager& rewards);
};

// One that this device has made, and the profile keeps.
class LocalMessage : public AbstractMessage {
 public:
  LocalMessage(User& user, RewardsManager& rewards, const UserMessageVO& message);
  bool isWaiting() const override;
  void discard() override;

 private:
  User& _user;
};

// One that the server has brought: from a friend, or from those who run the game.
class SocialMessage : public AbstractMessage {
 public:
  SocialMessage(SocialMessageStorage& storage, RewardsManager& rewards, const rt::Value& message);
  bool isSocial() const override { return true; }
  bool isWaiting() const override;
  void discard() override;

 private:
  SocialMessageStorage& _storage;
};

}  // namespace match
