/*
 * Answers the games' requests and keeps the players' records. answer looks up the operation and
 * the player, runs the one for the other, and adds what the channels have to tell; page does the
 * same for web pages, without a player. Records are read from their files at first use and then
 * held in _players; keep hands changed ones to write, which stores them later and notes failures
 * for finish to report. world holds the shared settings and reads them again when their text
 * changes.
 */
#include "gs/server/GameServer.h"

#include <algorithm>

#include "gs/server/Services.h"
#include "gs/server/SocialAccounts.h"
#include "runtime/core/Failure.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"

namespace gs {
namespace {

using server::Row;

// The same list is included for each of the three tables, with a different macro defined each
// time.
constexpr Row SERVICES[] = {
#define SERVICE(name, function) {name, &server::function},
#include "gs/server/Services.def"
};
constexpr Row PAGES[] = {
#define PAGE(path, function) {path, &server::function},
#include "gs/server/Services.def"
};
constexpr Row CHANNELS[] = {
#define CHANNEL(key, function) {key, &server::function},
#include "gs/server/Services.def"
};

// One letter and up to nine digits: players without a name are told apart by their number.
constexpr char LETTER = 'v';
constexpr size_t MOST_DIGITS = 9;
constexpr size_t MOST_EVENTS = 200;

// The text becomes part of a file name in playerFile, so nothing but the letter and digits may
// pass.
bool isId(std::string_view text) {
  return text.size() > 1 && text.size() <= MOST_DIGITS + 1 && text[0] == LETTER &&
         text.find_first_not_of("0123456789", 1) == std::string_view::npos;
}

// More than any game sends. Files are read up to a certain depth only, so that what lies deeper would take
// all that is kept beside it along.
constexpr int DEEPEST = 64;

// Each level down takes one off, and below 0 the search stops, so it never goes further than
// needed. With 1 level, [5] passes: the list has 1, the number 0. [[5]] doesn't, as its number
// gets to -1.
bool isDeeperThan(int levels, const rt::Value& value) {
  const auto isDeeper = [levels](const rt::Value& part) { return isDeeperThan(levels - 1, part); };
  return levels < 0 || std::ranges::any_of(value.items(), isDeeper) ||
         std::ranges::any_of(value.members(), isDeeper, &rt::Value::Member::second);
}

std::string playerFile(std::string_view clientId) {
  return rt::join("players/", clientId, ".json");
}

}  // namespace

GameServer::GameServer(const rt::Clock& clock, uint64_t seed, std::string folder, For whom)
    : _clock(clock), _random(seed), _folder(std::move(folder)), _whom(whom) {}

// ---- Players

std::string GameServer::newId() {
  std::string id;
  do {
    // From 100000000 to 999999999, so nine digits each time, as isId wants. Both places are
    // searched because a new player may be in memory without a file yet.
    id = LETTER + std::to_string(100000000 + _random.below(900000000));
  } while (_players.contains(id) || _folder.exists(playerFile(id)));
  return id;
}

std::string GameServer::login(std::string_view lastClientId) {
  // With only one player, any well-formed id is taken: player makes a record for it if there is
  // none.
  if (isId(lastClientId) && (isForOnePlayer() || knows(lastClientId))) return std::string(lastClientId);
  const std::string id = newId();
  const rt::Value record = _players[id] = rt::Value::object({{"id", id}, {"installed", now()}});
  // The only one is written down when there is something to tell.
  if (!isForOnePlayer()) keep(record);
  return id;
}

std::string GameServer::loginInPage(std::string_view name, const std::string& token) {
  const server::SocialAccounts accounts(*this);
  const std::string account = accounts.idOf(name);
  // A token that doesn't open the account gets a new player, with no tie to that account.
  if (!accounts.isOpenedBy(account, token)) return login({});
  rt::Value record = accounts.findOrMake(account);
  // An account without a player has an empty text here, which isId turns down, so it goes on to
  // get one.
  if (const std::string known = record["page"].text(); knows(known)) return known;
  const std::string id = login({});
  rt::Value fresh = player(id);
  // The tie goes both ways: the player's "page" names the account, the account's "page" names the
  // player.
  fresh.set("page", account);
  keep(fresh);
  record.set("page", id);
  accounts.keep(record);
  return id;
}

bool GameServer::knows(std::string_view clientId) {
  return !player(clientId).isNone();
}

rt::Value GameServer::player(std::string_view clientId) {
  if (!isId(clientId)) return {};
  // Memory comes before the file, which may lag behind as writes are done later.
  if (const auto known = _players.find(clientId); known != _players.end()) return known->second;
  const std::string file = playerFile(clientId);
  rt::Value record = _folder.exists(file) ? _folder.readJson(file) : rt::Value();
  if (!record.isObject() && isForOnePlayer())
    record = rt::Value::object({{"id", clientId}, {"installed", now()}});
  // Failures aren't remembered, so an id without a record is looked for in the folder again next
  // time.
  if (record.isObject()) _players.emplace(clientId, record);
  return record.isObject() ? record : rt::Value();
}

void GameServer::keep(const rt::Value& player) {
  rt::Value record = player;
  if (isForOnePlayer()) {
    // Cloned, because removing from the record itself would take both states from the running game
    // as well.
    record = player.clone();
    for (const char* each : {"state", "stateBefore"}) record.remove(each);
  }
  write(playerFile(player["id"].text()), rt::writeJson(record, 1));
}

void GameServer::tell(rt::Value player, std::string_view type, const rt::Value& data) {
  // Numbers go on from lastEvent and not from the length of the list, so they stay unique when old
  // events are dropped.
  const int number = player["lastEvent"].integer() + 1;
  rt::Value events = player["events"].isList() ? player["events"] : rt::Value::list();
  events.push(rt::Value::object({{"s", number}, {"t", type}, {"d", data}}));
  // Whoever has been away for that long asks for all of it anyway.
  if (events.size() > MOST_EVENTS) events.removeAt(0);
  player.set("events", events);
  player.set("lastEvent", number);
  keep(player);
}

// ---- Answers

rt::Value GameServer::answer(std::string_view clientId, std::string_view name, const rt::Value& body) {
  _folder.update();
  const Row* row = find(SERVICES, name);
  const rt::Value record = player(clientId);
  // Checked before the operation runs, so a request turned down here changes nothing.
  if (!row || record.isNone() || isDeeperThan(DEEPEST, body)) return {};
  server::Call call{*this, record, body};
  rt::Value answer = row->answer(call);
  // Comes after the operation, so that the channels can tell what it has just brought about.
  answer.set("_", rideAlong(record, body["_"]));
  return answer;
}

rt::Value GameServer::rideAlong(const rt::Value& player, const rt::Value& asked) {
  rt::Value answers;
  for (const Row& row : CHANNELS) {
    // What goes wrong with one of them is no reason to keep the others' news back.
    rt::Failure::guard("what rides along", [&] {
      server::Call call{*this, player, asked[row.name]};
      // If the channel throws, its name is missing from the answers.
      answers.set(row.name, row.answer(call));
    });
  }
  return answers;
}

rt::Value GameServer::page(std::string_view path, const rt::Value& body) {
  const Row* row = find(PAGES, path);
  if (!row) return {};
  // There is no player, so the Call gets an empty record.
  server::Call call{*this, {}, body};
  return row->answer(call);
}

bool GameServer::finish() {
  // The writes have to be through and their outcomes in before the flag is read. Setting it back
  // to true makes the next call tell of later writes only.
  _folder.finish();
  _folder.update();
  return std::exchange(_isAllWritten, true);
}

// ---- The world

void GameServer::write(std::string_view file, const std::string& text) {
  _folder.writeLater(file, text, *this, [this](const rt::FileOutcome& outcome) {
    // One failure sticks, whatever succeeds after it, until finish asks.
    _isAllWritten = _isAllWritten && outcome.isDone();
  });
}

const rt::Value& GameServer::world(const std::string& name) {
  Page& page = _world[name];
  const std::string file = name + ".json";
  // A file that can't be read counts as unchanged, one that is gone as empty, which clears the
  // value below.
  const std::string text = _folder.exists(file) ? _folder.read(file).value_or(page.text) : "";
  if (text == page.text) return page.value;
  // Noted before parsing, so a broken file is logged once and not at each call until it changes.
  page.text = text;
  rt::ParseError error;
  const rt::Value value = rt::parseJson(text, &error);
  if (value.isAbsent() && !text.empty()) {
    rt::logError(error.at(file), "; what it said before still holds");
  } else {
    page.value = value;
  }
  return page.value;
}

}  // namespace gs
