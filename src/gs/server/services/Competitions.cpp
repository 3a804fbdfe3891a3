/*
 * Takes a player through a competition: into a group, through scores while it runs, to a place
 * after the end and a confirmation. The calls on one contest look it up with askedFor() and then
 * work on the player's entry in the group. That entry tells how far things have come: "reward" and
 * "savedAt" once the place is given, "ackedAt" once the game has it. It refers to the group's own
 * data, so group.keep() stores what was set in it. beginCompetition() stands apart and adds a
 * contest to the player's record.
 */
#include <algorithm>
#include <cmath>

#include "gs/server/contests/Group.h"
#include "runtime/core/Log.h"

// Competitions and the boss's groups. A player's place is worked out once, when their game first asks for it
// after the end, and then stays; the game fetches it until it has confirmed that it's safe there.

namespace gs::server {
namespace {

// The numbers go out with the refusals, so the gaps matter: NO_SUCH_EVENT is 5, NOT_PLACED 11 and
// ALREADY_CONFIRMED 12, and a name put in between would shift those right after it.
struct CompetitionReason {
  enum Code {
    NOT_OVER = 1,
    OVER,
    JOINED_TOO_LATE = 4,
    NO_SUCH_EVENT,
    ALREADY_PLACED = 7,
    NOT_IN_GROUP = 10,
    NOT_PLACED,
    ALREADY_CONFIRMED,
    NOT_STARTED = 14
  };
};

// A board counts as unknown here. A contest that's over is still returned, so callers have to look
// at its end themselves.
Contest askedFor(const Call& call) {
  for (const Contest& contest : contestsFor(call)) {
    if (contest.isBoard() || contest.id != call.body["eventId"].text()) continue;
    if (contest.start > call.server.now()) throw Refusal(CompetitionReason::NOT_STARTED, "It hasn't begun");
    return contest;
  }
  throw Refusal(CompetitionReason::NO_SUCH_EVENT, "There is no such competition");
}

Group groupOf(const Call& call, const Contest& contest) {
  if (std::optional<Group> group = Group::of(call, contest, false)) return *group;
  throw Refusal(CompetitionReason::NOT_IN_GROUP, "The player isn't in a group");
}

// Prizes on the way come along again and again; the game knows which it has paid.
rt::Value told(const Call& call, const Contest& contest, const Group& group) {
  rt::Value users = rt::Value::object(), rewards = rt::Value::list();
  for (const Group::Member& member : group.members()) {
    users.set(member.id,
              rt::Value::object({{"initialVal", 0},
                                 {"currentVal", member.score},
                                 {"display", rt::Value::object({{"name", member.display["n"]},
                                                                {"image", member.display["i"]}})}}));
  }
  const double score = group.entryOf(call.player)["score"].number();
  const rt::Value& promised = contest.rules["game"]["intermediateRewards"];
  // "place" is the prize's index in the rules, not the player's rank: with prizes at 100, 300 and
  // 500, a score of 320 brings those at 0 and 1.
  for (size_t i = 0; i < promised.size(); ++i) {
    if (score >= promised[i]["score"].number())
      rewards.push(rt::Value::object({{"type", promised[i]["type"]},
                                      {"amount", promised[i]["amount"]},
                                      {"place", static_cast<int>(i)}}));
  }
  rt::Value answer = rt::Value::object(
      {{"eventId", contest.id},
       {"group", rt::Value::object({{"bandId", rt::join("rank_", group.band())}, {"users", users}})}});
  if (rewards.size() > 0) answer.set("rewards", rewards);
  return answer;
}

// The same rule by which the game moves its player.
int moveFor(const Contest& contest, const Group& group, int place) {
  // Places count from 0. With up = 3, places 0 to 2 rise. In a collection "down" counts from the
  // bottom: of 20 ranked with down = 5, places 15 to 19 fall. Otherwise it's itself a place: with
  // down = 10, place 10 stays and 11 falls. Rising is tested first and wins where both fit.
  const int up = contest.rules["up"].integer(), down = contest.rules["down"].integer();
  if (place < up) return 1;
  const bool isFromBottom = contest.rules["type"] == "collection";
  return (isFromBottom ? place + down >= group.ranked() : place > down) ? -1 : 0;
}

void placePlayer(const Call& call, const Contest& contest, const Group& group) {
  rt::Value entry = group.entryOf(call.player);
  const int place = group.placeOf(call.player);
  const rt::Value prizes = prizesOf(contest, group.band());
  entry.set("reward",
            rt::Value::object({{"position", place},
                               {"rewards", place < static_cast<int>(prizes.size()) ? prizes[place]["rewards"]
                                                                                   : rt::Value::list()}}));
  entry.set("savedAt", call.server.now());
  group.keep();
  // Below the goal the place and its prizes are kept, but the rank isn't touched. Otherwise it's
  // set from the group's band: 4 becomes 5, 4 or 3.
  if (entry["score"].number() < contest.goal()) return;
  setRank(call.player, contest, group.band() + moveFor(contest, group, place));
  call.server.keep(call.player);
}

}  // namespace

// Those that run, and those that have ended for whoever took part.
rt::Value listCompetitions(Call& call) {
  rt::Value events = rt::Value::object();
  for (const Contest& contest : contestsFor(call)) {
    if (contest.isBoard() || contest.start > call.server.now()) continue;
    // The group is looked up only for contests that are over, and the false keeps this from adding
    // the player to one.
    if (contest.end > call.server.now() || Group::of(call, contest, false))
      events.set(contest.id, contest.definition());
  }
  return rt::Value::object({{"events", events}});
}

rt::Value joinGroup(Call& call) {
  const Contest contest = askedFor(call);
  const bool isOver = contest.end <= call.server.now();
  const bool mayJoin = call.body["join"].boolean(true);
  // Whoever has a group already gets it even after the end; only new ones are kept out then. A
  // call with "join" false just looks, and gets an empty group if there's none.
  const std::optional<Group> group = Group::of(call, contest, mayJoin && !isOver);
  if (group) return told(call, contest, *group);
  if (mayJoin) throw Refusal(CompetitionReason::JOINED_TOO_LATE, "Nobody can join any more");
  return rt::Value::object({{"eventId", contest.id}, {"group", rt::Value::object()}});
}

rt::Value reportScore(Call& call) {
  const Contest contest = askedFor(call);
  Group group = groupOf(call, contest);
  if (group.entryOf(call.player).has("reward"))
    throw Refusal(CompetitionReason::ALREADY_PLACED, "The places are given");
  if (contest.end <= call.server.now()) throw Refusal(CompetitionReason::OVER, "It's over");
  group.report(call.player, call.body["clientScore"]);
  return told(call, contest, group);
}

// The last score comes along: the player may have been offline at the end.
rt::Value claimPlace(Call& call) {
  const Contest contest = askedFor(call);
  Group group = groupOf(call, contest);
  rt::Value entry = group.entryOf(call.player);
  if (contest.end > call.server.now()) throw Refusal(CompetitionReason::NOT_OVER, "It still runs");
  if (entry.has("ackedAt")) throw Refusal(CompetitionReason::ALREADY_CONFIRMED, "The game has it already");
  // Only the first claim counts the score and works out the place. A repeated one, before the
  // confirmation, gets the same reward from the entry, whatever score it sends.
  if (!entry.has("reward")) {
    group.report(call.player, call.body["clientScore"]);
    placePlayer(call, contest, group);
  }
  rt::Value answer = told(call, contest, group);
  answer.set("reward", entry["reward"]);
  answer.set("savedAt", entry["savedAt"]);
  // Unless "ack" is false, the claim confirms itself and a second one is refused. With false the
  // game can ask again until it calls confirmPlace().
  if (!call.body["ack"].boolean(true)) return answer;
  entry.set("ackedAt", call.server.now());
  group.keep();
  answer.set("ackedAt", entry["ackedAt"]);
  return answer;
}

rt::Value confirmPlace(Call& call) {
  const Contest contest = askedFor(call);
  const Group group = groupOf(call, contest);
  rt::Value entry = group.entryOf(call.player);
  if (!entry.has("reward")) throw Refusal(CompetitionReason::NOT_PLACED, "There is no place yet");
  if (entry.has("ackedAt")) throw Refusal(CompetitionReason::ALREADY_CONFIRMED, "The game has it already");
  entry.set("ackedAt", call.server.now());
  group.keep();
  rt::Value answer = told(call, contest, group);
  answer.set("ackedAt", entry["ackedAt"]);
  return answer;
}

// For trying things out, in a game with a server of its own: one by that name begins now, for so many
// minutes.
rt::Value beginCompetition(Call& call) {
  const std::string& name = call.body["name"].text();
  const double now = call.server.now(), minutes = call.body["minutes"].number(60);
  const rt::Value& rules = builtInContests()[name];
  // Written as not greater than 0, so that a NaN is refused as well.
  if (!call.server.isForOnePlayer() || !rules.isObject() || !(minutes > 0))
    throw Refusal(CompetitionReason::NO_SUCH_EVENT, "There is no such competition");
  const rt::Value own = rt::Value::object({{"id", rt::join(name, "_now_", std::floor(now / 1000))},
                                           {"name", name},
                                           {"start", now},
                                           {"end", now + minutes * 60000}});
  rt::Value begun = call.player["begun"];
  begun.push(own);
  call.player.set("begun", begun);
  call.server.keep(call.player);
  return own;
}

}  // namespace gs::server
