#pragma once

#include "runtime/core/Random.h"
#include "runtime/core/Value.h"

namespace match {

// The ads that let a player who ran out of moves go on, as far as the rules of a level ask.
class OutOfMovesAds {
 public:
  virtual ~OutOfMovesAds() = default;

  virtual bool isAged() const = 0;
  virtual bool networkAvailable() const = 0;
  virtual bool isInitialized() const = 0;
  virtual bool isActive() const = 0;
  // How much of the goals must be reached, from 0 to 1, for that many fails.
  virtual bool checkOOMCompletionPercent(double completion, int numFails) const = 0;
  virtual bool checkLevel() const = 0;
  virtual bool isPayer() const = 0;
  // In percent, for this player.
  virtual double showProbability() const = 0;
  virtual bool checkOOMTimesToShow() const = 0;
  virtual bool checkOOMTime() const = 0;
  virtual bool isVideoAvailable() const = 0;
  // Developers see the offer always.
  virtual bool isForced() const { return false; }

  virtual void resetOOMShowLevelCount() = 0;
  virtual void incrementOOMShowLevelCount() = 0;
  virtual void prepareOOMReward(int completedPercent) = 0;
  // Starts the pause until the next ad.
  virtual int getOOMRewardMoves() = 0;
  virtual void trackEligible() {}
  virtual void trackVideo(bool /*available*/) {}
};

// Whether to offer an ad now, and why not; without ads the offer is off.
struct OutOfMovesOffer {
  bool showAds = true;
  bool levelQualifies = true;
  bool shouldShowAd = true;
  const char* reason = "none";
  // The draw that turned the offer off, if one did.
  rt::Value chance;

  static OutOfMovesOffer decide(OutOfMovesAds* ads, double completion, int numFails, rt::Random& random);
};

}  // namespace match
