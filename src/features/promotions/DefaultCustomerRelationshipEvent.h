#pragma once

#include "features/promotions/CustomerRelationshipEvent.h"
#include "features/promotions/Promotion.h"
#include "gs/services/AsyncOpManager.h"

namespace match::promotions {

// One promotion. Its popup may take a code, as often as the player tries one.
class DefaultCustomerRelationshipEvent final : public CustomerRelationshipEvent {
 public:
  DefaultCustomerRelationshipEvent(rt::Ref<Promotion> promotion, rt::Ref<gs::AsyncOpManager> operations)
      : _promotion(std::move(promotion)), _operations(std::move(operations)) {}

  rt::Value data() const override { return _promotion->data(); }
  rt::Ref<Popup> popup() const override { return _promotion->popup; }
  std::string eventId() const override { return _promotion->id; }
  std::string trigger() const override { return _promotion->trigger; }
  std::string type() const override { return _promotion->type(); }
  double timeLeft() const override { return _promotion->timeLeft(); }
  double expireAt() const override { return _promotion->expireAt(); }
  int completes() const override { return _promotion->completes(); }
  void complete() override { _promotion->complete(); }
  void seen() override;
  bool hasNext() override { return !std::exchange(_isTaken, true); }

 protected:
  void onCreated() override;

 private:
  bool takesCode() const { return data()["type"] == "promo_code"; }
  void onClick(rt::Event& event);
  void redeem();
  void onAnswer(const rt::Value& answer);
  void show(std::string_view state);
  void tellRedeeming(std::string_view event, rt::Value analytics) const;
  // What the game hears of the code when the popup closes.
  void handOn();

  rt::Ref<Promotion> _promotion;
  rt::Ref<gs::AsyncOpManager> _operations;
  bool _isTaken = false;
};

}  // namespace match::promotions
