#pragma once

#include "view/sprites/MatchSprite.h"

namespace match {

// An object that covers several cells. There is one in each of them, and the master's picture spreads over
// all.
class FieldSprite : public MatchSprite {
 public:
  using MatchSprite::MatchSprite;

  // It goes around its own middle, not that of its first cell.
  void finalExplodeAnimation() override;

 protected:
  std::string textureName() const override;
  rt::Ref<rt::DisplayObject> createDisplayObjectByName(std::string_view name) override;
};

}  // namespace match
