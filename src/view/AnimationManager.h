#pragma once

#include <functional>
#include <vector>

#include "app/DispatcherUtil.h"
#include "runtime/core/EventDispatcher.h"
#include "runtime/motion/Tweens.h"
#include "view/Animation.h"
#include "view/GameSprite.h"

namespace match {

class ViewServices;

// The clock of a turn. The board changes at once; what the player is to see of it waits here, each sprite
// until its time has come. Whenever nothing waits and nothing plays any more it sends "preComplete" and
// "complete", and the turn takes its next step. Whatever happens to a sprite, that comes, and comes once.
class AnimationManager : public rt::EventDispatcher {
 public:
  static constexpr std::string_view PRE_COMPLETE = "preComplete";
  static constexpr std::string_view COMPLETE = "complete";

  explicit AnimationManager(ViewServices& services);

  // From now on each frame looks at the queue.
  void init();
  // So much more time passes for the board than for everything else.
  void advance(double seconds);
  // None stands for nothing to show: the queue then reports in the next frame, if nothing else is on it.
  void queueAnimation(GameSprite* sprite);
  bool isComplete() const { return !_isBusy; }
  // Nothing is to be seen for so long, but the turn waits.
  void hold(double seconds, std::function<void()> over);
  // For requests that bring their own `play`: it is over.
  void onAnimateSpriteEnd(GameSprite& sprite);
  // The sprite plays no more, though nothing has ended.
  void removeAnim(GameSprite& sprite);
  // Forgets all, and says nothing.
  void reset();

  // Splashers that are still to recolour their neighbours.
  void addColorSplasher(GameSprite* sprite);
  void removeColorSplasher(GameSprite* sprite);
  bool colorSplashersComplete() const { return _activeColorSplashers.empty(); }

 protected:
  void onDispose() override;

 private:
  struct Play;
  using Step = void (AnimationManager::*)(Play&);

  // A request on its way. The call that brings its next step belongs to it and not to the sprite, whose
  // tweens anybody may end or take over; should even the call get lost, the next frame goes on without it.
  struct Play : rt::Object {
    Play(rt::Ref<GameSprite> sprite, rt::Ref<Animation> request, Step step)
        : sprite(std::move(sprite)), request(std::move(request)), step(step) {}

    const rt::Ref<GameSprite> sprite;
    const rt::Ref<Animation> request;
    Step step;
    rt::Tween call;
    // The sprite goes with the end. Its object is the board's affair.
    bool isLast = false;
    // Or it has fallen so many cells, and lands.
    double fallen = 0;
  };
  static Step routineOf(const Animation& request);

  // In milliseconds.
  int32_t now() const;
  void onEnterFrame();
  bool isDone();
  void goOnWithLost();
  void startDue(int32_t now);
  void run(Play& play);
  void later(Play& play, rt::Tweens& tweens, double seconds, Step step);
  void end(Play& play);
  void report();
  void tell(NotificationType::Name event);

  // The routines, and what follows within them.
  void animateFromSprite(Play& play);
  void animatePosition(Play& play);
  void animatePositionComplete(Play& play);
  void animateShrink(Play& play);
  void animateShrinkComplete(Play& play);
  void animateAlpha(Play& play);
  void animateAlphaComplete(Play& play);
  void animateBreakModifier(Play& play);
  void animateBreakModifierComplete(Play& play);
  void animateBounce(Play& play);
  void animateChangeColor(Play& play);
  void animateTeleport(Play& play);
  void animateTeleportStepTwo(Play& play);
  void animateTeleportIn(Play& play);
  void animateTeleportInComplete(Play& play);
  void animateSpawn(Play& play);
  void animateFadeInSpawn(Play& play);
  void animateKey(Play& play);
  void animateMoveTo(Play& play);
  void moveTo(Play& play, double seconds);
  void animateSnakeEggSpawn(Play& play);
  void animateWiggle(Play& play);
  void animateHighlightWiggle(Play& play);
  void animateHoldBoard(Play& play);
  void animateSpinDisappear(Play& play);
  void animatePowerup(Play& play);
  void animatePowerupStepTwo(Play& play);

  ViewServices& _services;
  DispatcherUtil _once;
  std::vector<rt::Ref<GameSprite>> _queuedAnimations;
  std::vector<rt::Ref<Play>> _playingAnimations;
  std::vector<rt::Tween> _holds;
  std::vector<rt::Ref<GameSprite>> _activeColorSplashers;
  // How far the board is ahead of the game's clock.
  double _lead = 0;
  // Something was asked for, and the end of it all hasn't been reported yet.
  bool _isBusy = false;
};

}  // namespace match
