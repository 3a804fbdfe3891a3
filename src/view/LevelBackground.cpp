#include "view/LevelBackground.h"

#include "config/GameConfig.h"

namespace match {

std::string LevelBackground::getBackgroundName(const LevelDef*, bool, bool) {
  return std::string(GameConfig::DEFAULT_GAME_BACKGROUND);
}

rt::Ref<rt::Texture> LevelBackground::getBG(ViewServices& services, const LevelDef* level) {
  return services.texture(getBackgroundName(level));
}

void LevelBackground::fit(rt::Image&, const rt::Rect&, double, double) {}

}  // namespace match
