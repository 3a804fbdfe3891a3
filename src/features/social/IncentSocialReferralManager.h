#pragma once

#include <functional>

#include "runtime/core/Object.h"

namespace match {

// Pays players who invite friends to the game, once in some days.
class IncentSocialReferralManager : public rt::Object {
 public:
  // None without a game.
  static IncentSocialReferralManager* current();

  // `sent` follows once somebody was invited.
  virtual void requestInviteFriends(std::function<void()> sent) = 0;
};

}  // namespace match
