#include "features/Singleton.h"
#include "features/competitions/GSLeaderBoardController.h"
#include "features/competitions/PVPCollectionEventManager.h"
#include "features/competitions/PVPRaceEventManager.h"
#include "features/events/LiveFeatures.h"

namespace match::live {

void competitions(Singleton& game) {
  PVPDataManager& data = game.features().add(rt::make<PVPDataManager>(PVPDataManager::Services{
      game.bus(), game.questions(), *game.user(), [&game] { return game.networkAvailable(); }}));
  const FeatureServices services(game);
  services.keep(game.features().add(rt::make<PVPRaceEventManager>(services, data)));
  services.keep(game.features().add(rt::make<PVPCollectionEventManager>(services, data)));
  game.features().add(rt::make<GSLeaderBoardController>(game.bus()));
}

}  // namespace match::live
