#pragma once

#include "features/GameQuestions.h"
#include "runtime/core/EventDispatcher.h"

namespace match {

class MysteryTowerManager;

// Sells keys, some of them free to those who take several, and the way past a snake, which costs more each
// time.
class MysteryTowerPurchaseAssistant final : public rt::Object {
 public:
  struct Services {
    rt::EventDispatcher& bus;
    GameQuestions& questions;
    MysteryTowerManager& tower;
  };
  explicit MysteryTowerPurchaseAssistant(const Services& services) : _services(services) {}

  struct Order {
    int discountInKeys = 0, amountToPay = 0;
  };
  Order calculateMysteryTowerDiscount(int amount) const;
  // In coins.
  int calculatePriceToPay(int amount) const;
  // Of playing on now.
  int obtainKeepPlayingValue() const;

  // Who is short of coins gets to the store first. The bus tells of the keys, and that the climb goes on.
  void buyKeys(int amount);
  void buyKeepPlaying();

 protected:
  void onCreated() override;

 private:
  void onPurchaseCompleted(rt::Event& event);
  void request(std::string_view type, int amount) const;

  Services _services;
  Order _order;
};

}  // namespace match
