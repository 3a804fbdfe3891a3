#pragma once

#include "view/GameSprite.h"

namespace match {

// The floor of a display case, under the sweet that stands in it. It isn't what its object counts as shown
// by, so it stays when the case breaks.
class DisplayCaseBaseSprite : public GameSprite {
 public:
  using GameSprite::GameSprite;

 protected:
  void setSprite() override;
};

}  // namespace match
