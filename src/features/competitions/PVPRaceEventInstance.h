#pragma once

#include "features/competitions/PVPEventInstance.h"

namespace match {

// Who wins the most levels. The first one brings the player in. A race remembers how far the player had come
// when it began, since those near the end of all levels would soon run out of them.
class PVPRaceEventInstance final : public PVPEventInstance {
 public:
  PVPRaceEventInstance(std::string eventId, const rt::Value& definition, const PVPPlayer& player);

  int levelsWon() const { return progress(); }
  // Only levels that open the next one count.
  bool newLevels() const { return definition()["newLevels"].boolean(); }

  bool canRankUp(int position) const override { return position < rules()["rank_up_num"].integer(); }
  bool canRankDown(int position) const override { return position > rules()["rank_down_num"].integer(); }
  // In the group's order, which stays.
  std::vector<Rank> rankArray() const override;

 protected:
  bool hasQualified() const override { return levelsWon() > 0; }
  const rt::Value& positions() const override { return rules()["positions"]; }
  rt::Value& counts() const override { return _player.user.user_pvp.race_levels_won; }

 private:
  const rt::Value& rules() const { return definition()["pvp_rewards"][bandId()]; }
};

}  // namespace match
