#include "features/forgotten/EOCLeaderboardInstance.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "config/TimeFormat.h"
#include "features/competitions/GSLeaderBoardController.h"
#include "features/profile/User.h"

namespace match {
namespace {

using Type = NotificationType;

constexpr int TOP_TEN = 10, TOP_THREE = 3, SURROUNDS = 20;
constexpr int MOST_RANKS = 10000;

}  // namespace

EOCLeaderboardInstance::EOCLeaderboardInstance(const Services& services, const rt::Value& data)
    : _services(services) {
  update(data);
}

void EOCLeaderboardInstance::update(const rt::Value& data) {
  _data = data.clone();
  _tiers.clear();
  // Only how many ranks a tier covers counts; they follow each other.
  const rt::Value& tiers = _data["rewards"];
  for (size_t i = 0; i < tiers.size(); ++i) {
    const int ranks = tiers[i].has("to") ? tiers[i]["to"].integer() - tiers[i]["from"].integer() : 0;
    _tiers.insert(_tiers.end(), std::clamp(ranks, 0, MOST_RANKS), i);
  }
}

void EOCLeaderboardInstance::onCreated() {
  rt::Object::onCreated();
  rt::EventDispatcher& bus = _services.bus;
  bus.on(Type::ON_LEADERBOARD_USER_DATA, *this, [this](rt::Event& event) { onUserData(event.data()); });
  bus.on(Type::ON_LEADERBOARD_TOP_USERS_FETCH, *this, [this](rt::Event& event) { onUsers(event.data()); });
  bus.on(Type::ON_LEADERBOARD_UPDATED, *this, [this](rt::Event& event) {
    if (event.data()["leaderboardId"].text() != id()) return;
    _isReported = true;
    if (std::exchange(_refreshes, false)) setLeaderboardData();
  });
  // Until the server has heard of it once.
  for (const Type::Name event : {Type::MAP_READY, Type::ON_LEADERBOARD_GET_LEADERBOARD})
    bus.on(event, *this, [this](rt::Event&) {
      if (!_isReported) report();
    });
  setLeaderboardData();
}

// ---- The player's count

rt::Value EOCLeaderboardInstance::record() const {
  return _services.user.user_leaderboards[id()];
}

double EOCLeaderboardInstance::timeLeft() const {
  return endTime() -
         static_cast<double>(TimeFormat::timestamp(_services.clock)) * TimeFormat::MILLI_IN_SECOND;
}

int EOCLeaderboardInstance::score() {
  rt::Value own = record();
  const int counted = own["score"].integer(), known = _userData["score"].integer();
  if (!_userData.isObject() || counted == known || !own.isObject()) return counted;
  if (counted < known && _services.isOnline()) {
    own.set("score", known);
    return known;
  }
  _userData.set("score", counted);
  return counted;
}

// Nobody is on the board before their first point, and nobody can count it before the server has listed it.
void EOCLeaderboardInstance::report() {
  if (score() > 0 && _services.boards.getLeaderBoardById(id())) _services.boards.updateLeaderBoard(id());
}

void EOCLeaderboardInstance::onCompleteGame() {
  rt::Value own = record();
  own.set("score", score() + 1);
  own.set("lastUpdated", TimeFormat::timestamp(_services.clock));
  _services.user.syncUser();
  _isReported = false;
  _refreshes = true;
  report();
}

void EOCLeaderboardInstance::stageShown(std::string_view stage) {
  if (wasStageShown(stage)) return;
  record()["stages"].push(stage);
  _services.user.syncUser();
}

bool EOCLeaderboardInstance::wasStageShown(std::string_view stage) const {
  const rt::Value shown = record()["stages"];
  const auto& all = shown.items();
  return std::any_of(all.begin(), all.end(), [&](const rt::Value& each) { return each.text() == stage; });
}

// ---- The ranking

rt::Value EOCLeaderboardInstance::getRewardbyRank(int rank) const {
  if (rank < 0) return nullptr;
  if (static_cast<size_t>(rank) >= _tiers.size()) return rt::Value::list();
  return _data["rewards"][_tiers[rank]]["rewards"];
}

void EOCLeaderboardInstance::setLeaderboardData() {
  _services.boards.getLeaderBoardUserData(id());
  if (!_isReported) report();
}

void EOCLeaderboardInstance::onUserData(const rt::Value& answer) {
  if (answer["leaderboardId"].text() != id()) return;
  _userData = answer["user"].isObject() ? answer["user"].clone() : rt::Value();
  const bool isPlaced = _userData["rank"].isNumber();
  _isUserInTopTen = !isPlaced || _userData["rank"].integer() < TOP_TEN;
  _services.boards.fetchTopUsers(id(), _isUserInTopTen ? TOP_TEN : TOP_THREE, 0);
}

void EOCLeaderboardInstance::onUsers(const rt::Value& answer) {
  if (answer["leaderboardId"].text() != id()) return;
  const rt::Value& users = answer["users"];
  switch (answer["size"].integer()) {
    case TOP_TEN:
      _topTenUsers = withOwnFirst(users);
      break;
    case TOP_THREE:
      _topThreeUsers = users;
      // From ten places above the player on.
      _services.boards.fetchTopUsers(id(), SURROUNDS,
                                     std::max(_userData["rank"].integer() - TOP_TEN, TOP_THREE));
      break;
    case SURROUNDS:
      _userSurrounds = withOwnFirst(users);
      break;
  }
}

// Of those who share the player's rank, the player comes first.
rt::Value EOCLeaderboardInstance::withOwnFirst(const rt::Value& page) const {
  rt::Value users = page.clone();
  if (!_userData.isObject()) return users;
  const auto& all = page.items();
  const auto sharesRank = [&](const rt::Value& each) { return each["rank"] == _userData["rank"]; };
  const auto first = std::find_if(all.begin(), all.end(), sharesRank);
  if (first == all.end()) return users;
  const auto own = std::find_if(first, all.end(), [&](const rt::Value& each) {
    return sharesRank(each) && each["id"] == _userData["id"];
  });
  if (own != all.end()) users.set(own - all.begin(), *first);
  users.set(first - all.begin(), _userData);
  return users;
}

}  // namespace match
