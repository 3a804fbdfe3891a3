#pragma once

#include <functional>
#include <string>

#include "model/level/LevelDef.h"
#include "runtime/render/Texture.h"
#include "runtime/stage/Image.h"
#include "view/ViewServices.h"

namespace match {

// The picture behind a level, by its episode. It covers a square as large as the stage's longer side, from
// the upper left corner.
struct LevelBackground {
  // What the running live event shows behind its levels; none has a picture of its own before there is one.
  static inline std::function<std::string()> currentLevelBackgroundName;

  // Of the texture, or of the scene that holds it; `getDefault` gives what stands in when it is missing.
  static std::string getBackgroundName(const LevelDef* level, bool forScene = false, bool getDefault = false);
  static rt::Ref<rt::Texture> getBG(ViewServices& services, const LevelDef* level);
  // Makes the image cover the stage, cut to its shape.
  static void fit(rt::Image& image, double stageWidth, double stageHeight);
  // Where on the picture, 0 to 1, a point of the stage lies.
  static rt::Point placeBehind(rt::Point point, double stageWidth, double stageHeight);
};

}  // namespace match
