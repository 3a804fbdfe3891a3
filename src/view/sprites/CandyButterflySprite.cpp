#include "view/sprites/CandyButterflySprite.h"

#include "assets/Sounds.h"
#include "view/GameView.h"

namespace match {
namespace {

constexpr std::string_view SCRAPS = "butterflyLarge";

// Of the whole, or of a part of it.
std::string textureOf(const GameObject& butterfly, std::string_view part = {}) {
  const MatchColor color = butterfly.color();
  return "candy_butterfly_" + std::string(part) +
         std::string(toText(isExistCertainColor(color) ? color : MatchColor::YELLOW));
}

// A butterfly in the air. It is made of parts, so that it can flap, and shows a look-alike of its own: the
// piece that it rose from is gone before it lands.
class FlyingButterfly : public GameSprite {
 public:
  FlyingButterfly(ViewServices& services, const rt::Ref<GameObject>& butterfly)
      : GameSprite(services, butterfly.get()), _butterfly(butterfly) {}

  void flyTo(rt::Point end, std::function<void()> landed) {
    const rt::Ref<Animation> flight = Animation::create(AnimationType::FLYER_SPAWN);
    flight->endPoint = end;
    flight->callback = [this, landed = std::move(landed)](GameSprite&) {
      explodeEffect();
      removeFromParent(true);
      landed();
    };
    setAnimation(flight);
    _services.engine.pausable.after(std::max(model()->animationOffset, 0.0), *this, [this, end] {
      takeWing();
      leanTowards(end);
    });
  }

 protected:
  // The look-alike goes with it, while its board is still there for sure.
  void onDispose() override {
    _butterfly->dispose();
    GameSprite::onDispose();
  }
  void setSprite() override {
    _base = rt::make<rt::Container>();
    _base->setPivot(HALF, HALF);
    _base->setPosition(HALF, HALF);
    _wings = createImage(textureOf(*model(), "wing_"));
    if (_wings) {
      _wings->setPivot(HALF, HALF);
      _wings->setPosition(HALF, HALF);
      _base->addChild(_wings);
    }
    if (const auto body = createImage(textureOf(*model(), "body_"))) _base->addChild(body);
    show(_base);
  }

 private:
  void takeWing() {
    Sounds::playSound(Sounds::SOUND_PIECE_FLYING);
    if (_wings) _services.animationFactory->candyButterflySpawn({.base = _base, .wings = _wings});
    burst({"butterflyBurstPS", SCRAPS, 1, 0.5}, {x(), y()});
    if (GameConfig::SPECIAL_PIECES_EFFECTS_ENABLED) {
      _trail = burst({"butterflyTrailPS", SCRAPS, 1, 0.7}, {});
      on<&FlyingButterfly::trailEffect>("enterFrame", *this);
    }
    // It flies over all that.
    _services.view->addEffect(this);
  }

  void leanTowards(rt::Point end) {
    constexpr double MOST = 0.6, TIME = 0.2;
    const rt::Point way = end - rt::Point{x(), y()};
    if (way.length() < 1) return;
    rt::Tweens& tweens = _services.engine.pausable;
    tweens.tween(*this, TIME).to("rotation", MOST * way.x / way.length());
    tweens.tween(*this, TIME).delay(0.5).to("rotation", 0);
  }

  // Scraps are left behind where it has been.
  void trailEffect() {
    if (rt::ParticleSystem* trail = _services.toolkit->getParticle(_trail))
      trail->settings().emitter = _base->matrixTo(trail->parent()).apply({HALF, HALF});
  }

  void explodeEffect() {
    Sounds::playSound(Sounds::SOUND_PIECE_LANDING);
    // Hardly more than the cell that it hits: several land at a time.
    burst({"butterflyBurstPS", SCRAPS, 0.9, 0.4}, {x(), y()});
    burst({"butterflyExpandPS", SCRAPS, 1.2, 0.18}, {x(), y()});
    burst({"flashLinesPS", "flashLines", 1.5, 0.35}, {x(), y()});
  }

  const rt::Ref<GameObject> _butterfly;
  rt::Ref<rt::Container> _base;
  rt::Ref<rt::Image> _wings;
  std::string _trail;
};

}  // namespace

std::string CandyButterflySprite::textureName() const {
  return textureOf(*model());
}

void CandyButterflySprite::doFlyAnimationTo(GameObject& source, GameObject& target,
                                            std::function<void()> landed) {
  if (!_services.view) return landed();
  const rt::Ref<GameObject> butterfly = source.clone();
  butterfly->animationOffset = source.animationOffset;
  const auto flying = rt::make<FlyingButterfly>(_services, butterfly);
  _services.view->addEffect(flying);
  flying->flyTo(placeOf(target), std::move(landed));
  // That one is seen in its place from now on.
  spriteContainer()->setVisible(false);
}

}  // namespace match
