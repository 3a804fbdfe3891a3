#pragma once

#include "ui/popup/BaseGamePopup.h"

namespace match {

// A popup that sells for money. It goes before the payment begins, and tells nobody then: whoever has sent
// the player here waits for the coins. Left without a purchase, it says so.
class BaseStorePopup : public BaseGamePopup {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  // The store that the settings want, with packs of at least so many coins.
  static void displayStorePopup(int minAmount = 0, Callback opened = {});
  // A product's id without what all of ours begin with.
  static std::string trackedSku(std::string sku);
  // How long an offer still stands: "41:05:09".
  static std::string timeLeft(double seconds);

 protected:
  explicit BaseStorePopup(int minAmount) : _minAmount(minAmount) {}

  void initListeners() override;
  void onExit() override;
  void onExitCallback() override;

  const int _minAmount;
  // The product's id of the pack that was chosen.
  std::string _clicked;

 private:
  void onPurchase(rt::Event& event);
  void onPaid(rt::Event& event);
};

}  // namespace match
