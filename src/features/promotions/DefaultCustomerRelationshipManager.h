#pragma once

#include <map>
#include <set>

#include "features/promotions/CustomerRelationshipEvent.h"
#include "features/promotions/PopupFactory.h"
#include "features/promotions/Promotion.h"
#include "features/promotions/PromotionRecords.h"
#include "gs/backend/Backend.h"
#include "gs/core/Logger.h"
#include "gs/di/Injector.h"
#include "gs/http/HttpManager.h"
#include "gs/ops/StateManager.h"
#include "gs/services/AsyncOpManager.h"
#include "gs/services/Configuration.h"
#include "gs/services/PromotionServices.h"
#include "gs/system/Environment.h"

namespace match::promotions {

// Fetches what the server offers this player, says which promotion a moment of the game brings, and tells the
// server what was seen and done. Nothing of it outlives the run but what the server remembers.
//
// The descriptor's "crm" has the server's "url".
class DefaultCustomerRelationshipManager final : public gs::CustomerRelationshipManager,
                                                 public gs::PriorityService,
                                                 public gs::Lifecycle {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  DefaultCustomerRelationshipManager(rt::Ref<gs::Environment> environment, rt::Ref<gs::SystemServices> system,
                                     rt::Ref<gs::Backend> backend, rt::Ref<gs::HttpManager> http,
                                     rt::Ref<gs::StateManager> state, rt::Ref<gs::AsyncOpManager> operations,
                                     rt::Ref<gs::Analytics> analytics,
                                     rt::Ref<gs::Configuration> configuration, rt::Ref<PopupFactory> popups);

  void onStartup() override;
  // A CustomerRelationshipEvent, or null. It counts as a check of the trigger.
  rt::Value checkForEvent(std::string_view trigger) override;
  bool isEventAvailable(std::string_view trigger) override;
  std::vector<std::string> getAvailableTriggers() const override;

  void markSeen(const std::string& trigger, const std::string& id, const rt::Value& analytics);
  void markComplete(const std::string& trigger, const std::string& id, const rt::Value& analytics,
                    const rt::Value& actionIds);
  void fireAnalytics(std::string_view type, const std::string& trigger, const std::string& id,
                     const rt::Value& analytics);

 private:
  using Event = rt::Ref<CustomerRelationshipEvent>;

  // ## The server
  void init();
  void onActivate();
  void onDeactivate();
  void getInfo(bool forced, const std::string& more = {});
  void onReply(double sent, const std::string& body);
  void fireAndForget(const char* page, const rt::Value& report);
  void onAccountChange();
  void onDeeplink(rt::Event& event);

  // ## The choice
  Event innerCheckForEvent(const std::string& trigger, bool isOnlyAsked);
  Event getValidEvent(const std::string& trigger, bool isOnlyAsked);
  Event chooseAtRandom(const std::string& trigger, bool isOnlyAsked);
  Event chooseNext(const std::string& trigger, bool isOnlyAsked);
  Event chooseAll(const std::string& trigger, bool isOnlyAsked);
  bool isEventValid(const std::string& id, const std::string& trigger);
  // One whose files can't be had isn't offered again before the next answer.
  bool hasFiles(const std::string& id);
  void refuse(const std::string& id, const std::exception& error) const;
  Event build(const std::string& trigger, const std::string& id, bool isOnlyAsked);
  rt::Value prepareEvent(const std::string& id, const std::string& trigger);
  std::string linkOf(const rt::Value& event, const std::string& id, const std::string& trigger) const;
  rt::Ref<Promotion> promotion(const std::string& trigger, const std::string& id, const rt::Value& prepared,
                               const std::shared_ptr<rt::Value>& clickAnalytics);

  rt::Ref<gs::Environment> _environment;
  rt::Ref<gs::SystemServices> _system;
  rt::Ref<gs::Backend> _backend;
  rt::Ref<gs::HttpManager> _http;
  rt::Ref<gs::StateManager> _state;
  rt::Ref<gs::AsyncOpManager> _operations;
  rt::Ref<gs::Analytics> _analytics;
  rt::Ref<gs::Configuration> _configuration;
  rt::Ref<PopupFactory> _popups;

  // Holds the player's id, which opens their account: it's for no log.
  std::string _baseUrl;
  std::string _analyticsCd;
  PromotionRecords _records;
  double _lastFetchCall = 0, _lastFetchComplete = 0;
  // When the player has put the game away; 0 while it's in front.
  double _leftAt = 0;
  // Those whose promotions are being tested, for one that leads back to itself.
  std::set<std::string, std::less<>> _underTest;
  // Whether those that others lead to have something to show, until the question has its answer: many may
  // lead to the same.
  std::map<std::string, bool, std::less<>> _linked;
  gs::Logger _logger{"com.orvo.gs.crm.DefaultCustomerRelationshipManager"};
};

}  // namespace match::promotions
