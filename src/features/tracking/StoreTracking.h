#pragma once

#include <functional>
#include <string_view>

#include "features/store/StoreManager.h"
#include "features/tracking/TrackingManager.h"

namespace match {

// Tells the analysts what the player buys, for coins and for money, and what promotions give.
class StoreTracking final : public rt::Object {
 public:
  struct Services {
    rt::EventDispatcher& bus;
    GameQuestions& questions;
    TrackingManager& tracking;
    const StoreManager& store;
    // The ScreenID of the one that is shown.
    std::function<std::string_view()> screen;
  };
  explicit StoreTracking(const Services& services) : _services(services) {}

 protected:
  void onCreated() override;

 private:
  void onStoreBuy(rt::Event& event);
  void onPurchaseSuccess(rt::Event& event);
  void onCrmCoinReceived(rt::Event& event);
  void onCrmGiftReceived(rt::Event& event);

  rt::Value place() const;
  void trackPayment(const rt::Value& bought, rt::Value record) const;
  void trackTier(const rt::Value& bought, const rt::Value& record) const;
  void trackItem(const rt::Value& bought, rt::Value record) const;
  // What kinds of things add to their record, or say in another way.
  void addDetails(const rt::Value& bought, rt::Value& record) const;

  rt::Value getMTXTrackingData(const AbstractStoreObject& pack, const rt::Value& transaction) const;
  rt::Value getProductDetails(const rt::Value& contents) const;
  // Absent for what is no booster.
  rt::Value getItemBal(std::string_view item) const;
  bool isInLevel() const;

  const Services _services;
};

}  // namespace match
