#pragma once

#include "features/ads/VideoGift.h"

namespace match {

class AdFeatureManager;
class LevelDef;
class PopUpBoosts;

// The present in the popup before a level: a booster for it, which is chosen as soon as the video was seen. A
// popup that is built anew meanwhile shows it again.
class PregameVideo : public VideoGift {
 public:
  PregameVideo(AdFeatureManager& ads, PopUpBoosts& boosts, std::string reward);
  // None when there is nothing to offer. With `isAgain` it is the same offer as before.
  static rt::Ref<PregameVideo> offer(const LevelDef& level, PopUpBoosts& boosts, bool isAgain);

 protected:
  void onCreated() override;

 private:
  void play();
  void give();

  AdFeatureManager& _ads;
  const rt::Weak<PopUpBoosts> _boosts;
  const std::string _reward;
};

}  // namespace match
