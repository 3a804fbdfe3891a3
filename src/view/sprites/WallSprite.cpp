#include "view/sprites/WallSprite.h"

#include <numbers>

#include "assets/ParticleName.h"

namespace match {
namespace {

// Two pictures do for the four sides, so that all are lit from above. The middles of the bars.
constexpr struct {
  Direction side;
  std::string_view texture;
  double x, y;
  bool lies;
} BARS[] = {
    {Direction::W, "grid_blocker", 0, GameSprite::HALF, false},
    {Direction::N, "grid_blocker", GameSprite::HALF, 0, true},
    {Direction::E, "grid_blocker_mirror", GameSprite::CELL, GameSprite::HALF, false},
    {Direction::S, "grid_blocker_mirror", GameSprite::HALF, GameSprite::CELL, true},
};

// Orange scraps and light would pass for red on a bar. Level makers see grey where any colour may come, and
// a darker grey for the level's own.
uint32_t tintOf(const GameObject& wall) {
  const MatchColor color = wall.color();
  if (isMatchColor(color)) return color == MatchColor::ORANGE ? 0xFFA514 : name2Color(color);
  if (wall.type() != GameObjectType::COLORWALL) return 0xFFFFFF;
  return color == MatchColor::RANDOM ? 0x505050 : 0xA0A0A0;
}

}  // namespace

void WallSprite::setSprite() {
  const auto bars = rt::make<rt::Container>();
  const uint32_t sidesBefore = std::exchange(_seenSides, 0);
  for (const auto& bar : BARS) {
    const uint32_t bit = 1U << static_cast<int>(bar.side);
    if (!model()->closes(bar.side)) {
      if (sidesBefore & bit) showFall({x() - HALF + bar.x, y() - HALF + bar.y});
      continue;
    }
    _seenSides |= bit;
    const rt::Ref<rt::Texture> look = texture(bar.texture);
    if (!look) continue;
    const auto image = rt::make<rt::Image>(look);
    image->setPivot(image->ownWidth() / 2, image->ownHeight() / 2);
    image->setPosition(bar.x, bar.y);
    if (bar.lies) image->setRotation(std::numbers::pi / 2);
    image->setColor(tintOf(*model()));
    bars->addChild(image);
  }
  show(bars);
}

void WallSprite::showFall(rt::Point place) const {
  const std::string name = burst({.emitter = ParticleName::confettiExplodePS,
                                  .texture = ParticleName::confetti,
                                  .scale = 0.7,
                                  .duration = 0.3},
                                 place);
  rt::ParticleSystem* scraps = _services.toolkit->getParticle(name);
  const ColorTint* tint = name2RGB(model()->color());
  if (scraps && tint) AnimationToolkit::setParticlesColor(*scraps, *tint);
}

}  // namespace match
