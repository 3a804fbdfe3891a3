#pragma once

#include <stdexcept>

#include "gs/server/GameServer.h"

namespace gs::server {

// One question, and who asks it.
struct Call {
  GameServer& server;
  // Their record, to be changed in place; absent on pages.
  rt::Value player;
  const rt::Value& body;
};

// An operation can't do what it was asked for. The game knows the reason by its number.
struct Refusal : std::runtime_error {
  Refusal(int code, const char* reason) : std::runtime_error(reason), code(code) {}
  const int code;
};

// A row of `Services.def`.
struct Row {
  std::string_view name;
  rt::Value (*answer)(Call&);
};

// Null for a name that isn't there.
template <size_t N>
const Row* find(const Row (&rows)[N], std::string_view name) {
  for (const Row& row : rows)
    if (row.name == name) return &row;
  return nullptr;
}

// What an update of the state asks about the player's account on the network of friends, as changes to that
// state, which is absent when the server doesn't know it. Absent when it was refused.
rt::Value changeAccount(Call& call, const rt::Value& state);
// Brings what was won and bought into the account of who is logged in: this device may never be seen again.
void keepInAccount(Call& call, const rt::Value& state);
// The key to that account, from what a game says of itself. It's never written down.
void hearToken(Call& call, const rt::Value& client);

#define SERVICE(name, function) rt::Value function(Call& call);
#define PAGE(path, function) rt::Value function(Call& call);
#define CHANNEL(key, function) rt::Value function(Call& call);
#define OPERATION(name, function) rt::Value function(Call& call);
#include "gs/server/Services.def"

}  // namespace gs::server
