/*
 * Runs the particle systems that the whole board shares. burst() for a sprite picks batches by its
 * animation request and its piece, get() builds a system or puts it on the board if need be, and
 * starting it at a place sends out the bits. The table ROWS says what each system is made of, and
 * limits on particle numbers are remembered, so that they also hold for systems built later.
 */
#include "view/effect/BatchParticles.h"

#include <algorithm>

#include "assets/ParticleName.h"
#include "view/GameView.h"

namespace match {
namespace {

using Color = rt::ParticleSettings::Color;
using Name = ParticleName;
using Type = GameObjectType;

// Stars are drawn in white. They are brighter than the piece that they come from, and no two quite alike.
void tint(rt::ParticleSettings& settings, uint32_t color) {
  constexpr double LIGHT = 0.2, STRAY = 0.15;
  // Lifts each channel into the range 0.2 to 1: 0 gives 0.2, 128 about 0.6 and 255 gives 1. The
  // shift binds tighter than the mask.
  auto lighter = [color](int shift) { return LIGHT + (1 - LIGHT) * (color >> shift & 255) / 255; };
  for (Color* part : {&settings.startColor, &settings.endColor})
    *part = {lighter(16), lighter(8), lighter(0), part->alpha};
  // Alpha doesn't vary, so the emitter's fading stays as it is.
  settings.startColorVariance = settings.endColorVariance = {STRAY, STRAY, STRAY, 0};
}

int indexOf(MatchColor color) {
  // Counts from RED, and relies on the match colours following one another in the order of
  // MATCH_COLORS. Callers check isMatchColor() first.
  return static_cast<int>(color) - static_cast<int>(MatchColor::RED);
}

struct Row {
  std::string_view emitter, texture;
  double seconds = 0.01;
  double rate = 1300;  // 0 as the emitter has it
};
// Found by the number of the batch, so the rows must keep the order of the enum up to COLOR_STARS,
// with one shard row for each match colour. A new batch needs its row in the same place.
constexpr Row ROWS[] = {
    {Name::starsRandomPS_pex, Name::starSharpPS, 0.03, 0},
    {Name::dotsPS, Name::starFlashPS, 0.03, 500},
    {Name::blockerBreakPS, Name::tartPS},
    {Name::blockerBreakPS, Name::blockerButterPS},
    {Name::blockerBreakPS, Name::blockerMarshmallowPS},
    {Name::blockerBreakPS, Name::blockerCageWhitePS},
    {Name::blockerBreakPS, Name::blockerRedRockCandyPS},
    {Name::blockerBreakPS, Name::blockerGreenRockCandyPS},
    {Name::blockerBreakPS, Name::blockerBlueRockCandyPS},
    {Name::blockerBreakPS, Name::blockerYellowRockCandyPS},
    {Name::blockerBreakPS, Name::blockerPurpleRockCandyPS},
    {Name::blockerBreakPS, Name::blockerOrangeRockCandyPS},
    {Name::gatePS, Name::gatePS, 0.1},
    {Name::gateSmokePS, Name::gateSmokePS, 0.1},
    {Name::keyPS, Name::keyPS, 0.1},
    {Name::smokeExplodePS, Name::dust, 0.5, 27},
    {Name::sparklePS_pex, Name::whiteFlashCrossPS, 1, 0},
    {Name::sparklePS_pex, Name::whiteFlashCrossPS, 0.5, 0},
};

const Row& rowOf(BatchParticles::Batch batch) {
  // Coloured stars have no rows: they use that of STARS and are tinted in build().
  return ROWS[batch < BatchParticles::COLOR_STARS ? batch : BatchParticles::STARS];
}

}  // namespace

void BatchParticles::build(Batch batch) {
  const Row& row = rowOf(batch);
  Shared& shared = _shared[batch];
  shared.system =
      rt::make<rt::ParticleSystem>(_services.assets.getPex(row.emitter), _services.texture(row.texture));
  shared.system->setName(std::string(row.texture));
  rt::ParticleSettings& settings = shared.system->settings();
  if (row.rate > 0) settings.emissionRate = row.rate;
  if (batch >= COLOR_STARS) tint(settings, name2Color(MATCH_COLORS[batch - COLOR_STARS]));
  // The original limit is kept before it is adjusted. Every adjustment starts from it, so that two
  // halvings in a row of 200 give 100 and not 50.
  shared.maxParticles = settings.maxParticles;
  adjustMaxParticleNumber(batch);
}

rt::ParticleSystem* BatchParticles::get(Batch batch) {
  if (!_services.view) return nullptr;
  // A reference into _shared, so the system that build() stores there is seen below.
  rt::Ref<rt::ParticleSystem>& system = _shared[batch].system;
  if (!system || system->isDisposed()) build(batch);
  // A system without a parent is new or has been taken off; it needs both the frame updates and a
  // place in the view.
  if (!system->parent()) {
    _services.engine.frames.add(*system);
    _services.view->container().addChild(system);
  }
  return system.get();
}

void BatchParticles::burst(Batch batch, rt::Point place) {
  if (rt::ParticleSystem* system = get(batch)) system->start(rowOf(batch).seconds, place);
}

void BatchParticles::burst(const GameSprite& sprite) {
  const GameObject* piece = sprite.model();
  const Animation* request = sprite.animation();
  if (!piece || !request) return;
  const rt::Point place = {sprite.x(), sprite.y()};
  const int color = isMatchColor(piece->color()) ? indexOf(piece->color()) : -1;

  // This and the two requests below add to the bursts; the test after them then ends the method
  // for these requests, as they leave the piece's own batch alone.
  if (request->type == AnimationType::BREAK_MODIFIER && request->modifierType == Type::CAGE)
    burst(CAGE, place);
  if (request->type == AnimationType::ALPHA && piece->type() == Type::GATE) {
    burst(GATE, place);
    burst(GATE_DUST, place);
  }
  if (request->type == AnimationType::ALPHA && piece->type() == Type::KEY) burst(KEY, place);
  // Only these two requests send out what the piece itself is made of.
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
      // The shards lie in the order of the colours: index 2 is the third batch from ROCK_CANDY. A
      // piece without a match colour has none.
      if (color >= 0) burst(static_cast<Batch>(ROCK_CANDY + color), place);
      return;
    default:
      // Other pieces give stars, white if they have no match colour, and dots, but only if the
      // sprite asks for it.
      if (!sprite.circleEffectOn) return;
      burst(color >= 0 ? static_cast<Batch>(COLOR_STARS + color) : STARS, place);
      burst(DOTS, place);
  }
}

void BatchParticles::clear() {
  for (Shared& shared : _shared) {
    if (shared.system) shared.system->removeFromParent(true);
    // With the reference gone, the next get() builds a new system for the board that is there
    // then.
    shared.system = nullptr;
  }
}

void BatchParticles::adjustMaxParticleNumbers(double scaleNumber, bool forceActualNumber) {
  // Stored for build() as well, as many batches may not exist yet.
  _scaleNumber = scaleNumber;
  _forceActualNumber = forceActualNumber;
  for (int batch = 0; batch < COUNT; ++batch) adjustMaxParticleNumber(static_cast<Batch>(batch));
}

void BatchParticles::adjustMaxParticleNumber(Batch batch) {
  const Shared& shared = _shared[batch];
  if (!shared.system || batch >= COLOR_STARS) return;
  // With a limit of 200 and a number of 0.25 this gives 50 as a share, but 0 as an actual number,
  // which the next line raises to 1.
  const double number = _forceActualNumber ? _scaleNumber : shared.maxParticles * _scaleNumber;
  shared.system->settings().maxParticles = std::max(static_cast<int>(number), 1);
}

}  // namespace match
