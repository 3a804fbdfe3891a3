#include "gs/core/DataUtils.h"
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

// All that the game needs before it can begin.
rt::Value beginInPage(Call& call) {
  const rt::Value &store = call.body["p"], &state = call.body["s1"];
  rt::Value answer = rt::Value::object({{"s", true}});
  if (store.isObject()) {
    if (!isTheirs(call, store["k"]))
      return rt::Value::object(
          {{"s", false}, {"error", rt::Value::object({{"t", "login"}, {"m", REFUSED}})}});
    const rt::Value& kept = call.player["store"];
    answer.set("p", rt::Value::object({{"a", call.player["id"]},
                                       {"v", kept["v"].integer()},
                                       {"d", kept["d"].isObject() ? kept["d"] : rt::Value::object()}}));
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
  int version = kept["v"].integer();
  rt::Value answer = rt::Value::object({{"s", true}});
  if (told.isObject() || told.size() > 0) {
    if (told.isList() && call.body["v"].integer() != version) return answer;
    const rt::Value before = kept["d"].isObject() ? kept["d"] : rt::Value::object();
    const rt::Value fresh = told.isObject() ? told : DataUtils::applyDelta(before, told);
    call.player.set("store", rt::Value::object({{"v", ++version}, {"d", fresh}}));
    call.server.keep(call.player);
  }
  answer.set("v", version);
  return answer;
}

}  // namespace gs::server
