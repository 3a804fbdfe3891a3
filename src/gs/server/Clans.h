#pragma once

#include <string>
#include <vector>

#include "gs/core/ClanRules.h"
#include "gs/server/Services.h"

namespace gs::server {

// The clans, each a file, "clans/ID.json": its record "d", which the members' games have too, the number of
// its changes "v", and what its members wish for, "wishes".
struct Clans {
  explicit Clans(GameServer& server) : server(server) {}

  // Absent when there is none.
  rt::Value find(const std::string& id) const;
  std::vector<rt::Value> all() const;
  // In which a player is; absent for none.
  rt::Value of(const std::string& userId) const;
  void keep(const rt::Value& clan) const;

  GameServer& server;
};

// An operation on a clan: who asks, which one, and what the rules say. A Refusal when there is no such clan.
struct ClanCall {
  explicit ClanCall(Call& call);

  // A Refusal for any reason against it.
  void require(ClanReason::Code against) const;
  ClanRules rules() const { return {clan["d"], me, server.now()}; }

  GameServer& server;
  const Clans clans;
  const std::string me;
  const rt::Value clan;
};

}  // namespace gs::server
