/*
 * Runs through the conditions for an ad offer in a fixed order; the first that fails gives the
 * flags and the reason. Reaching the end also prepares the reward, if a video is available, and
 * tracks the result.
 */
#include "model/OutOfMovesAds.h"

namespace match {

OutOfMovesOffer OutOfMovesOffer::decide(OutOfMovesAds* ads, double completion, int numFails,
                                        rt::Random& random) {
  constexpr bool no = false, yes = true;
  if (!ads) return {no, no, no, "0dis", {}};
  // Drawn before the checks, so the generator advances by the same amount whichever of them fails.
  const double drawn = random.unit();
  auto find = [&]() -> OutOfMovesOffer {
    if (!ads->isAged()) return {no, no, no, "0age", {}};
    if (!ads->networkAvailable()) return {no, yes, yes, "9nint", {}};
    if (!ads->isInitialized()) {
      ads->trackEligible();
      return {no, yes, yes, "9ninited", {}};
    }
    if (!ads->isActive()) return {no, no, no, "0dis", {}};
    if (!ads->checkOOMCompletionPercent(completion, numFails)) return {no, no, no, "2tcw", {}};
    if (!ads->checkLevel()) return {no, no, no, "3lvl", {}};
    // At a probability of 30, a draw of 0.25 goes on, while 0.31 stops here and is reported as the
    // chance.
    if (drawn * 100 > ads->showProbability()) return {no, yes, no, ads->isPayer() ? "5pc" : "6npc", drawn};
    if (!ads->checkOOMTimesToShow() || !ads->checkOOMTime()) return {no, yes, no, "8adrnd", {}};
    const bool available = ads->isVideoAvailable();
    if (available) ads->prepareOOMReward(static_cast<int>(completion * 100));
    ads->trackEligible();
    ads->trackVideo(available);
    return {available, yes, yes, available ? "none" : "10unavl", {}};
  };
  OutOfMovesOffer offer = find();
  // Only the flags are overridden; the reason still names the check that failed.
  if (ads->isForced()) offer.showAds = offer.levelQualifies = offer.shouldShowAd = true;
  return offer;
}

}  // namespace match
