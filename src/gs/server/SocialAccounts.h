#pragma once

#include <string>
#include <string_view>

#include "gs/server/GameServer.h"

namespace gs::server {

// Players' accounts on the network of friends, by their social id ("fb42"). Each is a record,
// "accounts/ID.json", that all devices of its player share: how far they have come, "user", and the letters
// of friends, "mail".
struct SocialAccounts {
  explicit SocialAccounts(GameServer& server) : server(server) {}

  // The id itself for "fb42" as for "42"; "" for what names no account.
  static std::string idOf(std::string_view name);
  // As friends' lists have it.
  static std::string bareId(std::string_view id);
  // The furthest level that is open to a player, by their state's "u".
  static int levelOf(const rt::Value& user);

  // Absent when nobody has ever logged in as that one.
  rt::Value find(std::string_view id) const;
  // For somebody who may have one: who has logged in, or one of the developers' friends.
  rt::Value findOrMake(std::string_view id) const;
  void keep(const rt::Value& account) const;
  // An id is no secret, so the network has to say whose the token is. The developers' friends have none.
  bool isOpenedBy(std::string_view id, const std::string& token) const;
  // One of the developers' friends, as "friends.json" describes them; absent for others.
  rt::Value testFriend(std::string_view id) const;

  GameServer& server;

 private:
  rt::Value remember(const rt::Value& account) const;
};

}  // namespace gs::server
