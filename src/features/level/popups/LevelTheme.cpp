/*
 * Decides whether a level gets the hard look and applies it to holders with a "basic" and a "hard"
 * child. align() and spanStage() correct positions and widths after a layout is built, show()
 * picks the visible child, and glow() adds sparks and a pulse to the hard one.
 */
#include "features/level/popups/LevelTheme.h"

#include "app/display/DisplayUtils.h"
#include "assets/ParticleName.h"
#include "config/GameConfig.h"
#include "features/Singleton.h"
#include "ui/layout/LayoutUtils.h"
#include "view/ViewServices.h"

namespace match {

bool LevelTheme::isHard(const LevelDef* level) {
  return level && GameConfig::HARD_STYLE_ENABLED && level->hard();
}

void LevelTheme::align(rt::Container& tree, const rt::Container& holder) {
  // Copied first, because the holder may itself be a child of the tree and would move during the
  // loop. With the holder at (-20, -30), a child at (0, 0) goes to (20, 30) and the holder to (0,
  // 0).
  const double x = holder.x(), y = holder.y();
  for (int i = 0; i < tree.childCount(); ++i) {
    rt::DisplayObject& child = *tree.childAt(i);
    child.setPosition(child.x() - x, child.y() - y);
  }
}

void LevelTheme::spanStage(const rt::Container& holder, double scale) {
  const double width = LayoutUtils::stageWidth() / scale;
  for (const char* look : {"basic", "hard"}) {
    const auto* theme = holder.child<rt::Container>(look);
    rt::DisplayObject* band = theme && theme->childCount() > 0 ? theme->childAt(0) : nullptr;
    // Bands are widened but never narrowed.
    if (!band || band->width() >= width) continue;
    // The middle is taken before the width changes, then the band is shifted by however far its
    // middle moved.
    const double middle = band->bounds().centre().x;
    band->setWidth(width);
    band->setX(band->x() + middle - band->bounds().centre().x);
  }
}

void LevelTheme::show(bool isHard, std::initializer_list<rt::Container*> holders) {
  for (const rt::Container* holder : holders) DisplayUtils::showOnly(*holder, isHard ? "hard" : "basic");
}

void LevelTheme::glow(rt::Container& holder, double sparkSize) {
  auto* light = holder.child<rt::Container>("hard");
  if (!light || !GameConfig::HARD_LEVEL_EFFECTS) return;
  const rt::Rect box = light->bounds(light);
  ViewServices& services = *Singleton::instance().viewServices();
  const std::string name = AnimationToolkit::animId();
  services.toolkit->addSpriteParticleFlow(
      name, *light, {.emitter = ParticleName::verticalFlowPS, .texture = ParticleName::simple, .scale = 0.5});
  if (rt::ParticleSystem* sparks = services.toolkit->getParticle(name)) {
    AnimationToolkit::setParticlesColor(*sparks, *name2RGB(MatchColor::RED));
    rt::ParticleSettings& settings = sparks->settings();
    // For a box 100 high the sparks spread by 75 vertically, and their y is lowered by 10 below.
    settings.emitterVariance = {box.width, 0.75 * box.height};
    settings.maxParticles = 250;
    settings.startSize.value *= sparkSize;
    settings.endSize.value *= sparkSize;
    settings.lifespan.value = 0.5;
    sparks->setY(sparks->y() - 0.1 * box.height);
  }
  // The pulse does not depend on the sparks having been found.
  services.animationFactory->alphaPulse({.fade = light}, 4, 1, 0.55);
}

}  // namespace match
