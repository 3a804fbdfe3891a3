#pragma once

#include <string>
#include <vector>

#include "features/competitions/PVPDataManager.h"

namespace match {

// Who competes.
struct PVPPlayer {
  User& user;
  const rt::Clock& clock;
  GameQuestions& questions;
  const PVPDataManager& data;
  // Nobody has to qualify.
  bool skipPhaseOne = false;
};

// One competition as the server describes it, with the player's group once that is known. Counts, places and
// prizes are worked out anew from these and from what the profile has counted, which runs ahead of the
// server. Places count from 0.
class PVPEventInstance : public rt::Object {
 public:
  // Somebody in the group, as rankings show them.
  struct Rank {
    std::string clientId, name, image;
    int progress = 0;
    // A run of equal progress shares the place of its first.
    int place = 0;
    // Which chest waits for that place; -1 for none.
    int treasureFrame = -1;
    bool currentUser = false, rankUp = false, rankDown = false;
  };
  static constexpr int MAX_RANK = 10;

  PVPEventInstance(std::string eventId, const rt::Value& definition, const PVPPlayer& player);
  // The server may change its mind while it runs. False when all is as it was.
  bool updateDefinition(const rt::Value& definition);
  // One that the player isn't in says nothing of them, and never takes the place of one with them. What they
  // have reached stays theirs in any. False when all is as it was.
  bool updateEventGroup(const rt::Value& group);

  const std::string& eventId() const { return _eventId; }
  const rt::Value& definition() const { return _definition; }
  const rt::Value& group() const { return _group; }
  // In milliseconds since 1970.
  double startTime() const { return _definition["startTime"].number(); }
  double endTime() const { return _definition["endTime"].number(); }
  // "rank_3", and its number from 1 to 10.
  const std::string& bandId() const { return _group["bandId"].text(); }
  int band() const;
  // What players get on the way: "score", "type" and "amount".
  const rt::Value& eventIntermediateRewards() const { return _definition["intermediateRewards"]; }

  bool isValid() const { return _definition.isObject() && _group.isObject(); }
  bool isActive() const;
  bool isExpired() const;
  int timeLeftInSecond() const;
  bool isCustomRequirementValid() const { return _player.data.isOpen(_eventId, _definition); }

  // What the player has reached since joining the group; 0 for who isn't in it.
  int progress() const;
  // The same as the server has heard of it.
  int reportedProgress() const;
  bool madeProgress() const { return progress() > 0; }
  // Counts something more in the profile.
  void count(int amount);
  // 1 while the player qualifies, then 2.
  int localPhase() const { return _player.skipPhaseOne || hasQualified() ? 2 : 1; }

  // The server may say anything: whether the player can have ended there, in a band that has prizes.
  bool isPlace(const rt::Value& position) const;
  // Whether there is such a place at all.
  static bool isPosition(const rt::Value& position);
  virtual bool canRankUp(int position) const = 0;
  virtual bool canRankDown(int position) const = 0;
  // A list of {"type", "amount"}, empty beyond the last prize.
  rt::Value getBonus(int position) const;
  virtual std::vector<Rank> rankArray() const = 0;

 protected:
  virtual bool hasQualified() const = 0;
  // Of the player's band, by place.
  virtual const rt::Value& positions() const = 0;
  // Where the profile counts.
  virtual rt::Value& counts() const = 0;

  int counted() const { return counts()[_key].integer(); }
  std::string playerId() const { return _player.data.userId(); }
  const rt::Value& users() const { return _group["users"]; }
  Rank rankOf(const std::string& clientId, const rt::Value& member) const;
  // Those with the most first; equal ones keep their order and share their place.
  static void sort(std::vector<Rank*>& ranks);
  int treasureFrame(int place) const;

  const PVPPlayer& _player;

 private:
  const std::string _eventId;
  rt::Value _definition;
  std::string _key;
  rt::Value _group;
};

}  // namespace match
