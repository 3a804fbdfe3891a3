/*
 * Finds the key of a zone in a fixed table by its exact name.
 */
#include "features/ads/IAd.h"

#include "features/ads/AdFeatureManager.h"

namespace match {

std::string_view IAd::getZoneKey(std::string_view zone) const {
  constexpr std::pair<std::string_view, std::string_view> KEYS[] = {
      {AdFeatureManager::OOM_ZONE, OOM_ZONE_KEY},
      {AdFeatureManager::OOL_ZONE, OOL_ZONE_KEY},
      {AdFeatureManager::PREGAME_BOOSTER_ZONE, PREGAME_BOOSTER_ZONE_KEY},
      {AdFeatureManager::MYSTERY_BOX_ZONE, MYSTERY_BOX_ZONE_KEY},
      {AdFeatureManager::SCRATCH_A_LOSS_ZONE, SCRATCH_A_LOSS_ZONE_KEY},
  };
  for (const auto& [name, key] : KEYS)
    if (name == zone) return key;
  // An empty zone ends here as well; AdMediationManager then asks the network for DEFAULT_KEY.
  return NO_ZONE_MATCH;
}

}  // namespace match
