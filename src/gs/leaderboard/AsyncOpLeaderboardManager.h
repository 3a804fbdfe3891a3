/*
 * Declares the LeaderboardManager that keeps the boards' settings between calls. The cache, the
 * changed flag and the time of the last refresh belong together: `getLeaderboards` reads the three
 * to choose between the cache and the server, and a server answer renews them together. `scoreOn`
 * reads the cache too, so the update calls depend on an earlier `getLeaderboards`.
 */
#pragma once

#include "gs/backend/Backend.h"
#include "gs/leaderboard/LeaderboardManager.h"
#include "gs/ops/StateManager.h"
#include "gs/services/Configuration.h"

namespace gs {

class AsyncOpLeaderboardManager : public LeaderboardManager {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  AsyncOpLeaderboardManager(rt::Ref<Backend> backend, rt::Ref<Configuration> configuration,
                            rt::Ref<AsyncOpManager> manager, rt::Ref<SystemServices> system,
                            rt::Ref<StateManager> state);

  // The social id if there is one, else the backend's client id. It is looked up on each call, so
  // the result can change when the player gets or loses a social id.
  std::string userId() const override { return _state->socialId().value_or(_backend->clientId()); }
  void getLeaderboards(Success success, Failure failure) override;
  void fetchTopUsers(std::string_view leaderboardId, int size, int offset, Success success,
                     Failure failure) override;
  void fetchMultipleTopUsers(const Ids& leaderboardsIds, int size, int offset, Success success,
                             Failure failure) override;
  void fetchUsers(std::string_view leaderboardId, const Ids& ids, Success success, Failure failure) override;
  void fetchMultipleUsers(const Ids& leaderboardsIds, const Ids& ids, Success success,
                          Failure failure) override;
  void updateUser(std::string_view leaderboardId, Success success, Failure failure) override;
  void updateUserLeaderboards(const Ids& leaderboardsIds, Success success, Failure failure) override;
  void getReward(std::string_view leaderboardId, Success success, Failure failure) override;
  void ackReward(std::string_view leaderboardId, Success success, Failure failure) override;

 private:
  rt::Ref<AsyncOpHelper> helper(Success success, Failure failure) const;
  // Null when it can't be told.
  rt::Value scoreOn(std::string_view leaderboardId) const;

  rt::Ref<Backend> _backend;
  rt::Ref<AsyncOpManager> _manager;
  rt::Ref<SystemServices> _system;
  rt::Ref<StateManager> _state;
  // By id; absent after an answer without any.
  rt::Value _leaderboardConfigs = rt::Value::object();
  // Starts true: the empty cache is an object already, and without the flag nothing but its age
  // would send the first call to the server.
  bool _configChanged = true;
  // Epoch milliseconds, taken when the answer arrives.
  double _lastConfigRefresh = 0;
  Logger _logger{"com.orvo.gs.leaderboard.AsyncOpLeaderboardManager"};
};

}  // namespace gs
