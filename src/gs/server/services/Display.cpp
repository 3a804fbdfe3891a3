#include "gs/core/DataUtils.h"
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
  for (const rt::Value& id : call.body["ids"].items())
    if (const rt::Value found = call.server.player(id.text())["display"]) displays.set(id.text(), found);
  return rt::Value::object({{"d", displays}});
}

}  // namespace gs::server
