#pragma once

#include "gs/connection/ExponentialBackOff.h"
#include "gs/core/Logger.h"
#include "gs/di/Injector.h"
#include "gs/http/HttpManager.h"
#include "gs/ops/StateManager.h"
#include "gs/services/PromotionServices.h"
#include "gs/system/Environment.h"

namespace gs {

// Asks the privacy server whether ads may be shown to a player who is known by these ids, again whenever they
// change. Until it has answered, none are. The descriptor's "privacy" has its "url".
class DefaultCCPAService : public CCPAService, public PriorityService {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  DefaultCCPAService(rt::Ref<Environment> environment, rt::Ref<SystemServices> system,
                     rt::Ref<HttpManager> http, rt::Ref<StateManager> state);

  bool showAds() const override { return _showAds; }
  std::vector<std::string> ids() const override { return _ids; }
  void setIds(const std::vector<std::string>& ids) override;

 private:
  void collectIds();
  void onStateChange(rt::Event& event);
  void ask();
  void onAnswer(const HttpResponse& response);
  void onError(const HttpError& error);
  void retry(double delay);

  rt::Ref<SystemServices> _system;
  rt::Ref<HttpManager> _http;
  rt::Ref<StateManager> _state;
  std::string _url;
  ExponentialBackOff _backOff;
  std::vector<std::string> _ids;
  bool _isAsking = false, _showAds = false;
  SystemServices::TimerId _retry = 0;
  Logger _logger{"com.orvo.gs.ccpa.DefaultCCPAService"};
};

}  // namespace gs
