/*
 * Sends leaderboard requests through the AsyncOpManager and computes the player's own scores on
 * the device. `getLeaderboards` fills the cache of board settings, and `scoreOn` reads a board's
 * `clientExpr` from that cache, so it has to be answered before an update can carry a score; until
 * then null goes out. A fresh helper for each request carries the two callbacks and gives board
 * errors their own types. A change of configuration or ten minutes of age makes the cache stale.
 */
#include "gs/leaderboard/AsyncOpLeaderboardManager.h"

#include "gs/di/Service.h"
#include "gs/expr/PlayerScore.h"

namespace gs {
namespace {

constexpr double REFRESH_WINDOW = 600000;

AsyncOpHelper::Error boardErrorOf(int code) {
  switch (code) {
// The same .def list declares the error structs in LeaderboardManager.h, so an entry added there
// gets its type and its case together. The message isn't used here, as the struct brings its own.
#define LEADERBOARD_ERROR(code, name, message) \
  case code:                                   \
    return std::make_shared<leaderboard::name>();
#include "gs/leaderboard/LeaderboardErrors.def"
#undef LEADERBOARD_ERROR
    default:
      return nullptr;
  }
}

rt::Value listOf(const LeaderboardManager::Ids& ids) {
  return rt::Value(rt::Value::List(ids.begin(), ids.end()));
}

}  // namespace

const rt::Class& AsyncOpLeaderboardManager::type() {
  static const rt::Class& type =
      service<AsyncOpLeaderboardManager, Backend, Configuration, AsyncOpManager, SystemServices,
              StateManager>("com.orvo.gs.leaderboard.AsyncOpLeaderboardManager");
  return type;
}
RT_CLASS(AsyncOpLeaderboardManager)

AsyncOpLeaderboardManager::AsyncOpLeaderboardManager(rt::Ref<Backend> backend,
                                                     rt::Ref<Configuration> configuration,
                                                     rt::Ref<AsyncOpManager> manager,
                                                     rt::Ref<SystemServices> system,
                                                     rt::Ref<StateManager> state)
    : _backend(std::move(backend)),
      _manager(std::move(manager)),
      _system(std::move(system)),
      _state(std::move(state)) {
  // Just raises a flag: the boards are fetched again on the next `getLeaderboards`, not at once.
  configuration->on(Configuration::CHANGE, *this, [this](rt::Event&) { _configChanged = true; });
}

rt::Ref<AsyncOpHelper> AsyncOpLeaderboardManager::helper(Success success, Failure failure) const {
  return rt::make<NumberedOpHelper<boardErrorOf>>(_manager, std::move(success), std::move(failure), _system);
}

void AsyncOpLeaderboardManager::getLeaderboards(Success success, Failure failure) {
  const auto answer = helper(std::move(success), std::move(failure));
  // Last refresh at 1000000: at 1599999 the difference is 999999 and the cache still counts; at
  // 1600000 it is 1000000, no longer less, and the server is asked.
  const bool isFresh = _system->epochMilliseconds() - REFRESH_WINDOW < _lastConfigRefresh;
  // What goes out is a clone, so callers may change it without touching the cache.
  if (_leaderboardConfigs.isObject() && !_configChanged && isFresh)
    return answer->callSuccess(rt::Value::object({{"leaderboards", _leaderboardConfigs.clone()}}));
  answer->asyncOp("ldrbd.getBoards", rt::Value::object(),
                  [self = rt::Weak<AsyncOpLeaderboardManager>(this)](const rt::Value& result) {
                    // The answer may come after the manager is gone; the caller still gets it, but
                    // there is no cache left to fill.
                    if (!self) return result;
                    // An answer without boards leaves something that is no object here, and the
                    // next call asks again.
                    self->_leaderboardConfigs = result["leaderboards"].clone();
                    self->_configChanged = false;
                    self->_lastConfigRefresh = self->_system->epochMilliseconds();
                    return result;
                  });
}

void AsyncOpLeaderboardManager::fetchTopUsers(std::string_view leaderboardId, int size, int offset,
                                              Success success, Failure failure) {
  helper(std::move(success), std::move(failure))
      ->asyncOp("ldrbd.fetchTop",
                rt::Value::object({{"leaderboardId", leaderboardId}, {"size", size}, {"offset", offset}}));
}

void AsyncOpLeaderboardManager::fetchMultipleTopUsers(const Ids& leaderboardsIds, int size, int offset,
                                                      Success success, Failure failure) {
  // The operation is the same as for one board; the key `leaderboardsIds` in place of
  // `leaderboardId` marks the request for several.
  helper(std::move(success), std::move(failure))
      ->asyncOp("ldrbd.fetchTop",
                rt::Value::object(
                    {{"leaderboardsIds", listOf(leaderboardsIds)}, {"size", size}, {"offset", offset}}));
}

void AsyncOpLeaderboardManager::fetchUsers(std::string_view leaderboardId, const Ids& ids, Success success,
                                           Failure failure) {
  helper(std::move(success), std::move(failure))
      ->asyncOp("ldrbd.fetch", rt::Value::object({{"leaderboardId", leaderboardId}, {"ids", listOf(ids)}}));
}

void AsyncOpLeaderboardManager::fetchMultipleUsers(const Ids& leaderboardsIds, const Ids& ids,
                                                   Success success, Failure failure) {
  helper(std::move(success), std::move(failure))
      ->asyncOp("ldrbd.fetch",
                rt::Value::object({{"leaderboardsIds", listOf(leaderboardsIds)}, {"ids", listOf(ids)}}));
}

void AsyncOpLeaderboardManager::updateUser(std::string_view leaderboardId, Success success, Failure failure) {
  helper(std::move(success), std::move(failure))
      ->asyncOp("ldrbd.update",
                rt::Value::object({{"leaderboardId", leaderboardId}, {"score", scoreOn(leaderboardId)}}));
}

void AsyncOpLeaderboardManager::updateUserLeaderboards(const Ids& leaderboardsIds, Success success,
                                                       Failure failure) {
  rt::Value scores = rt::Value::object();
  for (const std::string& id : leaderboardsIds) scores.set(id, scoreOn(id));
  helper(std::move(success), std::move(failure))
      ->asyncOp("ldrbd.update",
                rt::Value::object({{"leaderboardsIds", listOf(leaderboardsIds)}, {"scores", scores}}));
}

void AsyncOpLeaderboardManager::getReward(std::string_view leaderboardId, Success success, Failure failure) {
  // Doesn't acknowledge anything: `ackReward` is a request of its own, which the caller has to
  // make.
  helper(std::move(success), std::move(failure))
      ->asyncOp("ldrbd.getReward", rt::Value::object({{"leaderboardId", leaderboardId}}));
}

void AsyncOpLeaderboardManager::ackReward(std::string_view leaderboardId, Success success, Failure failure) {
  helper(std::move(success), std::move(failure))
      ->asyncOp("ldrbd.ackReward", rt::Value::object({{"leaderboardId", leaderboardId}}));
}

rt::Value AsyncOpLeaderboardManager::scoreOn(std::string_view leaderboardId) const {
  const std::string& expression = _leaderboardConfigs[leaderboardId]["clientExpr"].text();
  if (expression.empty()) return nullptr;
  try {
    const rt::Value score = expr::playerScore(_system, expression, _state->userState());
    // None becomes null, so there is one value for no score.
    return score.isNone() ? rt::Value(nullptr) : score;
  } catch (const std::exception& error) {
    // One failing expression costs one score: the others in `updateUserLeaderboards` are still
    // worked out and sent.
    _logger.error("Error calculating clientScore for leaderboard %s", leaderboardId, error);
    return nullptr;
  }
}

}  // namespace gs
