/*
 * Puts players into groups for a contest, fills these up with invented rivals, and ranks them by
 * score. Group::of finds the group that a player is in or, if asked to, has them join one; report
 * then raises their score, and the standings are worked out anew on each request. A group's record
 * holds its players' scores and a seed, but no rivals: they follow from the seed, the rules and
 * the time. Records are shared through the server's memory, and keep writes them to the disk.
 */
#include "gs/server/contests/Group.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "gs/core/SocialUtils.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"

namespace gs::server {
namespace {

constexpr int HIGHEST_RANK = 10;
// No player comes near it.
constexpr double HIGHEST_SCORE = 1e6;
// Limits the upper number of "bouts" in the rules, as each bout is a pass through the innermost
// loop of rivals.
constexpr double MOST_BOUTS = 1000;
// How much more rivals play with each band.
constexpr double GROWTH = 0.08;
// The third plays about half as much as the first, however many there are.
constexpr double DECLINE = 0.63;
// Players stand between them in lists.
constexpr size_t RIVALS_BEFORE = 2;
// Files of the game.
constexpr const char* FACES[] = {"chip", "coco", "connie", "dot",   "floyd", "ginger",
                                 "gus",  "macy", "marlo",  "minta", "pippa", "polly"};
// The 12 faces are taken in steps of 5, which has no factor in common with 12, so one comes back
// only after all the others. With a count divisible by 5 they would repeat sooner.
constexpr int FACE_COUNT = static_cast<int>(std::size(FACES));
constexpr const char* NAMES[] = {
    "Ada",  "Amir",  "Anouk", "Arno",  "Bea",    "Bruno", "Camila", "Carl",  "Chiara", "Daan",  "Dilan",
    "Dora", "Elif",  "Emil",  "Enzo",  "Esra",   "Fatou", "Felix",  "Freya", "Gael",   "Greta", "Hana",
    "Hugo", "Ida",   "Igor",  "Ines",  "Ivo",    "Jana",  "Joao",   "Jun",   "Kaito",  "Karla", "Kim",
    "Lars", "Leila", "Lena",  "Liam",  "Lucia",  "Malik", "Marta",  "Mateo", "Mei",    "Milo",  "Nadia",
    "Nils", "Noa",   "Olga",  "Omar",  "Otto",   "Paula", "Pedro",  "Petra", "Quinn",  "Rania", "Remy",
    "Rosa", "Ruben", "Sami",  "Selma", "Simone", "Tariq", "Tomas",  "Vera",  "Yuki",   "Zoe"};
// There are 65, taken in steps of 23, so up to 65 rivals in a group have different names. A count
// divisible by 23 would spoil that.
constexpr int NAME_COUNT = static_cast<int>(std::size(NAMES));

std::string groupFile(const std::string& id) {
  return rt::join("groups/", id, ".json");
}

// Races and collections share one rank; the boss has its own.
const char* rankName(const Contest& contest) {
  return contest.isBoss() ? "boss" : "competitions";
}

}  // namespace

// Without a state from the game, the id noted last serves, or else the record's own. A connected
// game goes by its network and the id there, others by the record's id.
std::string knownId(const rt::Value& player) {
  const rt::Value &state = player["state"]["s"], &social = state["social"];
  if (state.isNone()) return player["knownAs"].text(player["id"].text());
  if (!social["connected"] || !social["networkId"]) return player["id"].text();
  return rt::join(SocialUtils::cleanNetwork(social["network"].text()), social["networkId"]);
}

// Devices logged in to one account have the same "social" and so count as one person, although
// each has its own record and id.
std::string personOf(const rt::Value& player) {
  return player["social"].text(player["id"].text());
}

// The game's own list knows best; after a restart it may not have told yet.
int rankOf(const rt::Value& player, const Contest& contest) {
  const rt::Value& user = player["state"]["s"]["u"]["user"];
  const rt::Value& ranks =
      contest.isBoss() ? user["user_collaborative"]["grulokRank"] : user["user_pvp"]["pvp_events_rank"];
  // The last in the game's list is the newest; only when that list is empty does the server's own
  // note count.
  const rt::Value& rank = ranks.size() > 0 ? ranks[ranks.size() - 1] : player["ranks"][rankName(contest)];
  return std::clamp(rank.integer(), 1, HIGHEST_RANK);
}

// Changes the record only; the caller has to keep the player afterwards.
void setRank(rt::Value player, const Contest& contest, int rank) {
  rt::Value ranks = player["ranks"].isObject() ? player["ranks"] : rt::Value::object();
  ranks.set(rankName(contest), std::clamp(rank, 1, HIGHEST_RANK));
  player.set("ranks", ranks);
}

// ---- Finding one

rt::Value Group::find(GameServer& server, const std::string& id) {
  rt::Value known = server.memory()["groups"];
  if (known[id].isObject()) return known[id];
  const std::string file = groupFile(id);
  const rt::Value record = server.folder().exists(file) ? server.folder().readJson(file) : rt::Value();
  if (!record["players"].isObject()) return {};
  known.set(id, record);
  server.memory().set("groups", known);
  return record;
}

// The first with a free place, or a new one.
rt::Value Group::open(const Call& call, const Contest& contest) {
  const int band = contest.isBoard() ? 1 : rankOf(call.player, contest);
  // What a board ranks, or the boss's group has to bring, doesn't get less for those who come late.
  const bool isFixed = contest.isBoard() || contest.isBoss();
  // Places for players: 3 in the built-in race (10 - 7) and 5 in the collection (20 - 15).
  const int places = std::max(1, contest.rules["size"].integer() - contest.rules["rivals"].integer());
  // Tries "race_365_4_1", "race_365_4_2" and so on for band 4, until a group has room, already has
  // this person, or doesn't exist yet and is made. A board has a single group, which is never
  // full, so it ends in the first round.
  for (int number = 1;; ++number) {
    const std::string id = contest.isBoard() ? contest.id : rt::join(contest.id, '_', band, '_', number);
    const rt::Value record = find(call.server, id);
    const bool hasRoom = contest.isBoard() || static_cast<int>(record["players"].size()) < places;
    // Another of their devices may have taken the last place.
    if (record && (hasRoom || Group(call.server, contest, record).entryOf(call.player))) return record;
    if (record) continue;
    rt::Value known = call.server.memory()["groups"];
    // So far the group is in memory only; Group::of writes it once the player is in it. The seed
    // has to stay as it is, or other rivals would appear.
    known.set(id, rt::Value::object({{"id", id},
                                     {"band", band},
                                     {"seed", call.server.random().below(1000000000)},
                                     {"since", isFixed ? contest.start : call.server.now()},
                                     {"players", rt::Value::object()}}));
    call.server.memory().set("groups", known);
    return known[id];
  }
}

std::optional<Group> Group::of(const Call& call, const Contest& contest, bool join) {
  rt::Value player = call.player, groups = player["groups"];
  const std::string& id = player["id"].text();
  // After a restart the game may not have told its state yet.
  if (const std::string known = knownId(player); player["knownAs"].text(id) != known) {
    player.set("knownAs", known);
    call.server.keep(player);
  }
  // The player has to be in the group as well: if it's gone or doesn't list them, they are treated
  // as somebody who hasn't joined.
  if (const rt::Value record = find(call.server, groups[contest.id].text()); record["players"].has(id)) {
    Group group(call.server, contest, record);
    // From before the device was connected.
    group.report(player, record["players"][id]["score"]);
    return group;
  }
  if (!join) return std::nullopt;
  const Group group(call.server, contest, open(call, contest));
  rt::Value players = group._record["players"];
  // The entry goes by the device's id, even if the same person is here already from another
  // device. So there may be more entries than places, and members has to count persons.
  players.set(id, rt::Value::object({{"score", 0}}));
  const std::vector<Contest> known = contestsFor(call);
  // Groups of contests that are over and forgotten are dropped from the player's record. The loop
  // runs over a copy, since it removes from the original.
  for (const auto& [old, in] : rt::Value(groups.clone()).members())
    if (std::none_of(known.begin(), known.end(), [&](const Contest& each) { return each.id == old; }))
      groups.remove(old);
  groups.set(contest.id, group._record["id"]);
  player.set("groups", groups);
  group.keep();
  call.server.keep(player);
  return group;
}

void Group::keep() const {
  _server.write(groupFile(_record["id"].text()), rt::writeJson(_record, 1));
}

// ---- Who is in it

// They play now and then between the group's beginning and the end, some often and some hardly ever. Who
// comes late to a competition meets rivals who have as little time.
std::vector<Group::Member> Group::rivals() const {
  const rt::Value& rules = _contest.rules;
  const int count = std::clamp(rules["rivals"].integer(), 0, 100);
  // Stops at the contest's end, after which the rivals' scores stand still.
  const double since = _record["since"].number(), now = std::min(_server.now(), _contest.end);
  // The part of the contest that the group lives through: one that begins a day into a race of
  // three has 2/3, and its rivals play that much less. For boards and the boss it is 1.
  const double share = (_contest.end - since) / (_contest.end - _contest.start);
  const double least = rules["bouts"][0].number(), most = std::min(rules["bouts"][1].number(), MOST_BOUTS);
  const int low = rules["gain"][0].integer(), high = std::max(low, rules["gain"][1].integer());

  // The seed and a fixed order of draws give the same rivals on every call, so the scores only
  // grow as time passes. One more draw, or two in another order, would change names and scores in
  // groups that are already running. So may an edit of the rules.
  rt::Random random(static_cast<uint64_t>(_record["seed"].number()));
  // One factor for the whole group: chance makes it up to 15% weaker or stronger, and band 4 adds
  // 8% three times, 1.24.
  const double mood = random.between(0.85, 1.15) * (1 + GROWTH * (band() - 1));
  std::vector<int> strengths(static_cast<size_t>(count));
  for (int i = 0; i < count; ++i) strengths[i] = i;
  // Shuffles the strengths, each of which occurs once, so that the list's order doesn't give away
  // who is strong.
  for (int i = count - 1; i > 0; --i) std::swap(strengths[i], strengths[random.below(i + 1)]);
  const int firstName = random.below(NAME_COUNT), firstFace = random.below(FACE_COUNT);

  std::vector<Member> rivals;
  for (int i = 0; i < count; ++i) {
    // The strongest gets a place around 1, the weakest one around count, each up to half a place
    // off. With "bouts" [1, 10], place 1 plays 10 times, and place 3 has 3^-0.63 = 0.5, so 1 + 9 *
    // 0.5 = 5.5, rounded up to 6, before share and mood. At place 0.5 it's 15, more than the upper
    // number.
    const double place = count - strengths[i] + 0.5 - random.unit();
    const double bouts = std::ceil((least + (most - least) * std::pow(place, -DECLINE)) * share * mood);
    Member rival;
    // No player's number begins with 0.
    rival.id = rt::join("v0", 10000000 + random.below(90000000));
    // Neighbours in the list are none in the alphabet.
    rival.display = rt::Value::object(
        {{"n", NAMES[(firstName + i * 23) % NAME_COUNT]},
         {"i", rt::join("spritesheets/friend_", FACES[(firstFace + i * 5) % FACE_COUNT], ".png")}});
    // Bouts yet to come are drawn too and merely don't count, so that the number of draws doesn't
    // depend on the time.
    for (int bout = 0; bout < bouts; ++bout) {
      const double when = random.between(since, _contest.end);
      const int gain = low + random.below(high - low + 1);
      if (when <= now) rival.score += gain;
    }
    rivals.push_back(std::move(rival));
  }
  return rivals;
}

// Lists two rivals, then the players, then the other rivals; nothing is sorted by score. A person
// with several devices appears once, with the first entry in the record, which is also the one
// that entryOf finds.
std::vector<Group::Member> Group::members() const {
  std::vector<Member> all = rivals();
  size_t place = std::min(all.size(), RIVALS_BEFORE);
  std::set<std::string> persons;
  for (const auto& [id, entry] : _record["players"].members()) {
    const rt::Value player = _server.player(id);
    if (player.isNone() || !persons.insert(personOf(player)).second) continue;
    const rt::Value& display = player["display"];
    all.insert(all.begin() + static_cast<std::ptrdiff_t>(place++),
               {player, knownId(player), display.isObject() ? display : rt::Value::object(),
                entry["score"].number()});
  }
  return all;
}

// Finds the first entry of the person, whichever of their devices made it. If a device with 20
// points joins an account whose first entry has 12, Group::of reports the 20, and this entry takes
// them over.
rt::Value Group::entryOf(const rt::Value& player) const {
  const std::string person = personOf(player);
  for (const auto& [id, entry] : _record["players"].members())
    if (personOf(_server.player(id)) == person) return entry;
  return {};
}

// Counts those with a higher score, so the first place is 0 and equals share the better place:
// with 9, 7, 7 and 4 the places are 0, 1, 1 and 3.
int Group::placeOf(const rt::Value& player) const {
  const double own = entryOf(player)["score"].number();
  const std::vector<Member> all = members();
  return static_cast<int>(
      std::count_if(all.begin(), all.end(), [&](const Member& member) { return member.score > own; }));
}

// Rivals count here just as players do.
int Group::ranked() const {
  const std::vector<Member> all = members();
  return static_cast<int>(std::count_if(
      all.begin(), all.end(), [&](const Member& member) { return member.score > _contest.goal(); }));
}

void Group::report(const rt::Value& player, const rt::Value& score) {
  rt::Value entry = entryOf(player);
  // Whole points up to the limit: 12.7 counts as 12.
  const double counted = std::floor(std::min(score.number(), HIGHEST_SCORE));
  // Scores only rise, so a late or repeated report changes nothing and writes nothing. Put this
  // way round, the test also turns away what isn't a number, for which any comparison is false.
  if (!(counted > entry["score"].number())) return;
  entry.set("score", counted);
  keep();
}

}  // namespace gs::server
