#pragma once

#include <string_view>
#include <vector>

#include "features/rewards/RewardDef.h"
#include "runtime/stage/Container.h"

namespace match {

// What an event promises, a golden tile for each thing. The layout part "eventRewards" has the places for
// one, for two and so on: the group "rewards_2" with the spots "rew_0" and "rew_1".
class RewardSpots : public rt::Object {
 public:
  static constexpr size_t MAX_REWARDS_SHOW = 6;

  // What is promised pops in, one after the other; what was won goes on pulsing; what is lost lies there
  // crossed out.
  enum class Look : uint8_t { PROMISED, WON, LOST };
  // What stands before a number, and whether players read how long lives are free.
  struct Amounts {
    std::string_view sign;
    bool hasLivesTime;
  };
  RewardSpots(const rt::Container& places, const std::vector<RewardDef>& rewards, Look look,
              Amounts amounts = {"+", false});

  // The last one may still be on its way.
  bool isAppearing() const { return _isAppearing; }
  // To a point of the stage, one after the other, side by side and so small in the end.
  void flyTo(rt::Point end, double scale) const;

 private:
  void popIn(rt::Container& spot, rt::DisplayObject& tile, int place, bool isWon);

  std::vector<rt::Ref<rt::Container>> _spots;
  bool _isAppearing = false;
};

}  // namespace match
