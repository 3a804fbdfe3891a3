#pragma once

#include <functional>
#include <vector>

#include "runtime/effects/ParticleSystem.h"
#include "view/GameSprite.h"

namespace match {

// Stars that fly from the head-up display to pieces, which become specials where they land. Several may fly
// at once.
class EndGameBonusEffect : public rt::Object {
 public:
  explicit EndGameBonusEffect(ViewServices& services);

  // `landed` comes 0.7 s later in any case, even when the sprite is gone by then. The start is in the space
  // of the board.
  void start(GameSprite* sprite, rt::Point start, std::function<void()> landed);

 protected:
  void onDispose() override;

 private:
  ViewServices& _services;
};

}  // namespace match
