#pragma once

#include <map>

#include "features/ads/AdService.h"
#include "runtime/core/Timers.h"

namespace match {

// Shows no ads, but tells what a network would. How a video ends is for tests and testers to choose.
class TestAdService final : public AdService {
 public:
  // Seen to its end; left by the player; broken off; never there, though it was promised; and that there is
  // no network at all, which has to be known before the game begins.
  enum class Outcome { SEEN, CANCELLED, FAILED, NEVER, NONE };
  // "seen", "cancelled", "failed", "never" or "none"; false for another word.
  static bool read(std::string_view word, Outcome& outcome);
  // In seconds.
  static constexpr double LASTS = 5;

  explicit TestAdService(rt::Timers& timers) : _timers(timers) {}

  Outcome outcome = Outcome::SEEN;
  bool hasVideos = true;

  // The player closes the video that is open.
  void leave() { close(false); }
  const std::string& metaData(const std::string& key) { return _metaData[key]; }

  void start(const std::string&, const std::string&) override {}
  void setMetaData(std::string_view key, std::string_view value) override {
    _metaData[std::string(key)] = value;
  }
  bool isVideoAvailable() const override { return hasVideos; }
  void showVideo(std::string_view placement) override;
  bool isInterstitialReady() const override { return _hasInterstitial; }
  void loadInterstitial() override { _hasInterstitial = true; }
  void showInterstitial(std::string_view placement) override;

 private:
  void close(bool isSeen);

  rt::Timers& _timers;
  std::map<std::string, std::string> _metaData;
  rt::Timers::Id _end = 0;
  bool _isOpen = false, _hasInterstitial = false;
};

}  // namespace match
