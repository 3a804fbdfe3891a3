#include "features/map/Pomo.h"

#include "animation/MotionSteps.h"
#include "app/NotificationType.h"
#include "app/display/DisplayUtils.h"
#include "assets/Layouts.h"
#include "assets/Sounds.h"
#include "config/GameConfig.h"
#include "features/Singleton.h"
#include "features/map/MapElement.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "runtime/effects/ParticleSystem.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

constexpr double DEGREE = M_PI / 180;
// After its arrival the stop springs open below it.
constexpr double SPRINGS_OPEN = 0.72;
const std::string BLINK = "blinkAnimation", PULSE = "pomoPulse";

const GameQuestions& questions() {
  return Singleton::instance().questions();
}

}  // namespace

const rt::Class& Pomo::type() {
  static const rt::Class& type =
      rt::Class::define<Pomo>("match.Pomo", BaseUiElement::type())
          .fields<&Pomo::_pomoSombrero1, &Pomo::_pomoSombrero2, &Pomo::_pomoSombrero3,
                  &Pomo::_pomoSombreroFiesta, &Pomo::_pomoMustache, &Pomo::_pomoMouth, &Pomo::_pomoMouthSad,
                  &Pomo::_pomoGlow, &Pomo::_pomoEyes, &Pomo::_pomoEyelid_0, &Pomo::_pomoEyelid_1,
                  &Pomo::_eyeGrp>();
  return type;
}
RT_CLASS(Pomo)
USES_LAYOUT(Pomo, "MapPomo", "Costumes")

Pomo::Pomo(std::string eventPomo)
    : _eventPomo(std::move(eventPomo)),
      _toolkit(rt::make<AnimationToolkit>(UiKit::instance().engine, UiKit::instance().assets)) {}

rt::Ref<rt::DisplayObject> Pomo::onBoard(std::string_view who) {
  return rt::make<Pomo>(std::string(who == "chef" ? MapElement::GRULOK_EVENT : ""));
}

void Pomo::onCreated() {
  BaseUiElement::onCreated();
  setTouchable(false);
  buildLayout(Layouts::MAP_POMO);
  _layoutSprite->setPivot(_layoutSprite->width() / 2, _layoutSprite->height());
  _pomoGlow->setVisible(false);

  const bool isFiesta = _eventPomo == MapElement::EPIC_FIESTA_EVENT;
  const bool isSad = isFiesta && questions().hasFailedEpicFiesta();
  _pomoSombreroFiesta->setVisible(isFiesta);
  _pomoMouth->setVisible(!isSad);
  _pomoMouthSad->setVisible(isSad);
  showStreakHat(_eventPomo.empty() ? questions().streakTier() : 0);

  if (_eyeGrp) {
    AnimationToolkit::hideFrames(*_eyeGrp);
    _toolkit->addFrameRoutine(BLINK);
    _toolkit->characterBlink({_eyeGrp}, BLINK, 1);
  }
  rt::EventDispatcher& bus = UiKit::instance().bus;
  bus.on<&Pomo::onSombreroUp>(NotificationType::SOMBRERO_UP_CLOSED, *this);
  bus.on<&Pomo::costumeUpdate>(NotificationType::COSTUME_UPDATE, *this);
}

// ---- What it wears

void Pomo::showStreakHat(int tier) {
  rt::DisplayObject* hats[] = {_pomoSombrero1.get(), _pomoSombrero2.get(), _pomoSombrero3.get()};
  const int worn = GameConfig::STREAKS_ENABLED ? std::min(tier, 3) : 0;
  for (int i = 0; i < 3; ++i) hats[i]->setVisible(i + 1 == worn);
  costumeUpdate();
}

void Pomo::costumeUpdate() {
  const bool hasHat = _pomoSombreroFiesta->isVisible() || _pomoSombrero1->isVisible() ||
                      _pomoSombrero2->isVisible() || _pomoSombrero3->isVisible();
  const std::string costume = questions().equippedCostume();
  _pomoMustache->setVisible(_pomoSombreroFiesta->isVisible() && costume.empty());
  const auto* costumes = _layoutSprite->child<rt::Container>("Costumes");
  if (!costumes) return;
  DisplayUtils::showOnly(*costumes, costume);
  const auto* worn = costume.empty() ? nullptr : costumes->child<rt::Container>(costume);
  if (rt::DisplayObject* itsHat = worn ? worn->child("Sombrero") : nullptr) itsHat->setVisible(!hasHat);
}

// ---- Standing and walking

void Pomo::animate() {
  if (std::exchange(_isAnimating, true)) return;
  constexpr double LEAN = 10 * DEGREE, SECONDS = 1.5;
  _startPosition = {x(), y()};
  setRotation(0);
  _layoutSprite->setRotation(0);
  UiKit::tweens().tween(*_layoutSprite, SECONDS).to("rotation", LEAN).ease(rt::Ease::sineInOut).then([this] {
    UiKit::tweens()
        .tween(*_layoutSprite, SECONDS)
        .to("rotation", -LEAN)
        .ease(rt::Ease::sineInOut)
        .repeat(-1)
        .yoyo();
  });
}

void Pomo::hop(double seconds) {
  constexpr int HOPS = 8;
  constexpr double HEIGHT = 26;
  const double time = seconds / HOPS;
  _layoutSprite->setScaleX(1.1);
  _layoutSprite->setScaleY(0.88);
  UiKit::tweens()
      .tween(*_layoutSprite, time / 2)
      .to("y", -HEIGHT)
      .to("scaleX", 0.95)
      .to("scaleY", 1.06)
      .ease(rt::Ease::quadOut)
      .repeat(2 * HOPS - 1)
      .yoyo()
      .then([this] { UiKit::tweens().tween(*_layoutSprite, 0.2).to("scale", 1).ease(rt::Ease::backOut); });
  for (int landed = 1; landed <= HOPS; ++landed)
    UiKit::tweens().after(landed * time, *_layoutSprite, [this] { glitter(); });
}

void Pomo::leap() {
  constexpr double CROUCHES = 0.2, RISES = 0.26, LANDS = 0.2, HEIGHT = 80;
  const rt::Ref<rt::Timeline> leap = UiKit::tweens().timeline(*_layoutSprite);
  leap->tweenAt(SPRINGS_OPEN - CROUCHES, *_layoutSprite, CROUCHES).to("scaleX", 1.12).to("scaleY", 0.84);
  leap->tween(*_layoutSprite, RISES).to("y", -HEIGHT).to("scaleX", 0.92).to("scaleY", 1.1);
  leap->tween(*_layoutSprite, RISES).to("y", 0).ease(rt::Ease::quadIn);
  leap->call([this] { glitter(); });
  leap->tween(*_layoutSprite, 0.07).to("scaleX", 1.14).to("scaleY", 0.84);
  leap->tween(*_layoutSprite, LANDS).to("scale", 1).ease(rt::Ease::backOut);
  leap->play();
}

void Pomo::glitter() {
  const rt::Ref<rt::Texture> texture = _assetManager.getTexture("whiteFlashCrossPS");
  if (!parent() || !texture) return;
  constexpr double GROWTH = 0.15, FADE = 0.7;
  for (const double side : {-1.0, 1.0}) {
    const auto star = rt::make<rt::Image>(texture);
    DisplayUtils::movePivotToCenter(*star);
    star->setPosition(x() + 14 * side, y() - 6);
    star->setScale(0);
    star->setColor(0xFFE9A0);
    addEffect(star);
    parent()->setChildIndex(*star, parent()->childIndex(*this));
    UiKit::tweens().tween(*star, GROWTH).to("scale", 0.35);
    UiKit::tweens().tween(*star, GROWTH + FADE).by("x", 16 * side).by("rotation", side);
    UiKit::tweens().tween(*star, FADE).delay(GROWTH).to("alpha", 0).then([&star = *star] {
      star.removeFromParent(true);
    });
  }
}

void Pomo::stop() {
  UiKit::tweens().killTweensOf(*this);
  UiKit::tweens().killTweensOf(*_layoutSprite);
  _isAnimating = false;
  setRotation(0);
  _layoutSprite->setRotation(0);
  _layoutSprite->setScale(1);
  _layoutSprite->setY(0);
  if (const auto place = std::exchange(_startPosition, {})) setPosition(place->x, place->y);
}

void Pomo::registerMoveOnComplete(LevelButton* levelButton, std::function<void()> then) {
  _levelButton = levelButton;
  _then = std::move(then);
}

void Pomo::moveOnComplete() {
  const rt::Ref<LevelButton> button(std::exchange(_levelButton, {}).get());
  isMoving = false;
  animate();
  PopupFlowManagerV2* flow = Singleton::instance().popupFlowManager();
  if (flow) flow->setFlag(PopupFlowManagerV2::ANIMATING_UNLOCK, false);
  // Until the level stands open no touch gets through, so popups come after it.
  const auto arrived = [then = std::exchange(_then, {}), flow = rt::Weak<PopupFlowManagerV2>(flow)] {
    if (then) then();
    if (flow) flow->popupFlow();
  };
  if (!button || button->state() == LevelButton::AVAILABLE || button->state() == LevelButton::PLAYED)
    return arrived();
  button->setState(LevelButton::AVAILABLE, 0);
  button->animateUnlock(arrived);
  leap();
}

// ---- A better hat

void Pomo::onSombreroUp() {
  constexpr double GROWTH_AT = 0.5, GROWTH = 1, SHRINKING = 0.25, HOT = GROWTH_AT + GROWTH;
  const int tier = questions().streakTier();
  // The row of wins is over, and the hat goes without ado.
  if (tier == 0) {
    showStreakHat(0);
    return UiKit::instance().bus.dispatchEventWith(NotificationType::RESUME_POMO);
  }
  _isSombreroAnimating = true;
  showStreakHat(tier - 1);

  _pomoGlow->setAlpha(0);
  _pomoGlow->setVisible(true);
  UiKit::tweens().tween(*_pomoGlow, GROWTH).delay(GROWTH_AT).to("alpha", 1).to("scale", 4);
  UiKit::tweens().tween(*_pomoGlow, SHRINKING).delay(HOT).to("alpha", 0).to("scale", 2);
  UiKit::tweens().after(HOT, *this, [this, tier] {
    Sounds::playSound(Sounds::SOUND_EXPLODE_EIGHT_DIRECTION);
    showStreakHat(tier);
    sombreroUpEffect(1, 0, 0, 0.5, -50);
    sombreroUpEffect(1, 0, 0, 0.5, -25);
    sombreroUpEffect(0, 1, 0, 0.5, 0);
    sombreroUpEffect(0, 0, 1, 0.2, 25);
    sombreroUpEffect(1, 0, 1, 0.1, 50);
  });
  UiKit::tweens().after(HOT + SHRINKING, *this, [this] {
    _isSombreroAnimating = false;
    UiKit::instance().bus.dispatchEventWith(NotificationType::RESUME_POMO);
  });

  _toolkit->killTimeLines(PULSE);
  const rt::Ref<rt::Timeline> pulse = UiKit::tweens().timeline(*_layoutSprite);
  pulse->tween(*_layoutSprite, 0.2).to("scale", 1.15).ease(rt::Ease::quadIn);
  pulse->tween(*_layoutSprite, 0.2).to("scale", 1).ease(rt::Ease::quadOut);
  pulse->repeat(2);
  _toolkit->addTimeLines(PULSE, {pulse});
}

void Pomo::sombreroUpEffect(double red, double green, double blue, double alpha, double xpos, double ypos) {
  if (!parent()) return;
  const auto burst = [&](std::string_view emitter, double scale, double rate) {
    const auto confetti =
        rt::make<rt::ParticleSystem>(_assetManager.getPex(emitter), _assetManager.getTexture("confetti"));
    rt::ParticleSettings& settings = confetti->settings();
    settings.emitterVariance = {30, 18};
    settings.emissionRate = rate;
    settings.startColor = settings.endColor = {red, green, blue, alpha};
    settings.startColorVariance = settings.endColorVariance = {0.5, 0.5, 0.5, 0};
    confetti->setScale(scale);
    confetti->setPosition(x() + xpos, y() + ypos);
    addEffect(confetti);
    UiKit::instance().engine.frames.add(*confetti);
    confetti->on("complete", *confetti,
                 [&confetti = *confetti](rt::Event&) { confetti.removeFromParent(true); });
    return confetti;
  };
  const auto explosion = burst("confettiExplodePS", 0.8, 200);
  explosion->settings().startSize.value = 6.5;
  explosion->settings().endSize.value = 3;
  explosion->start(0.4);
  burst("confettiFallPS", 0.5, 300)->start(0.1);

  const auto ring = rt::make<rt::Image>(_assetManager.getTexture("circlePS"));
  DisplayUtils::movePivotToCenter(*ring);
  ring->setPosition(x(), y() - scaleY() * _layoutSprite->height() / 3);
  ring->setScale(0);
  ring->setAlpha(0.4);
  addEffect(ring);
  UiKit::tweens().tween(*ring, 0.4).to("scale", 2);
  UiKit::tweens().tween(*ring, 0.2).delay(0.8).to("alpha", 0).then([&ring = *ring] {
    ring.removeFromParent(true);
  });
}

// They lie beside the companion, and go with it all the same.
void Pomo::addEffect(const rt::Ref<rt::DisplayObject>& effect) {
  effect->setTouchable(false);
  parent()->addChild(effect);
  std::erase_if(_effects, [](const auto& each) { return !each; });
  _effects.emplace_back(effect);
}

void Pomo::onDispose() {
  for (const auto& effect : _effects) {
    if (effect) effect->removeFromParent(true);
  }
  _toolkit->dispose();
  BaseUiElement::onDispose();
}

}  // namespace match
