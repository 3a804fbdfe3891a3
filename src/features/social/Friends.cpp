/*
 * Keeps the player's friends who have the game, the levels they have reached and their scores, and
 * answers the game's questions about them. take() fills the list and then asks the server for
 * levels; scores are fetched level by level when somebody wants them. Levels and scores belong to
 * one set of friends: when the set changes, forgetLevels() empties them and raises _circle, so
 * that answers to older questions are dropped. Callers get their answer at once if it is known,
 * and otherwise through a callback.
 */
#include "features/social/Friends.h"

#include <algorithm>

#include "app/MathUtil.h"
#include "app/StringUtil.h"
#include "config/GameConfig.h"
#include "features/social/Me.h"
#include "features/social/SocialManager.h"
#include "features/social/SocialUtil.h"
#include "model/level/UserUtil.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

using rt::Value;

constexpr std::string_view UNKNOWN = "Facebook User";

// One more than the level's index: index 4 gives 5. levelNumericToEp is given numbers counted this
// way.
int numericIdOf(std::string_view level) {
  return UserUtil::levelStrToLevelIndex(level) + 1;
}

// A level's own score may be topped by that of another way to play it.
Value readScore(const Value& entry) {
  Value score = Value::object({{"score", entry["score"]}});
  if (!entry["score"].isList()) {
    if (entry["prestiged"]) score.set("prestiged", entry["prestiged"]);
    return score;
  }
  // The first entry is the level's own score. [1200, 0, 3400] gives 3400 and "prestiged"; [1200,
  // 0] gives 1200 without it, as entries of zero or less are skipped. An empty list gives 0.
  const Value::List& all = entry["score"].items();
  double best = all.empty() ? 0 : all.front().number();
  for (size_t i = 1; i < all.size(); ++i) {
    if (all[i].number() <= 0) continue;
    best = std::max(best, all[i].number());
    // Set for a positive further score even if the first is higher: [3400, 1200] stays 3400 but is
    // marked.
    score.set("prestiged", "true");
  }
  score.set("score", best);
  return score;
}

}  // namespace

// The base takes the timers from `services` before the member moves it away; bases are initialised
// first.
Friends::Friends(Services services) : AbstractSocialObject(services.timers), _services(std::move(services)) {
  GameQuestions& questions = _services.questions;
  questions.friendById.answer(*this, [this](std::string_view id) { return GetFriend(id); });
  questions.hasFriendInstalled.answer(*this, [this](std::string_view id) { return isInstalled(id); });
  questions.friendsByLevel.answer(*this, [this] { return GetFriendsUnlockedByLevels(); });
  questions.friendsOnLevel.answer(*this, [this](std::string_view level, const Callback& callback) {
    callback(GetFriendsOnLevel(level));
  });
  questions.friendWithPreviousLevel.answer(*this, [this](std::string_view level, const Callback& callback) {
    GetFriendsWithPreviousLevel(level, callback);
  });
  questions.friendsScoresByLevel.answer(*this, [this](std::string_view level, const Callback& callback) {
    GetFriendsScoresByLevel(level, callback);
  });
}

// ---- Who they are

void Friends::ask(Answer success, Answer failure) {
  SocialManager* manager = SocialManager::current();
  // Without permission to see friends, the network isn't asked and the failure runs at once.
  if (!manager || !manager->friendPermissions()) return failure({});
  manager->getFriends(std::move(success), std::move(failure));
}

void Friends::take(const Value& friends) {
  // An empty list changes nothing; clear() is the way to forget everybody.
  if (friends.size() == 0) return;
  Value found = Value::object();
  for (const Value& each : friends.items()) {
    if (each["installed"] != true) continue;
    // Ids are made text, so that they match as keys whether they came as numbers or as strings.
    const std::string id = rt::toText(each["id"]);
    found.set(id, Value::object({{"id", id},
                                 {"name", each["name"].text()},
                                 {"photoUrl", SocialUtil::photoUrl(each["picture"])},
                                 {"installed", true}}));
  }
  const auto isKnown = [this](const auto& each) { return _friends.has(each.first); };
  // Equal sizes alone aren't enough: from {1, 2} to {2, 3} the size stays, but 3 isn't known, so
  // the sets differ.
  const bool areSame = found.size() == _friends.size() && std::ranges::all_of(found.members(), isKnown);
  // Replaced even when the set is the same, as names and photos may be new. It comes before
  // forgetLevels(), whose event lets listeners read the friends.
  _friends = found;
  if (!areSame) forgetLevels();
  FetchFriendsOnLevel();
}

void Friends::clear() {
  _friends = Value::object();
  forgetLevels();
}

Value Friends::GetFriend(std::string_view id) const {
  // An unknown id still gets a record with a name and an empty photo, so callers needn't test for
  // a missing friend.
  return _friends.has(id) ? _friends[id] : Value::object({{"id", id}, {"name", UNKNOWN}, {"photoUrl", ""}});
}

Value Friends::friendIdsWithApp() const {
  Value ids = Value::list();
  for (const auto& [id, record] : _friends.members()) ids.push(id);
  return ids;
}

// ---- How far they have come

void Friends::forgetLevels() {
  // A question remembers the number it was asked under: asked at 3 and answered at 4, it is
  // ignored.
  ++_circle;
  _areLevelsKnown = _areLevelsAsked = false;
  _unlockedByLevel.clear();
  _levelOf.clear();
  _scoresByLevel.clear();
  dispatchEventWith(LEVELS_CHANGED);
}

void Friends::FetchFriendsOnLevel() {
  // Both flags matter: one stops a second question while the first is out, the other once the
  // levels have come.
  if (empty() || _areLevelsKnown || _areLevelsAsked || !_services.isNetworkAvailable()) return;
  _areLevelsAsked = true;
  askForLevels({});
}

void Friends::askForLevels(std::function<void()> then) {
  _services.askServer("GetFriendsMapDataOp", Value::object({{"friends", friendIdsWithApp()}}),
                      [self = rt::Weak<Friends>(this), circle = _circle, then](const Value& answer) {
                        if (!self || circle != self->_circle) return;
                        // Holds the object while listeners and `then` run, since either might
                        // release the last other reference.
                        const rt::Ref<Friends> friends = self.get();
                        friends->handleAsyncLevel(answer);
                        if (then) then();
                      });
}

void Friends::handleAsyncLevel(const Value& answer) {
  _areLevelsAsked = false;
  const Value& friends = answer["r"]["friends"];
  // The next map may ask again.
  if (!friends.isList()) return;
  _areLevelsKnown = true;
  for (const Value& each : friends.items()) {
    const Value& level = each["unlock_level_id"];
    if (!each["id"] || !level) continue;
    const std::string id = rt::toText(each["id"]);
    // A list puts the friend on several levels at once; a single level moves them from the old one
    // to the new.
    if (level.isList()) {
      for (const Value& one : level.items()) place(id, one.text());
      continue;
    }
    if (const auto old = _levelOf.find(id); old != _levelOf.end()) {
      // Friends only move forward.
      if (numericIdOf(level.text()) <= old->second) continue;
      std::erase(_unlockedByLevel[UserUtil::levelNumericToEp(old->second)], id);
    }
    place(id, level.text());
  }
  dispatchEventWith(LEVELS_CHANGED);
}

void Friends::place(const std::string& id, std::string_view level) {
  Ids& there = _unlockedByLevel[std::string(level)];
  // A friend is listed once per level, so a repeated answer adds nothing.
  if (std::ranges::find(there, id) != there.end()) return;
  there.push_back(id);
  _levelOf[id] = numericIdOf(level);
}

Value Friends::GetFriendsOnLevel(std::string_view level) const {
  Value friends = Value::list();
  const auto found = _unlockedByLevel.find(level);
  if (empty() || found == _unlockedByLevel.end()) return friends;
  for (const std::string& id : found->second) friends.push(GetFriend(id));
  return friends;
}

Value Friends::GetFriendsUnlockedByLevels() const {
  Value levels = Value::object();
  for (const auto& [level, ids] : _unlockedByLevel)
    if (!ids.empty()) levels.set(level, GetFriendsOnLevel(level));
  return levels;
}

Value Friends::chooseAt(int numericId) const {
  const Value there = GetFriendsOnLevel(UserUtil::levelNumericToEp(numericId));
  if (there.size() == 0) return Value::object();
  // Cloned before the level is added, so the friend's stored record stays without it.
  Value chosen = MathUtil::randomSelect(there.items()).clone();
  chosen.set("unlockedLevel", numericId);
  return chosen;
}

void Friends::GetFriendsWithPreviousLevel(std::string_view level, const Callback& callback) {
  if (empty()) return callback(Value::list());
  if (_services.questions.inEpicFiestaMap() || !_services.isNetworkAvailable())
    return callback(Value::object());
  const int previous = numericIdOf(level) - 1;
  if (previous < 1) return;
  if (const Value found = chooseAt(previous); found.size() > 0) return callback(found);
  // `this` may be captured because askForLevels runs the function only while it holds a reference
  // to this object.
  askForLevels([this, previous, callback] { callback(chooseAt(previous)); });
}

// ---- What they have scored

void Friends::GetFriendsScoresByLevel(std::string_view level, const Callback& callback) {
  // An event's levels have the names of others on the map.
  const GameQuestions& questions = _services.questions;
  const std::string event =
      questions.inEpicFiestaMap() ? rt::join("ev", questions.epicFiestaMapEvent()) : std::string();
  // The event is part of the key, so an event's level and the map's level of the same name have
  // separate scores.
  const std::string name = rt::join(event, ' ', level);
  // A known level is answered at once, and one already asked for adds the caller to those waiting,
  // so the server gets one question for both.
  if (const auto found = _scoresByLevel.find(name); found != _scoresByLevel.end()) {
    if (!found->second.isAsked) return callback(scoreList(found->second.known));
    return found->second.waiting.push_back(callback);
  }
  // Returns before an entry is made, so a later call can still ask.
  if (empty() || !_services.isNetworkAvailable()) return callback({});
  _scoresByLevel[name].waiting.push_back(callback);
  Value question = Value::object({{"level", level},
                                  {"friends", friendIdsWithApp()},
                                  {"levelIndex", UserUtil::levelStrToLevelIndex(level)}});
  // An event's mode takes precedence; prestige scores are asked for only outside events.
  if (!event.empty())
    question.set("eventModes", Value::list({event}));
  else if (GameConfig::PRESTIGE_DATA_ACCESS_ENABLED)
    question.set("prestigeModes", Value::list({"p1"}));
  _services.askServer("GetFriendsLevelDataOp", question,
                      [self = rt::Weak<Friends>(this), circle = _circle, name](const Value& answer) {
                        const rt::Ref<Friends> friends = self.get();
                        if (friends && circle == friends->_circle) friends->takeScores(name, answer);
                      });
}

void Friends::takeScores(const std::string& name, const Value& answer) {
  Scores& scores = _scoresByLevel[name];
  for (const Value& each : answer["r"]["friends"].items())
    scores.known.set(rt::toText(each["id"]), readScore(each));
  // Cleared before the callbacks run, so that one of them asking for this level again is answered
  // at once.
  scores.isAsked = false;
  const Value list = scoreList(scores.known);
  // The waiting list is taken out first, so callbacks can't change it during the loop. Each gets
  // its own copy, which it may alter without affecting the next.
  for (const Callback& callback : std::exchange(scores.waiting, {})) callback(list.clone());
}

Value Friends::scoreList(const Value& scores) const {
  Value list = Value::list();
  for (const auto& [id, score] : scores.members()) {
    Value entry = score.clone();
    const Value who = GetFriend(id);
    // The player's own score can be among them. Their name and photo come from `me`, because the
    // list of friends needn't contain them.
    const bool isPlayer = id == _services.me.fbUid;
    entry.set("id", id);
    entry.set("name", isPlayer ? Value(StringUtil::cleanSpecialChars(_services.me.firstName)) : who["name"]);
    entry.set("photoUrl", isPlayer ? Value(_services.me.photoUrl) : who["photoUrl"]);
    list.push(entry);
  }
  return list;
}

}  // namespace match
