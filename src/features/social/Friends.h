#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "features/GameQuestions.h"
#include "features/social/AbstractSocialObject.h"

namespace match {

class Me;

// The player's friends who have the game, how far each of them has come, and what they have scored. Who they
// are the network knows, all else the game's server. Levels are asked for once the friends are known, scores
// when somebody wants to see them; both stay good until the friends are others.
class Friends : public AbstractSocialObject {
 public:
  using Callback = GameQuestions::Friends;
  struct Services {
    rt::Timers& timers;
    GameQuestions& questions;
    const Me& me;
    std::function<bool()> isNetworkAvailable;
    // An operation of the server, its parameters, and who hears the answer.
    std::function<void(std::string_view, const rt::Value&, Callback)> askServer;
  };

  // Friends have moved on the map, have come there or have gone.
  static constexpr std::string_view LEVELS_CHANGED = "friendsLevelsChanged";

  explicit Friends(Services services);

  bool empty() const override { return _friends.size() == 0; }
  // By id: {id, name, photoUrl, installed}.
  const rt::Value& GetFriends() const { return _friends; }
  // A stranger's when there is no such friend.
  rt::Value GetFriend(std::string_view id) const;
  bool isInstalled(std::string_view id) const { return _friends.has(id); }
  rt::Value friendIdsWithApp() const;

  // ## How far they have come
  // Asks the server, unless it has answered already.
  void FetchFriendsOnLevel();
  // Those whose furthest level it is.
  rt::Value GetFriendsOnLevel(std::string_view level) const;
  // All of them, by their levels.
  rt::Value GetFriendsUnlockedByLevels() const;
  // One of those who stand just before that level, with their "unlockedLevel"; an empty record when there is
  // nobody.
  void GetFriendsWithPreviousLevel(std::string_view level, const Callback& callback);

  // ## What they have scored
  // A list of {id, name, photoUrl, score}, absent when nobody can be asked now.
  void GetFriendsScoresByLevel(std::string_view level, const Callback& callback);

  std::string_view persistableName() const override { return "com.vessoria.match.social.Friends"; }
  rt::Value persist(std::string_view /*key*/) override { return {}; }
  void recover(std::string_view /*key*/, uint32_t /*version*/, const rt::Value& /*blob*/) override {}

 protected:
  void ask(Answer success, Answer failure) override;
  void take(const rt::Value& friends) override;
  void clear() override;

 private:
  using Ids = std::vector<std::string>;
  struct Scores {
    // By id.
    rt::Value known = rt::Value::object();
    bool isAsked = true;
    std::vector<Callback> waiting;
  };

  void forgetLevels();
  void askForLevels(std::function<void()> then);
  void handleAsyncLevel(const rt::Value& answer);
  void place(const std::string& id, std::string_view level);
  rt::Value chooseAt(int numericId) const;
  void takeScores(const std::string& name, const rt::Value& answer);
  rt::Value scoreList(const rt::Value& scores) const;

  const Services _services;
  rt::Value _friends = rt::Value::object();
  bool _areLevelsKnown = false, _areLevelsAsked = false;
  // Counts who the friends were, so that an answer about others isn't taken for one about them.
  int _circle = 0;
  std::map<std::string, Ids, std::less<>> _unlockedByLevel;
  // The numeric id of each friend's level.
  std::map<std::string, int, std::less<>> _levelOf;
  // By event and level.
  std::map<std::string, Scores, std::less<>> _scoresByLevel;
};

}  // namespace match
