#pragma once

#include <vector>

#include "runtime/core/EventDispatcher.h"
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
  // None stands for nothing to show: the queue then reports in the next frame, if nothing else is on it.
  void queueAnimation(GameSprite* sprite);
  bool isComplete() const;
  // Every routine ends here, exactly once.
  void onAnimateSpriteEnd(GameSprite& sprite);
  // The sprite plays no more, though nothing has ended.
  void removeAnim(GameSprite& sprite);
  // Forgets all, and says nothing.
  void reset();

  // Splashers that are still to recolour their neighbours.
  void addColorSplasher(GameSprite* sprite);
  void removeColorSplasher(GameSprite* sprite);
  bool colorSplashersComplete() const { return _activeColorSplashers.empty(); }

 private:
  ViewServices& _services;
  std::vector<rt::Ref<GameSprite>> _queuedAnimations;
  std::vector<rt::Ref<GameSprite>> _playingAnimations;
  std::vector<rt::Ref<GameSprite>> _activeColorSplashers;
};

}  // namespace match
