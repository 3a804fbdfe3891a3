#pragma once

#include "view/sprites/FieldSprite.h"

namespace match {

// A door across several cells, with the number of its key.
class GateSprite : public FieldSprite {
 public:
  using FieldSprite::FieldSprite;

  void finalExplodeAnimation() override;

 protected:
  void setSprite() override;
};

// Confetti with each hit, and a shower with the last one.
class LavaCakeSprite : public FieldSprite {
 public:
  using FieldSprite::FieldSprite;

  bool showEffect(std::string_view name) override;
};

// A coin that resists throws sparks.
class PesoSprite : public MatchSprite {
 public:
  using MatchSprite::MatchSprite;

  bool showEffect(std::string_view name) override;

 protected:
  // Level makers see both sides of one that is left to chance.
  std::string textureName() const override;
};

// A piece with a number that counts down, and blinks when it is nearly over.
class CountdownSprite : public MatchSprite {
 public:
  using MatchSprite::MatchSprite;

 protected:
  void setText() override;

 private:
  void blink(rt::TextField& number);

  int _shown = -1;
  rt::Ref<rt::Timeline> _blinking;
};

}  // namespace match
