#include "gs/core/DataUtils.h"
#include "gs/server/People.h"
#include "gs/server/Services.h"

// How players show themselves to others: a name, a picture's address, and what the game wants to add.

namespace gs::server {

rt::Value refreshDisplay(Call& call) {
  return DataUtils::objectOr(call.player["display"]);
}

// Only what is said changes.
rt::Value changeDisplay(Call& call) {
  rt::Value display = refreshDisplay(call);
  for (const char* part : {"n", "i", "d"})
    if (call.body.has(part)) display.set(part, call.body[part]);
  call.player.set("display", display);
  call.server.keep(call.player);
  return display;
}

rt::Value showDisplays(Call& call) {
  rt::Value displays = rt::Value::object();
  const People people(call.server);
  for (const rt::Value& each : call.body["ids"].items()) {
    // Players know each other by other ids than the one that opens an account.
    const std::string& id = each.text();
    rt::Value player = call.server.player(id);
    if (player.isNone()) player = people.find(id);
    if (player.isNone() && !id.empty()) player = people.findByAccount(id);
    if (const rt::Value& display = player["display"]) displays.set(id, display);
  }
  return rt::Value::object({{"d", displays}});
}

}  // namespace gs::server
