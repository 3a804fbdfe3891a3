#pragma once

#include "view/sprites/MatchSprite.h"

namespace match {

// Blockers and covers that differ from a plain picture in little.

// Its sugar crust shows that it takes more than one hit.
class RockCandySprite : public MatchSprite {
 public:
  using MatchSprite::MatchSprite;

 protected:
  void setSprite() override;
};

// Level makers see how many pieces it throws, at least and below how many.
class PebbleSprite : public MatchSprite {
 public:
  using MatchSprite::MatchSprite;

 protected:
  void onCreated() override;
};

// Bursts into a splash that runs down.
class TaffySprite : public MatchSprite {
 public:
  TaffySprite(ViewServices& services, GameObject* model) : MatchSprite(services, model) {
    circleEffectOn = false;
  }
  bool showEffect(std::string_view name) override;
};

// Three pictures do for any thickness of ice. Designers see through it.
class PopsicleCoverSprite : public MatchSprite {
 public:
  using MatchSprite::MatchSprite;

 protected:
  void setSprite() override;
  std::string textureName() const override;
};

// Lies over all the cells that it covers.
class PopsicleSprite : public GameSprite {
 public:
  using GameSprite::GameSprite;

 protected:
  void setSprite() override;
};

// A hole that only designers see.
class InvisibleBrickSprite : public GameSprite {
 public:
  using GameSprite::GameSprite;

 protected:
  void setText() override;
};

}  // namespace match
