#pragma once

#include "app/NotificationType.h"
#include "config/JSONParser.h"
#include "features/rewards/GrantFixture.h"
#include "features/store/PurchaseFlowManager.h"
#include "features/store/TestPurchaseService.h"

namespace match {

// A player in front of the real catalogue.
struct StoreFixture : GrantFixture {
  explicit StoreFixture(const std::string& place = {}) : GrantFixture(place) {
    for (const char* config : {"storeConfig", "storeTierConfig"})
      JSONParser::store(config, BootstrapConfig(system->content).getParsedObject(config));
    service = rt::make<TestPurchaseService>(timers, system->data);
  }
  // As the game does once everybody is there who keeps something.
  void open() {
    ledger->finishOpen();
    store =
        rt::make<StoreManager>(StoreManager::Services{*bus, clock, questions, *user, *ledger, *service, {}});
    store->keepAllIn(gs::GS::api().persistence());
    flow = rt::make<PurchaseFlowManager>(
        PurchaseFlowManager::Services{*bus, questions, *user, *store, [this] { return isOnline; }});
    store->init();
    pass();
  }
  void openAgain() {
    flow = nullptr;
    store = nullptr;
    service = nullptr;
    startAgain();
    service = rt::make<TestPurchaseService>(timers, system->data);
  }
  void wait(int seconds) {
    for (int i = 0; i < seconds; ++i) {
      pass(1);
      bus->dispatchEventWith(NotificationType::SECOND_PASSED);
    }
  }

  rt::Ref<TestPurchaseService> service;
  rt::Ref<StoreManager> store;
  rt::Ref<PurchaseFlowManager> flow;
  bool isOnline = true;
};

}  // namespace match
