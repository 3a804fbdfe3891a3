#include "features/Singleton.h"
#include "features/competitions/GSLeaderBoardController.h"
#include "features/competitions/PVPDataManager.h"
#include "features/events/LiveFeatures.h"

namespace match::live {

void competitions(Singleton& game) {
  game.features().add(rt::make<PVPDataManager>(PVPDataManager::Services{
      game.bus(), game.questions(), *game.user(), [&game] { return game.networkAvailable(); }}));
  game.features().add(rt::make<GSLeaderBoardController>(game.bus()));
}

}  // namespace match::live
