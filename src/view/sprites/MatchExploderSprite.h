#pragma once

#include "view/sprites/MatchSprite.h"

namespace match {

// A black gem on a glow that breathes.
class MatchExploderSprite : public MatchSprite {
 public:
  using MatchSprite::MatchSprite;

 protected:
  void setSprite() override;

 private:
  void createGlowEffectBelowSprite();

  rt::Ref<rt::Image> _effectImage;
};

}  // namespace match
