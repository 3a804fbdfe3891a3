#pragma once

#include "view/sprites/MatchSprite.h"

namespace match {

// Fills slice by slice.
class ColorPieSprite : public MatchSprite {
 public:
  using MatchSprite::MatchSprite;

 protected:
  rt::Ref<rt::DisplayObject> createDisplayObjectByName(std::string_view name) override;
};

// Three sweets, of which each lights up in its colour.
class CandyCornSprite : public MatchSprite {
 public:
  using MatchSprite::MatchSprite;

 protected:
  rt::Ref<rt::DisplayObject> createDisplayObjectByName(std::string_view name) override;
};

}  // namespace match
