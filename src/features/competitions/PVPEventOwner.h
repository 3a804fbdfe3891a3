#pragma once

#include <functional>
#include <string>

#include "runtime/core/Value.h"

namespace match {

// Who runs the competitions of one type and hears what the server says of them. Join the PVPDataManager in
// `init`; it makes the requests. Everything may come late, and twice. Times are epoch milliseconds.
class PVPEventOwner {
 public:
  virtual ~PVPEventOwner() = default;

  // All of the type that the server has, by id; may be none. Ended ones stay until they expire.
  virtual void onEvents(const rt::Value& events) = 0;
  // Whether there is still something to learn from the group of one of these.
  virtual bool wantsGroup(const std::string& /*eventId*/) const { return true; }
  // {"bandId", "users": by player {"initialVal", "currentVal", "display"}, …}
  virtual void onGroup(const std::string& eventId, const rt::Value& group) = 0;
  // What the player has reached on the way, a list of {"type", "amount"}. It comes again with each answer:
  // whoever pays it remembers that.
  virtual void onIntermediateRewards(const std::string& /*eventId*/, const rt::Value& /*rewards*/) {}
  // With the player's "position", from 0. It comes again until it is acknowledged.
  virtual void onFinalReward(const std::string& eventId, const rt::Value& reward) = 0;
  // Events, a group or a score didn't get through; the call asks once more. Whoever does nothing hears at the
  // next occasion.
  virtual void onFailure(const std::function<void()>& /*again*/) {}
};

}  // namespace match
