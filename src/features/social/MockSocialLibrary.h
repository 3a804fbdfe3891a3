#pragma once

#include "features/social/FriendsFile.h"
#include "features/social/ISocialLibrary.h"
#include "runtime/core/Timers.h"

namespace match {

// Plays the network of friends for those who develop the game, from their FriendsFile. It grants all that
// it's asked for. Without such a file there is no network: nobody gets in, and nothing is answered.
class MockSocialLibrary final : public ISocialLibrary {
 public:
  MockSocialLibrary(SocialSession& session, rt::Timers& timers);

  // "Success", "Fail", "Cancel" or "Lost": how logins end from now on.
  void setLoginPath(std::string_view outcome) { _loginPath = outcome; }

  void init(std::function<void(bool)> ready) override;
  void login() override;
  void logout() override { _session.onLogout(); }
  // It knows one player, whoever was here before.
  bool isSessionValid() override;
  void requestNewPublishPermissions(const Texts& permissions, Answer success, Answer failure) override;
  void requestNewReadPermissions(const Texts& permissions, Answer success, Answer failure) override;
  void getRequests(Answer success, Answer failure) override;
  void getRequest(std::string_view id, Answer success, Answer failure) override;
  void deleteRequest(std::string_view id, Answer success, Answer failure) override;
  void deleteRequests(const Texts& /*ids*/) override {}
  void getUser(const Texts& fields, Answer success, Answer failure) override;
  void getPermissions(Answer success, Answer failure) override;
  void getFriends(Answer success, Answer failure) override;
  void getInvitableFriends(Answer success, Answer failure) override;
  // To those whom it names, or to all who fit.
  void sendRequest(rt::Value parameters, Answer success, Answer failure) override;
  void publishFeed(rt::Value parameters, Answer success, Answer failure) override;
  void shareAction(std::string_view action, rt::Value parameters, Answer success, Answer failure) override;
  void removeEventListeners() override {}

 private:
  void endLogin();

  SocialSession& _session;
  rt::Timers& _timers;
  std::string _loginPath;
};

}  // namespace match
