#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Clock.h"
#include "runtime/core/EventDispatcher.h"

namespace match {

class GSLeaderBoardController;
class User;

// A board of the forgotten levels. For some weeks everybody who has won the last level of the map counts the
// forgotten ones that they win, and at the end they are paid by rank. The player's count stands in their
// profile, so it goes on offline; the lists are what the server has told last.
//
// An entry is {"id", "rank", "score", "display": {"name", "img", "data"}}, with ranks from 0.
class EOCLeaderboardInstance : public rt::Object {
 public:
  struct Services {
    rt::EventDispatcher& bus;
    const rt::Clock& clock;
    User& user;
    GSLeaderBoardController& boards;
    std::function<bool()> isOnline;
  };

  // `data` is the board as the server lists it.
  EOCLeaderboardInstance(const Services& services, const rt::Value& data);
  // The server may change dates and prizes while it runs.
  void update(const rt::Value& data);

  const rt::Value& data() const { return _data; }
  const std::string& id() const { return _data["id"].text(); }
  double endTime() const { return _data["endTime"].number(); }
  // In milliseconds; below 0 once it's over.
  double timeLeft() const;
  // Of the forgotten levels, how many the player has won; the server may know of more from another device.
  int score();
  // What a rank brings, a list; null below the first.
  rt::Value getRewardbyRank(int rank) const;

  // Asks for the ranking anew, and tells the server the count.
  void setLeaderboardData();
  void onCompleteGame();
  // Stages of the land that the player has seen begin.
  void stageShown(std::string_view stage);
  bool wasStageShown(std::string_view stage) const;

  // The player's own; none before the first point.
  const rt::Value& userData() const { return _userData; }
  // Among them the player sees the ten best. So does who isn't on the board yet.
  bool isUserInTopTen() const { return _isUserInTopTen; }
  // Absent until they are known, and those that aren't shown.
  const rt::Value& topTenUsers() const { return _topTenUsers; }
  const rt::Value& topThreeUsers() const { return _topThreeUsers; }
  const rt::Value& userSurrounds() const { return _userSurrounds; }

 protected:
  void onCreated() override;

 private:
  rt::Value record() const;
  void report();
  void onUserData(const rt::Value& answer);
  void onUsers(const rt::Value& answer);
  rt::Value withOwnFirst(const rt::Value& page) const;

  const Services _services;
  rt::Value _data;
  // By rank, the tier that covers it.
  std::vector<size_t> _tiers;
  rt::Value _userData, _topTenUsers, _topThreeUsers, _userSurrounds;
  bool _isUserInTopTen = false, _isReported = false, _refreshes = false;
};

}  // namespace match
