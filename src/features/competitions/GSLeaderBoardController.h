#pragma once

#include "features/events/LiveFeature.h"
#include "gs/leaderboard/LeaderboardManager.h"
#include "runtime/core/EventDispatcher.h"

namespace match {

// The rankings of those who have won every level. Each answer of the server goes over the bus, with what it
// says as data:
//
//   "onLeaderboardGetLeaderboard", "…Failed"   the boards are there, or aren't
//   "onLeaderboardTopUsersFetch" {"users"}, with the "size" that was asked for
//   "onLeaderboardUserData" {"user"}: the player's own row, absent before their first point
//   "onLeaderboardUpdated" {"user"}
//   "onLeaderboardReward" {"reward"}
//
// and which board it is, "leaderboardId".
class GSLeaderBoardController : public rt::Object, public LiveFeature {
 public:
  explicit GSLeaderBoardController(rt::EventDispatcher& bus) : _bus(bus) {}
  // Fetches the boards, if there is something behind the last level.
  void init() override;

  void fetchLeaderBoards();
  void fetchTopUsers(const std::string& leaderBoardId, int size, int offset);
  void getLeaderBoardUserData(const std::string& id);
  // The score is read from the player's state: sync it first. `settled` hears once, when the server has it or
  // isn't asked again.
  void updateLeaderBoard(const std::string& leaderBoardId, const std::function<void()>& settled = {});
  void getReward(const std::string& leaderBoardId);

  // By id, each with its "id".
  const rt::Value& getLeaderBoards() const { return _leaderBoards; }
  // Null for one that isn't there.
  rt::Value getLeaderBoardById(const std::string& id) const;
  // By which boards know the player; "" without services.
  std::string userId() const;

 private:
  using Service = gs::LeaderboardManager;
  using Answer = std::function<void(const rt::Value& answer)>;

  // Neither is called once this object has gone.
  Service::Success heard(Answer answer);
  Service::Failure failed(std::string_view operation, Service::Failure then = {});
  // Passes on what isn't a refusal.
  Answer telling(std::string_view event);

  static constexpr int MOST_RETRIES = 4;

  rt::EventDispatcher& _bus;
  rt::Value _leaderBoards = rt::Value::object();
  bool _isFetching = false;
  // Of all boards together, until one update succeeds.
  int _timesToUpdateUser = MOST_RETRIES;
};

}  // namespace match
