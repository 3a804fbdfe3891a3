#pragma once

#include <string>
#include <string_view>

#include "runtime/stage/Container.h"
#include "runtime/stage/Image.h"

namespace match {

class SeasonPassManager;
struct SeasonReward;

// The pictures of a season that several of its popups show. What it restores is drawn three times with the
// same lines: broken, mended, and as the pass completes it.
struct SeasonPassArt {
  // In the place of the container's "placeholder": as high, and in its middle. "objectFreeName" and its kin
  // say which.
  static rt::Ref<rt::Image> setSeasonObject(rt::Container& container, std::string_view look);
  // As far as it's restored, the rest as it was. `before` the last milestone was reached, or now.
  static rt::Ref<rt::Container> setSeasonObjectFillBar(rt::Container& container, bool before = false);
  // From 0 to 1.
  static double restoredPart(const SeasonPassManager& season, bool before);

  // The chest with a part of a costume, once it's claimed.
  static constexpr std::string_view OPEN_CHEST = "mapChest2open";
  // Not for costumes: these have a CostumePicture.
  static std::string getTextureName(std::string_view rewardName, std::string_view rewardAsset);
  // "3", "30 min", "2 h".
  static std::string getAmountText(std::string_view rewardName, int amount);
  // What the pass gives, from "storeSeasonPassConfig", onto the container's children.
  static void setStoreRewards(const rt::Container& rewards);
};

}  // namespace match
