#pragma once

#include "features/social/GraphSocialLibrary.h"
#include "runtime/core/EventDispatcher.h"
#include "runtime/core/Timers.h"

namespace match {

// The network of the player's friends on a phone, by its own kit. It gives the game services the player's
// token, with which the server makes sure who they are, before anybody hears of a session.
class FacebookOverlayLibrary final : public GraphSocialLibrary {
 public:
  // The app's bus tells when the player comes back.
  FacebookOverlayLibrary(SocialSession& session, rt::EventDispatcher& bus, rt::Timers& timers);

  // `ready` also runs each time that the player comes back.
  void init(std::function<void(bool)> ready) override;
  void login() override;
  void logout() override;
  bool isSessionValid() override;
  void requestNewPublishPermissions(const Texts& permissions, Answer success, Answer failure) override;
  void requestNewReadPermissions(const Texts& permissions, Answer success, Answer failure) override;
  // Of these dialogs, one that the player has closed went well too.
  void sendRequest(rt::Value parameters, Answer success, Answer failure) override;
  void publishFeed(rt::Value parameters, Answer success, Answer failure) override;
  void shareAction(std::string_view action, rt::Value parameters, Answer success, Answer failure) override;
  void removeEventListeners() override { _awaited = Awaited::NOTHING; }

 private:
  // What the session's next event is about, if it's about anything.
  enum class Awaited : uint8_t { NOTHING, LOGIN, PERMISSIONS };
  struct PermissionRequest {
    Answer success, failure;
  };

  void api(std::string_view path, Answer answer, const rt::Value& parameters,
           std::string_view method) override;
  static void open(const rt::Value& params, Answer success, Answer failure);
  void listen();
  void onInitialized();
  void onActivated();
  void onSession(rt::Event& event);
  void onOpened();
  void onReadPermDone();

  SocialSession& _session;
  rt::Timers& _timers;
  std::function<void(bool)> _ready;
  std::vector<PermissionRequest> _permissionRequests;
  Awaited _awaited = Awaited::NOTHING;
  rt::Timers::Id _silence = 0;
  // The player is in the network's own dialog.
  bool _isLoggingIn = false;
};

}  // namespace match
