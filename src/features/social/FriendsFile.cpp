/*
 * Reads a JSON file of friends into one shared record, which stays in `opened` until close() or
 * the next successful open(). open() fills a fresh record, settles who plays and how logins end,
 * and only then replaces the old one, so a throw halfway leaves the former state as it was.
 * current() hands out a pointer into the shared record, so it mustn't be kept across close().
 */
#include "features/social/FriendsFile.h"

#include <algorithm>
#include <fstream>
#include <optional>
#include <sstream>
#include <stdexcept>

#include "runtime/core/Json.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

constexpr std::pair<std::string_view, const char*> OUTCOMES[] = {
    {"success", "Success"}, {"fail", "Fail"}, {"cancel", "Cancel"}, {"lost", "Lost"}, {"ask", ""}};

std::optional<FriendsFile> opened;

rt::Value read(const std::string& file) {
  std::ifstream stream(file);
  stream.peek();  // a folder opens too, but can't be read
  if (!stream) throw std::runtime_error("can't read " + file);
  std::stringstream text;
  text << stream.rdbuf();
  rt::ParseError error;
  rt::Value value = rt::parseJson(text.str(), &error);
  if (value.isAbsent()) throw std::runtime_error(error.at(file));
  return value;
}

FriendsFile::Friend friendOf(const rt::Value& record) {
  // A record that leaves "installed" out counts as a friend who has the game.
  return {.id = rt::toText(record["id"]),
          .firstName = record["firstName"].text(),
          .lastName = record["lastName"].text(),
          .photoUrl = record["photoUrl"].text(),
          .level = record["level"].text(),
          .scores = record["scores"],
          .isInstalled = !record.has("installed") || record["installed"]};
}

}  // namespace

const FriendsFile* FriendsFile::current() {
  return opened ? &*opened : nullptr;
}

void FriendsFile::close() {
  opened.reset();
}

void FriendsFile::open(const std::string& file, const std::string& me, std::string_view login) {
  FriendsFile fresh;
  fresh.file = read(file);
  for (const rt::Value& each : fresh.file["friends"].items()) {
    fresh.friends.push_back(friendOf(each));
    if (each["id"].isNone()) throw std::runtime_error(file + ": a friend has no id");
  }
  // An id or a first name will do, and the first match in the file's order wins: of two friends
  // called Ann, the second is reached only by id.
  const std::string wanted = me.empty() ? rt::toText(fresh.file["me"]) : me;
  const auto player = std::ranges::find_if(
      fresh.friends, [&](const Friend& each) { return each.id == wanted || each.firstName == wanted; });
  if (player == fresh.friends.end()) throw std::runtime_error(file + ": there is no friend " + wanted);
  fresh.me = player->id;
  // The word "ask" gives an empty outcome; a word that isn't in the table throws.
  const auto outcome = std::ranges::find(OUTCOMES, login, &std::pair<std::string_view, const char*>::first);
  if (outcome == std::end(OUTCOMES)) throw std::runtime_error("no login ends with " + std::string(login));
  fresh.loginOutcome = outcome->second;
  opened = std::move(fresh);
}

const FriendsFile::Friend* FriendsFile::find(std::string_view id) const {
  const auto found = std::ranges::find(friends, id, &Friend::id);
  return found == friends.end() ? nullptr : &*found;
}

}  // namespace match
