/*
 * Shows words that bounce in at the middle, stay a moment and fade, with a burst of light and
 * confetti behind them if wanted. init makes the words and starts the whole show through animate,
 * which also sets the timer that closes the popup. The countdown of BaseSlider isn't used, because
 * onDisplay does nothing here. Subclasses change only what makeWords returns and the effects they
 * pass in.
 */
#include "ui/popup/TextSlider.h"

#include <algorithm>

#include "app/display/DisplayUtils.h"
#include "assets/ParticleName.h"
#include "runtime/effects/ParticleSystem.h"

namespace match {
namespace {

// Whoever plays goes on under the words.
rt::Ref<rt::DisplayObject> noOverlay() {
  // Not touchable, so that taps reach what lies below.
  const rt::Ref<rt::DisplayObject> overlay = VSPopUpManager::clearOverlay();
  overlay->setTouchable(false);
  return overlay;
}

}  // namespace

TextSlider::TextSlider(rt::Ref<rt::Texture> texture, bool playEffects) : TextSlider(playEffects, {}) {
  // A constructor that delegates can't initialise members as well, so the texture is set in the
  // body.
  _texture = std::move(texture);
}

void TextSlider::displayPopUp(Callback actionCallback, TweenMotion tweenMotion, Overlay, bool pause) {
  // The caller's overlay is ignored, whatever it is.
  BaseSlider::displayPopUp(std::move(actionCallback), std::move(tweenMotion), &noOverlay, pause);
}

void TextSlider::init(bool) {
  // The base init isn't called, so the listeners are set up here.
  initListeners();
  _words = makeWords();
  _words->setTouchable(false);
  DisplayUtils::movePivotToCenter(*_words);
  _words->setY(LayoutUtils::stageHeight() * _place);
  addChild(_words);
  centerPopUp();
  animate();
}

void TextSlider::centerPopUp() {
  // A resize may come before init has made the words. Only x follows the stage; y is set once, in
  // init.
  if (_words) _words->setX(LayoutUtils::stageWidth() / 2);
}

void TextSlider::animate() {
  constexpr double GROWS = 0.8, STAYS = 1.2, FADES = 0.15;
  if (_playEffects) {
    static constexpr double COLORS[][3] = {{1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 1}};
    UiKit::tweens().after(0.04, *this, [this] { burst(); });
    UiKit::tweens().after(0.05, *this, [this] {
      // Five colours, 75 apart, spread evenly about the words: -150, -75, 0, 75 and 150.
      double offset = -150;
      for (const auto& [red, green, blue] : COLORS) {
        confetti(offset, red, green, blue);
        offset += 75;
      }
    });
  }
  // Both start from nothing, since the tweens below name only where they end.
  _words->setAlpha(0);
  _words->setScale(0);
  UiKit::tweens().tween(*_words, GROWS).ease(rt::Ease::bounceOut).to("alpha", 1).to("scale", _scale);
  // The words only ever rise as they fade: from y 700 they go up to 400, from 300 they stay where
  // they are.
  UiKit::tweens().tween(*_words, FADES).delay(STAYS).to("alpha", 0).to("y", std::min(400.0, _words->y()));
  // Comes at 1.35 seconds, when the fade has ended. The words can't be seen any more, so no
  // closing motion is needed.
  UiKit::tweens().after(STAYS + FADES, *this, [this] { closePopUp({}, NoTween); });
}

void TextSlider::addBelow(const rt::Ref<rt::DisplayObject>& object, double offset) {
  object->setTouchable(false);
  object->setPosition(_words->x() + offset, _words->y());
  // Index 0 puts each effect behind all that is there already, so the words stay on top.
  addChildAt(object, 0);
}

void TextSlider::burst() {
  const auto light = rt::make<rt::Image>(_assetManager.getTexture(ParticleName::bigBang0PS));
  DisplayUtils::movePivotToCenter(*light);
  light->setAlpha(0.85);
  light->setScale(0.05);
  addBelow(light);
  UiKit::tweens().tween(*light, 2).to("rotation", -1);
  UiKit::tweens().tween(*light, 0.4).to("scale", 0.75);
  // Waits until 0.41 seconds, just after the growth of 0.4 has ended, so that two tweens don't
  // pull at the scale together.
  UiKit::tweens().tween(*light, 0.45).delay(0.41).to("scale", 0.3).to("alpha", 0).then([light] {
    light->removeFromParent(true);
  });
}

void TextSlider::confetti(double offset, double red, double green, double blue) {
  const struct {
    std::string_view emitter;
    double rate, seconds, scale;
  } stages[] = {{ParticleName::confettiExplodePS, 200, 0.4, 1.4},
                {ParticleName::confettiFallPS, 300, 0.1, _effects.fallScale}};
  for (const auto& stage : stages) {
    const auto system = rt::make<rt::ParticleSystem>(_assetManager.getPex(stage.emitter),
                                                     _assetManager.getTexture(ParticleName::confetti));
    rt::ParticleSettings& settings = system->settings();
    settings.startColor = settings.endColor = {red, green, blue, 0.8};
    settings.startColorVariance = settings.endColorVariance = {0.5, 0.5, 0.5, 0};
    settings.emitterVariance = {75, 50};
    settings.emissionRate = stage.rate;
    // True for the first of the two stages only; the falling confetti keeps the sizes from its own
    // emitter file.
    if (&stage == stages) settings.startSize.value = 15, settings.endSize.value = 7;
    system->setScale(stage.scale);
    addBelow(system, offset);
    UiKit::instance().engine.frames.add(*system);
    system->start(stage.seconds);
  }
  const auto ring = rt::make<rt::Image>(_assetManager.getTexture(ParticleName::circlePS));
  DisplayUtils::movePivotToCenter(*ring);
  ring->setAlpha(0.4);
  ring->setScale(0);
  // No offset here, so the rings of all the colours lie on one another behind the middle of the
  // words.
  addBelow(ring);
  UiKit::tweens().tween(*ring, 0.4).to("scaleX", _effects.ringScaleX).to("scaleY", 2.7);
  // The ring is full size at 0.4 seconds, stands until 0.8, and is removed when it has faded at
  // 1.0.
  UiKit::tweens().tween(*ring, 0.2).delay(0.8).to("alpha", 0).then([ring] { ring->removeFromParent(true); });
}

}  // namespace match
