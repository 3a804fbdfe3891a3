#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "animation/AnimationCache.h"
#include "runtime/effects/ParticleSystem.h"
#include "runtime/stage/Container.h"
#include "view/GameSprite.h"
#include "view/effect/BatchParticles.h"
#include "view/effect/BreakEffects.h"
#include "view/effect/FloatUpTextPool.h"

namespace match {

// What bursts, flashes, glitters and floats over the board. Nothing here ever holds the turn.
class GameEffectManager : public rt::Object {
 public:
  explicit GameEffectManager(ViewServices& services);

  // From now on it follows the levels and the quality of the pictures.
  void init();
  // The first step of every frame of the queue: the bursts of all sprites whose time has come by `now`.
  void batchParticle(const std::vector<rt::Ref<GameSprite>>& queuedAnimations, int32_t now);
  AnimationCache& animationCache() const { return *_animationCache; }

  // ## Pools that sprites borrow from
  rt::Ref<rt::ParticleSystem> getPooledParticle(const std::string& name, std::string_view pexName,
                                                std::string_view texture);
  void returnParticleToPool(rt::ParticleSystem& system);
  void clearParticlesPool();
  void adjustAllMaxParticleNumbers(double scaleNumber, bool forceActualNumber = false);

  // ## Pictures
  // Sound and look of a piece that breaks, by what it breaks.
  void createMatchEffectOnSprite(GameSprite& sprite);
  void rainbowEffect(GameSprite& sprite);
  void DoSuckInEffect(GameSprite& sprite);
  void swell(GameSprite& sprite);
  void changeColorEffect(GameSprite& sprite);
  void MOELBackgroundEffect(double x, double y);
  void shine(const std::vector<GameObject*>& objects);
  // A puff of dust over a piece that a blast has taken.
  void smokeExplodeEffect(GameObject& object);

  // ## Sparkles and confetti
  bool sparkle(GameSprite& sprite);
  bool sparkleExplode(GameSprite& sprite);
  struct Sparkles {
    double size = 23, xVar = 75, yVar = 75;
    int maxParticles = 50;
  };
  rt::Ref<rt::ParticleSystem> sparkleAny(rt::DisplayObject* sprite, rt::Ref<rt::ParticleSystem> system,
                                         const Sparkles& sparkles);
  rt::Ref<rt::ParticleSystem> sparkleRepeat(rt::DisplayObject* sprite, double randomWait,
                                            const Sparkles& sparkles);
  rt::Ref<rt::ParticleSystem> addParticleToSprite(rt::Container& container, double duration,
                                                  std::string_view particleType = "keyFlyPS");
  struct Confetti {
    double red = 1, green = 1, blue = 1, alpha = 1;
    double x = 0, y = -20;
  };
  void confettiEffect(rt::Container* parent, std::vector<rt::Ref<rt::ParticleSystem>>& particles,
                      const Confetti& confetti);

  // ## Scores
  // x and y are the upper left corner of the text's cell. Colour 0 is green, size 0 goes by the text's
  // length.
  void showFloatUpText(rt::Container& container, int x, int y, uint32_t color, const std::string& text,
                       int fontSize = 0, double delay = 0);

 protected:
  void onDispose() override;

 private:
  rt::Ref<rt::ParticleSystem> createParticle(std::string_view pexName, std::string_view texture) const;

  ViewServices& _services;
  rt::Ref<AnimationCache> _animationCache;
  rt::Ref<FloatUpTextPool> _floatUpTextPool;
  BatchParticles _batchParticles;
  BreakEffects _breakEffects;
  // By the name that their borrowers gave them. One is free while it has no parent.
  std::map<std::string, std::vector<rt::Ref<rt::ParticleSystem>>, std::less<>> _preloadedParticles;
};

}  // namespace match
