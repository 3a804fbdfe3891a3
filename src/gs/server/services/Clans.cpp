/*
 * Keeps each clan as one JSON file and answers the calls that find, found, join, run and leave
 * one. A call on an existing clan first makes a ClanCall, which reads the file and knows the
 * caller, then asks the rules through require(), and then goes through change(), which edits the
 * record, raises its version, writes it and tells those concerned. Values refer to shared data, so
 * an edit inside the lambda is an edit of the record that gets written. A refusal is thrown before
 * the writing, so the file stays as it was.
 */
#include "gs/server/Clans.h"

#include <algorithm>

#include "gs/core/DataUtils.h"
#include "gs/core/GSEvent.h"
#include "gs/server/People.h"
#include "runtime/core/Json.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"

// Who is in which clan, and what becomes of it. The members' games hear of each change.

namespace gs::server {
namespace {

constexpr size_t MOST_PLAYERS = 50, MOST_FOUND = 50, LONGEST_CLAN_ID = 32, LONGEST_TEXT = 500;
constexpr size_t LARGEST_DATA = 64 << 10;
// What members can say about their clan; "data" only when it's founded.
constexpr const char* FIELDS[] = {"name",           "image",    "motto",   "description", "visibility",
                                  "joinPermission", "language", "country", "region"};

std::string clanFile(const std::string& id) {
  return rt::join("clans/", id, ".json");
}

// Its id is a topic, too.
std::string chatOf(const std::string& id) {
  return rt::join("chats/", id, ".json");
}

// Ids from a call become file names, so only letters and digits pass: "c123456" does, "../x"
// doesn't. The letter is unsigned because std::isalnum is undefined for a negative char.
bool isId(const std::string& id) {
  return !id.empty() && id.size() <= LONGEST_CLAN_ID &&
         std::ranges::all_of(id, [](unsigned char letter) { return std::isalnum(letter); });
}

// The code is the index into the messages, so ClanErrors.def has to list them in the order of
// their codes, from 1 and without gaps; the empty text fills place 0.
[[noreturn]] void refuse(ClanReason::Code reason) {
  constexpr const char* REASONS[] = {
      "",
#define CLAN_ERROR(code, constant, name, message) message,
#include "gs/core/ClanErrors.def"
#undef CLAN_ERROR
  };
  throw Refusal(reason, REASONS[reason]);
}

rt::Value record(const rt::Value& clan) {
  return rt::Value::object({{"id", clan["id"]}, {"d", clan["d"]}, {"v", clan["v"]}});
}

void tell(const Clans& clans, const std::string& userId, std::string_view event, const rt::Value& data) {
  if (const rt::Value player = People(clans.server).find(userId))
    clans.server.tell(player, event, data.clone());
}

// Does it to the record, and lets everybody know who is in it then.
template <class Change>
rt::Value change(const ClanCall& call, const Change& change) {
  // A clone, because the change below edits the record in place; otherwise both sides would be the
  // same and the delta empty.
  const rt::Value before = call.clan["d"].clone();
  rt::Value clan = call.clan, now = clan["d"];
  // When this throws, nothing has been written and nobody told yet, which is why checks may stand
  // inside a change.
  change(now);
  now.set("updatedBy", call.me);
  clan.set("v", clan["v"].integer() + 1);
  call.clans.keep(clan);
  // Members who were there before get only the difference and the new version; a newcomer has
  // nothing to apply it to and gets the whole record.
  const rt::Value news =
      rt::Value::object({{"id", clan["id"]}, {"d", DataUtils::getDelta(before, now)}, {"v", clan["v"]}});
  for (const auto& [userId, member] : now["players"].members()) {
    const bool isNew = !before["players"].has(userId);
    tell(call.clans, userId, isNew ? GSServerEvent::CLAN_CONNECT : GSServerEvent::CLAN_CHANGE,
         isNew ? record(clan) : news);
  }
  for (const auto& [userId, member] : before["players"].members())
    if (!now["players"].has(userId))
      tell(call.clans, userId, GSServerEvent::CLAN_DISCONNECT, rt::Value::object({{"id", clan["id"]}}));
  // Both sides are gone through, to catch entries that came as well as those that went. A member
  // who gets banned hears CLAN_DISCONNECT above and then CLAN_USER_CHANGE for "banned"; an invited
  // player who joins loses the pending entry but is in "players" now, and so hears CLAN_CONNECT
  // alone.
  for (const char* each : {"pending", "banned"}) {
    for (const rt::Value& side : {before, now})
      for (const auto& [userId, entry] : side[each].members())
        if (before[each].has(userId) != now[each].has(userId) && !now["players"].has(userId))
          tell(call.clans, userId, GSServerEvent::CLAN_USER_CHANGE, rt::Value::object({{"id", clan["id"]}}));
  }
  return rt::Value::object();
}

// No entry means removal, so callers take somebody out with {}. The record comes by value, but the
// copy refers to the same data, so the caller's changes too.
void put(rt::Value record, const char* list, const std::string& userId, const rt::Value& entry) {
  rt::Value all = record[list];
  entry.isNone() ? static_cast<void>(all.remove(userId)) : all.set(userId, entry);
}

// Runs inside a change, and checks before it touches anything. With 50 players in, the next is
// refused. Clans::of reads the files, so someone who has joined another clan since asking is
// caught here.
void addPlayer(const ClanCall& call, const rt::Value& record, const std::string& userId,
               const rt::Value& data) {
  if (record["players"].size() >= MOST_PLAYERS) refuse(ClanReason::CLAN_FULL);
  if (!call.clans.of(userId).isNone()) refuse(ClanReason::ALREADY_IN_CLAN);
  put(record, "pending", userId, {});
  put(record, "players", userId,
      rt::Value::object({{"rank", Rank::RECRUIT}, {"joinedAt", call.server.now()}, {"data", data}}));
}

// Other fields are refused rather than dropped, so a call can't set "players" or "createdBy" this
// way. A value has to be text or a number, and at most 500 bytes long.
void checkFields(const rt::Value& fields) {
  for (const auto& [name, value] : fields.members())
    if (std::ranges::find(FIELDS, std::string_view(name)) == std::end(FIELDS) ||
        !(value.isText() || value.isNumber()) || value.text().size() > LONGEST_TEXT)
      refuse(ClanReason::NOT_ALLOWED);
}

std::string whom(const Call& call) {
  const std::string player = call.body["player"].text();
  if (!People(call.server).find(player)) refuse(ClanReason::INVALID_ID);
  return player;
}

// What members do to somebody, if the rules let them.
template <class Change>
rt::Value changeMember(Call& call, ClanReason::Code (ClanRules::*mayIt)(const std::string&) const,
                       const Change& act) {
  const ClanCall clan(call);
  const std::string player = whom(call);
  clan.require((clan.rules().*mayIt)(player));
  return change(clan, [&](const rt::Value& record) { act(clan, record, player); });
}

rt::Value takeOut(Call& call, ClanReason::Code (ClanRules::*mayIt)(const std::string&) const,
                  const char* list) {
  return changeMember(call, mayIt, [&](auto&, auto& record, auto& player) { put(record, list, player, {}); });
}

rt::Value setRank(Call& call, ClanReason::Code (ClanRules::*mayIt)(const std::string&, int) const) {
  const ClanCall clan(call);
  const std::string player = whom(call);
  // LEADER is the lowest number and RECRUIT the highest. A rank out of range becomes the nearest
  // one before the rule is asked, so the rule judges the very rank that's stored.
  const int rank = std::clamp(call.body["rank"].integer(), Rank::LEADER, Rank::RECRUIT);
  clan.require((clan.rules().*mayIt)(player, rank));
  return change(clan, [&](const rt::Value& record) {
    rt::Value member = record["players"][player];
    member.set("rank", rank);
  });
}

}  // namespace

rt::Value Clans::find(const std::string& id) const {
  const std::string file = clanFile(id);
  if (!isId(id) || !server.folder().exists(file)) return {};
  rt::Value clan = server.folder().readJson(file);
  if (!clan["d"].isObject()) return {};
  clan.set("id", id);
  // Lists that the file lacks are put in as empty objects, so the rest can count, search and fill
  // them without asking first.
  for (const char* each : {"players", "pending", "banned"})
    if (rt::Value d = clan["d"]; !d[each].isObject()) d.set(each, rt::Value::object());
  return clan;
}

// Reads each file anew. The name up to its first dot is the id, and a file that find() can't take
// for a clan is left out.
std::vector<rt::Value> Clans::all() const {
  std::vector<rt::Value> clans;
  for (const std::string& file : server.folder().list("clans"))
    if (const rt::Value clan = find(file.substr(0, file.find('.')))) clans.push_back(clan);
  return clans;
}

rt::Value Clans::of(const std::string& userId) const {
  for (const rt::Value& clan : all())
    if (clan["d"]["players"].has(userId)) return clan;
  return {};
}

void Clans::keep(const rt::Value& clan) const {
  server.write(clanFile(clan["id"].text()), rt::writeJson(clan, 1));
}

// "gid" goes before "id" when a call has both. Without such a clan the constructor throws, so
// whoever holds a ClanCall can count on its record and its three lists.
ClanCall::ClanCall(Call& call)
    : server(call.server),
      clans(server),
      me(People(server).idOf(call.player)),
      clan(clans.find(call.body[call.body.has("gid") ? "gid" : "id"].text())) {
  if (clan.isNone()) refuse(ClanReason::NOT_FOUND);
}

void ClanCall::require(ClanReason::Code against) const {
  if (against != ClanReason::NONE) refuse(against);
}

// ---- Finding one

rt::Value describeMember(Call& call) {
  const std::string me = People(call.server).idOf(call.player);
  rt::Value answer = rt::Value::object({{"userId", me}});
  // These are keyed by the clan's id and sent even when empty, while "clanId" and "clan" are there
  // only for a member. A pending entry with both times stands under invites and requests alike.
  rt::Value bans = rt::Value::object(), invites = rt::Value::object(), requests = rt::Value::object();
  for (const rt::Value& clan : Clans(call.server).all()) {
    const std::string& id = clan["id"].text();
    const rt::Value &record = clan["d"], &pending = record["pending"][me];
    if (record["players"].has(me)) {
      answer.set("clanId", id);
      answer.set("clan", server::record(clan));
    }
    if (record["banned"].has(me)) bans.set(id, record["banned"][me]);
    if (pending.has("invitedAt")) invites.set(id, pending);
    if (pending.has("requestedAt")) requests.set(id, pending);
  }
  answer.set("bans", bans);
  answer.set("invites", invites);
  answer.set("requests", requests);
  return answer;
}

rt::Value foundClan(Call& call) {
  const Clans clans(call.server);
  const People people(call.server);
  const std::string me = people.idOf(call.player);
  if (!clans.of(me).isNone()) refuse(ClanReason::ALREADY_IN_CLAN);
  rt::Value record = call.body["data"].clone();
  const rt::Value data = record["data"];
  // "data" isn't in FIELDS, so it's set aside before the check, which would refuse it, and put
  // back afterwards.
  record.remove("data");
  checkFields(record);
  if (record["name"].text().empty()) refuse(ClanReason::INVALID_ID);
  record.set("createdBy", me);
  record.set("createdAt", call.server.now());
  record.set("data", DataUtils::objectOr(data));
  record.set("players",
             rt::Value::object(
                 {{me, rt::Value::object({{"rank", Rank::LEADER}, {"joinedAt", call.server.now()}})}}));
  for (const char* each : {"pending", "banned"}) record.set(each, rt::Value::object());
  std::string id;
  do {
    id = "c" + std::to_string(100000 + call.server.random().below(900000));
  } while (call.server.folder().exists(clanFile(id)));
  const rt::Value clan = rt::Value::object({{"id", id}, {"v", 1}, {"d", record}});
  clans.keep(clan);
  call.server.say(people.nameOf(call.player), " has founded the clan \"", record["name"], '"');
  return server::record(clan);
}

// Filters are pairs, a field and what it has to contain; an order is a list of fields, each the reverse with
// a "-".
rt::Value searchClans(Call& call) {
  std::vector<rt::Value> found = Clans(call.server).all();
  std::erase_if(found, [&](const rt::Value& clan) {
    return std::ranges::any_of(call.body["filters"].items(), [&](const rt::Value& filter) {
      const std::string field = rt::lowerCase(rt::toText(clan["d"][filter[0].text()]));
      return field.find(rt::lowerCase(rt::toText(filter[1]))) == std::string::npos;
    });
  });
  const rt::Value& ordering = call.body["ordering"];
  // Sorts by the last field first. A stable sort keeps the earlier order among equals, so the
  // first field decides in the end: with ["language", "-name"] clans are sorted by name backwards,
  // then by language, and within one language the names still run backwards.
  for (size_t i = ordering.size(); i-- > 0;) {
    const bool isReverse = ordering[i].text().starts_with('-');
    const std::string field = ordering[i].text().substr(isReverse ? 1 : 0);
    std::ranges::stable_sort(found, [&](const rt::Value& one, const rt::Value& other) {
      const rt::Value &a = (isReverse ? other : one)["d"][field], &b = (isReverse ? one : other)["d"][field];
      return a.isNumber() && b.isNumber() ? a.number() < b.number() : rt::toText(a) < rt::toText(b);
    });
  }
  // Negative offsets and sizes become 0 before the cast, which would make them huge. With 95
  // found, offset 40 and size 80, the answer holds 50 clans, places 40 to 89.
  const auto first = static_cast<size_t>(std::max(call.body["offset"].integer(), 0));
  const size_t most = std::min(static_cast<size_t>(std::max(call.body["size"].integer(), 0)), MOST_FOUND);
  rt::Value clans = rt::Value::list();
  for (size_t i = first; i < found.size() && clans.size() < most; ++i) clans.push(record(found[i]));
  return rt::Value::object({{"clans", clans}});
}

rt::Value fetchClan(Call& call) {
  return record(ClanCall(call).clan);
}

// ---- Coming and going

rt::Value joinClan(Call& call) {
  const ClanCall clan(call);
  clan.require(clan.rules().join());
  // An invitation opens a protected clan at once; without one the player only goes on the pending
  // list. It's worked out before the change, as joining takes the pending entry away.
  const bool asks =
      clan.clan["d"]["joinPermission"] == JoinPermission::PROTECTED && !clan.rules().isInvited(clan.me);
  const rt::Value answer = change(clan, [&](const rt::Value& record) {
    if (!asks) return addPlayer(clan, record, clan.me, call.body["data"]);
    put(record, "pending", clan.me,
        rt::Value::object({{"requestedAt", call.server.now()}, {"data", call.body["data"]}}));
  });
  call.server.say(People(call.server).nameOf(call.player), asks ? " asks to join" : " has joined",
                  " the clan \"", clan.clan["d"]["name"], '"');
  return answer;
}

rt::Value leaveClan(Call& call) {
  const ClanCall clan(call);
  clan.require(clan.rules().leave());
  // The change shows in clan.clan as well, so the count below is the new one: it drops from 1 to 0
  // with the last player, and only then do the files go.
  const rt::Value answer =
      change(clan, [&](const rt::Value& record) { put(record, "players", clan.me, {}); });
  // Nobody is left to open it again, and what they said stays theirs.
  if (clan.clan["d"]["players"].size() == 0)
    for (const std::string& file : {clanFile(clan.clan["id"].text()), chatOf(clan.clan["id"].text())})
      call.server.folder().removeLater(file, call.server);
  return answer;
}

rt::Value acceptMember(Call& call) {
  return changeMember(call, &ClanRules::accept, [&](auto& clan, auto& record, auto& player) {
    addPlayer(clan, record, player, call.body["data"]);
  });
}

rt::Value inviteMember(Call& call) {
  return changeMember(call, &ClanRules::invite, [&](auto&, auto& record, auto& player) {
    // Builds on the entry that's there, so a request by the same player keeps its time beside the
    // invitation.
    rt::Value entry = DataUtils::objectOr(record["pending"][player]);
    entry.set("invitedAt", call.server.now());
    entry.set("data", call.body["data"]);
    put(record, "pending", player, entry);
  });
}

rt::Value uninviteMember(Call& call) {
  return takeOut(call, &ClanRules::uninvite, "pending");
}

rt::Value declineMember(Call& call) {
  return takeOut(call, &ClanRules::decline, "pending");
}

rt::Value promoteMember(Call& call) {
  return setRank(call, &ClanRules::promote);
}

rt::Value demoteMember(Call& call) {
  return setRank(call, &ClanRules::demote);
}

rt::Value kickMember(Call& call) {
  return takeOut(call, &ClanRules::kick, "players");
}

// For so many milliseconds.
rt::Value banMember(Call& call) {
  return changeMember(call, &ClanRules::ban, [&](auto&, auto& record, auto& player) {
    for (const char* each : {"players", "pending"}) put(record, each, player, {});
    // The end is a moment, not a length: at 1000000 a ban of 60000 ends at 1060000. A negative
    // duration counts as 0.
    const double end = call.server.now() + std::max(call.body["duration"].number(), 0.0);
    put(record, "banned", player, rt::Value::object({{"bannedTo", end}, {"data", call.body["data"]}}));
  });
}

rt::Value unbanMember(Call& call) {
  return takeOut(call, &ClanRules::unban, "banned");
}

// ---- What it says of itself

rt::Value updateMember(Call& call) {
  return changeMember(call, &ClanRules::update, [&](auto&, auto& record, auto& player) {
    rt::Value member = record["players"][player];
    member.set("data", call.body["data"]);
  });
}

rt::Value updateClanData(Call& call) {
  const ClanCall clan(call);
  clan.require(clan.rules().updateData());
  return change(clan, [&](rt::Value record) {
    const rt::Value data = DataUtils::objectOr(record["data"]);
    record.set("data", DataUtils::applyDelta(data, call.body["delta"]));
    // Measures the whole data after the delta, since small deltas add up; 65536 bytes still pass.
    // The record has been edited by now, but the throw keeps it from being written.
    if (rt::writeJson(record["data"]).size() > LARGEST_DATA) refuse(ClanReason::NOT_ALLOWED);
  });
}

rt::Value updateClan(Call& call) {
  const ClanCall clan(call);
  clan.require(clan.rules().change(call.body["data"]));
  checkFields(call.body["data"]);
  return change(clan, [&](rt::Value record) {
    // Only the named fields are replaced, and checkFields() has let none but the listed ones
    // through, so players and bans can't be changed here.
    for (const auto& [name, value] : call.body["data"].members()) record.set(name, value);
  });
}

}  // namespace gs::server
