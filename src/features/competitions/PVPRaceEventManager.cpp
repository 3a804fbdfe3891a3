/*
 * Runs the race on top of the common competition manager: it hands over the race's keys, builds
 * its instances and turns a won level into one point. The base class deals with each win first;
 * then the level scores if a race is active and canScore agrees. The player's place is read from
 * the ranks of the current instance.
 */
#include "features/competitions/PVPRaceEventManager.h"

#include <algorithm>

#include "features/forgotten/EndOfContentManager.h"

namespace match {

PVPRaceEventManager::PVPRaceEventManager(const FeatureServices& services, PVPDataManager& data)
    : PVPEventManager(services, data,
                      {.key = KEY,
                       .type = PVPDataManager::RACE,
                       .enabled = "pvpRaceEventEnabled",
                       .prizes = "comp_lvl_race",
                       .task = "comp_lvl_race",
                       .groupUpdated = GROUP_UPDATED}) {}

rt::Ref<PVPEventInstance> PVPRaceEventManager::makeInstance(const std::string& id,
                                                            const rt::Value& definition) {
  return rt::make<PVPRaceEventInstance>(id, definition, _player);
}

int PVPRaceEventManager::currentEventRacePosition() const {
  // Without a race the list stays empty and the answer is 0, the same as for the leader.
  const PVPRaceEventInstance* event = currentEventInstance();
  const std::vector<PVPEventInstance::Rank> ranks =
      event ? event->rankArray() : std::vector<PVPEventInstance::Rank>();
  const auto me = std::find_if(ranks.begin(), ranks.end(), [](const auto& rank) { return rank.currentUser; });
  return me == ranks.end() ? 0 : me->place;
}

// Whoever has won them all races on the forgotten levels. The fiesta's don't count; the duel's are old ones.
bool PVPRaceEventManager::canScore(const LevelDef& level, int unlockedBefore) const {
  // Asked first, so that neither the level's event nor `newLevels` can rule such a level out.
  if (EndOfContentManager::isPlayed(level.id())) return true;
  if (level.event != 0 && level.event != _services.questions.grulokEvent()) return false;
  // With `newLevels` the win must have raised the unlocked level: 57 before and 58 now scores, 57
  // and still 57 doesn't. The instance is used directly, so levelWon asks currentEventActive
  // before it comes here.
  return !currentEventInstance()->newLevels() || _services.user.unlockedLevelIdPure() > unlockedBefore;
}

void PVPRaceEventManager::levelWon(const LevelDef& level, int collected, int unlockedBefore) {
  PVPEventManager::levelWon(level, collected, unlockedBefore);
  if (currentEventActive() && canScore(level, unlockedBefore)) score(1);
}

}  // namespace match
