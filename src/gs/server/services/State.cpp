#include "gs/core/DataUtils.h"
#include "gs/server/People.h"
#include "gs/server/Services.h"

// The player's state, known by its version. The one before the newest is kept too: the game builds upon that
// again when an answer got lost.

namespace gs::server {
namespace {

constexpr int QUEST_COMPLETED = 4, QUEST_REWARDED = 5;

const rt::Value& stateAt(const rt::Value& player, int32_t version) {
  static const rt::Value none;
  for (const char* each : {"state", "stateBefore"})
    if (player[each].isObject() && player[each]["v"].integer() == version) return player[each]["s"];
  return none;
}

rt::Value stated(int32_t version, const rt::Value& state) {
  return rt::Value::object({{"v", version}, {"s", state}});
}

// Absent when they don't fit: then the game has another state in mind, and sends all of it.
rt::Value changed(const rt::Value& base, const rt::Value& changes) {
  try {
    return DataUtils::applyDelta(base, changes);
  } catch (const APIError&) {
    return {};
  }
}

bool hasEnded(const rt::Value& quest) {
  return quest["state"] == QUEST_COMPLETED || quest["state"] == QUEST_REWARDED;
}

// Whoever looks on hears which quests have ended.
void tellQuests(const Call& call, const rt::Value& before, const rt::Value& now) {
  for (const auto& [id, quest] : now["u"]["quests"].members())
    if (hasEnded(quest) && !hasEnded(before["u"]["quests"][id]))
      call.server.say(People(call.server).nameOf(call.player), " has ended the quest \"", id, '"');
}

}  // namespace

rt::Value hearNothing(Call&) {
  return rt::Value::object({{"s", true}});
}

rt::Value updateState(Call& call) {
  const rt::Value& update = call.body;
  int32_t version = update["v"].integer();
  const rt::Value base = update["s"].isObject() ? update["s"] : stateAt(call.player, version);
  rt::Value answer = rt::Value::object({{"s", true}});
  rt::Value state = update["sd"].isList() ? changed(base, update["sd"]) : base;
  if (state.isObject()) {
    call.player.set("stateBefore", stated(version, base));
  } else {
    call.player.remove("state");
    answer.set("cmd", "get");
  }
  version += update["sn"].integer();
  if (const rt::Value changes = changeAccount(call, state); changes.isList()) {
    answer.set("ad", changes);
    if (state.isObject()) state = DataUtils::applyDelta(state, changes);
    ++version;
  } else if (state.isObject()) {
    keepInAccount(call, state);
  }
  tellQuests(call, base, state);
  if (state.isObject()) call.player.set("state", stated(version, state));
  // The one player's own device keeps it.
  if (!call.server.isForOnePlayer()) call.server.keep(call.player);
  return answer;
}

// Of games that change their state in place: they send what has changed since a tag. Without a tag in the
// answer they send all of it.
rt::Value mergeState(Call& call) {
  const rt::Value &update = call.body["u"], known = call.player["merged"];
  const bool isKnown = known.isObject() && call.body["v"] == known["v"];
  rt::Value answer = rt::Value::object({{"s", true}});
  answer.set("sc", !call.body["s"].isNone() && call.body["s"] == call.player["social"]);
  if (!isKnown && !update.isObject()) return answer;
  const rt::Value state = update.isObject() ? update : changed(known["s"], update);
  if (state.isNone()) return answer;
  const bool isSame = isKnown && update.size() == 0;
  answer.set("v", isSame ? known["v"] : rt::Value(rt::join('t', call.server.random().below(1000000000))));
  tellQuests(call, rt::Value::object({{"u", known["s"]}}), rt::Value::object({{"u", state}}));
  call.player.set("merged", rt::Value::object({{"v", answer["v"]}, {"s", state}}));
  call.server.keep(call.player);
  return answer;
}

rt::Value recoverState(Call& call) {
  rt::Value answer = rt::Value::object({{"s", true}});
  const rt::Value& user = call.player["state"]["s"]["u"];
  if (user.size() > 0) answer.set("u", user);
  return answer;
}

}  // namespace gs::server
