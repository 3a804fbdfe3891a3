#pragma once

#include <functional>

#include "runtime/effects/ParticleSystem.h"
#include "view/GameSprite.h"

namespace match {

// Stars that fly from the head-up display to pieces, which become specials where they land. Several may fly
// at once. After a `release()`, as when the level is left, none of them lands any more.
class EndGameBonusEffect : public rt::Object {
 public:
  explicit EndGameBonusEffect(ViewServices& services) : _services(services) {}

  // `landed` comes 0.7 s later in any case, even when the sprite is gone by then. The start is in the space
  // of the board.
  void start(GameSprite* sprite, rt::Point start, std::function<void()> landed);
  // What is seen where one lands.
  void burst(rt::Point place);

 protected:
  void onRelease() override;

 private:
  void prepare();
  void ring(rt::Point place);

  ViewServices& _services;
  rt::Ref<rt::Container> _sky;
  rt::Ref<rt::ParticleSystem> _sparks;
};

}  // namespace match
