/*
 * Gives players the public ids by which others know them, and finds their records again by such an
 * id or by a social account. The ids lead to client ids through the world's page "people".
 */
#include "gs/server/People.h"

#include "gs/core/DataUtils.h"
#include "runtime/core/Json.h"

namespace gs::server {

std::string People::idOf(rt::Value player) const {
  if (player["userId"].isText()) return player["userId"].text();
  const rt::Value& known = server.world("people");
  // The page is the world's own, so the new id goes into a copy and then into the file.
  rt::Value people = DataUtils::objectOr(known).clone();
  std::string id;
  do {
    id = "u" + std::to_string(100000000 + server.random().below(900000000));
  } while (people.has(id));
  people.set(id, player["id"]);
  server.write("people.json", rt::writeJson(people, 1));
  player.set("userId", id);
  server.keep(player);
  return id;
}

rt::Value People::find(std::string_view id) const {
  return server.player(server.world("people")[id].text());
}

rt::Value People::findByAccount(std::string_view socialId) const {
  // Goes through the people who have a public id, so a player for whom idOf has made none yet
  // isn't found.
  for (const auto& [id, clientId] : rt::Value(server.world("people")).members())
    if (const rt::Value player = server.player(clientId.text()); player["social"] == socialId) return player;
  return {};
}

std::string People::nameOf(const rt::Value& player) const {
  const std::string& name = player["display"]["n"].text();
  return name.empty() ? idOf(player) : name;
}

}  // namespace gs::server
