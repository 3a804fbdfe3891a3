#pragma once

#include <limits>

#include "features/promotions/Popup.h"

namespace match::promotions {

// A promotion, as a trigger has given it to the game.
class CustomerRelationshipEvent : public rt::EventDispatcher {
 public:
  // A code was accepted: the data are its "code", "group" and "items". It's used up from now on. Whoever knows
  // that the player has had it before puts "isUsed" there.
  static constexpr std::string_view CODE_REDEEMED = "codeRedeemed";

  // What the server tells the game; null when there is none.
  virtual rt::Value data() const = 0;
  virtual rt::Ref<Popup> popup() const = 0;
  virtual std::string eventId() const = 0;
  virtual std::string trigger() const = 0;
  virtual std::string type() const = 0;
  // In seconds, below 0 when it's over, and since 1970 in milliseconds; NaN for one without an end.
  virtual double timeLeft() const = 0;
  virtual double expireAt() const = 0;

  // How often it may be taken; 0 for one without a limit.
  virtual int completes() const = 0;

  virtual void complete() = 0;
  virtual void seen() = 0;
  // Goes on to the next one to show, at first to the first.
  virtual bool hasNext() = 0;
};

// There is one: all that was asked.
class ValidationEvent final : public CustomerRelationshipEvent {
 public:
  rt::Value data() const override { return nullptr; }
  rt::Ref<Popup> popup() const override { return {}; }
  std::string eventId() const override { return {}; }
  std::string trigger() const override { return {}; }
  std::string type() const override { return {}; }
  double timeLeft() const override { return std::numeric_limits<double>::quiet_NaN(); }
  double expireAt() const override { return std::numeric_limits<double>::quiet_NaN(); }
  int completes() const override { return 0; }
  void complete() override {}
  void seen() override {}
  bool hasNext() override { return false; }
};

}  // namespace match::promotions
