/*
 * Works out which turns of the competitions, the boss and the boards matter to a player now, and
 * describes a turn as the games read it. The world's "competitions" are laid over the built-in
 * rules, and from the result the turns around the present are reckoned; those in the player's own
 * "begun" come on top. The merged rules stay in the server's memory and are shared by the contests
 * made from them, so nobody may change them in place.
 */
#include "gs/server/contests/Contest.h"

#include <algorithm>
#include <cctype>
#include <cmath>

#include "runtime/core/Log.h"

namespace gs::server {
namespace {

constexpr double DAY = 86400000;
// 1 January 1970 was a Thursday.
constexpr double FIRST_MONDAY = 4 * DAY;
// For those who come back later. However short the turns are, only the last ones wait.
constexpr double REMEMBERED = 14 * DAY;
constexpr double SHORTEST = 1000;
constexpr int MOST_REMEMBERED = 3;
constexpr int BANDS = 10;
// How many more coins there are with each band, in fives.
constexpr double PRIZE_GROWTH = 0.15;

bool isIdentifier(std::string_view name) {
  return !name.empty() && !std::isdigit(static_cast<unsigned char>(name[0])) &&
         std::all_of(name.begin(), name.end(),
                     [](unsigned char letter) { return std::isalnum(letter) || letter == '_'; });
}

// Objects are merged member by member and in place; anything else is replaced whole. So {"game":
// {"minLevel": 40}} leaves the rest of "game" alone, while "prizes" have to be given in full.
void change(rt::Value rules, const rt::Value& changes) {
  for (const auto& [key, value] : changes.members()) {
    if (rules[key].isObject() && value.isObject()) {
      change(rules[key], value);
    } else {
      rules.set(key, value);
    }
  }
}

// The name becomes part of an id within an expression, and addTurns divides by "every", so neither
// a name with a dot nor a period of zero may get through.
bool isPlanned(const std::string& name, const rt::Value& rules) {
  return isIdentifier(name) && rules["every"].number() * DAY >= SHORTEST &&
         rules["days"].number() * DAY >= SHORTEST;
}

// The built-in ones with what the world says otherwise.
rt::Value allRules(GameServer& server) {
  const rt::Value& world = server.world("competitions");
  const rt::Value& known = server.memory()["contests"];
  // The merged rules hold as long as the world's page is the one they were made from; a page that
  // has changed has everything merged anew.
  const bool isUnchanged = world.isNone() ? !known.has("world") : known["world"].isSame(world);
  if (known && isUnchanged) return known["rules"];
  rt::Value all = builtInContests().clone();
  for (const auto& [name, changes] : world.members()) {
    rt::Value rules = all[name].isObject() ? all[name] : rt::Value::object();
    change(rules, changes);
    // Taken out first, so that a row that is no object, such as false, switches a built-in contest
    // off, and one that can't be planned doesn't run by half its rules.
    all.remove(name);
    if (!changes.isObject()) continue;
    if (isPlanned(name, rules)) {
      all.set(name, rules);
    } else {
      rt::logWarning("competitions.json: \"", name, "\" needs a plain name, \"every\" and \"days\"");
    }
  }
  server.memory().set("contests", rt::Value::object({{"world", world}, {"rules", all}}));
  return all;
}

void addTurns(std::vector<Contest>& found, const std::string& name, const rt::Value& rules, double now) {
  const double every = std::round(rules["every"].number() * DAY),
               length = std::round(rules["days"].number() * DAY);
  // The race with "every" 56 and "day" 21 has its first turn on day 4 + 21 = 25 after 1 January
  // 1970. Turn 365 starts on day 25 + 365 * 56 = 20465, a Monday again, as 56 is a multiple of 7.
  const double first = FIRST_MONDAY + std::round(rules["day"].number() * DAY);
  const double latest = std::floor((now - first) / every);
  // Goes from the next turn, latest + 1, back to latest - 2: one to come and the three that began
  // last.
  for (double turn = latest + 1; turn > latest - MOST_REMEMBERED; --turn) {
    const double start = first + turn * every, end = start + length;
    // A board waits for at least a whole period after its end, 28 days for the built-in one;
    // others wait 14.
    const double expires = end + std::max(REMEMBERED, rules["type"] == "board" ? every : 0);
    if (expires > now) found.push_back({rt::join(name, '_', turn), rules, turn, start, end, expires});
  }
}

// The path in the game's state where the score of this turn is counted. A type that isn't named
// here counts the boss's stars.
std::string counterOf(const Contest& contest) {
  const std::string& type = contest.rules["type"].text();
  if (type == "race") return "user.user_pvp.race_levels_won." + contest.id;
  if (type == "collection") return "user.user_pvp.collection_pieces." + contest.id;
  if (type == "board") return "user.user_leaderboards." + contest.id + ".score";
  return "user.user_collaborative.grulok_stars." + contest.id;
}

template <class Of>
rt::Value byBand(const Of& valueOf) {
  rt::Value all = rt::Value::object();
  for (int band = 1; band <= BANDS; ++band) all.set(rt::join("rank_", band), valueOf(band));
  return all;
}

}  // namespace

std::vector<Contest> contestsFor(const Call& call) {
  std::vector<Contest> found;
  const rt::Value all = allRules(call.server);
  for (const auto& [name, rules] : all.members()) addTurns(found, name, rules, call.server.now());
  // Contests with times of their own, which the player's record holds; only the rules are looked
  // up by name, and without them the contest is dropped. Their turn is 0, so a collection among
  // them takes the first colour.
  for (const rt::Value& own : call.player["begun"].items()) {
    const double end = own["end"].number();
    if (end + REMEMBERED > call.server.now() && all[own["name"].text()].isObject())
      found.push_back(
          {own["id"].text(), all[own["name"].text()], 0, own["start"].number(), end, end + REMEMBERED});
  }
  return found;
}

rt::Value prizesOf(const Contest& contest, int band) {
  rt::Value places = rt::Value::list();
  for (const rt::Value& prize : contest.rules["prizes"].items()) {
    rt::Value rewards = rt::Value::list();
    for (const auto& [type, amount] : prize.members()) {
      if (type == "frame") continue;
      // Coins grow by 15% of the first band's amount with each band and are rounded to fives: 60
      // coins in band 4 are 60 * 1.45 = 87, which gives 85. Other prizes are the same in all
      // bands.
      const double worth = type == "coins"
                               ? std::round(amount.number() * (1 + PRIZE_GROWTH * (band - 1)) / 5) * 5
                               : amount.number();
      rewards.push(rt::Value::object({{"type", type}, {"amount", worth}}));
    }
    places.push(rt::Value::object({{"frame", prize["frame"]}, {"rewards", rewards}}));
  }
  return places;
}

rt::Value Contest::definition() const {
  rt::Value all = rt::Value::object({{"clientExpr", counterOf(*this)}, {"endTime", end}});
  // Comes after the expression and the end, which "game" may therefore replace; what is set
  // further down wins over "game".
  for (const auto& [key, value] : rules["game"].members()) all.set(key, value);
  if (isBoard()) {
    all.set("id", id);
    all.set("eventStartServerTime", start);
    all.set("rewardTime", end);
    all.set("expireTime", expires);
    return all;
  }
  all.set("type", rules["type"]);
  all.set("startTime", start);
  all.set("expiresAt", expires);
  all.set("groupSize", rules["size"]);
  if (const rt::Value& colors = rules["colors"]; colors.size() > 0) {
    // With two colours turn 365 takes index 1, the second. A negative turn counts as 0, since it
    // can't be converted to an index.
    const auto color = static_cast<size_t>(std::max(turn, 0.0)) % colors.size();
    all.set("collection_item", rt::join("match_object_", colors[color]));
  }
  rt::Value moves = rt::Value::object({{"rank_up_num", rules["up"]}, {"rank_down_num", rules["down"]}});
  if (rules["type"] == "race") {
    all.set("pvp_rewards", byBand([&](int band) {
              // Copied for each band, because a value is shared when it's handed on: without the
              // copy, all bands would end up with the positions of the last one.
              rt::Value own = moves.clone();
              own.set("positions", prizesOf(*this, band));
              return own;
            }));
    return all;
  }
  // A race carries the moves within each band, beside the places; here they stand once, next to
  // the rewards. The boss's group gets no rewards from these rules.
  if (!isBoss()) moves.set("rewards", byBand([&](int band) { return prizesOf(*this, band); }));
  all.set("pvp", moves);
  return all;
}

}  // namespace gs::server
