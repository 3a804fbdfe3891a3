#pragma once

#include <deque>

#include "features/promotions/CustomerRelationshipEvent.h"
#include "features/promotions/Promotion.h"

namespace match::promotions {

// Several promotions, to be shown one after the other.
class WaterfallCustomerRelationshipEvent final : public CustomerRelationshipEvent {
 public:
  WaterfallCustomerRelationshipEvent(std::string trigger, std::deque<rt::Ref<Promotion>> promotions)
      : _trigger(std::move(trigger)), _promotions(std::move(promotions)) {}

  rt::Value data() const override { return _current ? _current->data() : rt::Value(nullptr); }
  rt::Ref<Popup> popup() const override { return _current ? _current->popup : nullptr; }
  std::string eventId() const override { return _current ? _current->id : std::string(); }
  std::string trigger() const override { return _trigger; }
  std::string type() const override { return _current ? _current->type() : std::string(); }
  double timeLeft() const override { return _current ? _current->timeLeft() : NO_END; }
  double expireAt() const override { return _current ? _current->expireAt() : NO_END; }
  int completes() const override { return _current ? _current->completes() : 0; }
  void complete() override {
    if (_current) _current->complete();
  }
  void seen() override {
    if (_current) _current->seen();
  }
  bool hasNext() override;

 protected:
  void onCreated() override;

 private:
  static constexpr double NO_END = std::numeric_limits<double>::quiet_NaN();

  const std::string _trigger;
  std::deque<rt::Ref<Promotion>> _promotions;
  rt::Ref<Promotion> _current;
};

}  // namespace match::promotions
