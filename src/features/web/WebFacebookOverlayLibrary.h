#pragma once

#include "features/web/WebFacebook.h"

namespace match {

// The network of the player's friends for a game that runs in its page. The player is logged in there, so
// their session is always valid.
class WebFacebookOverlayLibrary final : public ISocialLibrary {
 public:
  WebFacebookOverlayLibrary(rt::Page& page, const rt::Clock& clock, SocialSession& session)
      : _facebook(rt::make<WebFacebook>(page, clock, session)) {}

  // `ready` hears nothing; the session does.
  void init(std::function<void(bool)> /*ready*/) override { _facebook->init(); }
  void login() override { _facebook->login(); }
  void logout() override { _facebook->logout(); }
  bool isSessionValid() override { return true; }
  void requestNewPublishPermissions(const Texts& permissions, Answer success, Answer failure) override;
  void requestNewReadPermissions(const Texts& permissions, Answer success, Answer failure) override;
  void getRequests(Answer success, Answer failure) override;
  void getRequest(std::string_view id, Answer success, Answer failure) override;
  void deleteRequest(std::string_view id, Answer success, Answer failure) override;
  void deleteRequests(const Texts& ids) override;
  void getUser(const Texts& fields, Answer success, Answer failure) override;
  void getPermissions(Answer success, Answer failure) override;
  void getFriends(Answer success, Answer failure) override;
  void getInvitableFriends(Answer success, Answer failure) override;
  void sendRequest(rt::Value parameters, Answer success, Answer failure) override;
  void publishFeed(rt::Value parameters, Answer success, Answer failure) override;
  void shareAction(std::string_view action, rt::Value parameters, Answer success, Answer failure) override;
  void removeEventListeners() override {}

 private:
  void openDialog(std::string_view method, rt::Value parameters, Answer success, Answer failure);

  const rt::Ref<WebFacebook> _facebook;
};

}  // namespace match
