/*
 * Runs one showing of a score: start() puts it into its container, lifts and fades it, and
 * finish() takes it off and gives it back to the pool. Container, place and text must be set
 * before start(), which does nothing once the container or the pool is gone.
 */
#include "view/effect/FloatUpText.h"

#include "assets/Fonts.h"
#include "config/GameConfig.h"
#include "view/effect/FloatUpTextPool.h"

namespace match {

FloatUpText::FloatUpText(FloatUpTextPool& pool)
    : TextField(GameConfig::BLOCK_SIZE, GameConfig::BLOCK_SIZE, {},
                std::string(Fonts::Digits_Size42_ColorWhite_StrokeBrown_FixedWidth)),
      _pool(&pool) {
  setAutoScale(true);
  setTouchable(false);
}

void FloatUpText::start() {
  // Gone before new pieces come to rest in its place.
  constexpr double TIME = 0.7, FADE = 0.25;
  if (!container || !_pool) return;
  container->addChild(this);
  rt::Tweens& tweens = _pool->tweens();
  tweens.tween(*this, TIME).by("y", yOffset);
  // It fades from 0.3 s to 0.55 s, so it is unseen when finish() comes at 0.7 s.
  tweens.tween(*this, FADE).delay(TIME - 1.6 * FADE).to("alpha", 0);
  tweens.after(TIME, *this, [this] { finish(); });
}

void FloatUpText::finish() {
  // Leaving the parent may drop the last reference, since the pool gave up its own when it lent
  // the text.
  const rt::Ref<FloatUpText> keep(this);
  removeFromParent();
  if (_pool) _pool->recycle(*this);
}

void FloatUpText::reset() {
  container = nullptr;
  setPosition(0, 0);
  setText("");
  setAlpha(1);
}

}  // namespace match
