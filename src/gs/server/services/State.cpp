#include "gs/core/DataUtils.h"
#include "gs/server/Services.h"

// The player's state, known by its version. The one before the newest is kept too: the game builds upon that
// again when an answer got lost.

namespace gs::server {
namespace {

const rt::Value& stateAt(const rt::Value& player, int32_t version) {
  static const rt::Value none;
  for (const char* each : {"state", "stateBefore"})
    if (player[each].isObject() && player[each]["v"].integer() == version) return player[each]["s"];
  return none;
}

rt::Value stated(int32_t version, const rt::Value& state) {
  return rt::Value::object({{"v", version}, {"s", state}});
}

}  // namespace

rt::Value hearNothing(Call&) {
  return rt::Value::object({{"s", true}});
}

rt::Value updateState(Call& call) {
  const rt::Value& update = call.body;
  int32_t version = update["v"].integer();
  const rt::Value base = update["s"].isObject() ? update["s"] : stateAt(call.player, version);
  rt::Value answer = rt::Value::object({{"s", true}}), state;
  if (base.isObject()) {
    call.player.set("stateBefore", stated(version, base));
    state = update["sd"].isList() ? DataUtils::applyDelta(base, update["sd"]) : base;
  } else {
    call.player.remove("state");
    answer.set("cmd", "get");
  }
  version += update["sn"].integer();
  if (const rt::Value changes = changeAccount(call, state); changes.isList()) {
    answer.set("ad", changes);
    if (state.isObject()) state = DataUtils::applyDelta(state, changes);
    ++version;
  }
  if (state.isObject()) call.player.set("state", stated(version, state));
  // The one player's own device keeps it.
  if (!call.server.isForOnePlayer()) call.server.keep(call.player);
  return answer;
}

rt::Value recoverState(Call& call) {
  rt::Value answer = rt::Value::object({{"s", true}});
  const rt::Value& user = call.player["state"]["s"]["u"];
  if (user.size() > 0) answer.set("u", user);
  return answer;
}

}  // namespace gs::server
