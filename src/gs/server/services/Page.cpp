#include "gs/core/DataUtils.h"
#include "gs/persist/RemoteStore.h"
#include "gs/server/Services.h"

// A game in a browser keeps nothing where it runs. What a phone would write to its disk lies here, in the
// record of whoever is logged in to the page, and goes to nobody else.

namespace gs::server {
namespace {

constexpr const char* REFUSED = "Nobody is logged in as that one";

bool isTheirs(const Call& call, const rt::Value& key) {
  return key && call.player["page"] == key;
}

}  // namespace

// All that the game needs before it can begin. From now on the store is this window's.
rt::Value beginInPage(Call& call) {
  const rt::Value &store = call.body["p"], &state = call.body["s1"];
  rt::Value answer = rt::Value::object({{"s", true}});
  if (store.isObject()) {
    if (!isTheirs(call, store["k"]))
      return rt::Value::object(
          {{"s", false}, {"error", rt::Value::object({{"t", "login"}, {"m", REFUSED}})}});
    rt::Value kept = call.player["store"];
    if (!kept.isObject()) kept = rt::Value::object({{"v", 0}, {"d", rt::Value::object()}});
    kept.set("a", kept["a"].integer() + 1);
    call.player.set("store", kept);
    call.server.keep(call.player);
    answer.set("p", kept);
  }
  if (state.isObject()) {
    const rt::Value& kept = call.player["state"];
    answer.set("s1", rt::Value::object(
                         {{"v", kept["v"].integer()}, {"d", kept["s"].isObject() ? kept["s"] : state["0"]}}));
  }
  return answer;
}

// Changes build upon the version that the game names. When that isn't the newest, an answer without a version
// asks for the whole store.
rt::Value keepStore(Call& call) {
  if (!isTheirs(call, call.body["k"])) return rt::Value::object({{"_error", REFUSED}});
  const rt::Value &told = call.body["d"], &kept = call.player["store"];
  // What an older window knows would undo what was bought in the newer one.
  if (kept["a"] && kept["a"] != call.body["a"])
    return rt::Value::object({{"_error", RemoteStore::TAKEN_OVER}});
  int version = kept["v"].integer();
  rt::Value answer = rt::Value::object({{"s", true}});
  if (told.isObject() || told.size() > 0) {
    if (told.isList() && call.body["v"].integer() != version) return answer;
    const rt::Value before = kept["d"].isObject() ? kept["d"] : rt::Value::object();
    const rt::Value fresh = told.isObject() ? told : DataUtils::applyDelta(before, told);
    call.player.set("store", rt::Value::object({{"a", kept["a"]}, {"v", ++version}, {"d", fresh}}));
    call.server.keep(call.player);
  }
  answer.set("v", version);
  return answer;
}

}  // namespace gs::server
