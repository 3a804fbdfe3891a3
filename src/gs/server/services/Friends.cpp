#include <algorithm>
#include <cstdio>

#include "gs/server/Services.h"
#include "gs/server/SocialAccounts.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"

// How far a player's friends have come, and what they have scored. Those who play on this server are as good
// as they are; the developers' friends play a little every day, so that one can overtake them.

namespace gs::server {
namespace {

// Of the game's map.
constexpr int LEVELS_PER_EPISODE = 15;
constexpr double DAY_OF_PLAY = 86400000;

std::string nameOf(int level) {
  return rt::join((level - 1) / LEVELS_PER_EPISODE + 1, '_', (level - 1) % LEVELS_PER_EPISODE + 1);
}

int levelOf(const std::string& name) {
  int episode = 1, game = 1;
  std::sscanf(name.c_str(), "%d_%d", &episode, &game);
  return (episode - 1) * LEVELS_PER_EPISODE + game;
}

// From 0 to 1, always the same for the same friend and purpose.
double chanceOf(std::string_view id, std::string_view purpose) {
  uint32_t number = 2166136261u;
  for (const std::string_view text : {id, purpose})
    for (const unsigned char letter : text) number = (number ^ letter) * 16777619u;
  number ^= number >> 15;
  return (number * 2654435761u >> 8) / double(1 << 24);
}

// A developers' friend, since the player has begun.
struct TestFriend {
  TestFriend(const Call& call, const rt::Value& record)
      : record(record),
        id(rt::toText(record["id"])),
        days((call.server.now() - call.player["installed"].number()) / DAY_OF_PLAY) {}

  int level() const {
    constexpr double MOST = 5;
    const double pace = 0.2 + 0.8 * chanceOf(id, "pace");
    return levelOf(record["level"].text()) + static_cast<int>(std::clamp(days * pace, 0.0, MOST));
  }
  // 0 for a level that is still to come.
  int score(const std::string& name) const {
    if (levelOf(name) >= level()) return 0;
    const rt::Value& scores = record["scores"];
    const double usual = scores["others"].number() * (0.6 + 0.8 * chanceOf(id, name));
    const double better = 1 + std::clamp(days * 0.01, 0.0, 0.1);
    return static_cast<int>((scores.has(name) ? scores[name].number() : usual) * better / 10) * 10;
  }

  const rt::Value& record;
  const std::string id;
  const double days;
};

// One number, or a list when other ways to play that level are asked for too.
rt::Value scoresOf(const rt::Value& record, const rt::Value& asked) {
  const int place = asked["levelIndex"].integer();
  const auto scoreIn = [place](const rt::Value& levels) {
    return place < 0 ? 0 : levels[static_cast<size_t>(place)]["score"].integer();
  };
  rt::Value scores = rt::Value::list();
  // An event's levels have the names of others on the map.
  const bool isEvent = asked["eventModes"].size() > 0;
  scores.push(isEvent ? 0 : scoreIn(record["levels"]));
  for (const rt::Value& mode : asked["prestigeModes"].items())
    scores.push(scoreIn(record["levels-" + mode.text()]));
  for (const rt::Value& mode : asked["eventModes"].items())
    scores.push(
        scoreIn(record["events"]["levels-" + mode.text().substr(std::min<size_t>(2, mode.text().size()))]));
  const auto isScore = [](const rt::Value& score) { return score.integer() > 0; };
  if (std::ranges::none_of(scores.items(), isScore)) return {};
  return std::ranges::any_of(scores.items().begin() + 1, scores.items().end(), isScore) ? scores : scores[0];
}

using Telling = std::function<rt::Value(const rt::Value& user, const rt::Value& testFriend)>;

// What there is to tell of each, under the id by which the game knows them.
rt::Value tellOfFriends(Call& call, const char* key, const Telling& tell) {
  const SocialAccounts accounts(call.server);
  rt::Value friends = rt::Value::list();
  for (const rt::Value& each : call.body["friends"].items()) {
    const std::string id = SocialAccounts::idOf(rt::toText(each));
    const rt::Value found = tell(accounts.find(id)["user"], accounts.testFriend(id));
    if (found) friends.push(rt::Value::object({{"id", each}, {key, found}}));
  }
  return rt::Value::object({{"friends", friends}});
}

}  // namespace

rt::Value placeFriends(Call& call) {
  return tellOfFriends(call, "unlock_level_id", [&](const rt::Value& user, const rt::Value& testFriend) {
    const int level = SocialAccounts::levelOf(user);
    if (level > 0) return rt::Value(nameOf(level));
    return testFriend.isNone() ? rt::Value() : rt::Value(nameOf(TestFriend(call, testFriend).level()));
  });
}

rt::Value compareFriends(Call& call) {
  return tellOfFriends(call, "score", [&](const rt::Value& user, const rt::Value& testFriend) {
    if (user.isObject()) return scoresOf(user["gsUser"], call.body);
    const bool isOnMap = call.body["eventModes"].size() == 0;
    if (testFriend.isNone() || !isOnMap) return rt::Value();
    return rt::Value(TestFriend(call, testFriend).score(call.body["level"].text()));
  });
}

}  // namespace gs::server
