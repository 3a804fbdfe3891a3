#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Value.h"

namespace match {

// Who hears of the session from a library.
class SocialSession {
 public:
  virtual void onLogin() = 0;
  virtual void onLoginFailed() = 0;
  virtual void onLoginCanceled() = 0;
  virtual void onLoginLost() = 0;
  // The player is logged in, but hasn't allowed more than that.
  virtual void onPermFailed() = 0;
  virtual void onPermCanceled() = 0;
  virtual void onPermLost() = 0;
  virtual void onLogout() = 0;
  virtual void onInitSuccess() = 0;
  virtual void onInitFailed() = 0;

 protected:
  ~SocialSession() = default;
};

// The network of the player's friends, as this device reaches it. Of `success` and `failure` one runs at
// most, once, and maybe within the call. Only the SocialManager talks to it.
class ISocialLibrary : public rt::Object {
 public:
  using Answer = std::function<void(const rt::Value&)>;
  using Texts = std::vector<std::string>;

  // `ready` hears whether the app has come back from the background.
  virtual void init(std::function<void(bool)> ready) = 0;
  // How it ends is told to the session.
  virtual void login() = 0;
  virtual void logout() = 0;
  virtual bool isSessionValid() = 0;
  virtual void requestNewPublishPermissions(const Texts& permissions, Answer success, Answer failure) = 0;
  virtual void requestNewReadPermissions(const Texts& permissions, Answer success, Answer failure) = 0;
  virtual void getRequests(Answer success, Answer failure) = 0;
  virtual void getRequest(std::string_view id, Answer success, Answer failure) = 0;
  virtual void deleteRequest(std::string_view id, Answer success, Answer failure) = 0;
  virtual void deleteRequests(const Texts& ids) = 0;
  virtual void getUser(const Texts& fields, Answer success, Answer failure) = 0;
  virtual void getPermissions(Answer success, Answer failure) = 0;
  virtual void getFriends(Answer success, Answer failure) = 0;
  virtual void getInvitableFriends(Answer success, Answer failure) = 0;
  // A dialog of the network.
  virtual void sendRequest(rt::Value parameters, Answer success, Answer failure) = 0;
  virtual void publishFeed(rt::Value parameters, Answer success, Answer failure) = 0;
  virtual void shareAction(std::string_view action, rt::Value parameters, Answer success, Answer failure) = 0;
  virtual void removeEventListeners() = 0;
};

}  // namespace match
