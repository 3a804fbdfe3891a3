/*
 * Turns names into social ids, and loads, makes and saves the account record that belongs to an
 * id. A record that was read or made stays in the server's memory under "accounts", so later calls
 * get that same one, with the changes made in it. Such changes reach the disk only through keep.
 */
#include "gs/server/SocialAccounts.h"

#include <algorithm>

#include "gs/core/SocialUtils.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"

namespace gs::server {
namespace {

constexpr std::string_view NETWORK = "fb";
constexpr size_t LONGEST_ID = 64;

std::string accountFile(std::string_view id) {
  return rt::join("accounts/", id, ".json");
}

bool isPlain(char letter) {
  return std::isalnum(static_cast<unsigned char>(letter)) || letter == '-' || letter == '_';
}

}  // namespace

std::string SocialAccounts::idOf(std::string_view name) {
  const std::string id = SocialUtils::extractNetwork(name) ? std::string(name) : rt::join(NETWORK, name);
  // The id becomes part of a file's name, so a slash or a dot in it makes it no id at all.
  const bool isId =
      SocialUtils::isValidSocialId(id) && id.size() <= LONGEST_ID && std::ranges::all_of(id, isPlain);
  return isId ? id : "";
}

std::string SocialAccounts::bareId(std::string_view id) {
  return SocialUtils::extractNetworkId(id).value_or(std::string(id));
}

// The record of levels is there from the first one on, the profile comes with its first change.
int SocialAccounts::levelOf(const rt::Value& user) {
  // Either source may lag behind: with 12 levels on record and no profile yet, the result is 12.
  return std::max(user["user"]["user_game_data"]["unlocked_level_id"].integer(),
                  static_cast<int>(user["gsUser"]["levels"].size()));
}

rt::Value SocialAccounts::find(std::string_view id) const {
  if (id.empty()) return {};
  if (const rt::Value& known = server.memory()["accounts"][id]; known.isObject()) return known;
  const std::string file = accountFile(id);
  // A file that is missing or holds no object isn't remembered, so the next call looks on the disk
  // again.
  const rt::Value account = server.folder().exists(file) ? server.folder().readJson(file) : rt::Value();
  return account.isObject() ? remember(account) : rt::Value();
}

rt::Value SocialAccounts::findOrMake(std::string_view id) const {
  const rt::Value account = find(id);
  return account.isNone() && !id.empty() ? remember(rt::Value::object({{"id", id}})) : account;
}

rt::Value SocialAccounts::remember(const rt::Value& account) const {
  // Nothing is there before the first account, so the object is made here and put back below.
  rt::Value all = server.memory()["accounts"].isObject() ? server.memory()["accounts"] : rt::Value::object();
  all.set(account["id"].text(), account);
  server.memory().set("accounts", all);
  return account;
}

void SocialAccounts::keep(const rt::Value& account) const {
  server.write(accountFile(account["id"].text()), rt::writeJson(account, 1));
}

bool SocialAccounts::isOpenedBy(std::string_view id, const std::string& token) const {
  if (id.empty()) return false;
  // What the network answers goes through idOf too, so that "42" matches "fb42".
  return !testFriend(id).isNone() ||
         (!token.empty() && server.ownerOfToken && idOf(server.ownerOfToken(token)) == id);
}

rt::Value SocialAccounts::testFriend(std::string_view id) const {
  // Ids may stand there as numbers or as text, with or without the network; toText and idOf bring
  // them to one form.
  for (const rt::Value& each : server.world("friends")["friends"].items())
    if (!id.empty() && idOf(rt::toText(each["id"])) == id) return each;
  return {};
}

}  // namespace gs::server
