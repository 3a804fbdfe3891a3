#include "features/competitions/GSLeaderBoardController.h"

#include "app/Logging.h"
#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "gs/GS.h"

namespace match {
namespace {

rt::Ref<gs::LeaderboardManager> service() {
  return gs::GS::api().service<gs::LeaderboardManager>();
}

}  // namespace

void GSLeaderBoardController::init() {
  if (GameConfig::NEW_EOC && gs::GS::isInitialized()) fetchLeaderBoards();
}

void GSLeaderBoardController::fetchLeaderBoards() {
  if (std::exchange(_isFetching, true)) return;
  service()->getLeaderboards(
      heard([this](const rt::Value& answer) {
        _isFetching = false;
        if (!answer["leaderboards"]) return;
        _leaderBoards = answer["leaderboards"].clone();
        for (const auto& [id, board] : _leaderBoards.members()) rt::Value(board).set("id", id);
        _bus.dispatchEventWith(NotificationType::ON_LEADERBOARD_GET_LEADERBOARD);
      }),
      failed("fetchLeaderBoards", [this](const gs::APIError&) {
        _isFetching = false;
        _bus.dispatchEventWith(NotificationType::ON_LEADERBOARD_GET_LEADERBOARD_FAILDED);
      }));
}

void GSLeaderBoardController::fetchTopUsers(const std::string& leaderBoardId, int size, int offset) {
  service()->fetchTopUsers(leaderBoardId, size, offset, heard([=, this](const rt::Value& answer) {
                             rt::Value page = answer.clone();
                             page.set("leaderboardId", leaderBoardId);
                             page.set("size", size);
                             telling(NotificationType::ON_LEADERBOARD_TOP_USERS_FETCH)(page);
                           }),
                           failed("fetchTopUsers"));
}

void GSLeaderBoardController::getLeaderBoardUserData(const std::string& id) {
  service()->fetchUsers(id, {userId()}, heard([id, this](const rt::Value& answer) {
                          rt::Value own = answer.clone();
                          own.set("leaderboardId", id);
                          telling(NotificationType::ON_LEADERBOARD_USER_DATA)(own);
                        }),
                        failed("getLeaderBoardUserData"));
}

void GSLeaderBoardController::updateLeaderBoard(const std::string& leaderBoardId,
                                                const std::function<void()>& settled) {
  service()->updateUser(leaderBoardId, heard([this, settled](const rt::Value& answer) {
                          _timesToUpdateUser = MOST_RETRIES;
                          if (answer["user"]) telling(NotificationType::ON_LEADERBOARD_UPDATED)(answer);
                          if (settled) settled();
                        }),
                        failed("updateLeaderBoard", [=, this](const gs::APIError& error) {
                          // Places that are given don't change any more.
                          const bool isOver = dynamic_cast<const gs::leaderboard::OverError*>(&error);
                          if (!isOver && _timesToUpdateUser > 0) {
                            --_timesToUpdateUser;
                            updateLeaderBoard(leaderBoardId, settled);
                          } else if (settled) {
                            settled();
                          }
                        }));
}

void GSLeaderBoardController::getReward(const std::string& leaderBoardId) {
  service()->getReward(leaderBoardId, heard(telling(NotificationType::ON_LEADERBOARD_REWARD)),
                       failed("getReward"));
}

rt::Value GSLeaderBoardController::getLeaderBoardById(const std::string& id) const {
  return _leaderBoards.has(id) ? _leaderBoards[id] : rt::Value(nullptr);
}

std::string GSLeaderBoardController::userId() const {
  return gs::GS::isInitialized() ? service()->userId() : "";
}

GSLeaderBoardController::Service::Success GSLeaderBoardController::heard(Answer answer) {
  return [self = rt::Weak<GSLeaderBoardController>(this), answer = std::move(answer)](const rt::Value& data) {
    if (self) answer(data);
  };
}

GSLeaderBoardController::Service::Failure GSLeaderBoardController::failed(std::string_view operation,
                                                                          Service::Failure then) {
  return [self = rt::Weak<GSLeaderBoardController>(this), operation,
          then = std::move(then)](const gs::APIError& error) {
    if (!self) return;
    Logging::logToKibana({rt::join("[GSLeaderBoardController][", operation, "]: ", error.what(),
                                   ". Error: ", gs::ErrorUtils::errorId(error))});
    if (then) then(error);
  };
}

GSLeaderBoardController::Answer GSLeaderBoardController::telling(std::string_view event) {
  return [this, event](const rt::Value& answer) {
    if (!answer.has("error")) _bus.dispatchEventWith(event, false, answer);
  };
}

}  // namespace match
