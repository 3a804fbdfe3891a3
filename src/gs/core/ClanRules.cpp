/*
 * Decides whether a player may take an action in a clan, from nothing but the record, the player
 * and the time given at construction. The actions other than updateData list their conditions,
 * each paired with the reason to give when it fails, and firstOf picks the first that fails; so
 * the order of a list decides which reason the caller sees. Nothing is changed here.
 */
#include "gs/core/ClanRules.h"

#include <algorithm>

namespace gs {

using enum ClanReason::Code;

// The whole list is computed before the search, so each condition must hold up even when an
// earlier one fails; rankOf, for one, answers RECRUIT for a player without a rank.
ClanRules::Code ClanRules::firstOf(std::initializer_list<Need> needs) {
  const auto* unmet = std::ranges::find(needs, false, &Need::isSo);
  return unmet == needs.end() ? NONE : unmet->otherwise;
}

bool ClanRules::hasOtherLeader() const {
  const auto& players = _record["players"].members();
  return std::ranges::any_of(players,
                             [&](const auto& each) { return each.first != _me && isLeader(each.first); });
}

// With a ban to 100 and the time at 100 this is still true, while isKeptOut is already false.
bool ClanRules::isBanned(const std::string& user) const {
  const rt::Value& ban = _record["banned"][user];
  return !ban.isNone() && (!ban.has("bannedTo") || ban["bannedTo"].number() >= _now);
}

ClanRules::Code ClanRules::join() const {
  // An invitation counts for more than an old request. Without one, a protected clan yields NONE
  // only until a request is on record.
  const bool asks = joinPermission() == JoinPermission::PROTECTED && !isInvited(_me);
  const bool isPrivate = joinPermission() == JoinPermission::PRIVATE;
  return firstOf({{!isMember(_me), ALREADY_CONNECTED},
                  {!isKeptOut(_me), ALREADY_BANNED},
                  {!asks || !hasRequested(_me), ALREADY_REQUESTED},
                  {!isPrivate || isInvited(_me), NOT_INVITED}});
}

ClanRules::Code ClanRules::leave() const {
  // The last member may go even as leader; a sole leader among others may not, or nobody would
  // lead.
  const bool isAlone = _record["players"].size() == 1;
  return firstOf(
      {{isMember(_me), NOT_CONNECTED}, {isAlone || !isLeader(_me) || hasOtherLeader(), NOT_ALLOWED}});
}

ClanRules::Code ClanRules::accept(const std::string& player) const {
  return firstOf({{isMember(_me), NOT_CONNECTED},
                  {joinPermission() == JoinPermission::PROTECTED, INVALID_JOIN_PERMISSION},
                  {hasRank(Rank::ADMIN), NOT_AUTHORIZED},
                  {!isMember(player), ALREADY_CONNECTED},
                  {hasRequested(player), NOT_REQUESTED}});
}

ClanRules::Code ClanRules::invite(const std::string& player) const {
  return firstOf({{isMember(_me), NOT_CONNECTED},
                  {hasRank(Rank::ADMIN), NOT_AUTHORIZED},
                  {!isMember(player), ALREADY_CONNECTED},
                  {!isKeptOut(player), ALREADY_BANNED},
                  {!isInvited(player), ALREADY_INVITED}});
}

ClanRules::Code ClanRules::uninvite(const std::string& player) const {
  return firstOf({{isMember(_me), NOT_CONNECTED},
                  {hasRank(Rank::ADMIN), NOT_AUTHORIZED},
                  {!isMember(player), ALREADY_CONNECTED},
                  {isInvited(player), NOT_INVITED}});
}

ClanRules::Code ClanRules::decline(const std::string& player) const {
  return firstOf({{isMember(_me), NOT_CONNECTED},
                  {joinPermission() == JoinPermission::PROTECTED, INVALID_JOIN_PERMISSION},
                  {hasRank(Rank::ADMIN), NOT_AUTHORIZED},
                  {!isMember(player), ALREADY_CONNECTED},
                  {!isInvited(player), ALREADY_INVITED},
                  {hasRequested(player), NOT_REQUESTED}});
}

// A lower number is a higher rank. A MASTER (1) may raise a MEMBER (3) to MASTER, as 3 >= 1, 1 < 3
// and 1 <= 1, but not to LEADER (0), since 1 <= 0 fails.
ClanRules::Code ClanRules::promote(const std::string& player, int rank) const {
  return firstOf({{isMember(_me) && isMember(player), NOT_CONNECTED},
                  {player != _me && rankOf(player) >= rank && isAbove(player), NOT_ALLOWED},
                  {hasRank(rank) && hasRank(Rank::ADMIN), NOT_AUTHORIZED}});
}

ClanRules::Code ClanRules::demote(const std::string& player, int rank) const {
  // One's own rank may sink unless the only leader would be lost; ADMIN is still needed, so a
  // MEMBER can't become a RECRUIT by itself.
  const bool maySink = player == _me ? !isLeader(_me) || hasOtherLeader() : isAbove(player);
  return firstOf({{isMember(_me) && isMember(player), NOT_CONNECTED},
                  {rankOf(player) <= rank && maySink, NOT_ALLOWED},
                  {hasRank(Rank::ADMIN), NOT_AUTHORIZED}});
}

ClanRules::Code ClanRules::kick(const std::string& player) const {
  return firstOf({{isMember(_me), NOT_CONNECTED},
                  {player != _me, NOT_ALLOWED},
                  {isMember(player), NOT_CONNECTED},
                  {hasRank(Rank::ADMIN), NOT_AUTHORIZED},
                  {isAbove(player), NOT_ALLOWED}});
}

// Outsiders can be banned too, and only for them does a running ban stand in the way.
ClanRules::Code ClanRules::ban(const std::string& player) const {
  return firstOf({{isMember(_me), NOT_CONNECTED},
                  {player != _me, NOT_ALLOWED},
                  {hasRank(Rank::MASTER), NOT_AUTHORIZED},
                  {!isMember(player) || isAbove(player), NOT_ALLOWED},
                  {isMember(player) || !isKeptOut(player), ALREADY_BANNED}});
}

// Asks isBanned, not isKeptOut, so that a ban without an end can be lifted as well.
ClanRules::Code ClanRules::unban(const std::string& player) const {
  return firstOf({{isMember(_me), NOT_CONNECTED},
                  {hasRank(Rank::MASTER), NOT_AUTHORIZED},
                  {isBanned(player), NOT_BANNED}});
}

ClanRules::Code ClanRules::update(const std::string& player) const {
  const bool isOwn = player == _me;
  return firstOf({{isMember(_me) && isMember(player), NOT_CONNECTED},
                  {isOwn || hasRank(Rank::ADMIN), NOT_AUTHORIZED},
                  {isOwn || isAbove(player), NOT_ALLOWED}});
}

ClanRules::Code ClanRules::updateData() const {
  return isMember(_me) ? NONE : NOT_CONNECTED;
}

// "data" is refused at any rank, while updateData asks for membership alone.
ClanRules::Code ClanRules::change(const rt::Value& fields) const {
  return firstOf({{!fields.has("data"), NOT_ALLOWED},
                  {isMember(_me), NOT_CONNECTED},
                  {hasRank(Rank::ADMIN), NOT_AUTHORIZED}});
}

}  // namespace gs
