#pragma once

#include "gs/async/AsyncOpHelper.h"
#include "runtime/core/EventDispatcher.h"

namespace gs {

namespace pvp {
#define PVP_ERROR(code, name, message) \
  struct name : APIError {             \
    name() : APIError(message) {}      \
  };
#include "gs/pvp/PVPErrors.def"
#undef PVP_ERROR
}  // namespace pvp

struct PvpEvent {
  // The player has another id, and no groups are known any more.
  static constexpr std::string_view USER_ID_CHANGED = "orvoUserIdChanged";
};

// Competitions in which the server puts players into groups and ranks them by a score. Every call answers at
// once with what is known of that event, {"eventId", "group", "opponents"}, and its callbacks hear once, on a
// later turn, what the server says. Scores come from the player's state: it must be up to date before they
// are reported.
class PVPEventManager : public rt::EventDispatcher {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.pvp.PVPEventManager";
  using Success = AsyncOpHelper::Success;
  using Failure = AsyncOpHelper::Failure;

  // By which groups know this player.
  virtual std::string userId() = 0;
  // {"events": by id}. Asks the server every ten minutes at most, unless its settings have changed.
  virtual rt::Value getEvents(Success success, Failure failure) = 0;
  // The next time it asks at once: there is a new one.
  virtual void forgetEvents() = 0;
  virtual rt::Value getCachedInfo(std::string_view eventId) = 0;
  // Joins a group when the player has none.
  virtual rt::Value getGroup(std::string_view eventId, Success success, Failure failure) = 0;
  virtual rt::Value fetchGroupInfo(std::string_view eventId, Success success, Failure failure) = 0;
  virtual rt::Value updateScore(std::string_view eventId, Success success, Failure failure) = 0;
  virtual rt::Value updateLevelScore(std::string_view eventId, int levelId, Success success,
                                     Failure failure) = 0;
  // The final reward: acknowledged at once, or only told, until `ackReward`.
  virtual rt::Value claimReward(std::string_view eventId, Success success, Failure failure) = 0;
  virtual rt::Value calculateReward(std::string_view eventId, Success success, Failure failure) = 0;
  virtual rt::Value ackReward(std::string_view eventId, Success success, Failure failure) = 0;
};

}  // namespace gs
