#include <algorithm>

#include "gs/server/contests/Group.h"
#include "runtime/core/Log.h"

// Boards of scores for everybody. Each question is for one board, "leaderboardId", or for several at once,
// "leaderboardsIds"; these are answered by id.

namespace gs::server {
namespace {

struct BoardReason {
  enum Code { NO_SUCH_BOARD, NOT_STARTED, OVER, NOT_PLACED = 4, ALREADY_CONFIRMED, NO_SCORE, NOT_OVER = 8 };
};
constexpr int LONGEST_PAGE = 100;

struct Board {
  Contest contest;
  Group group;
  std::vector<Group::Member> members;  // best first

  rt::Value entryAt(size_t index) const {
    const Group::Member& member = members[index];
    rt::Value display = rt::Value::object({{"name", member.display["n"]}, {"img", member.display["i"]}});
    display.set("data", member.display["d"]);
    return rt::Value::object(
        {{"id", member.id}, {"rank", index}, {"score", member.score}, {"display", display}});
  }
  // Players are also found by the id that they had before they were connected.
  rt::Value entryOf(const Call& call, const std::string& id) const {
    const std::string person = personOf(call.server.player(id));
    for (size_t i = 0; i < members.size(); ++i)
      if (members[i].id == id || (!person.empty() && personOf(members[i].player) == person))
        return entryAt(i);
    return {};
  }
};

Board boardOf(const Call& call, const std::string& id) {
  for (const Contest& contest : contestsFor(call)) {
    if (!contest.isBoard() || contest.id != id) continue;
    if (contest.start > call.server.now()) throw Refusal(BoardReason::NOT_STARTED, "It hasn't begun");
    const Group group = *Group::of(call, contest, true);
    Board board{contest, group, group.members()};
    // Nobody is on it before their first point.
    std::erase_if(board.members, [](const Group::Member& member) { return member.score <= 0; });
    std::stable_sort(board.members.begin(), board.members.end(),
                     [](const auto& one, const auto& other) { return one.score > other.score; });
    return board;
  }
  throw Refusal(BoardReason::NO_SUCH_BOARD, "There is no such board");
}

template <class Answer>
rt::Value answerEach(const Call& call, const Answer& answer) {
  const rt::Value& ids = call.body["leaderboardsIds"];
  if (!ids.isList()) return answer(call.body["leaderboardId"].text(), call.body["score"]);
  rt::Value all = rt::Value::object();
  for (const rt::Value& id : ids.items())
    all.set(id.text(), answer(id.text(), call.body["scores"][id.text()]));
  return rt::Value::object({{"leaderboards", all}});
}

}  // namespace

rt::Value listBoards(Call& call) {
  rt::Value boards = rt::Value::object();
  for (const Contest& contest : contestsFor(call))
    if (contest.isBoard() && contest.start <= call.server.now()) boards.set(contest.id, contest.definition());
  return rt::Value::object({{"leaderboards", boards}});
}

rt::Value showTop(Call& call) {
  return answerEach(call, [&](const std::string& id, const rt::Value&) {
    const Board board = boardOf(call, id);
    const int first = std::max(call.body["offset"].integer(), 0);
    const int size = std::clamp(call.body["size"].integer(), 0, LONGEST_PAGE);
    rt::Value users = rt::Value::list();
    for (size_t i = first; i < board.members.size() && users.size() < static_cast<size_t>(size); ++i)
      users.push(board.entryAt(i));
    return rt::Value::object({{"leaderboardId", id}, {"users", users}});
  });
}

rt::Value showEntries(Call& call) {
  return answerEach(call, [&](const std::string& id, const rt::Value&) {
    const Board board = boardOf(call, id);
    rt::Value users = rt::Value::list();
    for (const rt::Value& each : call.body["ids"].items())
      if (const rt::Value entry = board.entryOf(call, each.text())) users.push(entry);
    return rt::Value::object({{"leaderboardId", id}, {"user", users[0]}, {"users", users}});
  });
}

// Also after the end, for who was offline then, until their place is given.
rt::Value updateEntry(Call& call) {
  return answerEach(call, [&](const std::string& id, const rt::Value& score) {
    Board board = boardOf(call, id);
    if (!score.isNumber()) throw Refusal(BoardReason::NO_SCORE, "There is no score");
    if (board.group.entryOf(call.player).has("reward"))
      throw Refusal(BoardReason::OVER, "The places are given");
    board.group.report(call.player, score);
    return rt::Value::object(
        {{"leaderboardId", id}, {"user", boardOf(call, id).entryOf(call, call.player["id"].text())}});
  });
}

rt::Value placeOnBoard(Call& call) {
  const std::string& id = call.body["leaderboardId"].text();
  const Board board = boardOf(call, id);
  rt::Value entry = board.group.entryOf(call.player);
  if (board.contest.end > call.server.now()) throw Refusal(BoardReason::NOT_OVER, "It still runs");
  if (entry.has("ackedAt")) throw Refusal(BoardReason::ALREADY_CONFIRMED, "The game has it already");
  if (!entry.has("reward")) {
    const rt::Value own = board.entryOf(call, call.player["id"].text());
    if (own.isNone()) throw Refusal(BoardReason::NO_SCORE, "The player isn't on the board");
    const int rank = own["rank"].integer();
    rt::Value rewards = rt::Value::list();
    int next = 0;
    for (const rt::Value& tier : board.contest.rules["game"]["rewards"].items()) {
      const int first = next;
      next += std::max(tier["to"].integer() - tier["from"].integer(), 0);
      if (rank >= first && rank < next) rewards = tier["rewards"];
    }
    entry.set("reward", rt::Value::object({{"rank", rank}, {"rewards", rewards}}));
    board.group.keep();
  }
  return rt::Value::object({{"leaderboardId", id}, {"reward", entry["reward"]}});
}

rt::Value confirmBoard(Call& call) {
  const std::string& id = call.body["leaderboardId"].text();
  const Board board = boardOf(call, id);
  rt::Value entry = board.group.entryOf(call.player);
  if (!entry.has("reward")) throw Refusal(BoardReason::NOT_PLACED, "There is no place yet");
  if (entry.has("ackedAt")) throw Refusal(BoardReason::ALREADY_CONFIRMED, "The game has it already");
  entry.set("ackedAt", call.server.now());
  board.group.keep();
  return rt::Value::object({{"leaderboardId", id}});
}

}  // namespace gs::server
