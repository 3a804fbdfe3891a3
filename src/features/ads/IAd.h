#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "runtime/core/Object.h"

namespace match {

// Who plays rewarded videos: AdMediationManager, or AdFakeManager where there is no network of ads. Callers
// say which video they mean by its zone, a place of the game that offers one (AdFeatureManager lists them).
class IAd : public rt::Object {
 public:
  // Comes once for each video, and says whether it was seen to its end, which earns the reward.
  using Callback = std::function<void(bool isSeen)>;

  // Under these the network and the analysts know the zones.
  static constexpr std::string_view OOM_ZONE_KEY = "OOM", OOL_ZONE_KEY = "OOL",
                                    PREGAME_BOOSTER_ZONE_KEY = "Pregame_Booster",
                                    MYSTERY_BOX_ZONE_KEY = "Mystery_Box",
                                    SCRATCH_A_LOSS_ZONE_KEY = "ScratchALoss", NO_ZONE_MATCH = "NO_ZONE_MATCH";
  // What the network shows for a zone that it doesn't know.
  static constexpr std::string_view DEFAULT_KEY = "DefaultRewardedVideo";

  virtual void init() = 0;
  virtual bool isInitialized() const = 0;
  // The player has told an age: now for those who had none before.
  virtual void reInit() = 0;
  virtual bool isV4VCAvailable(std::string_view zone) const = 0;
  // `origin` tells the analysts who has asked.
  virtual void playV4VC(Callback callback = {}, std::string_view origin = {}, std::string_view zone = {}) = 0;
  virtual std::string videoServiceName() const = 0;
  std::string videoServiceNameFull() const { return videoServiceName() + "Video"; }
  virtual std::string_view getZoneKey(std::string_view zone) const;

  // A video is on its way or on the screen. Nobody else gets one meanwhile.
  bool adPlaying() const { return _adPlaying; }
  void setAdPlaying(bool playing) { _adPlaying = playing; }

 private:
  bool _adPlaying = false;
};

}  // namespace match
