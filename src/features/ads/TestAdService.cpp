/*
 * Plays the events of an ad network on timers, without an ad. A video opens after a short delay
 * and ends as `outcome` says, or earlier through `leave`; a reward event comes only after one that
 * was seen.
 */
#include "features/ads/TestAdService.h"

namespace match {
namespace {

// In seconds.
constexpr double OPENS = 0.3, BREAKS_OFF = 1, REWARDS = 0.1;

}  // namespace

bool TestAdService::read(std::string_view word, Outcome& outcome) {
  constexpr std::pair<std::string_view, Outcome> WORDS[] = {{"seen", Outcome::SEEN},
                                                            {"cancelled", Outcome::CANCELLED},
                                                            {"failed", Outcome::FAILED},
                                                            {"never", Outcome::NEVER},
                                                            {"none", Outcome::NONE}};
  for (const auto& [name, meaning] : WORDS)
    if (name == word) return outcome = meaning, true;
  return false;
}

void TestAdService::showVideo(std::string_view) {
  if (outcome == Outcome::NEVER) return;
  // The outcome is copied here, so a change during a video counts only for the next one.
  _timers.after(OPENS, *this, [this, how = outcome] {
    _isOpen = true;
    dispatchEventWith(OPENED);
    dispatchEventWith(STARTED);
    // A seen video opens 0.3 seconds after the call, closes at 5.3 and rewards at 5.4; the others
    // end 1 second after opening.
    _end = _timers.after(how == Outcome::SEEN ? LASTS : BREAKS_OFF, *this, [this, how] {
      if (how != Outcome::FAILED) return close(how == Outcome::SEEN);
      _isOpen = false;
      dispatchEventWith(FAILED, false, "the video broke off");
    });
  });
}

// The reward follows, as with some networks.
void TestAdService::close(bool isSeen) {
  // Cleared before CLOSED goes out, so a listener that calls `leave` in response doesn't close it
  // twice.
  if (!std::exchange(_isOpen, false)) return;
  // After an early `leave` the old timer could otherwise end the next video.
  _timers.cancel(_end);
  dispatchEventWith(CLOSED);
  if (isSeen) _timers.after(REWARDS, *this, [this] { dispatchEventWith(REWARDED); });
}

void TestAdService::showInterstitial(std::string_view) {
  _hasInterstitial = false;
  dispatchEventWith(INTERSTITIAL_OPENED);
  _timers.after(LASTS, *this, [this] { dispatchEventWith(INTERSTITIAL_CLOSED); });
}

}  // namespace match
