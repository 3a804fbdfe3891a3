#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "features/social/ISocialLibrary.h"
#include "features/social/SocialEventType.h"
#include "runtime/core/EventDispatcher.h"

namespace match {

class SocialDataManager;

// The way to the player's friends: who is logged in, what was allowed, and that the player's state belongs to
// their account there. It tells of it by the events in SocialEventType.
class SocialManager : public rt::EventDispatcher {
 public:
  using Callback = ISocialLibrary::Answer;
  using Texts = ISocialLibrary::Texts;
  using State = std::string_view;

  // Which confirmation the map is to show next; also the types of ConnectToFacebookPopup.
  static constexpr State NONE = "none", CONFIRM = "confirm", CONFIRM_REWARD = "confirm_reward",
                         CONFIRM_RECONNECT_REWARD = "confirm_reconnect_reward",
                         CONFIRM_CLAIMED = "confirm_claimed";

  // None without a game.
  static SocialManager* current();

  // Whether the player's state belongs to an account of the network, and whether the network still knows
  // them.
  virtual bool connected() const = 0;
  virtual bool isSessionValid() const = 0;
  virtual bool isLogging() const = 0;
  virtual bool friendPermissions() const = 0;
  virtual bool permissionResult() const = 0;
  virtual bool permissionSuccess() const = 0;
  virtual bool accessTokenExpired() const = 0;
  virtual SocialDataManager& data() const = 0;

  // How a login ends: exactly one of them runs, unless another login takes its place or the player is
  // connected already. Without a `source` it's the game's own idea, and nobody is thanked for it.
  struct Login {
    std::string source = {};
    Callback success = {};
    // A message of its own, in place of `fail`.
    bool useDefaultFail = true;
    Callback fail = {};
    // `fail` also serves those who have cancelled, or were lost.
    bool useSameFail = true;
    Callback cancel = {}, lost = {};
  };
  virtual void login(Login login) = 0;
  // For the next login: follows on the message that it can't begin.
  virtual void setCantLoginCallback(Callback callback) = 0;
  virtual void logout(Callback success = {}, Callback fail = {}) = 0;
  virtual void refreshSession() = 0;

  // ## The connect bonus
  // A login's success callback: the bonus is paid when the account's state has come.
  virtual void loginWithRewardCallback(const rt::Value& event = {}) = 0;
  virtual State facebookRewardState() const = 0;
  virtual void setFacebookRewardState(State state) = 0;
  virtual bool showLevelPopupFlag() const = 0;
  virtual void setShowLevelPopupFlag(bool is) = 0;
  // Whether connecting is offered to somebody who has run out of moves.
  virtual bool canLoginRewardsByOom() const = 0;
  // Asks the player to connect, at most once a run.
  virtual void fbConnectPopup() = 0;

  // ## Messages. `closed` follows on them.
  virtual void networkNotAvailablePopup(Callback closed = {}) = 0;
  virtual void defaultLoginCallbackFail(const rt::Value& event = {}, Callback closed = {}) = 0;

  // ## What the network is asked for
  virtual void sendRequest(rt::Value parameters, Callback success, Callback failure) = 0;
  virtual void publishFeed(rt::Value parameters, Callback success, Callback failure) = 0;
  virtual void shareAction(std::string_view action, rt::Value parameters, Callback success,
                           Callback failure) = 0;
};

}  // namespace match
