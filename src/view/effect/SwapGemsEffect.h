#pragma once

#include <functional>
#include <vector>

#include "runtime/effects/ParticleSystem.h"
#include "runtime/stage/Image.h"
#include "view/GameSprite.h"

namespace match {

// A glove that carries two pieces to each other's place. The first one is ringed while the player looks for
// the second. The board itself changes nothing until its owner hears that it is done.
class SwapGemsEffect : public rt::Object {
 public:
  explicit SwapGemsEffect(ViewServices& services);

  // Takes the ring off whatever had it.
  void selectGem(GameSprite& sprite);
  void deselect();
  // `complete` comes 2.1 s later, even when a sprite is gone by then.
  void start(GameSprite& first, GameSprite& second, std::function<void()> complete);

 protected:
  void onDispose() override;

 private:
  void carry(GameSprite* sprite, rt::Point start, rt::Point end, int side);
  void putDown();

  ViewServices& _services;
  rt::Ref<rt::Image> _effect, _booster;
  rt::Ref<rt::ParticleSystem> _particle;
  // While they are under way, the one that the glove holds now, and the layer that it belongs to.
  std::vector<rt::Weak<GameSprite>> _swapped;
  rt::Weak<GameSprite> _carried;
  rt::Weak<rt::Container> _layer;
};

}  // namespace match
