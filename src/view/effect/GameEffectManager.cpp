/*
 * Starts the brief effects over the board and keeps what they draw from: named particle pools,
 * floating scores, cached animations and batches. Pictures are passed on to _breakEffects and the
 * bursts of pieces to _batchParticles, while sparkles and confetti get systems of their own from
 * createParticle(). That method just builds a system; its callers see to the engine's frames and a
 * parent. init() connects the manager to the bus and to a global hook in GameConfig, which
 * onDispose() clears again.
 */
#include "view/effect/GameEffectManager.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "assets/ParticleName.h"
#include "view/GameView.h"

namespace match {
namespace {

using Batch = BatchParticles::Batch;

// Replaces these settings whole, so fields that a caller leaves out fall back to the defaults of
// Sparkles.
void setSparkles(rt::ParticleSettings& settings, const GameEffectManager::Sparkles& sparkles) {
  settings.startSize.value = sparkles.size;
  settings.emitterVariance = {sparkles.xVar, sparkles.yVar};
  settings.maxParticles = sparkles.maxParticles;
}

}  // namespace

GameEffectManager::GameEffectManager(ViewServices& services)
    : _services(services),
      _animationCache(rt::make<AnimationCache>(services.assets)),
      _floatUpTextPool(rt::make<FloatUpTextPool>(services.engine.pausable)),
      _batchParticles(services),
      _breakEffects(services) {}

void GameEffectManager::init() {
  for (auto event :
       {NotificationType::START_GAME, NotificationType::COMPLETE_GAME, NotificationType::FAIL_GAME})
    _services.bus.on<&AnimationCache::ejectEligableEntries>(event, *_animationCache);
  GameConfig::particleNumberScaled = [this](double scale) { adjustAllMaxParticleNumbers(scale); };
  // The hook reports later changes of the scale; the value that holds already has to be applied
  // here.
  adjustAllMaxParticleNumbers(GameConfig::PARTICLE_NUMBER_SCALE);
}

void GameEffectManager::onDispose() {
  // The hook holds a bare `this`, so it must be gone before the manager is.
  GameConfig::particleNumberScaled = nullptr;
  clearParticlesPool();
  _floatUpTextPool->dispose();
  _animationCache->dispose();
  rt::Object::onDispose();
}

// The same test as the queue's own, which starts and removes all that pass it in this very frame. So each
// sprite bursts once.
void GameEffectManager::batchParticle(const std::vector<rt::Ref<GameSprite>>& queuedAnimations, int32_t now) {
  if (!GameConfig::INDIVIDUAL_PIECES_EFFECTS_ENABLED || !_services.view) return;
  for (const rt::Ref<GameSprite>& sprite : queuedAnimations) {
    const GameObject* piece = sprite ? sprite->model() : nullptr;
    const Animation* request = sprite ? sprite->animation() : nullptr;
    // The offset is in seconds, the clock in milliseconds. With a start at 2000 and an offset of
    // 0.25, a frame at 2250 still skips the sprite and one at 2251 lets it burst.
    if (!piece || !request || now - sprite->animationStart <= piece->animationOffset * 1000) continue;
    // The bubble's picture comes on top of the ordinary burst, not in its place.
    if (request->type == AnimationType::BREAK_MODIFIER && request->modifierType == GameObjectType::BUBBLE)
      _breakEffects.placeBubbleEffect({sprite->x(), sprite->y()});
    _batchParticles.burst(*sprite);
  }
}

// ---- Pools

rt::Ref<rt::ParticleSystem> GameEffectManager::getPooledParticle(const std::string& name,
                                                                 std::string_view pexName,
                                                                 std::string_view texture) {
  // A new name gets an empty pool here. The name alone is the key: the other two arguments matter
  // just when a system has to be built, so one name should always go with the same pair.
  std::vector<rt::Ref<rt::ParticleSystem>>& pool = _preloadedParticles[name];
  // Some went with the sprite that had borrowed them.
  std::erase_if(pool, [](const auto& system) { return system->isDisposed(); });
  // Having no parent is the only sign of being free. A borrower has to attach the system before
  // the next request for that name, or the same one is handed out twice.
  auto free = std::find_if(pool.begin(), pool.end(), [](const auto& system) { return !system->parent(); });
  if (free == pool.end()) {
    pool.push_back(createParticle(pexName, texture));
    // returnParticleToPool() finds the pool by this name, so a borrower must not rename the
    // system.
    pool.back()->setName(name);
    free = pool.end() - 1;
  }
  (*free)->stop(true);
  return *free;
}

// A system is taken back only if its pool still lists it; one that merely bears a pool's name is
// left alone. Losing its parent is what makes it free again, and it isn't disposed.
void GameEffectManager::returnParticleToPool(rt::ParticleSystem& system) {
  const auto known = _preloadedParticles.find(system.name());
  if (known == _preloadedParticles.end()) return;
  const std::vector<rt::Ref<rt::ParticleSystem>>& pool = known->second;
  if (std::find(pool.begin(), pool.end(), rt::Ref<rt::ParticleSystem>(&system)) == pool.end()) return;
  system.stop(true);
  _services.engine.frames.remove(system);
  system.removeFromParent();
}

void GameEffectManager::clearParticlesPool() {
  // The map is emptied before the first system is disposed, so the loop walks a list that no call
  // back into the pools can change. Borrowed systems go as well, straight from the sprites that
  // carry them.
  for (const auto& [name, pool] : std::exchange(_preloadedParticles, {})) {
    for (const rt::Ref<rt::ParticleSystem>& system : pool) system->removeFromParent(true);
  }
  _batchParticles.clear();
}

void GameEffectManager::adjustAllMaxParticleNumbers(double scaleNumber, bool forceActualNumber) {
  _batchParticles.adjustMaxParticleNumbers(scaleNumber, forceActualNumber);
}

// ---- Pictures

void GameEffectManager::createMatchEffectOnSprite(GameSprite& sprite) {
  _breakEffects.createMatchEffectOnSprite(sprite);
}

void GameEffectManager::rainbowEffect(GameSprite& sprite) {
  _breakEffects.rainbowEffect(sprite);
}

void GameEffectManager::DoSuckInEffect(GameSprite& sprite) {
  _breakEffects.DoSuckInEffect(sprite);
}

void GameEffectManager::swell(GameSprite& sprite) {
  _breakEffects.swell(sprite);
}

void GameEffectManager::changeColorEffect(GameSprite& sprite) {
  _breakEffects.changeColorEffect(sprite);
}

void GameEffectManager::MOELBackgroundEffect(double x, double y) {
  _breakEffects.doubleRainbowEffect({x, y}, ParticleName::MOELCirclePS);
}

void GameEffectManager::shine(const std::vector<GameObject*>& objects) {
  for (const GameObject* object : objects) {
    // Objects that have no sprite at the moment are passed over.
    if (GameSprite* sprite = GameSprite::of(object)) _breakEffects.shine(*sprite);
  }
}

void GameEffectManager::smokeExplodeEffect(GameObject& object) {
  if (const GameSprite* sprite = GameSprite::of(&object))
    _batchParticles.burst(Batch::SMOKE, {sprite->x(), sprite->y()});
}

// ---- Sparkles and confetti

bool GameEffectManager::sparkle(GameSprite& sprite) {
  constexpr GameObjectType SPARKLING[] = {GameObjectType::BOMB_BREAKER, GameObjectType::ROW_BREAKER,
                                          GameObjectType::COLUMN_BREAKER, GameObjectType::X_BREAKER,
                                          GameObjectType::RAINBOW};
  const GameObject* piece = sprite.model();
  if (!piece || std::find(std::begin(SPARKLING), std::end(SPARKLING), piece->type()) == std::end(SPARKLING))
    return false;
  _batchParticles.burst(Batch::PIECE_SPARKLE, {sprite.x(), sprite.y()});
  return true;
}

// The settings are written again before each burst: size 35, with the spread of 75 each way and
// the limit of 50 taken from the defaults of Sparkles.
bool GameEffectManager::sparkleExplode(GameSprite& sprite) {
  if (!sprite.model()) return false;
  // As many of them on a weak device: it is one burst at a time.
  if (rt::ParticleSystem* system = _batchParticles.get(Batch::PIECE_SPARKLE_EXPLODE))
    setSparkles(system->settings(), {.size = 35});
  _batchParticles.burst(Batch::PIECE_SPARKLE_EXPLODE, {sprite.x(), sprite.y()});
  return true;
}

// Reuses the given system, or builds one if it is null or disposed, so the caller should keep what
// is returned. Without a sprite the argument comes back unchanged, which may be null.
rt::Ref<rt::ParticleSystem> GameEffectManager::sparkleAny(rt::DisplayObject* sprite,
                                                          rt::Ref<rt::ParticleSystem> system,
                                                          const Sparkles& sparkles) {
  if (!sprite) return system;
  if (!system || system->isDisposed())
    system = createParticle(ParticleName::sparklePS_pex, ParticleName::whiteFlashCrossPS);
  // It joins the sprite's parent, not the sprite, so that the sprite's x and y are right for the
  // emitter. A system that has a parent already stays there and just starts again.
  if (!system->parent() && sprite->parent()) {
    _services.engine.frames.add(*system);
    sprite->parent()->addChild(system);
  }
  setSparkles(system->settings(), sparkles);
  system->start(1, {sprite->x(), sprite->y()});
  return system;
}

// Repeats by itself: each "complete" sets a timer of up to `randomWait` seconds, whose end starts
// the next burst at the sprite's present place. With a wait of 2 and a random share of 0.25 the
// pause is 0.5 s. The sprite is held weakly, and once it is gone no further burst is started.
rt::Ref<rt::ParticleSystem> GameEffectManager::sparkleRepeat(rt::DisplayObject* sprite, double randomWait,
                                                             const Sparkles& sparkles) {
  if (!sprite) return nullptr;
  const rt::Ref<rt::ParticleSystem> made =
      createParticle(ParticleName::sparklePS_pex, ParticleName::whiteFlashCrossPS);
  rt::ParticleSystem& system = *made;
  // The listener takes the system by plain reference; a counted one, stored within the system
  // itself, would keep it alive for good.
  system.on("complete", *this,
            [this, &system, randomWait, sprite = rt::Weak<rt::DisplayObject>(sprite)](rt::Event&) {
              _services.engine.plain.after(randomWait * _services.random.unit(), system, [&system, sprite] {
                if (sprite) system.start(1, {sprite->x(), sprite->y()});
              });
            });
  return sparkleAny(sprite, made, sparkles);
}

// The one name serves for both the particle settings and the texture, so both must exist under it.
// The system is neither pooled nor removed here; that is left to the caller, who gets it back.
rt::Ref<rt::ParticleSystem> GameEffectManager::addParticleToSprite(rt::Container& container, double duration,
                                                                   std::string_view particleType) {
  const rt::Ref<rt::ParticleSystem> system = createParticle(particleType, particleType);
  _services.engine.frames.add(*system);
  container.addChild(system);
  system->start(duration);
  return system;
}

// Starts two systems at once, a burst of 0.4 s and a fall of 0.1 s, and appends both to
// `particles` for the caller to clean up. What the list held before stays in it, and without a
// parent it isn't touched.
void GameEffectManager::confettiEffect(rt::Container* parent,
                                       std::vector<rt::Ref<rt::ParticleSystem>>& particles,
                                       const Confetti& confetti) {
  struct Stage {
    std::string_view emitter;
    double rate, seconds, scale;
  };
  constexpr Stage STAGES[] = {{ParticleName::confettiExplodePS, 200, 0.4, 0.8},
                              {ParticleName::confettiFallPS, 300, 0.1, 0.5}};
  if (!parent) return;
  for (const Stage& stage : STAGES) {
    const rt::Ref<rt::ParticleSystem> system = createParticle(stage.emitter, ParticleName::confetti);
    rt::ParticleSettings& settings = system->settings();
    settings.startColor = settings.endColor = {confetti.red, confetti.green, confetti.blue, confetti.alpha};
    // The given colour is just the middle: each of red, green and blue may stray by 0.5, while
    // alpha stays as given.
    settings.startColorVariance = settings.endColorVariance = {0.5, 0.5, 0.5, 0};
    settings.emitterVariance = {30, 18};
    settings.emissionRate = stage.rate;
    system->setScale(stage.scale);
    system->setPosition(confetti.x, confetti.y);
    system->setTouchable(false);
    _services.engine.frames.add(*system);
    parent->addChild(system);
    system->start(stage.seconds);
    particles.push_back(system);
  }
}

rt::Ref<rt::ParticleSystem> GameEffectManager::createParticle(std::string_view pexName,
                                                              std::string_view texture) const {
  return rt::make<rt::ParticleSystem>(_services.assets.getPex(pexName), _services.texture(texture));
}

// ---- Scores

void GameEffectManager::showFloatUpText(rt::Container& container, int x, int y, uint32_t color,
                                        const std::string& text, int fontSize, double delay) {
  // Taken from the pool at once, even when it is to wait, so a delayed score is already missing
  // there.
  const rt::Ref<FloatUpText> shown = _floatUpTextPool->getFloatUpText(container, x, y, color, text, fontSize);
  if (delay <= 0) return shown->start();
  // The timer belongs to the container and holds the text by a counted reference, since the pool
  // has none during the loan.
  _services.engine.pausable.after(delay, container, [shown] { shown->start(); });
}

}  // namespace match
