#pragma once

#include "view/sprites/MatchSprite.h"

namespace match {

// A sweet with an arrow that says where it will strike. It points as its object's data say, and anywhere when
// they don't.
class CheesecakeSprite : public MatchSprite {
 public:
  using MatchSprite::MatchSprite;

 protected:
  rt::Ref<rt::DisplayObject> createDisplayObjectByName(std::string_view name) override;
};

}  // namespace match
