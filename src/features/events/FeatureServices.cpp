#include "features/events/FeatureServices.h"

#include "features/Singleton.h"
#include "features/map/popups/FlowPersistence.h"
#include "features/profile/User.h"
#include "features/rewards/GrantLedger.h"
#include "features/rewards/RewardsManager.h"
#include "gs/GS.h"

namespace match {

FeatureServices::FeatureServices(Singleton& game)
    : bus(game.bus()),
      clock(game.engine().clock),
      timers(game.engine().timers),
      questions(game.questions()),
      user(*game.user()),
      ledger(*game.grantLedger()),
      rewards(*game.rewardManager()),
      flow(*game.flowPersistence()),
      persistence(gs::GS::isInitialized() ? &gs::GS::api().persistence() : nullptr) {}

}  // namespace match
