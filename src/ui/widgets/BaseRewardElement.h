#pragma once

#include "runtime/stage/Image.h"
#include "ui/BaseUiElement.h"
#include "ui/text/VSTextField.h"

namespace match {

// A tile with one reward: what it is, and how much of it or for how long.
class BaseRewardElement : public BaseUiElement {
 public:
  // `rewardAsset` is the picture of a reward that has none of its own. Unlimited lives count in milliseconds,
  // the other timed rewards in seconds.
  explicit BaseRewardElement(std::string rewardName = {}, int rewardAmount = 0, std::string rewardAsset = {});
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // "45 min", "1.5 h": for how long something is given, in seconds.
  static std::string duration(int seconds);

  // Around the picture, hidden at first; whoever shows the tile may want them.
  rt::Ref<rt::Image> _rewardGlow, _rewardBg, _rewardTexture, _redCross;
  rt::Ref<rt::TextField> _rewardCount;
};

}  // namespace match
