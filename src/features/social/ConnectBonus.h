#pragma once

#include <string_view>

#include "app/AbstractPersistableObject.h"

namespace match {

class Singleton;

// What connecting to friends brings: something the first time, and a little when the network had forgotten
// the player. A login promises it, and it's paid once the state of the player's account is there, in the next
// run if this one ends before. However often somebody logs in, the first bonus comes once.
class ConnectBonus final : public AbstractPersistableObject<ConnectBonus> {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.social.ConnectBonus";
  static std::span<const Field<ConnectBonus>> fields();

  // Which confirmation the player is still to see.
  using State = std::string_view;
  static constexpr State NONE = "none", CONFIRM = "confirm", CONFIRM_REWARD = "confirm_reward",
                         CONFIRM_RECONNECT_REWARD = "confirm_reconnect_reward",
                         CONFIRM_CLAIMED = "confirm_claimed";

  explicit ConnectBonus(Singleton& game) : _game(game) {}

  State state() const { return _state; }
  void setState(State state) { _state = state; }
  void promise();
  // The network has forgotten the player, who gets something for coming back.
  void onExpired();
  // What was promised, as soon as the player is connected and play has begun.
  void pay();

 private:
  void payFirst(const rt::Value& bonus);
  void payReturn(const rt::Value& reward);

  Singleton& _game;
  State _state = NONE;
  bool _isPromised = false;
  // Counts the times, each of which pays once.
  int _expiries = 0;
};

}  // namespace match
