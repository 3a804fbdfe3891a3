#include "gs/server/JoinedState.h"

#include <algorithm>
#include <string_view>

#include "gs/server/SocialAccounts.h"

namespace gs::server {
namespace {

// Where counts only grow, and what is there once stays. "*" is each member: one that the further state lacks
// comes whole.
constexpr std::string_view GROWING[] = {
    // Prizes for an account, once on whichever device.
    "user.user_stats.hasFacebookAccountConnected", "user.user_stats.hasAppleAccountConnected",
    "user.user_stats.hasFacebookLiked", "user.user_stats.hasClaimedComeBackRewards",
    // What was paid: by it the season knows its pass.
    "gsUser.consumables.*", "user.user_stats.costume_data.costumes.*.currentParts",
    // What is shown, taught or told once.
    "user.user_stats.popups_shown", "user.user_stats.scoreRemovalFTUESeen",
    "user.user_game_data.tutorial_level_completed", "user.user_game_data.ftue_completed", "user.tracking",
    // When friends were last helped.
    "user.user_game_data.last_social_channel_timestamp.*",
    // Stars, competitions, the boss and the boards.
    "user.user_stats.starAmount", "user.user_pvp.collection_pieces", "user.user_pvp.race_levels_won",
    "user.user_collaborative.grulok_stars", "user.user_collaborative.grulok_events_ranked",
    "user.user_leaderboards.*.score", "user.user_leaderboards.*.rewardsClaimed",
    "user.user_leaderboards.*.stages"};
// Each result adds a rank, up or down, so the longer list is the newer one.
constexpr std::string_view RANKS[] = {"user.user_pvp.pvp_events_rank", "user.user_collaborative.grulokRank"};

using Join = rt::Value (*)(const rt::Value& mine, const rt::Value& other);

bool contains(const rt::Value& list, const rt::Value& item) {
  return std::find(list.items().begin(), list.items().end(), item) != list.items().end();
}

rt::Value longer(const rt::Value& mine, const rt::Value& other) {
  return other.size() > mine.size() ? other.clone() : mine;
}

void joinAt(std::string_view path, rt::Value mine, const rt::Value& other, Join join) {
  if (!mine.isObject() || !other.isObject()) return;
  const size_t end = path.find('.');
  const std::string_view name = path.substr(0, end);
  const auto joinMember = [&](std::string_view key) {
    if (other[key].isNone()) return;
    if (end == path.npos || mine[key].isNone())
      mine.set(key, join(mine[key], other[key]));
    else
      joinAt(path.substr(end + 1), mine[key], other[key], join);
  };
  if (name != "*") return joinMember(name);
  for (const auto& [key, value] : other.members()) joinMember(key);
}

bool isBetter(const rt::Value& one, const rt::Value& other) {
  const auto result = [](const rt::Value& level) {
    return std::pair(level["stars"].number(), level["score"].number());
  };
  return result(one) > result(other);
}

void keepBetterLevels(rt::Value levels, const rt::Value& others) {
  for (size_t i = 0; i < others.size(); ++i)
    if (isBetter(others[i], levels[i])) levels.set(i, others[i].clone());
}

// Games forget these by themselves, and joining would bring them back for ever: boards whose prize can't be
// had any more, and what a device has written down whose clock was ahead.
rt::Value withoutWhatIsOver(const rt::Value& account, double now) {
  const rt::Value kept = account.clone(), boards = kept["user"]["user_leaderboards"],
                  times = kept["user"]["user_game_data"]["last_social_channel_timestamp"];
  for (const auto& [id, board] : boards.clone().members())
    if (board["config"]["expireTime"].number(now) < now) rt::Value(boards).remove(id);
  for (const auto& [type, friends] : times.clone().members())
    for (const auto& [id, seconds] : friends.members())
      if (seconds.number() * 1000 > now) rt::Value(times[type]).remove(id);
  return kept;
}

}  // namespace

rt::Value more(const rt::Value& mine, const rt::Value& other) {
  if (mine.isNone()) return other.clone();
  if (mine.isNumber()) return std::max(mine.number(), other.number());
  if (mine.isBoolean()) return mine.boolean() || other.boolean();
  const rt::Value all = mine.clone();
  if (all.isList()) {
    for (const rt::Value& each : other.items())
      if (!contains(all, each)) rt::Value(all).push(each.clone());
  } else if (all.isObject()) {
    for (const auto& [key, value] : other.members()) rt::Value(all).set(key, more(all[key], value));
  }
  return all;
}

rt::Value joined(const rt::Value& here, const rt::Value& kept, double now) {
  if (!kept.isObject()) return here;
  const rt::Value account = withoutWhatIsOver(kept, now);
  const bool isBehind = SocialAccounts::levelOf(here) < SocialAccounts::levelOf(account);
  const rt::Value &further = isBehind ? account : here, &other = isBehind ? here : account;
  const rt::Value user = further.clone();
  for (const std::string_view path : GROWING) joinAt(path, user, other, more);
  for (const std::string_view path : RANKS) joinAt(path, user, other, longer);
  if (user["gsUser"]["levels"].isList())
    keepBetterLevels(user["gsUser"]["levels"], other["gsUser"]["levels"]);
  return user;
}

}  // namespace gs::server
