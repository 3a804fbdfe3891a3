#pragma once

#include <string>
#include <string_view>

#include "runtime/core/EventDispatcher.h"

namespace match {

// The platform's network of ads, or a stand-in for it. It shows one ad at a time, over everything else, and
// tells by events what becomes of it. None of them is sure to come.
class AdService : public rt::EventDispatcher {
 public:
  // Of a rewarded video. "rewarded" may come shortly before or after "closed"; "failed" says why in its data.
  static constexpr std::string_view OPENED = "videoOpened", STARTED = "videoStarted", CLOSED = "videoClosed",
                                    REWARDED = "videoRewarded", FAILED = "videoFailed";
  // Of an ad between levels.
  static constexpr std::string_view INTERSTITIAL_OPENED = "interstitialOpened",
                                    INTERSTITIAL_CLOSED = "interstitialClosed";

  // The game's own key with the network, and the player's id. An error when the platform can't show ads.
  virtual void start(const std::string& appKey, const std::string& userId) = 0;
  // What the network has to know of the player, such as "do_not_sell"; also before its start.
  virtual void setMetaData(std::string_view key, std::string_view value) = 0;

  virtual bool isVideoAvailable() const = 0;
  virtual void showVideo(std::string_view placement) = 0;

  virtual bool isInterstitialReady() const = 0;
  virtual void loadInterstitial() = 0;
  virtual void showInterstitial(std::string_view placement) = 0;

  // The player has left the app, or is back.
  virtual void pause() {}
  virtual void resume() {}
};

}  // namespace match
