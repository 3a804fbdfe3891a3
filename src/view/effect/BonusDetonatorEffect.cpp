/*
 * Plays the bell that announces the detonation of the bonus pieces. The bell appears above the
 * middle of the board and swings; at its stroke rays and a glow burst from the middle, and waves
 * run off to both sides. The pictures are tables of timed steps, and the waves wait on a timer
 * that pauses with the engine's other pausable ones.
 */
#include "view/effect/BonusDetonatorEffect.h"

#include "assets/Sounds.h"
#include "model/Board.h"
#include "runtime/stage/Quad.h"
#include "view/GameView.h"
#include "view/effect/EffectPicture.h"

namespace match {
namespace {

// Shared by the rays, the glow and the timer of the waves, so that they stay together when it
// changes.
constexpr double STROKE = 1.5;
constexpr double SCALE = 1.5;

using Steps = std::vector<EffectPicture::Step>;
// Each swing starts when the last one ends: 0.9, then 0.9 + 0.4 = 1.3, then 1.3 + 0.25 = 1.55. The
// stroke at 1.5 falls into the third. Fading starts at 1.9, just before the bell is at rest.
const EffectPicture BELL = {"bonusDetonatorPS",
                            SCALE,
                            SCALE,
                            0,
                            0.1,
                            Steps{{0, 0.4, {{"alpha", 1}}, rt::Ease::cubicIn},
                                  {0, 0.9, {{"rotation", 0.9}}, rt::Ease::cubicInOut},
                                  {0.9, 0.4, {{"rotation", -0.7}}, rt::Ease::cubicIn},
                                  {1.3, 0.25, {{"rotation", 0.3}}, rt::Ease::cubicOut},
                                  {1.55, 0.4, {{"rotation", 0}}, rt::Ease::sineInOut},
                                  {1.9, 0.2, {{"alpha", 0}}}}};
const EffectPicture RAYS = {"bonusDetonatorRaysPS",
                            0,
                            0,
                            0.46,
                            0.5,
                            Steps{{STROKE, 1.5, {{"rotation", 3 * M_PI}}, rt::Ease::cubicOut},
                                  {STROKE, 0.3, {{"scale", 5}}, rt::Ease::cubicIn},
                                  {STROKE + 0.3, 0.8, {{"alpha", 0}}}}};
// Starts 0.15 after the rays and fades from 1.95, when it has its full size.
const EffectPicture GLOW = {
    "whiteFlashPS",
    0,
    0,
    1,
    0.5,
    Steps{{STROKE + 0.15, 0.3, {{"scale", 6}}, rt::Ease::cubicIn}, {STROKE + 0.45, 0.6, {{"alpha", 0}}}}};

// To both sides, the second one further.
void soundWaves(ViewServices& services, rt::Point bell) {
  for (const int side : {1, -1}) {
    for (const double way : {50, 90}) {
      // With the bell at 300, the waves on the right start at 410 and end at 460 and 500; those on
      // the left start at 190 and end at 140 and 100. The negative scale mirrors the left ones.
      const double x = bell.x + side * 110;
      const EffectPicture wave = {
          "reverbPS", 0.7 * side, 0.7, 1, 0.5, Steps{{0, 1, {{"x", x + side * way}, {"alpha", 0}}}}};
      wave.show(services, {x, bell.y + 90});
    }
  }
}

}  // namespace

void BonusDetonatorEffect::start(ViewServices& services) {
  if (!services.view || !services.view->board()) return;
  const Board& board = *services.view->board();
  // HALF is half a cell, so the count of cells times HALF is the middle.
  const rt::Point middle = {board.width() * GameSprite::HALF, board.height() * GameSprite::HALF};
  const rt::Point rope = {middle.x, middle.y - 130};
  Sounds::playSound(Sounds::SOUND_BOOSTER_BELL);
  EffectPicture::Manner golden;
  golden.color = 0xFFD23E;
  RAYS.show(services, middle, golden);
  const rt::Ref<rt::DisplayObject> bell = BELL.show(services, rope);
  // The timer is tied to the bell, and without a bell there are no waves. The position is copied,
  // but the services are held by reference and must outlive the wait.
  if (bell) services.engine.pausable.after(STROKE, *bell, [&services, rope] { soundWaves(services, rope); });
  GLOW.show(services, middle);
}

}  // namespace match
