#pragma once

#include "features/social/Friends.h"
#include "features/social/InvitableFriends.h"
#include "features/social/Me.h"
#include "features/start/BaseStartupManager.h"

namespace match {

// Fills what is known of the player and their friends, one thing at a time.
class SocialDataQueue : public BaseStartupManager {
 public:
  using BaseStartupManager::BaseStartupManager;
  void queue(rt::Ref<ICommand> command) { addCommand(std::move(command)); }
};

// What the network says of the player and their friends, filled anew by `refresh`.
class SocialDataManager final : public rt::EventDispatcher {
 public:
  // The answers are there, whatever they were; "connected" in its data.
  static constexpr std::string_view REFRESHED = "socialDataRefreshed";

  struct Services {
    rt::Timers& timers;
    GameQuestions& questions;
    // None where nothing of it is kept.
    gs::Persistence* persistence;
    std::function<bool()> isNetworkAvailable;
    decltype(Friends::Services::askServer) askServer;
  };
  explicit SocialDataManager(const Services& services);
  // None without a game.
  static SocialDataManager* current();

  // Not while one is under way.
  void refresh();
  // Nothing of what the network said stays after a logout.
  void forget();
  bool empty() const { return _me->empty() || _friends->empty() || _invitable_friends->empty(); }
  Me& me() const { return *_me; }
  Friends& friends() const { return *_friends; }
  InvitableFriends& invitableFriends() const { return *_invitable_friends; }

 private:
  void onComplete();

  const rt::Ref<Me> _me;
  const rt::Ref<Friends> _friends;
  const rt::Ref<InvitableFriends> _invitable_friends;
  const rt::Ref<SocialDataQueue> _socialDataQueue;
  bool _refreshing = false;
};

}  // namespace match
