#pragma once

#include "features/social/GraphSocialLibrary.h"
#include "features/web/WebFacebook.h"

namespace match {

// The network of the player's friends for a game that runs in its page. The player is logged in there, so
// their session is always valid.
class WebFacebookOverlayLibrary final : public GraphSocialLibrary {
 public:
  WebFacebookOverlayLibrary(rt::Page& page, const rt::Clock& clock, SocialSession& session)
      : GraphSocialLibrary({"DELETE", "name,picture.type(small)"}),
        _facebook(rt::make<WebFacebook>(page, clock, session)) {}

  // `ready` hears nothing; the session does.
  void init(std::function<void(bool)> /*ready*/) override { _facebook->init(); }
  void login() override { _facebook->login(); }
  void logout() override { _facebook->logout(); }
  bool isSessionValid() override { return true; }
  void requestNewPublishPermissions(const Texts& permissions, Answer success, Answer failure) override;
  void requestNewReadPermissions(const Texts& permissions, Answer success, Answer failure) override;
  void sendRequest(rt::Value parameters, Answer success, Answer failure) override;
  void publishFeed(rt::Value parameters, Answer success, Answer failure) override;
  void shareAction(std::string_view action, rt::Value parameters, Answer success, Answer failure) override;
  void removeEventListeners() override {}

 private:
  void api(std::string_view path, Answer answer, const rt::Value& parameters,
           std::string_view method) override {
    _facebook->api(path, std::move(answer), parameters, method);
  }
  void openDialog(std::string_view method, rt::Value parameters, Answer success, Answer failure);

  const rt::Ref<WebFacebook> _facebook;
};

}  // namespace match
