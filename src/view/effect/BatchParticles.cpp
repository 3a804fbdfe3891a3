#include "view/effect/BatchParticles.h"

#include <algorithm>

#include "view/GameView.h"

namespace match {
namespace {

using Color = rt::ParticleSettings::Color;
using Type = GameObjectType;

// Of the stars that a piece bursts into, and how far they stray from it; in the order of MATCH_COLORS.
struct StarColor {
  Color color, variance;
};
constexpr StarColor STAR_COLORS[MATCH_COLOR_COUNT] = {{{1, 0, 0}, {0.75, 0, 0, 0}},
                                                      {{0, 1, 0}, {0, 0.75, 0, 0}},
                                                      {{0, 0, 1}, {0, 0, 0.75, 0}},
                                                      {{1, 1, 0}, {0.5, 0.5, 0, 0}},
                                                      {{0.65, 0.15, 0.8}, {0.2, 0.2, 0.2, 0}},
                                                      {{1, 0.65, 0}, {0.5, 0.25, 0, 0}}};

void setRgb(Color& color, const Color& rgb) {
  color = {rgb.red, rgb.green, rgb.blue, color.alpha};
}

int indexOf(MatchColor color) {
  return static_cast<int>(color) - static_cast<int>(MatchColor::RED);
}

}  // namespace

struct BatchParticles::Row {
  std::string_view emitter, texture;
  double seconds = 0.01;
  double rate = 1300;  // 0 as the emitter has it
};
const BatchParticles::Row BatchParticles::ROWS[] = {
    {"starsRandomPS", "starSharpPS", 0.03, 0},
    {"starsRandomPS", "starSharpPS", 0.03, 0},
    {"starsRandomPS", "starSharpPS", 0.03, 0},
    {"starsRandomPS", "starSharpPS", 0.03, 0},
    {"starsRandomPS", "starSharpPS", 0.03, 0},
    {"starsRandomPS", "starSharpPS", 0.03, 0},
    {"starsRandomPS", "starSharpPS", 0.03, 0},
    {"dotsPS", "starFlashPS", 0.03, 500},
    {"blockerBreakPS", "tartPS"},
    {"blockerBreakPS", "blockerButterPS"},
    {"blockerBreakPS", "blockerMarshmallowPS"},
    {"blockerBreakPS", "blockerCageWhitePS"},
    {"blockerBreakPS", "blockerRedRockCandyPS"},
    {"blockerBreakPS", "blockerGreenRockCandyPS"},
    {"blockerBreakPS", "blockerBlueRockCandyPS"},
    {"blockerBreakPS", "blockerYellowRockCandyPS"},
    {"blockerBreakPS", "blockerPurpleRockCandyPS"},
    {"blockerBreakPS", "blockerOrangeRockCandyPS"},
    {"gatePS", "gatePS", 0.1},
    {"gateSmokePS", "gateSmokePS", 0.1},
    {"keyPS", "keyPS", 0.1},
    {"starsPopupPS_pex", "dust", 0.5, 0},
    {"sparklePS", "whiteFlashCrossPS", 1, 0},
    {"sparklePS", "whiteFlashCrossPS", 0.5, 0},
};

void BatchParticles::build(Batch batch) {
  const Row& row = ROWS[batch];
  Shared& shared = _shared[batch];
  shared.system =
      rt::make<rt::ParticleSystem>(_services.assets.getPex(row.emitter), _services.texture(row.texture));
  rt::ParticleSettings& settings = shared.system->settings();
  if (row.rate > 0) settings.emissionRate = row.rate;
  if (batch == STARS) {
    setRgb(settings.startColorVariance, {0.3, 0.3, 0.3});
    setRgb(settings.endColorVariance, {0.5, 0.5, 0.5});
  } else if (batch < DOTS) {
    const StarColor& preset = STAR_COLORS[batch - COLOR_STARS];
    for (Color* color : {&settings.startColor, &settings.endColor}) setRgb(*color, preset.color);
    for (Color* color : {&settings.startColorVariance, &settings.endColorVariance})
      setRgb(*color, preset.variance);
  }
  shared.maxParticles = settings.maxParticles;
  adjustMaxParticleNumber(batch);
}

rt::ParticleSystem* BatchParticles::get(Batch batch) {
  if (!_services.view) return nullptr;
  rt::Ref<rt::ParticleSystem>& system = _shared[batch].system;
  if (!system || system->isDisposed()) build(batch);
  if (!system->parent()) {
    _services.engine.frames.add(*system);
    _services.view->container().addChild(system);
  }
  return system.get();
}

void BatchParticles::burst(Batch batch, rt::Point place) {
  if (rt::ParticleSystem* system = get(batch)) system->start(ROWS[batch].seconds, place);
}

void BatchParticles::burst(const GameSprite& sprite) {
  const GameObject* piece = sprite.model();
  const Animation* request = sprite.animation();
  if (!piece || !request) return;
  const rt::Point place = {sprite.x(), sprite.y()};
  const int color = isMatchColor(piece->color()) ? indexOf(piece->color()) : -1;

  if (request->type == AnimationType::BREAK_MODIFIER && request->modifierType == Type::CAGE)
    burst(CAGE, place);
  if (request->type == AnimationType::ALPHA && piece->type() == Type::GATE) {
    burst(GATE, place);
    burst(GATE_DUST, place);
  }
  if (request->type == AnimationType::ALPHA && piece->type() == Type::KEY) burst(KEY, place);
  if (request->type != AnimationType::SHRINK && request->type != AnimationType::NONE) return;

  switch (piece->type()) {
    case Type::CHOCOLATE_CARAMEL:
    case Type::BROWNIE_PLATE:
    case Type::LAVA_CAKE:
    case Type::SUGAR:
      return burst(SUGAR, place);
    case Type::BUTTER:
      return burst(BUTTER, place);
    case Type::CHOCOLATE_CHIP:
    case Type::MARSHMALLOW:
      return burst(MARSHMALLOW, place);
    case Type::ROCK_CANDY:
    case Type::FALLING_ROCK_CANDY:
      if (color >= 0) burst(static_cast<Batch>(ROCK_CANDY + color), place);
      return;
    default:
      if (!sprite.circleEffectOn) return;
      burst(color >= 0 ? static_cast<Batch>(COLOR_STARS + color) : STARS, place);
      burst(DOTS, place);
  }
}

void BatchParticles::clear() {
  for (Shared& shared : _shared) {
    if (shared.system) shared.system->stop(true);
  }
}

void BatchParticles::dispose() {
  for (Shared& shared : _shared) {
    if (shared.system) shared.system->removeFromParent(true);
    shared.system = nullptr;
  }
}

void BatchParticles::adjustMaxParticleNumbers(double scaleNumber, bool forceActualNumber) {
  _scaleNumber = scaleNumber;
  _forceActualNumber = forceActualNumber;
  for (int batch = 0; batch < COUNT; ++batch) adjustMaxParticleNumber(static_cast<Batch>(batch));
}

void BatchParticles::adjustMaxParticleNumber(Batch batch) {
  const Shared& shared = _shared[batch];
  if (!shared.system || (batch >= COLOR_STARS && batch < DOTS)) return;
  const double number = _forceActualNumber ? _scaleNumber : shared.maxParticles * _scaleNumber;
  shared.system->settings().maxParticles = std::max(static_cast<int>(number), 1);
}

}  // namespace match
