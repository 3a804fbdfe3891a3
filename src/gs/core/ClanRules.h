#pragma once

#include <initializer_list>
#include <string>

#include "runtime/core/Value.h"

namespace gs {

// The lower, the higher.
struct Rank {
  static constexpr int LEADER = 0, MASTER = 1, ADMIN = 2, MEMBER = 3, RECRUIT = 4;
};

// Who may join: everybody, whoever is accepted, or whoever was invited.
struct JoinPermission {
  static constexpr int PUBLIC = 0, PROTECTED = 1, PRIVATE = 2;
};

struct ClanReason {
  enum Code {
    NONE = 0,
#define CLAN_ERROR(code, constant, name, message) constant = code,
#include "gs/core/ClanErrors.def"
#undef CLAN_ERROR
  };
};

// Who may do what in a clan, by its record and at that time. A device asks before it bothers the server, and
// the server asks again. The answer is the first reason against it, or NONE.
class ClanRules {
 public:
  using Code = ClanReason::Code;

  ClanRules(const rt::Value& record, std::string me, double now)
      : _record(record), _me(std::move(me)), _now(now) {}

  Code join() const;
  Code leave() const;
  Code accept(const std::string& player) const;
  Code invite(const std::string& player) const;
  Code uninvite(const std::string& player) const;
  Code decline(const std::string& player) const;
  Code promote(const std::string& player, int rank) const;
  Code demote(const std::string& player, int rank) const;
  Code kick(const std::string& player) const;
  Code ban(const std::string& player) const;
  Code unban(const std::string& player) const;
  Code update(const std::string& player) const;
  Code updateData() const;
  Code change(const rt::Value& fields) const;

  bool isMember(const std::string& user) const { return _record["players"].has(user); }
  bool isInvited(const std::string& user) const { return _record["pending"][user].has("invitedAt"); }

 private:
  struct Need {
    bool isSo;
    Code otherwise;
  };
  static Code firstOf(std::initializer_list<Need> needs);

  int joinPermission() const { return _record["joinPermission"].integer(); }
  int rankOf(const std::string& user) const {
    return _record["players"][user]["rank"].integer(Rank::RECRUIT);
  }
  bool isLeader(const std::string& user) const { return _record["players"][user]["rank"] == Rank::LEADER; }
  // Somebody leads when this one no longer does.
  bool hasOtherLeader() const;
  bool hasRank(int least) const { return isMember(_me) && rankOf(_me) <= least; }
  bool isAbove(const std::string& other) const { return isMember(_me) && rankOf(_me) < rankOf(other); }
  bool hasRequested(const std::string& user) const { return _record["pending"][user].has("requestedAt"); }
  // Whether there is a ban to be lifted, and whether it keeps somebody out: these differ at its last moment,
  // and for one without an end.
  bool isBanned(const std::string& user) const;
  bool isKeptOut(const std::string& user) const {
    return _record["banned"][user]["bannedTo"].number() > _now;
  }

  const rt::Value _record;
  const std::string _me;
  const double _now;
};

}  // namespace gs
