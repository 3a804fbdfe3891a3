#pragma once

#include <string>
#include <vector>

#include "gs/async/AsyncOpHelper.h"

namespace gs {

namespace leaderboard {
#define LEADERBOARD_ERROR(code, name, message) \
  struct name : APIError {                     \
    name() : APIError(message) {}              \
  };
#include "gs/leaderboard/LeaderboardErrors.def"
#undef LEADERBOARD_ERROR
}  // namespace leaderboard

// Rankings of all players, each board for a time. The callbacks hear once, on a later turn. Scores come from
// the player's state: it must be up to date before they are sent.
class LeaderboardManager : public rt::Object {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.leaderboard.LeaderboardManager";
  using Success = AsyncOpHelper::Success;
  using Failure = AsyncOpHelper::Failure;
  using Ids = std::vector<std::string>;

  // By which boards know this player.
  virtual std::string userId() const = 0;
  // {"leaderboards": by id}. Asks the server every ten minutes at most, unless its settings have changed.
  virtual void getLeaderboards(Success success, Failure failure) = 0;
  // {"users": [{"id", "rank", "score", "display"}]}, ranks from 0.
  virtual void fetchTopUsers(std::string_view leaderboardId, int size, int offset, Success success,
                             Failure failure) = 0;
  virtual void fetchMultipleTopUsers(const Ids& leaderboardsIds, int size, int offset, Success success,
                                     Failure failure) = 0;
  // {"user"}
  virtual void fetchUsers(std::string_view leaderboardId, const Ids& ids, Success success,
                          Failure failure) = 0;
  virtual void fetchMultipleUsers(const Ids& leaderboardsIds, const Ids& ids, Success success,
                                  Failure failure) = 0;
  virtual void updateUser(std::string_view leaderboardId, Success success, Failure failure) = 0;
  virtual void updateUserLeaderboards(const Ids& leaderboardsIds, Success success, Failure failure) = 0;
  // {"leaderboardId", "reward": {"rank", "rewards"}}
  virtual void getReward(std::string_view leaderboardId, Success success, Failure failure) = 0;
  virtual void ackReward(std::string_view leaderboardId, Success success, Failure failure) = 0;
};

}  // namespace gs
