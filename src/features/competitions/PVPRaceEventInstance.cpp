/*
 * Notes in the player's record which race is on and how far they had come when it began, and gives
 * the group's ranks with their prizes.
 */
#include "features/competitions/PVPRaceEventInstance.h"

namespace match {

PVPRaceEventInstance::PVPRaceEventInstance(std::string eventId, const rt::Value& definition,
                                           const PVPPlayer& player)
    : PVPEventInstance(std::move(eventId), definition, player) {
  UserPVPVO& record = player.user.user_pvp;
  // Building the same race again returns here, so its starting level isn't moved by levels won
  // since.
  if (!isActive() || record.race_event_id == this->eventId()) return;
  record.race_event_id = this->eventId();
  record.race_lvl_start = player.user.unlockedLevelIdPure();
}

std::vector<PVPEventInstance::Rank> PVPRaceEventInstance::rankArray() const {
  std::vector<Rank> all;
  for (const auto& [id, member] : users().members()) all.push_back(rankOf(id, member));
  std::vector<Rank*> order;
  // Only pointers are sorted, so `all` keeps the group's order; it must not grow once they are
  // taken.
  for (Rank& rank : all) order.push_back(&rank);
  sort(order);
  for (Rank& rank : all) rank.treasureFrame = treasureFrame(rank.place);
  return all;
}

}  // namespace match
