#pragma once

#include <string>

#include "model/level/LevelDef.h"
#include "runtime/render/Texture.h"
#include "runtime/stage/Image.h"
#include "view/ViewServices.h"

namespace match {

// The picture behind a level, by its episode. It covers a square as large as the stage's longer side, from
// the upper left corner.
struct LevelBackground {
  // Of the texture, or of the scene that holds it; `getDefault` gives what stands in when it is missing.
  static std::string getBackgroundName(const LevelDef* level, bool forScene = false, bool getDefault = false);
  static rt::Ref<rt::Texture> getBG(ViewServices& services, const LevelDef* level);
  // Lets the image show the part of the background that lies behind that part of the stage.
  static void fit(rt::Image& image, const rt::Rect& place, double stageWidth, double stageHeight);
};

}  // namespace match
