#pragma once

#include <string>
#include <string_view>

#include "gs/server/GameServer.h"

namespace gs::server {

// Players as they know each other, in clans and where they talk and trade. Their ids here say nothing of the
// one that opens an account. Who is who stands in "people.json".
struct People {
  explicit People(GameServer& server) : server(server) {}

  // Made when it's asked for first.
  std::string idOf(rt::Value player) const;
  // The player's record; absent for nobody.
  rt::Value find(std::string_view id) const;
  // The same, for who has logged in with that account of the network of friends.
  rt::Value findByAccount(std::string_view socialId) const;
  // By which others see them.
  std::string nameOf(const rt::Value& player) const;

  GameServer& server;
};

}  // namespace gs::server
