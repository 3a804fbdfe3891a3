#include "view/AnimationManager.h"

#include <algorithm>
#include <cmath>

#include "app/OrvoTimer.h"
#include "app/display/TweenEffects.h"
#include "runtime/core/Failure.h"
#include "view/ViewServices.h"
#include "view/effect/GameEffectManager.h"

namespace match {
namespace {

// Pieces that land in one frame make one sound, however long the frame takes to tell of them.
constexpr int SAME_MOMENT = 5;

// Flat for a moment, the flatter the deeper it fell. Its picture stands on the floor of its cell, and so it
// seems to have weight.
void land(rt::Tweens& tweens, const GameSprite& sprite, double fallen) {
  rt::Container* picture = sprite.spriteContainer();
  if (!picture) return;
  const double strength = std::min(0.1 + 0.05 * fallen, 0.25);
  TweenEffects::bounceHorizontal(tweens, *picture,
                                 {.time = 0, .strength = strength, .scaleFactor = picture->scale()});
}

template <class Call, class... Args>
void callGuarded(const Call& call, Args&... args) {
  if (call) rt::Failure::guard("the end of an animation", [&] { call(args...); });
}

}  // namespace

AnimationManager::AnimationManager(ViewServices& services)
    : _services(services), _once(services.engine.clock) {}

void AnimationManager::onDispose() {
  reset();
  rt::EventDispatcher::onDispose();
}

void AnimationManager::init() {
  _services.engine.stage->on<&AnimationManager::onEnterFrame>("enterFrame", *this);
}

int32_t AnimationManager::now() const {
  return OrvoTimer::now() + static_cast<int32_t>(std::lround(_lead * 1000));
}

void AnimationManager::advance(double seconds) {
  _lead += seconds;
  _services.engine.pausable.advance(seconds);
  onEnterFrame();
}

void AnimationManager::queueAnimation(GameSprite* sprite) {
  _isBusy = true;
  if (!sprite) return;
  sprite->animationStart = now();
  const rt::Ref<GameSprite> queued(sprite);
  if (std::find(_queuedAnimations.begin(), _queuedAnimations.end(), queued) == _queuedAnimations.end())
    _queuedAnimations.push_back(queued);
  // A special isn't seen before its match has gathered. Every end gives the picture its size back.
  const Animation* request = sprite->animation();
  if (request && request->type == AnimationType::POWERUP && sprite->spriteContainer())
    sprite->spriteContainer()->setScale(0);
  // Comes out of nowhere.
  if (request && request->type == AnimationType::TELEPORT_IN) {
    sprite->setScale(0);
    sprite->setAlpha(0);
  }
}

void AnimationManager::hold(double seconds, std::function<void()> over) {
  _isBusy = true;
  _holds.push_back(_services.engine.pausable.after(seconds, *this, std::move(over)));
}

bool AnimationManager::isDone() {
  // One whose call got lost is over too.
  std::erase_if(_holds, [](const rt::Tween& hold) { return !hold.isActive(); });
  return _queuedAnimations.empty() && _playingAnimations.empty() && _holds.empty();
}

void AnimationManager::onEnterFrame() {
  if (_isBusy) _services.engine.stir();
  goOnWithLost();
  if (_isBusy && isDone()) report();
  const int32_t now = this->now();
  if (!_queuedAnimations.empty()) _services.gameEffectManager->batchParticle(_queuedAnimations, now);
  startDue(now);
}

void AnimationManager::goOnWithLost() {
  for (size_t i = _playingAnimations.size(); i-- > 0;) {
    if (i >= _playingAnimations.size()) continue;
    const rt::Ref<Play> play = _playingAnimations[i];
    if (play->sprite->isDisposed()) {
      removeAnim(*play->sprite);
    } else if (!play->call) {
      run(*play);
    }
  }
}

// The one that was queued last starts first. What is queued meanwhile lies behind and waits for the next
// frame.
void AnimationManager::startDue(int32_t now) {
  for (size_t i = _queuedAnimations.size(); i-- > 0;) {
    // A listener may have cleared it all.
    if (i >= _queuedAnimations.size()) continue;
    const rt::Ref<GameSprite> sprite = _queuedAnimations[i];
    const GameObject* model = sprite->model();
    if (model && now - sprite->animationStart <= model->animationOffset * 1000) continue;
    _queuedAnimations.erase(_queuedAnimations.begin() + static_cast<std::ptrdiff_t>(i));
    if (!model || sprite->isDisposed()) continue;

    const rt::Ref<Animation> request = sprite->animation();
    const Step start = request ? routineOf(*request) : &AnimationManager::end;
    _playingAnimations.push_back(rt::make<Play>(sprite, request, start));
    run(*_playingAnimations.back());
  }
}

// An error costs a step, never the end.
void AnimationManager::run(Play& play) {
  const rt::Ref<Play> keep(&play);
  const Step step = std::exchange(play.step, &AnimationManager::end);
  rt::Failure::guard("an animation", [&] { (this->*step)(play); });
}

void AnimationManager::later(Play& play, rt::Tweens& tweens, double seconds, Step step) {
  play.step = step;
  play.call = tweens.after(seconds, play, [this, &play] { run(play); });
}

void AnimationManager::onAnimateSpriteEnd(GameSprite& sprite) {
  Play* ended = nullptr;
  for (const rt::Ref<Play>& play : _playingAnimations) {
    // Where several play, it is the sprite's own one that has to say when it is over.
    if (play->sprite == &sprite && (!ended || (play->request && play->request->play))) ended = play.get();
  }
  if (ended) end(*ended);
}

void AnimationManager::end(Play& play) {
  const rt::Ref<Play> keep(&play);
  // Off the list first: whatever is called from here on may tidy up there too.
  if (std::erase(_playingAnimations, keep) == 0) return;
  GameSprite& sprite = *play.sprite;
  // Nobody waits for one that is gone.
  Animation* request = sprite.isDisposed() ? nullptr : play.request.get();

  if (request) {
    callGuarded(request->callback, sprite);
    tell(request->manner.completeEventType);
    // A newer one is still to be shown.
    if (sprite.animation() == request) sprite.setAnimation(nullptr);
  }
  if (play.isLast) {
    sprite.removeFromParent(true);
  } else if (!sprite.isDisposed()) {
    // It took a hit and shows its next stage. A way changes nobody's look.
    const GameObject* model = sprite.model();
    const bool hasMoved = request && request->type == AnimationType::POSITION;
    if (model && model->explodeCount < model->explodeNum && !hasMoved) sprite.refreshSprite();
    sprite.refreshScale();
    if (play.fallen > 0) land(_services.engine.pausable, sprite, play.fallen);
  }
  if (request) callGuarded(request->onComplete);
  if (_isBusy && isDone()) report();
}

void AnimationManager::report() {
  _isBusy = false;
  rt::Failure::guard("the end of all animations", [this] { dispatchEventWith(PRE_COMPLETE); });
  // Whoever has found more to show brings the next report.
  if (!_isBusy) dispatchEventWith(COMPLETE);
}

void AnimationManager::tell(NotificationType::Name event) {
  if (event.empty()) return;
  rt::Event told(event);
  _once.dispatchOnceWithin(_services.bus, told, SAME_MOMENT);
}

void AnimationManager::removeAnim(GameSprite& sprite) {
  std::vector<rt::Ref<Play>>& playing = _playingAnimations;
  const auto isOf = [&sprite](const rt::Ref<Play>& play) { return play->sprite == &sprite; };
  for (auto at = playing.begin();
       (at = std::find_if(playing.begin(), playing.end(), isOf)) != playing.end();) {
    // The last link to a sprite ends it, and its end comes here again.
    const rt::Ref<Play> ended = std::move(*at);
    playing.erase(at);
  }
}

void AnimationManager::reset() {
  _isBusy = false;
  const auto queued = std::exchange(_queuedAnimations, {});
  const auto playing = std::exchange(_playingAnimations, {});
  const auto splashers = std::exchange(_activeColorSplashers, {});
  for (rt::Tween& hold : std::exchange(_holds, {})) hold.kill();
}

void AnimationManager::addColorSplasher(GameSprite* sprite) {
  const rt::Ref<GameSprite> splasher(sprite);
  auto& known = _activeColorSplashers;
  if (sprite && std::find(known.begin(), known.end(), splasher) == known.end()) known.push_back(splasher);
}

void AnimationManager::removeColorSplasher(GameSprite* sprite) {
  std::erase(_activeColorSplashers, rt::Ref<GameSprite>(sprite));
}

}  // namespace match
