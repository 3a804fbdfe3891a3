#pragma once

#include <map>

#include "gs/backend/KnownBackend.h"
#include "gs/connection/ConnectionChecker.h"
#include "gs/core/Logger.h"
#include "gs/system/Environment.h"
#include "gs/system/Runtime.h"
#include "gs/system/SystemServices.h"
#include "runtime/system/Http.h"

namespace gs {

// Sends each request to the server as JSON over HTTP. The server knows the client by its login, until it has
// given it an id of its own, which opens the player's account: an address that others can listen to is
// refused. The address is the descriptor's "http".
class HttpBackend : public KnownBackend {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  HttpBackend(rt::Ref<Environment> environment, rt::Ref<SystemServices> system,
              rt::Ref<DeviceOnlyPersistence> persistence, rt::Ref<Runtime> runtime);

  void connect(Connected success, Failed error) override;
  void sendRequest(const BackendRequest& request) override;
  void cancelRequest(uint32_t id) override;
  void cancelWaiting(uint32_t id) override;

  std::string_view persistableName() const override { return "com.orvo.gs.backend.HttpBackend"; }

 private:
  using Headers = rt::HttpRequest::Headers;

  // Fills in what the descriptor leaves open, for later readers too.
  rt::Value readSettings(const Environment& environment) const;
  void buildLogin(const rt::Value& settings);
  // `knownById`: it went without the login.
  void onAnswer(const BackendRequest& request, bool knownById, const rt::HttpAnswer& answer);
  void onReply(const BackendRequest& request, bool knownById, const rt::HttpAnswer& answer);
  void deliver(uint32_t id, rt::Value record, int networkResult, int status);
  void sendWaiting();

  rt::Ref<SystemServices> _system;
  rt::Ref<Runtime> _runtime;
  std::string _baseUrl;
  Headers _login;
  bool _isAuthenticated = false;
  bool _isReached = true;
  // Phones alone want to know.
  rt::Ref<ConnectionChecker> _checker;
  std::map<uint32_t, rt::Http::Id> _loads;
  // Until the login has its answer.
  std::vector<BackendRequest> _waiting;
  Logger _logger{"com.orvo.gs.backend.HttpBackend"};
};

}  // namespace gs
